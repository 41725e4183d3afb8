// The cockpits: one table for each cockpit and picture size, with its paintings, masks and parts.
#include <algorithm>
#include <array>
#include <cstring>
#include <set>
#include <utility>

#include "base/bytes.h"
#include "cockpit/cockpit_files.h"
#include "formats.h"
#include "picture.h"
#include "player/views.h"
#include "render/run_image.h"
#include "render/window_mask.h"
#include "table.h"

namespace {

constexpr std::size_t kMostImageBytes = 120000;  // the format's limit; the game has none

// Makes all files of one cockpit in one size. The first column of a row names its kind; comments in
// the tables name the others.
class CockpitMaker {
public:
    CockpitMaker(Job& job, std::string folder, const std::string& table_name, int screen_width)
        : job_(job),
          source_folder_(std::move(folder)),
          output_folder_("CP" + std::to_string(screen_width) + '/'),
          screen_width_(screen_width),
          table_source_(job.Read(source_folder_ + table_name + ".tsv")),
          table_(table_source_, Table::Heading::None),
          cockpit_name_(table_name)
    {
    }

    // Checks the kinds and numbers of all rows, then goes through the table once for each kind.
    // The order of the passes matters: MakeViewArt searches the views that ReadView has filled in,
    // and WriteLayout writes what the passes before it have gathered.
    void Run()
    {
        constexpr std::string_view kKinds[] = {"view",  "element", "target", "set",
                                               "image", "extra",   "picture"};
        constexpr std::string_view kNumberedKinds[] = {"view", "element", "target"};
        std::set<std::pair<std::string_view, std::string_view>> numbered;
        for (const Table::Row& row : table_) {
            const std::string_view kind = row.Text(0);
            if (!std::ranges::count(kKinds, kind))
                row.Complain("there is no record \"" + std::string(kind) + '"');
            if (std::ranges::count(kNumberedKinds, kind) &&
                !numbered.emplace(kind, row.Text(1)).second)
                row.Complain("this " + std::string(kind) + " stands further up already");
        }
        ForEachRow("view", [this](const Table::Row& row) { ReadView(row); });
        ForEachRow("element", [this](const Table::Row& row) { ReadElement(row); });
        ForEachRow("target", [this](const Table::Row& row) { ReadTargetMask(row); });
        // Rows of the kind "image" have no pass of their own: MakeImages goes through them while
        // it handles the set row.
        ForEachRow("set", [this](const Table::Row& row) { MakeImages(row); });
        ForEachRow("extra", [this](const Table::Row& row) { MakeExtraImage(row); });
        ForEachRow("picture", [this](const Table::Row& row) { MakeViewArt(row); });
        // Stands after the set and extra passes, in which WriteImages adds up the encoded sizes.
        // View paintings do not count.
        if (image_bytes_ > kMostImageBytes)
            table_source_.Complain(0, "its images need too much room");
        WriteLayout();
    }

private:
    // Walks the whole table for one kind, so different kinds may stand in any order, while rows of
    // one kind keep the table's order. MakeImages needs the latter for its count.
    template <class Function>
    void ForEachRow(std::string_view kind, Function function)
    {
        for (const Table::Row& row : table_)
            if (row.Text(0) == kind) function(row);
    }

    // N is deduced from the field, and the text must be shorter than that: a field of 16 bytes
    // takes at most 15 characters.
    template <std::size_t N>
    static void ReadName(const Table::Row& row, std::size_t column, char (&field)[N])
    {
        if (row.Text(column).size() >= N) row.Complain("the name or title is too long");
        SetText(field, row.Text(column));
    }
    static std::int16_t ReadPlace(const Table::Row& row, std::size_t column)
    {
        return static_cast<std::int16_t>(row.Number(column, -1, 1000));
    }
    Picture ReadPart(std::string_view name)
    {
        return ReadPicture(job_.Read(source_folder_ + std::string(name)));
    }

    void ReadView(const Table::Row& row)
    {
        CockpitView& view = views_[row.Number(1, 0, kCockpitViews - 1)];
        view.kind = static_cast<std::uint8_t>(row.Number(2, 0, 255));
        ReadName(row, 3, view.name);
        view.x = ReadPlace(row, 4);
        view.y = ReadPlace(row, 5);
        // The limits rest on the place, so x and y must be read before the size. Screens are four
        // to three: 320 wide means 240 high, and a view at y 40 can have a height of 200.
        view.width = static_cast<std::uint16_t>(row.Number(6, 0, screen_width_ - view.x));
        view.height = static_cast<std::uint16_t>(row.Number(7, 0, screen_width_ * 3 / 4 - view.y));
        view.vertical_offset = static_cast<std::int16_t>(row.Number(8, -1000, 1000));
        ReadName(row, 9, view.title);
    }

