// Where the game's files lie. Names are written as the game writes them, with backslashes and in
// any letter case; only here do they become paths, and none leaves its root: not by "..", not as an
// absolute name, not through a link.
//
// Reading looks in the writable root, the program's own data, the base game's directory and the
// disc, in this order. Writing always goes to the writable root: the old file stays whole until the
// new one is.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct DataRoots {
    std::filesystem::path writable, own, base, disc;  // base and disc may be empty: none
};

// Returns the roots of this user and this installation. DRAVOLIS_HOME, DRAVOLIS_DATA, DRAVOLIS_BASE
// and DRAVOLIS_DISC name others.
DataRoots FindDataRoots();
void SetDataRoots(const DataRoots& roots);
const DataRoots& GetDataRoots();

enum class Places : std::uint8_t { All, Local, Disc, Writable, Base };  // Local: all but the disc

// Every `fault` below is a sentence for the player, with the file's whole path and the system's
// reason.

// A file's bytes, or why there are none. An unreadable file must not be taken for a missing one: it
// may be all that a player has.
struct FileBytes : std::optional<std::vector<std::uint8_t>> {
    bool missing = false;
    std::string fault{};

    bool IsUnreadable() const { return !has_value() && !missing; }
};

struct FileChange {
    std::string fault{};  // empty when the change is made

    explicit operator bool() const { return fault.empty(); }
};

std::optional<std::filesystem::path> FindFile(std::string_view name, Places places = Places::All);
FileBytes ReadFile(std::string_view name, Places places = Places::All);
FileChange WriteFile(std::string_view name, std::span<const std::uint8_t> bytes);
// Deletes a file of the writable root. A missing file is no fault.
FileChange DeleteFile(std::string_view name);

// Replaces two files as one. Wherever the program stops, both are old or both are new once
// FinishFilePair has run, so it must run before either is read or replaced again.
FileChange WriteFilePair(std::string_view first, std::span<const std::uint8_t> first_bytes,
                         std::string_view second, std::span<const std::uint8_t> second_bytes);
FileChange FinishFilePair(std::string_view first, std::string_view second);

// Returns the whole path of a file for a message, or its name when no place has it.
std::string DescribeFile(std::string_view name);
// Words the fault of a file whose bytes its reader refuses.
std::string DescribeDamage(std::string_view name, std::string_view reason);

// Returns the first numbered name that no file has: "msglog7.txt" when 0 to 6 are taken. Files on
// the disc do not count.
std::string FindFreeName(std::string_view before_number, std::string_view ending);

// The names of all files of a folder ("" is the root itself) with this ending, each once, sorted.
// With a fault one of the folders could not be listed, and the names are those of the others.
struct FileList : std::vector<std::string> {
    std::string fault{};
};
FileList ListFiles(std::string_view folder, std::string_view ending);

bool IsSameName(std::string_view a, std::string_view b);  // without regard to letter case

}  // namespace platform
