// The page of options on the set-up screen.
#include <algorithm>
#include <string>
#include <vector>

#include "base/text_table.h"
#include "frontend/game/setup/sequences.h"
#include "frontend/game/setup/setup_choices.h"
#include "frontend/shared/lobby_send.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/text_numbers.h"
#include "frontend/ui/widgets.h"
#include "profile/pilot_record.h"
#include "profile/settings.h"

namespace {

// The texts are numbers for GetFrontText. `fixed` shows the value as plain text even to the host,
// for an option that a stored battle has already decided.
struct Option {
    int id;           // of its button
    int label;        // a text
    int first_value;  // the text of value 0; those of the others follow
    bool fixed = false;
};

// Two columns of options. A press gives an option the next of its `count` values.
class OptionRows {
public:
    // Made anew for each frame, so the rows are counted from the top again and `changed_` tells of
    // this frame's presses only.
    explicit OptionRows(int rows_in_column) : rows_in_column_(rows_in_column) {}

    // Any click moves on by one and wraps: with a `count` of 3, value 2 becomes (2 + 1) % 3 = 0.
    // The value must already lie below `count`, or the text shown belongs to something else;
    // MatchOptionsToGame sees to that when the type of game changes.
    bool Choose(const Option& option, std::uint8_t& value, int count)
    {
        if (!Do(option, GetFrontText(option.first_value + value))) return false;
        value = static_cast<std::uint8_t>((value + 1) % count);
        changed_ = true;
        return true;
    }
    void ChooseMinutes(const Option& option, std::uint8_t& minutes,
                       std::vector<std::uint8_t> values, int most);

    bool HasChanged() const { return changed_; }

private:
    Click Do(const Option& option, const std::string& value);

    int rows_in_column_, row_ = 0;
    bool changed_ = false;
};

// Fills the first column from the top before it starts the next. With 5 rows in a column the
// seventh option has `row_` 6, so column 1 and row 1: left is 88 + 174 = 262 and top is 330 + 14 =
// 344.
Click OptionRows::Do(const Option& option, const std::string& value)
{
    constexpr int kTop = 330, kPitch = 14, kLeft = 88, kColumnWidth = 174;
    constexpr int kButtonLeft = 75, kButtonRight = 165;  // in the column
    const int column = row_ / rows_in_column_, row = row_ % rows_in_column_;
    // Counted before the outcome is known, because a row that is only shown takes up its place
    // too.
    ++row_;
    const int left = kLeft + column * kColumnWidth, top = kTop + row * kPitch;
    DrawTextAt(kSmallFont, GetFrontText(option.label), left, top);
    const ScreenRect button{left + kButtonLeft, top, left + kButtonRight, top + kPitch - 2};
    // Guests and fixed options never get a button, so kNotClicked below is what keeps their values
    // unchanged.
    if (lobby.host && !option.fixed)
        return DoTextButton(button, value, kSmallFont, option.id, "settingsound");
    DrawTextCentered(kSmallFont, value, button, front_colors.yellow);
    return kNotClicked;
}

// Steps up or down through `values` that are no minutes, and then through 1 to `most`.
void OptionRows::ChooseMinutes(const Option& option, std::uint8_t& minutes,
                               std::vector<std::uint8_t> values, int most)
{
    constexpr int kTextMinutes = 448;
    // The comparison adds 0 or 1: value 0 shows the first text and kPlannedTimeLimit the one after
    // it. Real minutes replace the text below.
    std::string text = GetFrontText(option.first_value + (minutes == kPlannedTimeLimit));
    if (minutes != 0 && minutes != kPlannedTimeLimit)
        text = std::to_string(minutes) + ' ' + GetFrontText(kTextMinutes);
    const Click click = Do(option, text);
    if (click == kNotClicked) return;
    changed_ = true;

    // `most` must stay below 255, since the eight-bit counter would wrap to 0 and the loop would
    // not end.
    for (std::uint8_t value = 1; value <= most; ++value) values.push_back(value);
    // If the value is not in the list, `now` equals the size of the list; a left click then leads
    // to the second entry and another click to the last.
    const auto now = static_cast<std::size_t>(std::ranges::find(values, minutes) - values.begin());
    // Going back is done by adding one less than the size, which avoids a negative index. With 22
    // entries, a step back from entry 0 gives (0 + 21) % 22 = 21, the last one.
    const std::size_t step = click == kLeftClicked ? 1 : values.size() - 1;
    minutes = values[(now + step) % values.size()];
}

// The host looks among the pilot's own stored games, while a guest relies on what the lobby says
// of the battle. For a campaign a guest therefore gets no such row.
bool CanBeContinued()
{
    const std::int32_t type = pilot.selection.game_type;
    if (!lobby.host) return type == GameType::Battle && lobby.battle.stored;
    return (type == GameType::Battle && FindStoredBattle()) ||
           (type == GameType::Campaign && FindStoredCampaign());
}

}  // namespace

