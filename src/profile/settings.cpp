/*
 * Turns the settings block into lines of a key, a blank and a value, and back. ListSettings ties
 * each key to a pointer into a given block, and the defaults, the reader and the writer all walk
 * that list, so a setting added there takes part in all three. Filling starts from the defaults
 * and lets the lines of a file overwrite them. The state of the player's file, set by ReadConfig
 * and by each attempt to write, decides whether the file may replace the settings in memory and
 * whether it may be overwritten.
 */
#include "profile/settings.h"

#include <algorithm>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "base/bytes.h"
#include "base/data_file.h"
#include "base/reports.h"
#include "base/text_lines.h"
#include "base/text_table.h"
#include "platform/files.h"
#include "platform/joystick.h"
#include "profile/pilot_record.h"

SettingsBlock settings;

namespace {

constexpr std::string_view kPlayersFile = "config2.cfg", kShippedFile = "config.cfg";

// How the player's file compares with the settings in memory.
enum class FileState { Current, Behind, Unreadable };
// Behind means that a write has failed and memory is newer than the file; the next write that
// succeeds ends it. Unreadable ends only with another ReadConfig, because WriteConfig returns
// before it touches the state.
FileState file_state = FileState::Current;

// A line of the settings file. Numbers have a default and a range.
struct Setting {
    std::string key;
    // Points into the block that was given to ListSettings, so a list must not outlive its block.
    // The type held here also selects how the value is parsed, limited and printed.
    std::variant<std::uint8_t*, std::int32_t*, std::span<char>> field;
    // The default and the range count for byte fields only; SetNumber passes over the other two
    // kinds.
    int standard = 0;
    int most = 1;
    int least = 0;
};

// Pointers to members let one table serve both graphics profiles.
constexpr struct {
    const char* key;
    std::uint8_t GraphicsProfile::*member;
    std::uint8_t standard, most;
} kGraphicsSettings[] = {
    {"backdrop", &GraphicsProfile::backdrop, 1, 1},
    {"stardensity", &GraphicsProfile::stardensity, 2, 2},
    {"debris", &GraphicsProfile::debris, 1, 1},
    {"locallights", &GraphicsProfile::locallights, 1, 1},
    {"specular", &GraphicsProfile::specular, 1, 1},
    {"diffuse", &GraphicsProfile::diffuse, 1, 1},
    {"dither", &GraphicsProfile::dither, 1, 1},
    {"textureres", &GraphicsProfile::textureres, 2, 2},
    {"mipmap", &GraphicsProfile::mipmap, 10, 19},
    {"lod", &GraphicsProfile::lod, 10, 19},
    {"screenres", &GraphicsProfile::screenres, 2, 2},
    {"windowsize", &GraphicsProfile::windowsize, 2, 2},
    {"bpp", &GraphicsProfile::bpp, 0, 1},
    {"brightness", &GraphicsProfile::brightness, 2, 7},
    {"use_3d_hardware", &GraphicsProfile::use_3d_hardware, 0, 1},
    {"bilinear", &GraphicsProfile::bilinear, 1, 1},
};

// AreGameOptions checks against the upper limits in this table too, so changing one changes which
// options are accepted, not just what the file may hold.
constexpr struct {
    const char* key;
    std::uint8_t GameOptions::*member;
    std::uint8_t standard, most;
} kGameOptions[] = {
    {"difficulty", &GameOptions::difficulty, Difficulty::Medium, Difficulty::FreeCraft},
    {"collisions", &GameOptions::collisions, 1, 1},
    {"craft_jumping", &GameOptions::craft_jumping, 1, 1},
    {"random_setup", &GameOptions::random_setup, RandomSetup::Off, RandomSetup::LoserChooses},
    {"handicapping", &GameOptions::handicapping, 1, 2},
    {"require_password", &GameOptions::require_password, 0, 1},
    {"in_progress_join", &GameOptions::in_progress_join, 0, 1},
    {"craft_selection", &GameOptions::craft_selection, CraftSelection::EachPlayer,
     CraftSelection::HostForAll},
    {"locate_players", &GameOptions::locate_players, 1, 1},
    {"craft_waves", &GameOptions::craft_waves, CraftWaves::AsPlanned, CraftWaves::Endless},
    {"mission_time_limit", &GameOptions::mission_time_limit, kPlannedTimeLimit, kPlannedTimeLimit},
    {"last_time_limit", &GameOptions::last_time_limit, 1, 10},
};

// Lists the fields of a block in the order of the file.
std::vector<Setting> ListSettings(SettingsBlock& s)
{
    std::vector<Setting> list;
    const auto add = [&](std::initializer_list<Setting> part) { list.insert(list.end(), part); };

    add({{"lastpilot", s.lastpilot}});
    // The key's number is one above the index: "backdrop1" belongs to graphics[0], the solo set,
    // and "backdrop2" to graphics[1].
    for (int profile : {0, 1})
        for (const auto& [key, member, standard, most] : kGraphicsSettings)
            add({{key + std::to_string(profile + 1), &(s.graphics[profile].*member), standard,
                  most}});
    // The only setting here with a lower limit above 0: a rate of 2 in the file becomes 4.
    add({{"networktype", &s.networktype, kIpx, kSerialCable},
         {"phonenumber", s.phonenumber},
         {"ipaddress", s.ipaddress},
         {"server_update_rate", &s.server_update_rate, 8, 8, 4}});
    add({{"sfx_exterior", &s.sfx_exterior, 1},
         {"sfx_interior", &s.sfx_interior, 1},
         {"sfx_engine", &s.sfx_engine, 1},
         {"sfx_datapad", &s.sfx_datapad, 1},
         {"voice_pilot", &s.voice_pilot, 2, 2},
         {"voice_tactical_officer", &s.voice_tactical_officer, 2, 2},
         {"voice_commander", &s.voice_commander, 1},
         {"voice_special", &s.voice_special, 1},
         {"music", &s.music, 1}});
    add({{"sfx_datapad_volume", &s.sfx_datapad_volume, 9, 9},
         {"sfx_exterior_volume", &s.sfx_exterior_volume, 9, 9},
         {"sfx_interior_volume", &s.sfx_interior_volume, 9, 9},
         {"sfx_engine_volume", &s.sfx_engine_volume, 9, 9},
         {"voice_volume", &s.voice_volume, 9, 9},
         {"music_volume", &s.music_volume, 5, 9},
         {"datapad_music", &s.datapad_music, 1}});
    for (std::size_t button = 0; button < s.joybutton.size(); ++button)
        add({{"joybutton" + std::to_string(button + 1), &s.joybutton[button], 0, 255}});
    for (const auto& [key, member, standard, most] : kGameOptions)
        add({{key, &(s.game.*member), standard, most}});
    add({{"random_seed", &s.random_seed},
         {"password", s.password},
         {"async_flag", &s.async_flag},
         {"ai_opponents", &s.ai_opponents},
         {"help_on", &s.help_on, 1},
         {"combat_balance", &s.combat_balance, CombatBalance::Automatic, CombatBalance::Tovan}});
    for (int taunt = 0; taunt < 4; ++taunt)
        add({{"taunt" + std::to_string(taunt + 1), s.taunt[taunt]}});
    return list;
}

// Texts and the random seed have no range, and stay as they are.
void SetNumber(const Setting& setting, int number)
{
    // Limiting comes before the cast to a byte. A mipmap of 300 becomes 19 this way; cast first,
    // it would wrap to 44 and lose its meaning.
    number = std::clamp(number, setting.least, setting.most);
    if (auto* byte = std::get_if<std::uint8_t*>(&setting.field))
        **byte = static_cast<std::uint8_t>(number);
}

// The 32-bit number is stored here directly, since SetNumber would leave it unchanged.
void SetValue(const Setting& setting, std::string_view value)
{
    if (auto* text = std::get_if<std::span<char>>(&setting.field))
        SetText(*text, value);
    else if (auto* number = std::get_if<std::int32_t*>(&setting.field))
        **number = ParseLeadingNumber(value);
    else
        SetNumber(setting, ParseLeadingNumber(value));
}

// Stores a line's value. Returns null when the line has no blank or no key of ours.
const Setting* ReadLine(std::string_view line, std::span<const Setting> list)
{
    // Only the first blank separates, so a text such as a taunt may contain blanks itself.
    const std::size_t blank = line.find(' ');
    if (blank == line.npos) return nullptr;
    for (const Setting& setting : list) {
        // Whole keys are compared, so "joybutton1" does not catch the line of "joybutton10". The
        // order of lines does not matter, and of two lines with one key the later wins.
        if (setting.key != line.substr(0, blank)) continue;
        // When the blank ends the line, this is an empty value and not an error; MakeLine writes
        // such lines for empty texts.
        SetValue(setting, line.substr(blank + 1));
        return &setting;
    }
    return nullptr;
}

// The shipped file has the key codes of the base game: from 124 to 229 they lie four below ours.
void ConvertKeyCode(const Setting& setting)
{
    if (!setting.key.starts_with("joybutton")) return;
    std::uint8_t& code = *std::get<std::uint8_t*>(setting.field);
    // 124 becomes 128 and 229 becomes 233, which still fits a byte; 123 and 230 stay.
    if (code >= 124 && code <= 229) code += 4;
}

void TakeSettings(std::span<const std::uint8_t> file, std::string_view name)
{
    constexpr std::size_t kLongestLine = 255;
    const std::vector<Setting> list = ListSettings(settings);
    TextLines lines(file, kLongestLine);
    while (const auto line = lines.Next()) {
        const Setting* setting = ReadLine(*line, list);
        // Converts just the code that this line has stored. A pass over all buttons at the end
        // would also shift the defaults, which are in our codes already, and shift codes from an
        // earlier shipped file twice.
        if (setting && name == kShippedFile) ConvertKeyCode(*setting);
    }
}

void FillSettings(const platform::FileBytes& players_file)
{
    // Starting afresh means that a key missing from the files gets its default, not the value it
    // had in memory.
    settings = GetDefaultSettings();
    if (players_file)
        TakeSettings(*players_file, kPlayersFile);
    else  // what the player set in the base game counts over the program's own file
        for (const platform::Places places : {platform::Places::All, platform::Places::Base})
            if (const auto shipped = ReadOptionalFile(kShippedFile, places))
                TakeSettings(*shipped, kShippedFile);
}

void ReportUnsaved(const std::string& fault)
{
    ReportFileFault(fault + ". Changed settings hold only until the program ends.");
}

std::string MakeLine(const Setting& setting)
{
    std::string line = setting.key + ' ';
    if (auto* text = std::get_if<std::span<char>>(&setting.field))
        line += GetText(*text);
    else if (auto* number = std::get_if<std::int32_t*>(&setting.field))
        line += std::to_string(**number);
    else
        line += std::to_string(*std::get<std::uint8_t*>(setting.field));
    return line + '\n';
}

}  // namespace

