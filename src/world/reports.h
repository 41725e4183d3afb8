// What the simulation wants said, played or shown. The cockpit and the sound define these;
// simulation tests write them down. None of them changes the world, and none blocks: what a step
// cannot serve is noted, and the frame loop serves it right after. `player` is a player's slot:
// what concerns another machine's player is shown there, and what concerns none (-1) nowhere.
#pragma once

#include <cstdint>
#include <string_view>

#include "world/records.h"

// In-flight messages, by the number of their template in the flight's texts. The arguments fill the
// template's places in order: a number, the number of another text, or the caller's own text.
struct MessageArgument {
    MessageArgument(int number = 0) : word(static_cast<std::int16_t>(number)) {}
    MessageArgument(std::string_view own_text) : is_text(true), text(own_text) {}
    MessageArgument(const char* own_text) : MessageArgument(std::string_view(own_text)) {}
    std::int16_t word = 0;
    bool is_text = false;   // it may be empty
    std::string_view text;  // copied before the call returns
};
struct MessageArguments {
    MessageArguments() = default;
    template <class... T>
    MessageArguments(const T&... all) : list{MessageArgument(all)...}, count(sizeof...(T))
    {
    }
    MessageArgument list[4] = {0, 0, 0, 0};
    int count = 0;
};
struct MessageOrigin {
    int side = 0;  // the side whose colour the message has
    int tag = 0;   // the number of the mission's spoken line, 0 none
};
void ShowFlightMessage(int id, int player, const MessageArguments& arguments = {},
                       MessageOrigin origin = {});
// In these `text` is the number of the text that says what. The first shows what has happened to a
// craft, the second what it reports to a player who has asked.
void ShowCraftMessage(int row, int text);
void ShowCraftReport(int row, int text);
// Shows and says what a craft answers to an order, with `group_only` in the name of its group.
// `speech` is the place of the line among kWingmanOrderAnswers.
void ShowOrderAnswer(int row, int text, int speech, bool group_only);
// Shows that a craft goes home as planned.
void ShowCraftGoesHome(int row);
void ShowBoarding(int boarder_row, int row);
void ShowOwnCraftMessage(int id);
// Shows that a flight group has arrived, and how far away.
void ShowGroupArrival(int flight_group, int craft_row);
// Shows that the player's team has met its goals.
void AnnouncePlayerDone(int player, int place_text);
void ClearMessagesButChat();
bool IsNoticeShown(int id);    // fixed answer in simulation tests: no
bool IsMessageQueued(int id);  // the same

// Effects by slot number, heard from a row's place.
constexpr int kInCockpit = -1;  // in place of a row: the player's own
void PlaySoundEffect(int slot, int row, int player);
void PlayProjectileSound(int row, int player);
void StopJumpSounds(int player);
void UpdateBeamWeaponLoop(bool on, int player);
// These are also the pictures of the lamp that warns of an enemy's lock.
enum IncomingLock : int { kNoLock, kLockThreatens, kLockHolds };
void UpdateIncomingLockTone(int lock);
void UpdateCockpitSounds();

// Radio lines. These return whether the line will be said.
constexpr int kAlways = 0xffff;
// A line about a craft begins with what the tactical officer calls it.
enum Topic : int { kAboutCraft = 1, kAboutNoCraft = 2 };
constexpr int kAnyWingman = -1, kAnyLine = -1, kNoSubject = -1;
bool SayFlightGroupLine(int player, int speaker_row, int type, int line, int subject_row,
                        int chance);
bool SayReactionLine(Topic topic, int line, int row, int chance);
void SayCommandLine(int line);
void QueueVoiceMessage(int slot);  // the sound effect in this slot, as if it were a line
void PlayNextVoiceMessage();

// Music that follows the mission: once a sub-step.
void UpdateMusicCue();

// What the cockpit must draw anew.
void AgeMessageSlots();  // once a game second
void UpdateMessageArea();
void RefreshSystemLights();
void RefreshTargetDisplay();
void RefreshCockpitLayout(int player);
// Notes that the player now looks another way.
void NoteCockpitView(int view_mode, int player);
void NoteShieldHit(int side);  // the ShieldSide on which the local craft was hit

// Wishes that the frame loop serves after the step.
enum class FlightWish {
    Screenshot,
    Brightness,
    PauseBox,
    MessageLog,
    FullMessageLog,  // it begins a new file
    DetailPreset,
    SkipOddLines,
    CourseBonus,  // a lap is done: count up the bonus for the seconds that were left of it
};
void WishFor(FlightWish wish);

void StepLoadingBar();
