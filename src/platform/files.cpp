#include "platform/files.h"

#include <algorithm>
#include <cstdlib>
#include <dirent.h>
#include <fcntl.h>
#include <fstream>
#include <memory>
#include <pwd.h>
#include <set>
#include <strings.h>
#include <unistd.h>

namespace platform {

namespace fs = std::filesystem;

namespace {

std::optional<DataRoots> data_roots;

fs::path GetVariable(const char* name)
{
    const char* value = std::getenv(name);
    return value ? value : "";
}

fs::path FindHome()
{
    if (fs::path home = GetVariable("HOME"); !home.empty()) return home;
    const passwd* user = getpwuid(getuid());
    return user ? user->pw_dir : ".";
}

fs::path FindWritableRoot()
{
    if (fs::path root = GetVariable("DRAVOLIS_HOME"); !root.empty()) return root;
    if (fs::path data = GetVariable("XDG_DATA_HOME"); data.is_absolute()) return data / "dravolis";
    return FindHome() / ".local/share/dravolis";
}

// The data lie beside the program, where an installation puts them, or beside the folder that the
// program shares with other tools. Where there are none, the first of these places is named.
fs::path FindOwnData()
{
    if (fs::path root = GetVariable("DRAVOLIS_DATA"); !root.empty()) return root;
    std::error_code error;
    const fs::path folder = fs::read_symlink("/proc/self/exe", error).parent_path();
    const fs::path above = folder.parent_path();
    for (const fs::path& place : {folder / "data", above / "share/games/dravolis", above / "data"})
        if (fs::is_directory(place, error)) return place;
    return folder / "data";
}

using Elements = std::vector<std::string>;

// The folders of a name and the file, or nothing when the name could lead out of its root.
std::optional<Elements> SplitName(std::string_view name)
{
    constexpr std::string_view kSeparators = "/\\";
    constexpr std::string_view kNeverInNames(":\0", 2);
    if (name.find_first_of(kNeverInNames) != name.npos) return {};
    if (!name.empty() && kSeparators.find(name.front()) != kSeparators.npos) return {};

    Elements elements;
    while (!name.empty()) {
        const std::size_t length = std::min(name.find_first_of(kSeparators), name.size());
        const std::string_view element = name.substr(0, length);
        name.remove_prefix(std::min(length + 1, name.size()));
        if (element == "..") return {};
        if (!element.empty() && element != ".") elements.emplace_back(element);
    }
    return elements;
}

// The entry of a folder with this name: letter by letter if there is one, else in any letter case.
std::optional<fs::path> FindEntry(const fs::path& folder, const std::string& name)
{
    std::error_code error;
    fs::path exact = folder / name;
    if (fs::exists(fs::symlink_status(exact, error))) return exact;

    std::string found;
    const std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.c_str()), closedir);
    while (const dirent* entry = entries ? readdir(entries.get()) : nullptr) {
        if (IsSameName(entry->d_name, name) && (found.empty() || entry->d_name < found))
            found = entry->d_name;
    }
    if (found.empty()) return {};
    return folder / found;
}

bool IsInside(const fs::path& path, const fs::path& root)
{
    return std::mismatch(root.begin(), root.end(), path.begin(), path.end()).first == root.end();
}

// Where an entry leads without any link, if that is inside the root. The root is free of links.
std::optional<fs::path> FollowLinks(const fs::path& entry, const fs::path& root)
{
    std::error_code error;
    if (!fs::is_symlink(fs::symlink_status(entry, error))) return entry;
    fs::path target = fs::canonical(entry, error);
    if (error || !IsInside(target, root)) return {};
    return target;
}

enum class MissingFolders { Stay, Make };

std::optional<fs::path> Resolve(const fs::path& root, std::span<const std::string> elements,
                                MissingFolders missing = MissingFolders::Stay)
{
    std::error_code error;
    const fs::path top = fs::canonical(root, error);
    if (error) return {};

    fs::path path = top;
    for (const std::string& element : elements) {
        std::optional<fs::path> entry = FindEntry(path, element);
        if (!entry && missing == MissingFolders::Make &&
            fs::create_directory(path / element, error))
            entry = path / element;
        if (entry) entry = FollowLinks(*entry, top);
        if (!entry) return {};
        path = *entry;
    }
    return path;
}

// Where a file of the writable root is, or will be. A link in its place is not followed.
std::optional<fs::path> FindWritablePath(std::string_view name, MissingFolders missing)
{
    const auto elements = SplitName(name);
    if (!elements || elements->empty()) return {};
    const std::string& file = elements->back();
    const std::span<const std::string> folders(elements->data(), elements->size() - 1);

    const auto folder = Resolve(GetDataRoots().writable, folders, missing);
    if (!folder) return {};
    return FindEntry(*folder, file).value_or(*folder / file);
}