bool AreGameOptions(const GameOptions& options)
{
    // The fields are unsigned and their lowest value is 0, so the upper limit is enough. A
    // difficulty of 4 fails, as FreeCraft is 3.
    return std::ranges::all_of(kGameOptions, [&options](const auto& option) {
        return options.*option.member <= option.most;
    });
}

SettingsBlock GetDefaultSettings()
{
    // Zeroing matters for what SetNumber skips: the texts start empty and the random seed at 0.
    SettingsBlock block{};
    for (const Setting& setting : ListSettings(block)) SetNumber(setting, setting.standard);
    // Not in the list, as it is never saved, so it has to be set by hand.
    block.continue_stored = 1;

    // What the first buttons do: fire, roll and more. data/joystick.txt has the codes.
    constexpr std::uint8_t kButtonKeys[] = {156, 157, 'r', '.', 'e', 'i', '[', 8, 13, ']'};
    const auto joystick = platform::GetJoystickInfo(0);
    // Without a joystick no code is copied and the buttons stay 0. With four buttons the first
    // four codes are used, and with more than ten all ten. This follows the loop above, which
    // would reset them to 0.
    const int buttons = std::min<int>(joystick ? joystick->buttons : 0, std::size(kButtonKeys));
    std::copy_n(kButtonKeys, buttons, block.joybutton.begin());

    constexpr int kFirstTaunt = 790;
    for (int taunt = 0; taunt < 4; ++taunt)
        SetText(block.taunt[taunt], GetFrontText(kFirstTaunt + taunt));
    return block;
}

