/*
 * Turns text lists into calls that load or free pictures and sounds, and into the table of
 * cutscenes. The bitmap and sound lists go through ReadListFile, which hands over line after line
 * until the lambda reports a damaged one. Loading and unloading parse a bitmap line in the same
 * way, so both stop at the same damaged line. The cutscene list starts with a count and gives four
 * lines to an entry, so it has its own loop, which fills front.cutscenes.
 */
#include "frontend/ui/list_files.h"

#include "base/data_file.h"
#include "base/text_lines.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/front_state.h"
#include "frontend/ui/named_bitmaps.h"

namespace {

// Calls use with every line but blank ones and the first, a heading. Stops when it returns false.
template <class Use>
bool ReadListFile(std::string_view list, Use&& use)
{
    const auto file = ReadOptionalFile(list);
    if (!file) return false;
    TextLines lines(*file);
    lines.Next();
    while (auto line = lines.Next())
        if (line->find_first_not_of(" \t") != line->npos && !use(*line)) return false;
    return true;
}

struct BitmapLine {
    std::string_view file, name;
    std::optional<int> encode;  // 1: yes; nothing in a damaged line
};
BitmapLine ReadBitmapLine(std::string_view line)
{
    BitmapLine entry;
    entry.file = TakeWord(line);
    entry.name = TakeWord(line);
    entry.encode = ParseNumber(TakeWord(line));
    return entry;
}

// ---- Cutscenes

std::optional<CutsceneEntry> ReadCutscene(TextLines& lines)
{
    const auto movie = lines.NextUncommented();
    auto numbers = lines.NextUncommented();
    const auto thumbnail = lines.NextUncommented(), title = lines.NextUncommented();
    // The lines were read in order, so a title means that the three before it were there too and
    // may be dereferenced.
    if (!title) return {};
    const auto campaign = ParseNumber(TakeWord(*numbers)), stage = ParseNumber(TakeWord(*numbers)),
               mission = ParseNumber(TakeWord(*numbers));
    if (!campaign || !stage || !mission) return {};
    return CutsceneEntry{std::string(*movie),
                         std::string(*thumbnail),
                         std::string(*title),
                         *campaign,
                         *stage,
                         *mission};
}

}  // namespace

bool LoadBitmapList(std::string_view list)
{
    return ReadListFile(list, [](std::string_view line) {
        const BitmapLine entry = ReadBitmapLine(line);
        // A picture that fails to load does not stop the list; only a missing or damaged number
        // does.
        if (entry.encode) LoadNamedBitmapEx(entry.file, entry.name, *entry.encode == 1);
        return entry.encode.has_value();
    });
}

bool UnloadBitmapList(std::string_view list)
{
    return ReadListFile(list, [](std::string_view line) {
        const BitmapLine entry = ReadBitmapLine(line);
        if (entry.encode) FreeNamedBitmap(entry.name);
        return entry.encode.has_value();
    });
}

bool LoadFrontSoundList(std::string_view list)
{
    return ReadListFile(list, [](std::string_view line) {
        const std::string_view wave = TakeWord(line), name = TakeWord(line);
        if (!name.empty()) LoadFrontSound(wave, name);
        return !name.empty();
    });
}

bool LoadCutsceneList(std::string_view list)
{
    // Comes before the file is opened, so a missing list leaves no cutscenes rather than the old
    // ones.
    front.cutscenes.clear();
    const auto file = ReadOptionalFile(list);
    if (!file) return false;
    TextLines lines(*file);
    const auto first = lines.Next();
    if (!first) return false;
    // The count is an upper limit: a list that announces 5 entries but holds 3 whole ones gives 3
    // and still returns true.
    for (int left = ParseLeadingNumber(*first); left > 0; --left) {
        auto entry = ReadCutscene(lines);
        if (!entry) break;
        front.cutscenes.push_back(std::move(*entry));
    }
    return true;
}

// The span points into front.cutscenes, so it must not be kept across a LoadCutsceneList.
std::span<const CutsceneEntry> GetCutscenes()
{
    return front.cutscenes;
}
