/*
 * Turns the program's words into an exit status. A call for help is answered first and gives 0, so
 * it works without any data. Then at least one of the data folders has to exist, or the run ends
 * with 1 and a message on the error stream. Only after that does the front end get all the words,
 * unchanged, and its result becomes the status.
 */
#include "program.h"

#include <algorithm>
#include <array>
#include <iostream>

#include "frontend/ui/front_shell.h"
#include "platform/files.h"

namespace {

constexpr char kHelp[] = R"(Usage: dravolis [WORD]...

  nofullscreen, nopageflip  play in a window
  skipintro                 begin on the home screen, without the film
  ishost, isclient          open a game over TCP/IP or join one at once; both need:
    a=ADDRESS               the host's address
    n=NAME                  the name for a new pilot, where there is none yet
  --help                    this text

Environment:
  DRAVOLIS_HOME             settings and pilots (~/.local/share/dravolis)
  DRAVOLIS_DATA             the game's own data
  DRAVOLIS_BASE             two more folders, where the game looks
  DRAVOLIS_DISC               for what it has not found yet
  DRAVOLIS_STICK=mouse      steer with the mouse although a joystick is attached
  DRAVOLIS_SERIAL           the serial cable's device (the first USB serial adapter)
  DRAVOLIS_MODEM            the modem's device (the first USB modem)
  DRAVOLIS_NETWORK=local    keep games with others on this machine
)";

bool HasAnyData()
{
    // With an error code, is_directory does not throw: a folder that cannot be examined counts as
    // absent. One of the three is enough, and what it contains is not looked at.
    const platform::DataRoots& roots = platform::GetDataRoots();
    std::error_code error;
    return std::ranges::any_of(
        std::array{roots.own, roots.base, roots.disc},
        [&](const auto& root) { return std::filesystem::is_directory(root, error); });
}

}  // namespace

int RunProgram(std::span<const std::string> arguments)
{
    if (std::ranges::find(arguments, "--help") != arguments.end()) {
        std::cout << kHelp;
        return 0;
    }
    if (!HasAnyData()) {
        std::cerr << "Dravolis: the game's data are not in " << platform::GetDataRoots().own
                  << ". Name their folder in DRAVOLIS_DATA.\n";
        return 1;
    }
    return RunFrontEnd(arguments);
}