    void ReadElement(const Table::Row& row)
    {
        elements_[row.Number(1, 0, kPanelElements - 1)] = {ReadPlace(row, 3), ReadPlace(row, 4),
                                                           ReadPlace(row, 5), ReadPlace(row, 6),
                                                           ReadPlace(row, 7), ReadPlace(row, 8)};
    }

    void ReadTargetMask(const Table::Row& row)
    {
        // A row names an element, but masks belong to banks of kElementBank elements, so the
        // division picks the bank.
        const int bank = row.Number(1, 0, kPanelElements - 1) / kElementBank;
        Bytes& mask = target_masks_[bank];
        mask = MakeMask(row, ReadPart(row.Text(2)), MaskForm::Memory);
        if (mask.size() > GetTargetMaskSize(screen_width_))
            row.Complain("the mask has too many runs");
        // WriteLayout writes the masks one after another without lengths, so each is filled up
        // with zeros to a fixed size. One that is too long is cut, but its complaint keeps the job
        // from writing.
        mask.resize(GetTargetMaskSize(screen_width_));
    }

    // White is open, black is covered.
    static Bytes MakeMask(const Table::Row& row, const Picture& shape, MaskForm form)
    {
        ByteWriter mask;
        for (int y = 0; y < shape.height; ++y) {
            const std::uint8_t* pixels = shape.Row(y);
            const std::uint8_t* const end = pixels + shape.width;
            // Each row begins with the state of its first pixel, 1 for open and -1 for covered.
            // Runs then alternate, so only lengths follow: the pixels 0 0 0 1 1 give -1, then runs
            // of 3 and 2.
            mask.Write(static_cast<std::int8_t>(*pixels ? 1 : -1));
            while (pixels < end) {
                const auto* next = std::find(pixels, end, *pixels ? 0 : 1);
                const int length = static_cast<int>(next - pixels);
                if (!CanWriteMaskRun(length, form))
                    row.Complain("row " + std::to_string(y) + " of the window has " +
                                 std::to_string(length) + " equal pixels, which cannot be stored");
                WriteMaskRun(length, form, mask);
                pixels = next;
            }
        }
        return std::move(mask.Bytes());
    }

    Bytes EncodePart(const Table::Row& row, const Picture& part)
    {
        // A cockpit can only use colours below kPanelColors, as MakeViewArt writes a palette of
        // just that many.
        if (std::ranges::any_of(part.pixels, [](int color) { return color >= kPanelColors; }))
            row.Complain("uses a colour that belongs to the missions");
        return EncodeRunImage(part.pixels, part.width, part.height, RunDialect::Screen);
    }

    // Encodes the images of one sheet in the order of their rows and joins them without any table
    // of sizes. There must be as many image rows as both counts together: with 3 and 4, they are
    // numbered 0 to 6.
    void MakeImages(const Table::Row& set)
    {
        ReadName(set, 1, image_set_.name);
        image_set_.count_1 = static_cast<std::uint8_t>(set.Number(2, 0, 255));
        image_set_.count_2 = static_cast<std::uint8_t>(set.Number(3, 0, 255));
        const Picture sheet = ReadPart(set.Text(4));
        Bytes images;
        int image = 0;
        ForEachRow("image", [&](const Table::Row& row) {
            // Counts before the area is checked, so one bad image does not put the numbers of
            // those after it out of step.
            row.ExpectNumber(1, image++);
            const PictureArea area{row.Number(2), row.Number(3), row.Number(4), row.Number(5)};
            if (!sheet.Contains(area)) return row.Complain("the image lies outside its sheet");
            const Bytes codes = EncodePart(row, sheet.Cut(area));
            images.insert(images.end(), codes.begin(), codes.end());
        });
        if (image != image_set_.count_1 + image_set_.count_2)
            set.Complain("there are " + std::to_string(image) + " images");
        WriteImages(set, std::move(images));
    }

    void MakeExtraImage(const Table::Row& row)
    {
        WriteImages(row, EncodePart(row, ReadPart(row.Text(2))));
    }

    void WriteImages(const Table::Row& row, Bytes images)
    {
        image_bytes_ += images.size();
        WriteFile(row.Text(1), ".PNL", std::move(images));
    }

