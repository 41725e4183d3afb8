/*
 * Reads a cockpit's layout, panel pictures and view art into one global record and answers
 * look-ups in it. LoadCockpit keeps a fixed order: the layout names the map view and the image
 * set, the map's own layout then fills the last bank, and the pictures come after both because
 * they depend on them. Each layout or art file passes through a parser that returns a fault, and a
 * fault leads to another read. Art that is not preloaded is read when GetViewArt first asks for
 * it.
 */
#include "cockpit/cockpit_data.h"

#include <algorithm>
#include <string>

#include "base/bytes.h"
#include "base/data_file.h"
#include "cockpit/panel_numbers.h"
#include "player/views.h"
#include "render/flight_display.h"

CockpitData cockpit;

namespace {

constexpr std::string_view kTooShort = "is too short";

// With a view width of 320, the name "NAME" and the ending ".INT" this gives "CP320\NAME.INT".
std::string GetCockpitFile(std::string_view name, std::string_view ending)
{
    return "CP" + std::to_string(flight_display.view_width) + '\\' + std::string(name) +
           std::string(ending);
}

// Reads the file again until it has no fault. The parser returns the fault, or an empty text.
template <class Parse>
void ReadCockpitFile(std::string_view name, std::string_view ending, Parse parse)
{
    const std::string file = GetCockpitFile(name, ending);
    // Each try gives the parser a new reader at the start of the file. The parser must therefore
    // overwrite what a failed try has left, not add to it.
    for (;;) {
        const std::vector<std::uint8_t> bytes = ReadWholeFile(file);
        const std::string_view fault = parse(ByteReader(bytes));
        if (fault.empty()) return;
        AskToReadAgain(file, fault);
    }
}

// ---- The layout

bool IsOnScreen(int x, int y, int width, int height)
{
    return x >= 0 && y >= 0 && width >= 0 && height >= 0 &&
           x + width <= flight_display.view_width && y + height <= flight_display.view_height;
}

bool IsWindowOnScreen(const CockpitView& view)
{
    return view.kind == kNoView || IsOnScreen(view.x, view.y, view.width, view.height);
}

// Art is borrowed over one step only: the lender must itself have a kind from 1 to 127, so a view
// that borrows from another borrower counts as a fault.
bool HasArt(int view)
{
    if (cockpit.views[view].kind == kNoView) return true;  // needs none
    const int art = GetArtView(view);
    // The range test has to come first: kind 255 gives view 63, while there are only 28 entries to
    // index.
    return art < kCockpitViews && cockpit.views[art].kind != kNoView &&
           cockpit.views[art].kind < kSharedView;
}

bool AreWindowsOnScreen()
{
    // Goes through the target windows of all three banks. When the first layout is checked, the
    // map's bank is still zero from UnloadCockpit, and a window of size 0 at (0, 0) passes.
    for (int bank = 0; bank < kPanelElements; bank += kElementBank) {
        const PanelElement& window = cockpit.elements[bank + kTargetWindowElement];
        if (!IsOnScreen(window.x, window.y, window.WindowWidth(), window.WindowHeight()))
            return false;
    }
    return std::ranges::all_of(cockpit.views, IsWindowOnScreen);
}

void ReadElements(ByteReader& file, int first, int end)
{
    for (int i = first; i < end; ++i) cockpit.elements[i] = file.Read<PanelElement>();
}

void ReadTargetMask(ByteReader& file, PanelBank bank)
{
    const auto mask = file.ReadBytes(GetTargetMaskSize(flight_display.view_width));
    cockpit.target_masks[bank / kElementBank].assign(mask.begin(), mask.end());
}

std::string_view FindFault(const ByteReader& file)
{
    if (file.Failed()) return kTooShort;
    for (int view = 0; view < kCockpitViews; ++view)
        if (!HasArt(view)) return "has a view without a panel";
    return AreWindowsOnScreen() ? "" : "has a window outside of the screen";
}

PanelImageSet ReadLayout(std::string_view name)
{
    PanelImageSet images;
    // The reads follow the order of the file: views, elements 0 to 287, image set, two masks. Each
    // read starts where the one before stopped, so none can be moved.
    ReadCockpitFile(name, ".INT", [&](ByteReader file) {
        for (CockpitView& view : cockpit.views) view = file.Read<CockpitView>();
        ReadElements(file, kFullBank, kMapBank);
        images = file.Read<PanelImageSet>();
        ReadTargetMask(file, kFullBank);
        ReadTargetMask(file, kReducedBank);
        return FindFault(file);
    });
    return images;
}

void ReadMapLayout(std::string_view name)
{
    ReadCockpitFile(name, ".INT", [](ByteReader file) {
        ReadElements(file, kMapBank, kPanelElements);
        ReadTargetMask(file, kMapBank);
        return FindFault(file);
    });
}

// ---- Pictures

void ReadImages(const PanelImageSet& set, std::string_view map_name)
{
    // One number stays free between the images of the set and the map's own.
    const std::size_t map_image = std::size_t{set.count_1} + set.count_2 + 1;
    cockpit.images = ReadRecordList(GetCockpitFile(GetText(set.name), ".PNL"));
    // With counts of 5 and 3, map_image is 9: the set has the numbers 0 to 7, 8 stays free, and
    // the list gets 10 entries.
    cockpit.images.resize(map_image + 1);
    std::int16_t& blank_display = cockpit.elements[int{kMapBank} + kBlankDisplayElement].field_4;
    if (blank_display != 0) return;  // the layout has chosen an image of the set
    blank_display = static_cast<std::int16_t>(map_image);
    cockpit.images[map_image] = ReadRecordList(GetCockpitFile(map_name, ".PNL")).front();
}

// Takes a header and as many bytes as it names, which leaves the reader at the next resource.
// Calls in a row thus return the resources in file order.
std::vector<std::uint8_t> ReadResource(ByteReader& file)
{
    const auto header = file.Read<LfdResourceHeader>();
    const auto body = file.ReadBytes(static_cast<std::uint32_t>(header.length));
    return {body.begin(), body.end()};
}

std::vector<PaletteColor> ReadColors(std::span<const std::uint8_t> resource)
{
    constexpr int kUnused = 2;
    ByteReader reader(resource);
    reader.Skip(kUnused);
    std::vector<PaletteColor> colors(kPanelColors);
    for (PaletteColor& color : colors) {
        const auto [red, green, blue] =
            reader.Read<PaletteColor>();  // 8 bits each; the palette has 6
        // Dropping the two lowest bits maps 0 to 255 onto 0 to 63, so 255 becomes 63 and 128
        // becomes 32.
        color = {static_cast<std::uint8_t>(red >> 2), static_cast<std::uint8_t>(green >> 2),
                 static_cast<std::uint8_t>(blue >> 2)};
    }
    return colors;
}

void LoadViewArt(int view)
{
    auto art = std::make_unique<ViewArt>();
    ReadCockpitFile(GetText(cockpit.views[view].name), ".LFD", [&](ByteReader file) {
        art->painting = ReadResource(file);
        art->mask = ReadResource(file);
        art->colors = ReadColors(ReadResource(file));
        return file.Failed() ? kTooShort : "";
    });
    // The art is stored only after a read without a fault, so that an occupied slot means finished
    // art to GetViewArt.
    cockpit.art[view] = std::move(art);
}

}  // namespace

