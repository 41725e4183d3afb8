#include "platform/derived_files.h"

#include <algorithm>
#include <string>
#include <vector>

#include "platform/files.h"

namespace platform {

namespace fs = std::filesystem;

namespace {

std::string GetStampName(std::string_view name)
{
    return std::string(name) + ".made";
}

// The 64-bit FNV-1a hash, as a line of text.
std::vector<std::uint8_t> MakeStamp(std::span<const std::uint8_t> bytes)
{
    std::uint64_t hash = 0xcbf29ce484222325;
    for (const std::uint8_t byte : bytes) hash = (hash ^ byte) * 0x100000001b3;
    const std::string line = std::to_string(hash) + '\n';
    return {line.begin(), line.end()};
}

bool IsStamped(std::string_view name, const FileBytes& file)
{
    const FileBytes stamp = ReadFile(GetStampName(name), Places::Writable);
    return file && stamp && *stamp == MakeStamp(*file);
}

bool ComesWithProgram(const fs::path& path)
{
    std::error_code error;
    const fs::path own = fs::canonical(GetDataRoots().own, error);
    return !error && path.native().starts_with((own / "").native());
}

}  // namespace

bool IsDerivedFileCurrent(std::string_view derived, std::string_view source)
{
    const auto derived_path = FindFile(derived), source_path = FindFile(source);
    if (!derived_path) return false;
    if (!source_path) return true;
    std::error_code error;
    if (fs::last_write_time(*source_path, error) <= fs::last_write_time(*derived_path, error))
        return true;
    return !ComesWithProgram(*derived_path) &&
           !IsStamped(derived, ReadFile(derived, Places::Writable));
}

void WriteDerivedFile(std::string_view name, std::span<const std::uint8_t> bytes)
{
    const FileBytes old = ReadFile(name, Places::Writable);
    // A file that was cut short holds nothing that the whole one lacks.
    const bool is_cut_short =
        old && old->size() < bytes.size() && std::ranges::equal(*old, bytes.first(old->size()));
    if (!old.missing && !is_cut_short && !IsStamped(name, old)) return;
    // Without its stamp the file would pass for the player's, and never follow its source again.
    if (WriteFile(name, bytes) && !WriteFile(GetStampName(name), MakeStamp(bytes)))
        DeleteFile(name);
}

bool WasDerivedHere(std::string_view name)
{
    return FindFile(GetStampName(name), Places::Writable).has_value();
}

}  // namespace platform