    // Finds the preloaded view with the name in this row, cuts that view's window out of the mask
    // picture and puts painting, mask and palette into one file.
    void MakeViewArt(const Table::Row& row)
    {
        const std::string_view name = row.Text(1);
        const auto view = std::ranges::find_if(views_, [name](const CockpitView& candidate) {
            return candidate.kind == kPreloadedView && GetText(candidate.name) == name;
        });
        const Picture painting = ReadPart(row.Text(2)), shape = ReadPart(row.Text(3));
        if (view == views_.end()) return row.Complain("no view has this picture");
        const PictureArea window{view->x, view->y, view->width, view->height};
        if (!shape.Contains(window)) return row.Complain("the mask is smaller than the window");

        const MaskForm form = screen_width_ == 320 ? MaskForm::NarrowViewArt : MaskForm::ViewArt;
        ByteWriter colors;
        colors.Write(std::uint16_t{0});  // unused
        // Writes exactly kPanelColors colours. A shorter palette is filled up with default ones; a
        // longer one is cut, and EncodePart complains about pixels that use the rest.
        for (std::size_t i = 0; i < kPanelColors; ++i) {
            const ImageColor color =
                i < painting.palette.size() ? painting.palette[i] : ImageColor{};
            for (std::uint8_t part : {color.red, color.green, color.blue}) colors.Write(part);
        }
        ByteWriter file;
        AppendResource("PANL", name, EncodePart(row, painting), file);
        AppendResource("MASK", name, MakeMask(row, shape.Cut(window), form), file);
        AppendResource("PLTT", name, colors.Bytes(), file);
        WriteFile(name, ".LFD", std::move(file.Bytes()));
    }

    // The length in the header counts the body alone. A long name is cut to its field, and a short
    // one is followed by the zeros of the empty header.
    static void AppendResource(const char* tag, std::string_view name, const Bytes& body,
                               ByteWriter& file)
    {
        LfdResourceHeader header{};
        std::memcpy(header.tag, tag, sizeof header.tag);
        std::memcpy(header.name, name.data(), std::min(name.size(), sizeof header.name));
        header.length = static_cast<std::int32_t>(body.size());
        file.Write(header);
        file.WriteBytes(body);
    }

    // Splits the gathered data over two files. The cockpit's own takes the views, the elements and
    // masks of the first two banks and the image set; the one named after the map view takes the
    // third bank. Nothing marks the parts, so their order is the format.
    void WriteLayout()
    {
        constexpr int kFirstMapElement = 2 * kElementBank;
        ByteWriter cockpit, map;
        for (const CockpitView& view : views_) cockpit.Write(view);
        for (int i = 0; i < kPanelElements; ++i)
            (i < kFirstMapElement ? cockpit : map).Write(elements_[i]);
        cockpit.Write(image_set_);
        cockpit.WriteBytes(target_masks_[0]);
        cockpit.WriteBytes(target_masks_[1]);
        map.WriteBytes(target_masks_[2]);
        WriteFile(cockpit_name_, ".INT", std::move(cockpit.Bytes()));
        WriteFile(GetText(views_[PlayerView::Map].name), ".INT", std::move(map.Bytes()));
    }

    void WriteFile(std::string_view name, const char* ending, Bytes content)
    {
        job_.Write(output_folder_ + std::string(name) + ending, std::move(content));
    }

    // Members are initialised in the order of their declaration. The constructor needs
    // source_folder_ to read table_source_, and that to make table_, so these must keep their
    // places.
    Job& job_;
    std::string source_folder_, output_folder_;
    int screen_width_;
    Source table_source_;
    Table table_;
    std::string cockpit_name_;

    // Numbers without a row in the table keep their default values and are written all the same.
    std::array<CockpitView, kCockpitViews> views_{};
    std::array<PanelElement, kPanelElements> elements_{};
    std::array<Bytes, 3> target_masks_;
    PanelImageSet image_set_{};
    std::size_t image_bytes_ = 0;
};

}  // namespace

// Adds one job for each table in the three folders. A job writes several files, so it is named
// after its source. It runs after these loops have ended and therefore holds copies of the folder,
// source and width.
void PlanCockpits(Plan& plan)
{
    for (int width : {320, 480, 640}) {
        const std::string folder = "art/cockpit/CP" + std::to_string(width);
        for (const std::string& source : plan.List(folder, ".tsv"))
            plan.Add(source, [=](Job& job) {
                CockpitMaker(job, folder + '/', GetStem(source), width).Run();
            });
    }
}