void ReadConfig()
{
    const auto file = platform::ReadFile(kPlayersFile);
    FillSettings(file);
    file_state = file.IsUnreadable() ? FileState::Unreadable : FileState::Current;
    if (file.IsUnreadable()) ReportUnsaved(file.fault);
}

void ReadConfigAgain()
{
    const auto file = platform::ReadFile(kPlayersFile);
    // In the state Behind the file lacks changes that memory has, and reading it would undo them.
    // If the file cannot be read just now, the settings in memory are kept as well.
    if (file_state == FileState::Current && !file.IsUnreadable()) FillSettings(file);
    // Filling has set this already; here it is also set when the settings were kept, so both ways
    // end alike.
    settings.continue_stored = 1;
}

bool WriteConfig()
{
    // Done before the state is checked, so the name in memory follows the current pilot even when
    // nothing is written.
    SetText(settings.lastpilot, GetText(pilot.name));
    // Silent, because ReadConfig has reported the fault already.
    if (file_state == FileState::Unreadable) return false;
    std::string text;
    // The file is built anew from the list, so lines with unknown keys are not carried over.
    for (const Setting& setting : ListSettings(settings)) text += MakeLine(setting);
    const platform::FileChange saved = platform::WriteFile(
        kPlayersFile, {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
    const FileState before =
        std::exchange(file_state, saved ? FileState::Current : FileState::Behind);
    // Only the step from Current to Behind is reported. Further failures find Behind and stay
    // quiet, until a successful write makes the next failure a first one again.
    if (!saved && before == FileState::Current) ReportUnsaved(saved.fault);
    return file_state == FileState::Current;
}