std::vector<fs::path> GetRoots(Places places)
{
    const DataRoots& roots = GetDataRoots();
    std::vector<fs::path> list;
    if (places != Places::Disc) list = {roots.writable, roots.own, roots.base};
    if (places != Places::Local && !roots.disc.empty())
        list.insert(list.end(), {roots.disc / "Kestrovane", roots.disc});
    return list;
}

struct ComesFirst {
    bool operator()(const std::string& a, const std::string& b) const
    {
        return strcasecmp(a.c_str(), b.c_str()) < 0;
    }
};

bool EndsWith(std::string_view name, std::string_view ending)
{
    return name.size() >= ending.size() &&
           IsSameName(name.substr(name.size() - ending.size()), ending);
}

// Everything is on the disk when this returns true, not only on its way there. The player's files
// are his alone: passwords are among the settings.
bool WriteWhole(const fs::path& path, std::span<const std::uint8_t> bytes)
{
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    if (file < 0) return false;
    while (!bytes.empty()) {
        const ssize_t written = write(file, bytes.data(), bytes.size());
        if (written <= 0) break;
        bytes = bytes.subspan(static_cast<std::size_t>(written));
    }
    const bool stored = bytes.empty() && fsync(file) == 0;
    return (close(file) == 0) && stored;
}

}  // namespace

DataRoots FindDataRoots()
{
    return {FindWritableRoot(), FindOwnData(), GetVariable("DRAVOLIS_BASE"),
            GetVariable("DRAVOLIS_DISC")};
}

void SetDataRoots(const DataRoots& roots)
{
    data_roots = roots;
}

const DataRoots& GetDataRoots()
{
    if (!data_roots) data_roots = FindDataRoots();
    return *data_roots;
}

std::optional<fs::path> FindFile(std::string_view name, Places places)
{
    const auto elements = SplitName(name);
    if (!elements) return {};
    for (const fs::path& root : GetRoots(places)) {
        std::error_code error;
        const auto path = Resolve(root, *elements);
        if (path && fs::is_regular_file(*path, error)) return path;
    }
    return {};
}

std::optional<std::vector<std::uint8_t>> ReadFile(std::string_view name, Places places)
{
    const auto path = FindFile(name, places);
    if (!path) return {};
    std::ifstream file(*path, std::ios::binary | std::ios::ate);
    if (!file) return {};
    std::vector<std::uint8_t> bytes(static_cast<std::size_t>(file.tellg()));
    file.seekg(0);
    file.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    if (!file) return {};
    return bytes;
}

bool WriteFile(std::string_view name, std::span<const std::uint8_t> bytes)
{
    std::error_code error;
    fs::create_directories(GetDataRoots().writable, error);
    const auto path = FindWritablePath(name, MissingFolders::Make);
    if (!path) return false;
    const fs::path unfinished = path->native() + ".new";
    if (WriteWhole(unfinished, bytes))
        fs::rename(unfinished, *path, error);
    else
        error = std::make_error_code(std::errc::io_error);
    if (!error) return true;
    fs::remove(unfinished, error);
    return false;
}

bool DeleteFile(std::string_view name)
{
    const auto path = FindWritablePath(name, MissingFolders::Stay);
    return path && unlink(path->c_str()) == 0;
}

std::vector<std::string> ListFiles(std::string_view folder, std::string_view ending)
{
    const auto elements = SplitName(folder);
    if (!elements) return {};
    std::set<std::string, ComesFirst> found;  // of two equal names that of the first root stays
    for (const fs::path& root : GetRoots(Places::All)) {
        const auto path = Resolve(root, *elements);
        if (!path) continue;
        std::error_code error;
        for (const auto& entry : fs::directory_iterator(*path, error)) {
            const std::string name = entry.path().filename();
            if (EndsWith(name, ending) && entry.is_regular_file(error)) found.insert(name);
        }
    }
    std::vector<std::string> names(found.begin(), found.end());
    std::sort(names.begin(), names.end());
    return names;
}

std::string FindFreeName(std::string_view before_number, std::string_view ending)
{
    for (int number = 0;; ++number) {
        std::string name(before_number);
        name.append(std::to_string(number)).append(ending);
        if (!FindFile(name, Places::Local)) return name;
    }
}

bool IsDerivedFileCurrent(std::string_view derived, std::string_view source)
{
    const auto derived_path = FindFile(derived);
    const auto source_path = FindFile(source);
    if (!derived_path) return false;
    if (!source_path) return true;
    std::error_code error;
    return fs::last_write_time(*source_path, error) <= fs::last_write_time(*derived_path, error);
}

bool IsSameName(std::string_view a, std::string_view b)
{
    return a.size() == b.size() && strncasecmp(a.data(), b.data(), a.size()) == 0;
}

}  // namespace platform
