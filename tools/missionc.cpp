// missionc SOURCE... -o FOLDER: makes mission files (".zun") of mission sources (".msn").
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <set>
#include <vector>

#include "base/text_lines.h"
#include "missions/compiler.h"

namespace fs = std::filesystem;

namespace {

// Reads, compiles and writes one mission. After a mistake in the source nothing is written, and an
// older file in the folder stays as it was.
bool CompileFile(const fs::path& source, const fs::path& folder)
{
    std::ifstream in(source, std::ios::binary);
    // Some systems let a directory be opened as a stream, so that case is tested by itself.
    if (!in || fs::is_directory(source)) {
        std::cerr << source.string() << ": cannot be read\n";
        return false;
    }
    const std::string text{std::istreambuf_iterator<char>(in), {}};
    const CompiledMission compiled = CompileMission(text);
    for (const auto& [line, what] : compiled.mistakes)
        std::cerr << source.string() << (line ? ':' + std::to_string(line) : "") << ": " << what
                  << '\n';
    if (!compiled.mistakes.empty()) return false;

    const fs::path file = folder / source.filename().replace_extension(".zun");
    const std::vector<std::uint8_t> bytes = WriteMissionFile(compiled.mission);
    std::ofstream out(file, std::ios::binary | std::ios::trunc);
    out.write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
    // The stream buffers, so a full disk may not show before the flush. A file that could not be
    // opened fails here too.
    if (out.flush()) return true;
    std::cerr << file.string() << ": cannot be written\n";
    return false;
}

}  // namespace

int main(int argc, char** argv)
{
    std::vector<fs::path> sources;
    fs::path folder;
    for (int i = 1; i < argc; ++i) {
        // An "-o" at the very end has no folder to take and counts as a source.
        if (std::string_view(argv[i]) == "-o" && i + 1 < argc) {
            folder = argv[++i];
        } else {
            sources.emplace_back(argv[i]);
        }
    }
    if (sources.empty() || folder.empty()) {
        std::cerr << "missionc SOURCE... -o FOLDER\n"
                     "Makes a mission file (.zun) of each mission source (.msn).\n";
        return 2;
    }
    std::error_code error;
    // A failure is not reported here; it shows when a file cannot be written into the folder.
    fs::create_directories(folder, error);
    bool all_made = true;
    std::set<std::string> names;  // the game finds files in any letter case
    for (const fs::path& source : sources) {
        const bool is_new = names.insert(LowerCase(source.stem().string())).second;
        if (!is_new) std::cerr << source.string() << ": another source has this name\n";
        // The && keeps a second source of the same name from overwriting the first one's file,
        // while &= still lets the sources after a failed one be compiled.
        all_made &= is_new && CompileFile(source, folder);
    }
    return all_made ? 0 : 1;
}
