#include "platform/files.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <dirent.h>
#include <fcntl.h>
#include <memory>
#include <pwd.h>
#include <set>
#include <strings.h>
#include <sys/stat.h>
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

// The data lie beside the game, in the share folder of an installation, or beside the folder of a
// tool or a test. When none of these has them, returns the first.
fs::path FindOwnData()
{
    if (fs::path root = GetVariable("DRAVOLIS_DATA"); !root.empty()) return root;
    std::error_code error;
    const fs::path folder = fs::read_symlink("/proc/self/exe", error).parent_path();
    const fs::path above = folder.parent_path();
    for (const fs::path& place : {folder / "data", above / "share/games/dravolis", above / "data"})
        if (fs::exists(place / "strings.txt", error)) return place;
    return folder / "data";
}

using Elements = std::vector<std::string>;

// Returns the name's folders and file, or nothing when the name could lead out of its root.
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

std::error_code GetLastError()
{
    return {errno, std::generic_category()};
}

bool MeansMissing(const std::error_code& error)
{
    return error == std::errc::no_such_file_or_directory || error == std::errc::not_a_directory;
}

// A search's result. Without a path and without an error the file is surely not there.
struct Found {
    std::optional<fs::path> path{};
    std::error_code error{};
};

Found NotFound(const std::error_code& error)
{
    return {.error = MeansMissing(error) ? std::error_code() : error};
}

// Finds an entry of a folder: letter by letter if there is one, else in any letter case.
Found FindEntry(const fs::path& folder, const std::string& name)
{
    std::error_code error;
    fs::path exact = folder / name;
    if (fs::exists(fs::symlink_status(exact, error))) return {exact};
    if (!MeansMissing(error)) return NotFound(error);

    const std::unique_ptr<DIR, int (*)(DIR*)> entries(opendir(folder.c_str()), closedir);
    if (!entries) return NotFound(GetLastError());
    std::string found;
    errno = 0;
    while (const dirent* entry = readdir(entries.get())) {
        if (IsSameName(entry->d_name, name) && (found.empty() || entry->d_name < found))
            found = entry->d_name;
    }
    if (found.empty()) return NotFound(GetLastError());
    return {folder / found};
}

const std::error_code kLeadsAway = std::make_error_code(std::errc::cross_device_link);

bool IsInside(const fs::path& path, const fs::path& root)
{
    return std::mismatch(root.begin(), root.end(), path.begin(), path.end()).first == root.end();
}

// Returns the entry's path with its links followed. A link that leads outside the root, or to
// nothing because its disk is away, is an error: a file that counted as missing would be replaced.
// The root itself must be free of links.
Found FollowLinks(const fs::path& entry, const fs::path& root)
{
    std::error_code error;
    const bool is_link = fs::is_symlink(fs::symlink_status(entry, error));
    if (error) return NotFound(error);
    if (!is_link) return {entry};
    fs::path target = fs::canonical(entry, error);
    if (error && !MeansMissing(error)) return {.error = error};
    if (error || !IsInside(target, root)) return {.error = kLeadsAway};
    return {target};
}

enum class MissingFolders { Stay, Make };

Found Resolve(const fs::path& root, std::span<const std::string> elements,
              MissingFolders missing = MissingFolders::Stay)
{
    if (root.empty()) return {};
    std::error_code error;
    if (missing == MissingFolders::Make) fs::create_directories(root, error);
    if (error) return {.error = error};
    const fs::path top = fs::canonical(root, error);
    if (error) return NotFound(error);

    fs::path path = top;
    for (const std::string& element : elements) {
        Found entry = FindEntry(path, element);
        if (!entry.path && !entry.error && missing == MissingFolders::Make &&
            fs::create_directory(path / element, entry.error))
            entry.path = path / element;
        if (entry.path) entry = FollowLinks(*entry.path, top);
        if (!entry.path) return entry;
        path = *entry.path;
    }
    return {path};
}

// Returns where a file of the writable root is, or will be. Follows no link in its place.
Found FindWritablePath(std::string_view name, MissingFolders missing)
{
    const auto elements = SplitName(name);
    if (!elements || elements->empty())
        return {.error = std::make_error_code(std::errc::invalid_argument)};
    const std::string& file = elements->back();
    const std::span<const std::string> folders(elements->data(), elements->size() - 1);

    const Found folder = Resolve(GetDataRoots().writable, folders, missing);
    if (!folder.path) return folder;
    const Found entry = FindEntry(*folder.path, file);
    return entry.path || entry.error ? entry : Found{*folder.path / file};
}

