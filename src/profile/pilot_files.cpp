#include "profile/pilot_files.h"

#include <algorithm>
#include <fstream>
#include <utility>

#include "base/bytes.h"
#include "base/reports.h"
#include "base/text_table.h"
#include "platform/files.h"
#include "profile/career_file.h"
#include "profile/pilot_check.h"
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

// A damaged pilot goes by the name of the files.
std::string FindNameOfFile(const std::string& file)
{
    std::string name = ReadName(file + kCareerEnding);
    if (name.empty()) name = ReadName(file + kRecordEnding);
    return name.empty() ? file : name;
}

// One of a pilot's two files.
struct PilotPart {
    std::string file;
    platform::FileBytes bytes;
    bool is_writable;      // it lies where the next save goes
    std::string damage{};  // empty: none

    bool IsSound() const { return bytes && damage.empty(); }
};

// The writable root is asked alone first: a fault there must not bring up an older copy elsewhere.
PilotPart ReadPart(const std::string& file, std::size_t size)
{
    PilotPart part{file, platform::ReadFile(file, platform::Places::Writable), true};
    if (part.bytes.missing) part = {file, platform::ReadFile(file), false};
    if (!part.bytes) return part;
    const std::vector<std::uint8_t>& bytes = *part.bytes;
    if (bytes.size() != size)
        part.damage =
            "it has " + std::to_string(bytes.size()) + " bytes instead of " + std::to_string(size);
    else if (!IsPilotName(GetText(
                 std::span(reinterpret_cast<const char*>(bytes.data()), sizeof pilot.name))))
        part.damage = "it holds no pilot's name";
    return part;
}

// This and CanRead also report what went wrong.
bool Succeeds(const platform::FileChange& change)
{
    if (!change) ReportFileFault(change.fault);
    return static_cast<bool>(change);
}

bool CanRead(const PilotPart& part)
{
    if (part.bytes.IsUnreadable()) ReportFileFault(part.bytes.fault);
    return !part.bytes.IsUnreadable();
}

// Reports a damaged file and keeps it under another name. Returns false when that fails: nothing
// may be saved in its place then.
bool PutAsideIfDamaged(const PilotPart& part)
{
    if (part.damage.empty()) return true;
    const std::string fault = platform::DescribeFile(part.file) + " is damaged: " + part.damage;
    if (!part.is_writable) {
        ReportFileFault(fault);
        return true;
    }
    const std::string aside = platform::FindFreeName(part.file + ".damaged", "");
    const platform::FileChange kept = platform::WriteFile(aside, *part.bytes);
    ReportFileFault(fault + (kept ? ". It is kept as " + aside : "; " + kept.fault));
    return static_cast<bool>(kept);
}

// Brings the two files into step after a save that was cut short.
bool FinishLastSave(const std::string& file)
{
    return Succeeds(platform::FinishFilePair(file + kRecordEnding, file + kCareerEnding));
}

void SetFirstRank()
{
    pilot.rank = kNewPilotsRank;
    SetText(pilot.rank_title, GetRankTitle(kNewPilotsRank));
}

void NameGameAfterPilot()
{
    const std::string name = MakeGameName();
    SetText(pilot.selection.game_name, name);
    SetText(pilot.selection.default_game_name, name);
}

// Returns a name that neither file of another pilot has, or an empty one when that cannot be told:
// what one look-up misses may still be there, and be all that a pilot has.
std::string FindFreeFile(std::string_view name)
{
    for (int number = 0;; ++number) {
        std::string file = std::string(name) + std::to_string(number);
        if (platform::FindFile(file + kRecordEnding) || platform::FindFile(file + kCareerEnding))
            continue;
        const platform::FileBytes record = platform::ReadFile(file + kRecordEnding);
        const platform::FileBytes career = platform::ReadFile(file + kCareerEnding);
        if (record.missing && career.missing) return file;
        for (const platform::FileBytes* part : {&record, &career}) {
            if (!part->IsUnreadable()) continue;
            ReportFileFault(part->fault);
            return {};
        }
    }
}