void UnloadCockpit()
{
    cockpit = {};
}

void LoadCockpit(std::string_view name)
{
    // The same name again costs nothing. For another one the record is emptied first, which also
    // drops the art of views shown so far.
    if (cockpit.name == name) return;
    UnloadCockpit();
    cockpit.name = name;
    const PanelImageSet images = ReadLayout(name);
    const std::string_view map_name = GetText(cockpit.views[PlayerView::Map].name);
    ReadMapLayout(map_name);
    ReadImages(images, map_name);
    for (int view = 0; view < kCockpitViews; ++view)
        if (cockpit.views[view].kind == kPreloadedView) LoadViewArt(view);
}

int GetArtView(int view)
{
    // The mirrored kinds are tested first because they also lie above kSharedView. Kind 130 gives
    // view 2, and kind 197 gives view 5.
    const int kind = cockpit.views[view].kind;
    return kind >= kMirroredView ? kind - kMirroredView
           : kind >= kSharedView ? kind - kSharedView
                                 : view;
}

const ViewArt& GetViewArt(int view)
{
    // Uses the file name of exactly this view and does not follow a borrowed one; GetArtView does
    // that. The reference holds until the cockpit is unloaded.
    if (!cockpit.art[view]) LoadViewArt(view);
    return *cockpit.art[view];
}

std::span<const std::uint8_t> GetPanelImage(int number)
{
    if (number < 0 || number >= static_cast<int>(cockpit.images.size())) return {};
    return cockpit.images[static_cast<std::size_t>(number)];
}