std::vector<fs::path> GetRoots(Places places)
{
    constexpr const char* kGameFolderOfDisc = "Kestrovane";
    const DataRoots& roots = GetDataRoots();
    if (places == Places::Writable) return {roots.writable};
    if (places == Places::Base) return {roots.base};
    std::vector<fs::path> list;
    if (places != Places::Disc) list = {roots.writable, roots.own, roots.base};
    if (places != Places::Local && !roots.disc.empty())
        list.insert(list.end(), {roots.disc / kGameFolderOfDisc, roots.disc});
    std::erase(list, fs::path());
    return list;
}

// A root that cannot be searched does not hide the later ones. When none has the file, the result
// is the first such root's error, with the path that was tried there.
Found Search(std::string_view name, Places places)
{
    const auto elements = SplitName(name);
    if (!elements) return {};
    Found failure;
    for (const fs::path& root : GetRoots(places)) {
        Found found = Resolve(root, *elements);
        if (found.path && fs::is_regular_file(*found.path, found.error)) return found;
        if (found.error && !MeansMissing(found.error) && !failure.error)
            failure = {root / name, found.error};
    }
    return failure;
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

std::string MakeFault(std::string_view verb, std::string_view file, std::string_view reason)
{
    return std::string("cannot ").append(verb).append(" ").append(file).append(": ").append(reason);
}

std::string MakeFault(std::string_view verb, const fs::path& file, const std::error_code& error)
{
    return MakeFault(
        verb, file.native(),
        error == kLeadsAway ? "it is a link that leads to no file of its folder" : error.message());
}

FileChange MakeChange(std::string_view verb, std::string_view name, const std::error_code& error)
{
    if (!error) return {};
    return {MakeFault(verb, GetDataRoots().writable / name, error)};
}

std::string ListRoots(Places places)
{
    std::string list;
    for (const fs::path& root : GetRoots(places))
        list += (list.empty() ? " in " : ", ") + root.native();
    return list;
}

// Opens a file for the time of `use`, which returns false with errno set when it fails.
template <class Use>
std::error_code WithFile(const fs::path& path, int flags, Use use)
{
    constexpr mode_t kOwnerOnly = 0600;  // passwords are among the settings
    const int file = open(path.c_str(), flags | O_CLOEXEC, kOwnerOnly);
    if (file < 0) return GetLastError();
    const std::error_code error = use(file) ? std::error_code() : GetLastError();
    return close(file) == 0 || error ? error : GetLastError();
}

std::error_code ReadWhole(const fs::path& path, std::vector<std::uint8_t>& bytes)
{
    return WithFile(path, O_RDONLY, [&](int file) {
        struct stat status;
        if (fstat(file, &status) != 0) return false;
        bytes.resize(static_cast<std::size_t>(status.st_size));
        for (std::size_t done = 0; done < bytes.size();) {
            const ssize_t count = read(file, bytes.data() + done, bytes.size() - done);
            if (count < 0) return false;
            if (count == 0) bytes.resize(done);
            done += static_cast<std::size_t>(count);
        }
        return true;
    });
}

std::error_code Remove(const fs::path& path)
{
    return unlink(path.c_str()) == 0 || errno == ENOENT ? std::error_code() : GetLastError();
}

// Everything is on the disk when this succeeds, not only on its way there. What lies in the file's
// place goes first: it may be a link, which a stranger's archive has brought, to any other file.
std::error_code WriteWhole(const fs::path& path, std::span<const std::uint8_t> bytes)
{
    if (const std::error_code error = Remove(path)) return error;
    return WithFile(path, O_WRONLY | O_CREAT | O_EXCL, [&](int file) {
        while (!bytes.empty()) {
            const ssize_t written = write(file, bytes.data(), bytes.size());
            if (written <= 0) return false;
            bytes = bytes.subspan(static_cast<std::size_t>(written));
        }
        return fsync(file) == 0;
    });
}

// Brings the file's name to the disk. File systems that have no such step answer EINVAL.
std::error_code SyncFolderOf(const fs::path& path)
{
    return WithFile(path.parent_path(), O_RDONLY | O_DIRECTORY,
                    [](int folder) { return fsync(folder) == 0 || errno == EINVAL; });
}

std::error_code Replace(const fs::path& path, const fs::path& replacement)
{
    return rename(replacement.c_str(), path.c_str()) == 0 ? SyncFolderOf(path) : GetLastError();
}

// Returns the path at which a file of a pair waits for its place.
fs::path GetWaitingPath(const fs::path& path)
{
    return path.native() + ".next";
}

Found FindPathToWrite(std::string_view name)
{
    Found found = FindWritablePath(name, MissingFolders::Make);
    if (!found.path && !found.error)  // there is no folder to write to
        found.error = std::make_error_code(std::errc::permission_denied);
    return found;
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
    Found found = Search(name, places);
    return found.error ? std::nullopt : std::move(found.path);
}

FileBytes ReadFile(std::string_view name, Places places)
{
    auto [path, error] = Search(name, places);
    if (!path) return {{}, true, MakeFault("read", name, "not found" + ListRoots(places))};
    std::vector<std::uint8_t> bytes;
    if (!error) error = ReadWhole(*path, bytes);
    if (error) return {{}, false, MakeFault("read", *path, error)};
    return {std::move(bytes)};
}

FileChange WriteFile(std::string_view name, std::span<const std::uint8_t> bytes)
{
    auto [path, error] = FindPathToWrite(name);
    if (path) {
        const fs::path unfinished = path->native() + ".new";
        error = WriteWhole(unfinished, bytes);
        if (!error) error = Replace(*path, unfinished);
        if (error) Remove(unfinished);
    }
    return MakeChange("write", name, error);
}

FileChange DeleteFile(std::string_view name)
{
    const auto [path, error] = FindWritablePath(name, MissingFolders::Stay);
    return MakeChange("delete", name, path ? Remove(*path) : error);
}

// Both files are written under their waiting names, the first one first. The pair is new from the
// moment at which the first takes its place. So a second file that waits alone is whole and due,
// and while the first still waits, neither counts.
FileChange WriteFilePair(std::string_view first, std::span<const std::uint8_t> first_bytes,
                         std::string_view second, std::span<const std::uint8_t> second_bytes)
{
    const auto write_waiting = [](std::string_view name, std::span<const std::uint8_t> bytes) {
        Found file = FindPathToWrite(name);
        if (file.path) file.error = WriteWhole(GetWaitingPath(*file.path), bytes);
        if (!file.error) file.error = SyncFolderOf(*file.path);
        return file;
    };
    const Found leader = write_waiting(first, first_bytes);
    FileChange change = MakeChange("write", first, leader.error);
    if (change) change = MakeChange("write", second, write_waiting(second, second_bytes).error);
    if (change)
        change = MakeChange("write", first, Replace(*leader.path, GetWaitingPath(*leader.path)));
    const FileChange finished = FinishFilePair(first, second);
    return change ? finished : change;
}

FileChange FinishFilePair(std::string_view first, std::string_view second)
{
    // A link is none of ours: what it leads to must stay.
    const auto find_waiting = [](std::string_view name) {
        Found file = FindWritablePath(GetWaitingPath(name).native(), MissingFolders::Stay);
        std::error_code error;
        if (file.path && !fs::is_regular_file(fs::symlink_status(*file.path, error)))
            file = NotFound(error);
        return file;
    };
    const Found leader = find_waiting(first), follower = find_waiting(second);
    if (leader.error) return MakeChange("read", first, leader.error);
    if (follower.error) return MakeChange("read", second, follower.error);

    std::error_code error;
    if (leader.path) {
        if (follower.path) error = Remove(*follower.path);
        if (!error) error = SyncFolderOf(*leader.path);
        if (!error) Remove(*leader.path);
    } else if (follower.path) {
        const Found place = FindPathToWrite(second);
        error = place.path ? Replace(*place.path, *follower.path) : place.error;
    }
    return MakeChange("write", second, error);
}

std::string DescribeFile(std::string_view name)
{
    return FindFile(name).value_or(name);
}

std::string DescribeDamage(std::string_view name, std::string_view reason)
{
    return MakeFault("read", DescribeFile(name), reason);
}

FileList ListFiles(std::string_view folder, std::string_view ending)
{
    const auto elements = SplitName(folder);
    if (!elements) return {};
    std::set<std::string, ComesFirst> found;  // of equal names, keeps that of the first root
    std::string fault;
    for (const fs::path& root : GetRoots(Places::All)) {
        auto [path, error] = Resolve(root, *elements);
        if (path) {
            for (fs::directory_iterator entry(*path, error), end; entry != end;
                 entry.increment(error)) {
                const std::string name = entry->path().filename();
                std::error_code unknown;
                if (EndsWith(name, ending) && entry->is_regular_file(unknown)) found.insert(name);
            }
        }
        if (error && !MeansMissing(error) && fault.empty())
            fault = MakeFault("list", root / folder, error);
    }
    FileList names{{found.begin(), found.end()}, fault};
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

bool IsSameName(std::string_view a, std::string_view b)
{
    return a.size() == b.size() && strncasecmp(a.data(), b.data(), a.size()) == 0;
}

}  // namespace platform
