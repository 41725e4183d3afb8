// Plays a whole program by a script, without a screen and faster than life: time moves only when
// the program sleeps, so two runs give the same pictures and the same sound.
//
// A script is a text, one thing a line; what follows a # is a comment.
//
//   arguments WORDS             the program's arguments; scripted_run also takes "flight" and a
//                               launch line, which flies a mission without the menus. A second
//                               such line starts the program again, as soon as it has ended
//   use FILE [NAME]             a file beside the script lies in the player's folder, as NAME
//   include FILE                the lines of a file beside the script, as if they stood here
//
//   at MS ACTION                this long after the start
//   after MS ACTION             this long after the end of the last line's action
//   every MS ACTION             again and again until the end; the pictures' names get their time
//   ACTION                      right after the last line's
//
//   type "TEXT"                 key by key, 50 ms each
//   key NAME                    F5, Up, Escape, PageUp, Keypad 5, Shift+A, Alt+O ...
//   hold key NAME, release key NAME
//   move X Y                    the pointer; moves the stick where the mouse is the joystick
//   click [right] X Y           takes 60 ms, as a key does
//   double click [right] X Y
//   press [right] X Y, release [right] [X Y]
//   wheel NOTCHES               forward
//   stick X Y Z                 per cent: -100 is left, forward, full throttle; 0 the centre.
//                               A script with a stick line has a joystick, others fly with the
//                               mouse
//   stick button N down|up      from 1
//   stick hat up|right|down|left|centre
//   focus away|back             the player turns to another window, and returns
//   picture NAME                of the window as it is now, as NAME.png
//   wait                        nothing: for a later "after"
//   close window                a script without this line closes it a second after its last action
//
//   expect exit N               0 without this line
//   expect message "TEXT"       a message box with this text comes up; no other may
//   expect file NAME [SIZE]     in the player's folder, after the end
//   expect picture NAME like OTHER, expect picture NAME unlike OTHER
//                               "in LEFT TOP WIDTH HEIGHT" after it looks at a part of them
//   expect sound FROM TO, expect silence FROM TO     between two times
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "support/screen_picture.h"
#include "support/scripted_devices.h"

struct ScriptedRun {
    int exit_status = 0;
    std::uint32_t milliseconds = 0;
    std::map<std::string, ScreenPicture> pictures;
    std::vector<std::int16_t> sound;    // 44100 Hz stereo
    std::vector<std::string> messages;  // of the message boxes
    std::vector<std::string> faults;    // what did not go as the script expects

    double Loudness(std::uint32_t from_ms, std::uint32_t to_ms, int side) const;  // 0 left, 1 right
};

using ScriptedProgram = std::function<int(std::span<const std::string> arguments)>;
// A player who looks at the game before acting. It is called every millisecond, and the script
// stands still while it returns true.
using ScriptedHand = std::function<bool(ScriptedDevices& devices)>;

// Gives the player a file of his own before the program starts.
void PutPlayersFile(std::string_view name, std::string_view text);

// Leaves the pictures, "sound.wav" and the player's folder "home" in the output folder. A script
// that cannot be read throws with its line.
ScriptedRun PlayScript(const std::filesystem::path& script, const std::filesystem::path& output,
                       const ScriptedProgram& program);
ScriptedRun PlayScriptText(std::string_view text, const std::filesystem::path& output,
                           const ScriptedProgram& program, const ScriptedHand& hand = {});
