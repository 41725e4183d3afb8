// The graphics lists, which say what file shows an object type, and the sprites that they name. The
// models are made elsewhere.
#include <algorithm>
#include <array>

#include "formats.h"
#include "picture.h"
#include "render/image_set.h"
#include "table.h"

namespace {

constexpr const char* kTable = "graphics_lists.tsv";
constexpr std::array kLists = {"SPEC", "SPEC2", "SPEC3"};
constexpr std::string_view kContents[] = {"model", "images", "spare"};
constexpr int kMostColors = 64, kLargestSide = 256;

// Writes the three lists of one size in a single pass over the table; each row adds a line to the
// list that it names.
void MakeLists(Job& job, const std::string& size)
{
    const Table table(job.Read(kTable));
    std::array<std::string, kLists.size()> lists;
    std::array<int, kLists.size()> lines{};
    for (const Table::Row& row : table) {
        // A wrong number is complained about and reads as 0, so list can index both arrays in any
        // case.
        const int list = row.Number("list", 0, kLists.size() - 1);
        // Each list counts its own lines from 0, so rows of different lists may be mixed as long
        // as each list stays in order.
        row.ExpectNumber("line", lines[list]++);
        if (!std::ranges::count(kContents, row.Text("content")))
            row.Complain("there is no content \"" + std::string(row.Text("content")) + '"');
        // An empty file name still makes a line, which keeps the later lines at their numbers.
        lists[list].append(row.Text("file_" + size)) += '\n';
    }
    for (std::size_t list = 0; list < lists.size(); ++list)
        job.Write("ivfiles/" + std::string(kLists[list]) + size + ".LST",
                  {lists[list].begin(), lists[list].end()});
}

ImageFrame MakeFrame(const Source& source)
{
    Picture picture = ReadPicture(source);
    if (picture.width > kLargestSide || picture.height > kLargestSide)
        source.Complain(0, "sprites have at most 256 x 256 pixels");
    if (picture.palette.size() > kMostColors) source.Complain(0, "sprites have at most 64 colours");
    ImageFrame frame;
    frame.width = picture.width;
    frame.height = picture.height;
    // The hot spot is the centre, rounded down: a picture 5 pixels wide has it at 2.
    frame.hot_x = picture.width / 2;
    frame.hot_y = picture.height / 2;
    frame.codes =
        EncodeRunImage(picture.pixels, picture.width, picture.height, RunDialect::ImageSet);
    frame.palette = std::move(picture.palette);
    return frame;
}

void MakeSprites(Job& job, const std::string& output, const std::string& pictures, int frame_count)
{
    std::vector<ImageFrame> frames;
    // The pictures are numbered from 0 without gaps: 3 frames with the prefix "blast_" are
    // blast_0.png, blast_1.png and blast_2.png.
    for (int frame = 0; frame < frame_count; ++frame)
        frames.push_back(MakeFrame(job.Read(pictures + std::to_string(frame) + ".png")));
    job.Write(output, MakeImageSet(frames));
}

}  // namespace

void PlanSprites(Plan& plan)
{
    if (!plan.Has(kTable)) return;
    const Table table(plan.Read(kTable));
    for (const std::string size : {"640", "320"}) {
        // The one job planned under this name also writes the lists SPEC2 and SPEC3 of the same
        // size.
        plan.Add("ivfiles/SPEC" + size + ".LST", [size](Job& job) { MakeLists(job, size); });
        for (const Table::Row& row : table) {
            if (row.Text("content") != "images") continue;
            // "ivfiles\blast.img" is drawn in blast_0.png and so on, for both sizes.
            const std::string output(row.Text("file_" + size)), set = GetStem(row.Text("file_640"));
            // The job gets copies of all it needs, as row and the strings end with this loop. The
            // set's name comes from file_640 even for the size 320, so blast.img is then drawn in
            // art/flight/sprites/320/blast_0.png.
            plan.Add(output, [=, frames = row.Number("frames", 1)](Job& job) {
                MakeSprites(job, output, "art/flight/sprites/" + size + '/' + set + '_', frames);
            });
        }
    }
}