bool WritePilot(const PilotPart& old_career)
{
    const auto career =
        MakeCareerFile(pilot, old_career.bytes.value_or(std::vector<std::uint8_t>()));
    return Succeeds(platform::WriteFilePair(current_file + kRecordEnding, GetPilotBytes(pilot),
                                            old_career.file, career));
}

// Fills the record from the parts that are sound, and notes in each what was wrong with its values.
void TakeParts(PilotPart& record, PilotPart& career)
{
    const bool has_record = record.IsSound();
    if (has_record) {
        std::ranges::copy(*record.bytes, GetPilotBytes(pilot).begin());
        record.damage = MendPilotRecord(pilot);
    } else {
        SetFirstRank();
        SelectFirstMissions();
    }
    if (career.IsSound()) {
        ReadCareerFile(pilot, *career.bytes);
        career.damage = MendPilotRecord(pilot);
    }
    if (!has_record) NameGameAfterPilot();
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
    static std::string reported_fault;
    std::vector<PilotFile> pilots;
    for (const std::string ending : {kCareerEnding, kRecordEnding}) {
        const platform::FileList names = platform::ListFiles("", ending);
        if (!names.fault.empty() && names.fault != std::exchange(reported_fault, names.fault))
            ReportFileFault(names.fault);
        for (const std::string& name : names) {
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

std::string MakeGameName()
{
    constexpr int kGameSuffix = 470;
    return std::string(GetText(pilot.name)) + GetFrontText(kGameSuffix);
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
    if (!FinishLastSave(file)) return false;
    PilotPart record = ReadPart(file + kRecordEnding, kPilotFileSize);
    PilotPart career = ReadPart(file + kCareerEnding, kCareerFileSize);
    if (!CanRead(record) || !CanRead(career)) return false;
    if (!record.IsSound() && !career.IsSound()) {
        for (const PilotPart* part : {&record, &career})
            if (part->bytes && PutAsideIfDamaged(*part)) Succeeds(platform::DeleteFile(part->file));
        return false;
    }

    TakeParts(record, career);
    if (!PutAsideIfDamaged(record) || !PutAsideIfDamaged(career)) {
        ClearPilot();
        return false;
    }
    current_file = file;
    if (!record.damage.empty() || !career.damage.empty()) WritePilot(career);
    return true;
}

bool LoadPilotByName(std::string_view name)
{
    const std::vector<PilotFile> pilots = ListPilots();
    // A pilot whose files cannot be read is listed by their name, which has a number at its end.
    for (const std::string& listed : {std::string(name), std::string(name) + '0'})
        for (const PilotFile& candidate : pilots)
            if (platform::IsSameName(candidate.name, listed) &&
                (listed == name || candidate.name == candidate.file))
                return LoadPilot(candidate.file);
    ClearPilot();
    return false;
}

bool SavePilot()
{
    if (current_file.empty() || !FinishLastSave(current_file)) return false;
    const PilotPart career = ReadPart(current_file + kCareerEnding, kCareerFileSize);
    return CanRead(career) && PutAsideIfDamaged(career) && WritePilot(career);
}

bool SavePilotAndConfig()
{
    const bool saved = SavePilot();
    return WriteConfig() && saved;
}

bool DeletePilot()
{
    if (current_file.empty() || !FinishLastSave(current_file)) return false;
    // The record goes last: it is the whole pilot, should the career's deletion be all that works.
    const std::string files[] = {current_file + kCareerEnding, current_file + kRecordEnding};
    for (const std::string& file : files)
        if (!Succeeds(platform::DeleteFile(file))) return false;
    ClearPilot();
    for (const std::string& file : files) {
        if (!platform::FindFile(file)) continue;
        ReportFileFault(platform::DescribeFile(file) +
                        " belongs to the base game and stays, so the pilot is still listed.");
        return false;
    }
    return true;
}
