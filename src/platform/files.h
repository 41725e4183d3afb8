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

// The roots of this user and this installation. DRAVOLIS_HOME, DRAVOLIS_DATA, DRAVOLIS_BASE and
// DRAVOLIS_DISC name others.
DataRoots FindDataRoots();
void SetDataRoots(const DataRoots& roots);
const DataRoots& GetDataRoots();

enum class Places : std::uint8_t { All, Local, Disc };  // Local: all but the disc

std::optional<std::filesystem::path> FindFile(std::string_view name, Places places = Places::All);
std::optional<std::vector<std::uint8_t>> ReadFile(std::string_view name,
                                                  Places places = Places::All);
bool WriteFile(std::string_view name, std::span<const std::uint8_t> bytes);
bool DeleteFile(std::string_view name);  // of the writable root

// "msglog7.txt" when seven such files are there already, from 0 on. The disc doesn't count.
std::string FindFreeName(std::string_view before_number, std::string_view ending);

// The names of all files of a folder ("" is the root itself) with this ending, each once, sorted.
std::vector<std::string> ListFiles(std::string_view folder, std::string_view ending);

// False when the derived file is missing or its source is newer: it must be made again.
bool IsDerivedFileCurrent(std::string_view derived, std::string_view source);

bool IsSameName(std::string_view a, std::string_view b);  // without regard to letter case

}  // namespace platform
