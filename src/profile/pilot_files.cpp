#include "profile/pilot_files.h"

#include <algorithm>
#include <cstring>
#include <fstream>
#include <optional>

#include "base/bytes.h"
#include "base/text_table.h"
#include "platform/files.h"
#include "profile/career_file.h"
#include "profile/pilot_record.h"
#include "profile/reports.h"
#include "profile/settings.h"

PilotRecord pilot;

namespace {

constexpr char kRecordEnding[] = ".pl2";
constexpr char kCareerEnding[] = ".plt";

std::string current_file;  // of the current pilot, without the ending

bool IsPilotName(std::string_view name)
{
    return !name.empty() && name.size() <= kPilotNameLength &&
           std::ranges::all_of(name, IsPilotNameCharacter);
}

// Both files begin with the name.
std::string ReadName(const std::string& file)
{
    const auto path = platform::FindFile(file);
    if (!path) return {};
    char name[kPilotNameLength] = {};
    std::ifstream(*path, std::ios::binary).read(name, sizeof name);
    return IsPilotName(GetText(name)) ? std::string(GetText(name)) : std::string();
}

// A damaged pilot goes by the name of his files.
std::string FindNameOfFile(const std::string& file)
{
    std::string name = ReadName(file + kCareerEnding);
    if (name.empty()) name = ReadName(file + kRecordEnding);
    return name.empty() ? file : name;
}

std::optional<std::vector<std::uint8_t>> ReadWhole(const std::string& file, std::size_t size)
{
    auto bytes = platform::ReadFile(file);
    if (!bytes || bytes->size() == size) return bytes;
    ReportPilotFault(file + " is damaged: it has " + std::to_string(bytes->size()) +
                     " bytes instead of " + std::to_string(size));
    return {};
}

// Puts right what would lead outside a table or run on past its end.
void CheckRecord(const std::string& file)
{
    const auto check = [&](const char* name, std::int32_t& value, std::int32_t most) {
        if (value >= 0 && value <= most) return;
        ReportPilotFault(file + " is damaged: its " + name + " is " + std::to_string(value));
        value = std::clamp(value, 0, most);
    };
    constexpr std::int32_t kBattleMissions = 10;
    check("rank", pilot.rank, 24);
    const auto check_selection = [&](auto& selection) {
        check("team", selection.team, 9);
        check("game type", selection.game_type, GameType::Campaign);
    };
    check_selection(pilot.selection);
    for (CareerBlock& career : pilot.careers) check_selection(career.selection);
    check("career", pilot.career_faction, Faction::Kelmarin);
    check("battle", pilot.battle.mission_counter, kBattleMissions);
    for (auto* battles : {&pilot.solo_battles, &pilot.network_battles})
        for (BattleRecord& battle : *battles)
            check("stored battle", battle.state.mission_counter, kBattleMissions);

    const auto end_text = [](std::span<char> text) { text.back() = '\0'; };
    end_text(pilot.rank_title);
    end_text(pilot.selection.game_name);
    end_text(pilot.selection.default_game_name);
    for (LaunchSlot& slot : pilot.slots) {
        end_text(slot.launch_text);
        end_text(slot.name);
    }
}

void SetFirstRank()
{
    constexpr int kFirstRank = 2, kRankTitles = 122;
    pilot.rank = kFirstRank;
    SetText(pilot.rank_title, GetFrontText(kRankTitles + kFirstRank));
}

void NameGameAfterPilot()
{
    constexpr int kGameSuffix = 470;
    const std::string name = std::string(GetText(pilot.name)) + GetFrontText(kGameSuffix);
    SetText(pilot.selection.game_name, name);
    SetText(pilot.selection.default_game_name, name);
}

// A name that neither file of another pilot has.
std::string FindFreeFile(std::string_view name)
{
    for (int number = 0;; ++number) {
        std::string file = std::string(name) + std::to_string(number);
        if (!platform::FindFile(file + kRecordEnding) && !platform::FindFile(file + kCareerEnding))
            return file;
    }
}

bool WriteOrReport(const std::string& file, std::span<const std::uint8_t> bytes)
{
    if (platform::WriteFile(file, bytes)) return true;
    ReportPilotFault(file + " cannot be written");
    return false;
}

}  // namespace

bool IsPilotNameCharacter(char character)
{
    constexpr std::string_view kRefused = "\\*$~|:<>?/\"";
    const bool control = static_cast<unsigned char>(character) < ' ';
    return !control && kRefused.find(character) == kRefused.npos;
}

std::vector<PilotFile> ListPilots()
{
    std::vector<PilotFile> pilots;
    for (const std::string ending : {kCareerEnding, kRecordEnding}) {
        for (const std::string& name : platform::ListFiles("", ending)) {
            const std::string file = name.substr(0, name.size() - ending.size());
            const auto is_listed = [&](const PilotFile& pilot_file) {
                return platform::IsSameName(pilot_file.file, file);
            };
            if (std::ranges::none_of(pilots, is_listed))
                pilots.push_back({FindNameOfFile(file), file});
        }
    }
    std::ranges::sort(pilots, {}, &PilotFile::file);
    return pilots;
}

const std::string& GetCurrentPilotFile()
{
    return current_file;
}

void ClearPilot()
{
    pilot = {};
    current_file.clear();
}

bool CreatePilot(std::string_view name)
{
    ClearPilot();
    if (!IsPilotName(name)) return false;
    SetText(pilot.name, name);
    SetFirstRank();
    NameGameAfterPilot();
    SelectFirstMissions();
    current_file = FindFreeFile(name);
    if (SavePilot()) return true;
    ClearPilot();
    return false;
}

bool LoadPilot(const std::string& file)
{
    ClearPilot();
    const auto record = ReadWhole(file + kRecordEnding, kPilotFileSize);
    const auto career = ReadWhole(file + kCareerEnding, kCareerFileSize);
    if (!record && !career) return false;

    if (record) {
        std::ranges::copy(*record, GetPilotBytes(pilot).begin());
    } else {
        SetFirstRank();
        SelectFirstMissions();
    }
    if (career) TakeCareer(pilot, *career);
    if (!IsPilotName(GetText(pilot.name))) {
        ReportPilotFault(file + " is damaged: it holds no pilot's name");
        ClearPilot();
        return false;
    }
    CheckRecord(file);
    if (!record) NameGameAfterPilot();
    current_file = file;
    return true;
}

bool LoadPilotByName(std::string_view name)
{
    for (const PilotFile& candidate : ListPilots())
        if (platform::IsSameName(candidate.name, name)) return LoadPilot(candidate.file);
    ClearPilot();
    return false;
}

bool SavePilot()
{
    if (current_file.empty()) return false;
    if (!WriteOrReport(current_file + kRecordEnding, GetPilotBytes(pilot))) return false;
    const std::string career = current_file + kCareerEnding;
    auto old = platform::ReadFile(career);
    return WriteOrReport(career,
                         MergeCareer(pilot, old ? std::move(*old) : std::vector<std::uint8_t>()));
}

bool SavePilotAndConfig()
{
    const bool saved = SavePilot();
    return WriteConfig() && saved;
}

bool DeletePilot()
{
    if (current_file.empty()) return false;
    const std::string files[] = {current_file + kRecordEnding, current_file + kCareerEnding};
    for (const std::string& file : files) platform::DeleteFile(file);
    ClearPilot();
    return std::ranges::none_of(
        files, [](const std::string& file) { return platform::FindFile(file).has_value(); });
}
