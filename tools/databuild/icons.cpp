// The icons of the map: two lists of four blocks, one block for each colour of a side.
#include <algorithm>

#include "formats.h"
#include "picture.h"
#include "render/run_image.h"
#include "scene/map_labels.h"
#include "table.h"

namespace {

constexpr std::size_t kMostBytes = 31060;  // the format's limit; the game has none

// Counts colours from the icon's lowest one, so that a short run of any of them takes one byte.
void AppendIcon(const Picture& icon, Bytes& list)
{
    int base = 255;
    for (int color : icon.pixels)
        if (color) base = std::min(base, color);
    const Bytes codes =
        EncodeRunImage(icon.pixels, icon.width, icon.height, RunDialect::Screen, base);
    list.insert(list.end(), codes.begin(), codes.end());
}

void MakeIconList(Job& job, const std::string& set, const std::string& output)
{
    const Source source = job.Read("art/flight/icons.tsv");
    const Table table(source);
    const Picture sheet = ReadPicture(job.Read("art/flight/icons/" + set + ".png"));
    Bytes list;
    for (int block = 0; block < kIconBlocks; ++block) {
        int icon = 0;
        for (const Table::Row& row : table) {
            if (row.Text("set") != set) continue;
            row.ExpectNumber("icon", icon++);
            const PictureArea area{row.Number("x"),
                                   row.Number("y") + sheet.height / kIconBlocks * block,
                                   row.Number("width", 1), row.Number("height", 1)};
            if (sheet.Contains(area)) {
                AppendIcon(sheet.Cut(area), list);
            } else {
                row.Complain("the icon lies outside its sheet");
            }
        }
        if (icon != kIconsInBlock)
            source.Complain(
                0, "the set " + set + " has not " + std::to_string(kIconsInBlock) + " icons");
    }
    if (list.size() > kMostBytes)
        source.Complain(0, "the icons of set " + set + " need too much room");
    job.Write(output, std::move(list));
}

}  // namespace

void PlanIcons(Plan& plan)
{
    if (!plan.Has("art/flight/icons.tsv")) return;
    for (const auto& [set, output] :
         {std::pair("640", "RESOURCE/icons640.ico"), {"320", "RESOURCE/mapicons.ico"}})
        plan.Add(output,
                 [set = set, output = output](Job& job) { MakeIconList(job, set, output); });
}
