/*
 * Reads the command line in two steps. ReadLaunchOptions finds the switches and keeps a copy of
 * all the words. ApplyLaunchParams later searches that copy for the address and the pilot's name,
 * which go into the settings, and drops the host and client switches unless it has both.
 */
#include "frontend/ui/launch_options.h"

#include <algorithm>
#include <string_view>

#include "base/bytes.h"
#include "frontend/ui/front_shell.h"
#include "platform/clock.h"
#include "profile/pilot_files.h"
#include "profile/settings.h"

LaunchOptions launch_options;

namespace {

// Names for pilots whom the matchmaking program only calls "host" or "joiner".
constexpr std::string_view kPilotNames[] = {
    "Issa Corker",  "Pell Netter",  "Wenna Roper",  "Joss Caulker", "Tarro Salter", "Merra Cooper",
    "Dunn Rigger",  "Kitta Oarman", "Obbo Tarrer",  "Sella Baiter", "Lorn Sculler", "Yanna Keeler",
    "Brae Splicer", "Hesk Lamper",  "Nolla Smoker", "Pim Trawler",  "Ruan Dredger", "Tilly Hauler",
    "Corro Mender", "Fenn Gaffer",  "Odran Mason",  "Aldis Tiler",  "Berit Slater", "Cavan Hewer",
    "Dessa Waller", "Edlin Paver",  "Garra Limer",  "Hanse Carver", "Ilka Setter",  "Jor Glazier",
    "Kelda Kilner", "Lowis Hodder", "Maud Plumber", "Norr Sawyer",  "Osk Pargeter", "Petra Tracer",
    "Quen Drafter", "Runa Pointer", "Sten Turner",  "Thora Lather"};

// An empty string means that the value was not given.
struct MatchStart {
    std::string address, pilot;
};

// Recognises "a=ADDRESS" and "n=NAME", with or without quotes. Any letter but "a" gives the name.
bool IsMatchToken(std::string_view token)
{
    if (token.starts_with('"')) token.remove_prefix(1);
    return token.size() >= 2 && token[1] == '=';
}

MatchStart ReadMatchStart(std::span<const std::string> arguments)
{
    MatchStart start;
    for (std::string_view token : arguments) {
        if (!IsMatchToken(token)) continue;
        if (token.starts_with('"')) token.remove_prefix(1);
        if (token.ends_with('"')) token.remove_suffix(1);
        // IsMatchToken found '=' in second place, so a closing quote can only come after it and at
        // least two characters remain. The token "n=Thora Lather", quotes included, gives Thora
        // Lather.
        const std::string_view value = token.substr(2);
        if (token[0] == 'a') {
            start.address = value;
        } else {
            start.pilot = value;
            // Filtering comes before cutting, so dropped characters do not use up the length. The
            // minimum keeps resize from padding a short name.
            std::erase_if(start.pilot, [](char c) { return !IsPilotNameCharacter(c); });
            start.pilot.resize(std::min(start.pilot.size(), kPilotNameLength));
        }
    }
    return start;
}

void ChoosePilot(std::string_view name)
{
    const std::string_view last = GetText(settings.lastpilot);
    if (!last.empty() && LoadPilotByName(last)) return;
    if (name == "joiner" || name == "host") {
        SeedFrontRand(platform::GetClockSeed());
        // A draw of 7735 gives 7735 % 40 = 15, "Pim Trawler".
        name = kPilotNames[static_cast<std::size_t>(FrontRand()) % std::size(kPilotNames)];
    }
    SetText(settings.lastpilot, name);
    CreatePilot(name);
}

}  // namespace

LaunchOptions ReadLaunchOptions(std::span<const std::string> arguments)
{
    // Match tokens are left out so that a pilot named "ishost" does not turn on an option.
    auto has = [&](std::string_view option) {
        return std::ranges::any_of(arguments, [&](const std::string& word) {
            return !IsMatchToken(word) && word.find(option) != word.npos;
        });
    };
    return {.windowed = has("nopageflip") || has("nofullscreen"),
            .skip_intro = has("skipintro"),
            .is_host = has("ishost"),
            .is_client = has("isclient"),
            .arguments = {arguments.begin(), arguments.end()}};
}

void ApplyLaunchParams()
{
    const MatchStart start = ReadMatchStart(launch_options.arguments);
    if (!start.address.empty()) SetText(settings.ipaddress, start.address);
    if (!start.pilot.empty()) ChoosePilot(start.pilot);
    // A name alone has still chosen the pilot above, but a match needs both values.
    if (!start.address.empty() && !start.pilot.empty()) {
        settings.networktype = kTcpIp;
        settings.async_flag = 1;
    } else {  // there is no game to go to
        launch_options.is_host = launch_options.is_client = false;
    }
}
