// The pictures of the menus, their lists, and the list of the models that the menus show.
#include <algorithm>
#include <map>

#include "base/bmp_file.h"
#include "base/text_lines.h"
#include "formats.h"
#include "picture.h"
#include "table.h"
#include "world/objects/type_tables.h"

namespace {

const std::string kFolder = "art/frontend/";
const std::string kPictures = kFolder + "pictures.tsv";

// "backdrops/wait.png" is "frontres\wait.bmp" for the game.
std::string GetBmpName(std::string_view picture)
{
    return "frontres\\" + GetStem(picture) + ".bmp";
}

Bytes MakeBitmap(const Source& source)
{
    Picture picture = ReadPicture(source);
    Bitmap bitmap;
    bitmap.width = picture.width;
    bitmap.height = picture.height;
    bitmap.pixels = std::move(picture.pixels);
    std::ranges::copy(picture.palette, bitmap.palette.begin());
    return MakeBmpFile(bitmap);
}

// A line has a file, a name, and whether the game may encode the picture when it loads it. The game
// skips the first line.
void MakeBitmapLists(Job& job)
{
    const Table table(job.Read(kPictures));
    std::map<std::string, std::string> lists;
    for (const Table::Row& row : table) {
        const std::string list(row.Text("list"));
        if (list == "-") continue;
        std::string& lines = lists.try_emplace(list, "file, name, encode\n").first->second;
        std::string_view names = row.Text("names");
        for (std::string_view name; !(name = TakeWord(names)).empty();) {
            lines += GetBmpName(row.Text("file")) + ' ' + std::string(name) + ' ';
            lines += std::to_string(row.Number("encoded", 0, 1)) + '\n';
        }
    }
    for (const auto& [list, lines] : lists)
        job.Write("frontres/" + list, {lines.begin(), lines.end()});
}

// Tells of each object type whether the craft review has a name for it.
std::vector<bool> FindDescribedTypes(const Source& source)
{
    constexpr int kLinesOfType = 5;         // the first one is the name
    std::vector<bool> described = {false};  // for type 0, which the file leaves out
    TextLines lines(source.Content());
    for (int count = 0; const auto line = lines.Next();)
        if (!line->starts_with("//") && count++ % kLinesOfType == 0)
            described.push_back(!line->empty());
    return described;
}

// Lists the models in the order in which the craft review shows them: first the craft that players
// fly, then all others that it can describe.
void MakeModelList(Job& job)
{
    constexpr int kPlayerCraft[] = {kHackle, kDredge, kBarb,   kSwivel, kFinial,
                                    kQuoin,  kCorbel, kLancet, kFid,    kPlinth};
    std::map<std::pair<int, int>, std::string> files;
    const Table graphics(job.Read("graphics_lists.tsv"));
    for (const Table::Row& row : graphics)
        if (row.Text("content") == "model")
            files[{row.Number("list"), row.Number("line")}] = row.Text("file_640");

    const std::vector<bool> described = FindDescribedTypes(job.Read("specdesc.txt"));
    std::map<int, std::string> models;
    const Table types(job.Read("object_types.tsv"));
    for (const Table::Row& row : types) {
        const auto type = static_cast<std::size_t>(row.Number("type"));
        const auto file = files.find({row.Number("graphics_kind"), row.Number("graphics_index")});
        if (file != files.end() && type < described.size() && described[type])
            models[static_cast<int>(type)] = file->second;
    }

    std::string list;
    const auto add = [&list](int type, const std::string& file) {
        list += file + ' ' + std::to_string(type) + '\n';
    };
    for (int type : kPlayerCraft) add(type, models[type]);
    for (const auto& [type, file] : models)
        if (!std::ranges::count(kPlayerCraft, type)) add(type, file);
    job.Write("frontres/frntspec.lst", {list.begin(), list.end()});
}

}  // namespace

void PlanPictures(Plan& plan)
{
    if (plan.Has("specdesc.txt") && plan.Has("graphics_lists.tsv"))
        plan.Add("frontres/frntspec.lst", MakeModelList);
    if (!plan.Has(kPictures)) return;
    plan.Add("frontres/*.lst", MakeBitmapLists);
    const Table table(plan.Read(kPictures));
    for (const Table::Row& row : table) {
        const std::string source = kFolder + std::string(row.Text("file"));
        const std::string output = GetBmpName(row.Text("file"));
        plan.Add(output, [=](Job& job) { job.Write(output, MakeBitmap(job.Read(source))); });
    }
}
