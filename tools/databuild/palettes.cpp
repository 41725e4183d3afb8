// The flight's colours, and for displays of 256 colours the moods of the missions: a mission whose
// sky shows a picture gets the colours that the picture was painted for.
#include <cstdio>
#include <map>

#include "base/palette.h"
#include "base/text_lines.h"
#include "formats.h"
#include "table.h"

namespace {

const std::string kFolder = "art/flight/";

// Reads all 256 colours, or those of a mission from kFirstMissionColor on.
void ReadColors(const Source& source, int first, Palette& palette)
{
    const Table table(source);
    int entry = first;
    for (const Table::Row& row : table) {
        row.ExpectNumber("index", entry);
        const auto part = [&row](std::string_view column) {
            return static_cast<std::uint8_t>(row.Number(column, 0, 255) >> 2);
        };
        if (entry < kPaletteSize) palette[entry] = {part("r"), part("g"), part("b")};
        ++entry;
    }
    if (entry != kPaletteSize) source.Complain(0, "the colours do not end with entry 255");
}

void AppendColor(PaletteColor color, int shift, Bytes& file)
{
    for (int part : {color.red, color.green, color.blue})
        file.push_back(static_cast<std::uint8_t>(part << shift));
}

Palette ReadGeneralPalette(Job& job)
{
    Palette palette{};
    ReadColors(job.Read(kFolder + "palette.tsv"), 0, palette);
    return palette;
}

void MakeGeneralPalette(Job& job)
{
    const Palette palette = ReadGeneralPalette(job);
    Bytes file;  // the last colour first, 8 bits each
    for (auto color = palette.rbegin(); color != palette.rend(); ++color)
        AppendColor(*color, 2, file);
    job.Write("newpal.act", std::move(file));
    job.Write("newpal.inv", BuildRgb565Map(palette, kFirstMissionColor, kPaletteSize));
}

// Returns the mood that each sky picture was painted for, by its number in missions.
std::map<int, std::string> ReadMoods(const Source& source)
{
    std::map<int, std::string> moods;
    const Table table(source);
    for (const Table::Row& row : table) {
        int number = 0;
        if (std::sscanf(std::string(row.Text("set")).c_str(), "veil%d", &number) == 1)
            moods[number] = row.Text("mood");
    }
    return moods;
}

// Returns an empty text when the mission shows no sky picture.
std::string FindMood(const Source& mission, const std::map<int, std::string>& moods)
{
    std::string found;
    TextLines lines(mission.Content());
    while (auto line = lines.Next()) {
        if (TakeWord(*line) != "sky") continue;
        const auto mood = moods.find(ParseNumber(TakeWord(*line)).value_or(-1));
        if (mood == moods.end()) continue;  // the mission compiler complains of it
        if (!found.empty() && found != mood->second)
            mission.Complain(lines.Number(), "pictures of two moods cannot stand in one sky");
        found = mood->second;
    }
    return found;
}

void MakeMissionPalette(Job& job, const std::string& source, const std::string& output)
{
    const std::string mood =
        FindMood(job.Read(source), ReadMoods(job.Read(kFolder + "sprite_sets.tsv")));
    if (mood.empty()) return;
    Palette palette = ReadGeneralPalette(job);
    ReadColors(job.Read(kFolder + "palette_" + mood + ".tsv"), kFirstMissionColor, palette);
    Bytes file;
    for (int entry = kFirstMissionColor; entry < kPaletteSize; ++entry)
        AppendColor(palette[entry], 0, file);
    job.Write(output + ".pal", std::move(file));
    job.Write(output + ".inv", BuildRgb565Map(palette, kFirstMissionColor, kPaletteSize));
}

}  // namespace

void PlanPalettes(Plan& plan)
{
    if (!plan.Has(kFolder + "palette.tsv")) return;
    plan.Add("newpal.act", MakeGeneralPalette);
    for (const std::string folder : {"train", "melee", "combat"}) {
        for (const std::string& source : plan.List("missions/" + folder, ".msn")) {
            const std::string output = folder + '/' + GetStem(source);
            plan.Add(output + ".pal", [=](Job& job) { MakeMissionPalette(job, source, output); });
        }
    }
}
