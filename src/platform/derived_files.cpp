#include "platform/derived_files.h"

#include <algorithm>
#include <string>

#include "platform/files.h"
#include "platform/hash.h"

namespace platform {

namespace fs = std::filesystem;

namespace {

std::string GetStampName(std::string_view name)
{
    return std::string(name) + ".made";
}

std::string MakeStampLine(std::span<const std::uint8_t> bytes)
{
    return std::to_string(HashBytes(bytes)) + '\n';
}

std::string ReadStamp(std::string_view name)
{
    const FileBytes stamp = ReadFile(GetStampName(name), Places::Writable);
    return stamp ? std::string(stamp->begin(), stamp->end()) : std::string();
}

bool IsStamped(std::string_view name, const FileBytes& file)
{
    return file && ReadStamp(name).starts_with(MakeStampLine(*file));
}

bool ComesWithProgram(const fs::path& path)
{
    std::error_code error;
    const fs::path own = fs::canonical(GetDataRoots().own, error);
    return !error && path.native().starts_with((own / "").native());  // with a closing slash
}

}  // namespace

bool IsDerivedFileCurrent(std::string_view derived, std::string_view source)
{
    const auto derived_path = FindFile(derived), source_path = FindFile(source);
    if (!derived_path) return false;
    if (!source_path) return true;
    std::error_code error;
    const bool is_source_newer =
        fs::last_write_time(*source_path, error) > fs::last_write_time(*derived_path, error);
    if (ComesWithProgram(*derived_path)) return !is_source_newer;
    const FileBytes original = ReadFile(source);
    if (!is_source_newer && original &&
        ReadStamp(derived).ends_with('\n' + MakeStampLine(*original)))
        return true;
    // Without a stamp that fits it is the player's own.
    return !IsStamped(derived, ReadFile(derived, Places::Writable));
}

void WriteDerivedFile(std::string_view name, std::span<const std::uint8_t> bytes,
                      std::string_view source)
{
    const FileBytes old = ReadFile(name, Places::Writable);
    // A file that was cut short holds nothing that the whole one lacks.
    const bool is_cut_short =
        old && old->size() < bytes.size() && std::ranges::equal(*old, bytes.first(old->size()));
    const bool may_be_replaced = old.missing || is_cut_short || IsStamped(name, old);
    if (!may_be_replaced) return;  // it is the player's, or unreadable
    const FileBytes original = ReadFile(source);
    const std::string stamp =
        MakeStampLine(bytes) + (original ? MakeStampLine(*original) : std::string());
    // Without its stamp the file would pass for the player's, and never follow its source again.
    if (WriteFile(name, bytes) &&
        !WriteFile(GetStampName(name),
                   {reinterpret_cast<const std::uint8_t*>(stamp.data()), stamp.size()}))
        DeleteFile(name);
}

bool WasDerivedHere(std::string_view name)
{
    return FindFile(GetStampName(name), Places::Writable).has_value();
}

}  // namespace platform