void DoGameOptionsPage()
{
    constexpr int kTextOptions = 658, kRows = 5;
    const std::int32_t type = pilot.selection.game_type;
    const bool battle = type == GameType::Battle, campaign = type == GameType::Campaign;
    // `continues` is worked out before the rows run, so a press on the first row fixes or frees
    // the two battle options one frame later.
    const bool stored = CanBeContinued(), continues = stored && settings.continue_stored;
    GameOptions& game = settings.game;
    DrawTextAt(kLargeFont, GetFrontText(kTextOptions), 88, 311);

    // Each row has its option (id, label, first value), the setting, and the number of its values.
    OptionRows rows(stored ? kRows + 1 : kRows);
    // Stands before the rows for handicapping and random setup, so that they show the stored
    // values in the same frame. Switching back to "not continued" leaves the values that were
    // taken over.
    if (stored && rows.Choose({33, battle ? 773 : 778, 774}, settings.continue_stored, 2))
        TakeStoredOptions();
    if (!IsSolo()) {  // a guest sees the host's setting here, and keeps his own
        std::uint8_t of_host = lobby.game.needs_password;
        rows.Choose({21, 426, 439}, lobby.host ? game.require_password : of_host, 2);
    }
    // Both rows use button 20, and only one of them is run: combat among several players has a
    // balance in place of a difficulty.
    if (!IsSolo() && IsCombat(type))
        rows.Choose({20, 768, 769}, settings.combat_balance, 4);
    else
        rows.Choose({20, 421, campaign ? 808 : 433}, game.difficulty, campaign ? 4 : 3);
    if (!IsSolo()) {
        // This row runs through 0, the planned limit and 1 to 20 minutes; the next has no planned
        // limit and ends at 10.
        rows.ChooseMinutes({22, 431, 445}, game.mission_time_limit, {0, kPlannedTimeLimit}, 20);
        rows.ChooseMinutes({23, 432, 445}, game.last_time_limit, {0}, 10);
    }
    if (battle) rows.Choose({26, 425, 436, continues}, game.handicapping, 3);
    if (!campaign)
        rows.Choose({24, battle ? 736 : 424, battle ? 819 : kTextOffOn, continues},
                    game.random_setup, battle ? 3 : 2);
    if (!IsSolo()) {
        if (IsMelee(type)) rows.Choose({25, 572, kTextOffOn}, settings.ai_opponents, 2);
        if (!campaign) rows.Choose({27, 428, 536}, game.craft_selection, IsMelee(type) ? 3 : 2);
        rows.Choose({28, 429, 443}, game.locate_players, 2);
    }
    // The count falls to 2 in the same case in which MatchOptionsToGame takes Endless away. The
    // two conditions must stay alike.
    rows.Choose({29, 430, 445}, game.craft_waves, !IsSolo() && IsCombat(type) ? 2 : 3);
    rows.Choose({31, 422, kTextOffOn}, game.collisions, 2);
    // However many rows there are, a frame sends the options once, after all changes are in.
    if (rows.HasChanged()) SendGameOptions(kToAll);
}

// Each rule here answers to a shorter count in DoGameOptionsPage. A value kept from another type
// of game would otherwise lie beyond the texts and values of its row.
void MatchOptionsToGame()
{
    const std::int32_t type = pilot.selection.game_type;
    GameOptions& game = settings.game;
    if (!IsSolo() && IsCombat(type) && game.craft_waves == CraftWaves::Endless)
        game.craft_waves = CraftWaves::AsPlanned;
    if (game.craft_selection == CraftSelection::HostForAll && (IsSolo() || !IsMelee(type)))
        game.craft_selection = CraftSelection::EachPlayer;
    if (type != GameType::Campaign && game.difficulty == Difficulty::FreeCraft)
        game.difficulty = Difficulty::Easy;
    // A campaign has no row for this option, so nobody could switch it off there.
    if (type == GameType::Campaign ||
        (type != GameType::Battle && game.random_setup == RandomSetup::LoserChooses))
        game.random_setup = RandomSetup::Off;
}

void TakeStoredOptions()
{
    // Only a battle hands over options; a stored campaign leaves them as they are.
    if (!settings.continue_stored || pilot.selection.game_type != GameType::Battle) return;
    const BattleRecord* battle = FindStoredBattle();
    if (!battle) return;
    // Clamped to the three values that the rows offer, as the number comes from a stored record: a
    // 7 would become 2.
    settings.game.handicapping = static_cast<std::uint8_t>(std::clamp(battle->handicapping, 0, 2));
    settings.game.random_setup = static_cast<std::uint8_t>(std::clamp(battle->random_setup, 0, 2));
}
