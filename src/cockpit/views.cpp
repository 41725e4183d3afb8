// Which panel the local player sees, what it leaves of the scene, and which pages lie over it.
#include "player/views.h"

#include <algorithm>
#include <utility>

#include "base/bytes.h"
#include "cockpit/cockpit.h"
#include "cockpit/instruments/instruments.h"
#include "cockpit/instruments/own_craft.h"
#include "cockpit/pages/pages.h"
#include "cockpit/panel.h"
#include "player/camera.h"
#include "player/pages.h"
#include "player/reports.h"
#include "render/flight_display.h"
#include "render/pixel_draw.h"
#include "render/run_draw.h"
#include "render/text_output.h"
#include "render/window_mask.h"
#include "scene/world_view.h"

namespace {

// ---- The display pages: each kind of view has its own

struct {
    int view = PlayerView::Cockpit;  // whose pages are open now
    DisplayPages of_cockpit;         // restored when the player returns to the cockpit
} page_views;

void SetCurrentPage(int page)
{
    display_pages.current = display_pages.previous = page;
}

void ClosePages()
{
    for (std::int16_t& state : display_pages.state)
        if (state != kPageClosed) state = kPageCloses;
    SetCurrentPage(kNoPage);
}

void OpenMapPages()
{
    ClosePages();
    // Opens closed pages, and keeps those open that were about to close (PageState).
    ++display_pages.state[kMapTextPage];
    ++display_pages.state[kOwnRosterPage];
    SetCurrentPage(kOwnRosterPage);
}

void ChangePages(int view)
{
    const int last = std::exchange(page_views.view, view);
    if (view == last) return;
    if (IsCockpitView(last)) page_views.of_cockpit = display_pages;
    if (last == PlayerView::Map) display_pages = {};
    switch (view) {
        case PlayerView::Outside:
        case PlayerView::Target:
            return ClosePages();
        case PlayerView::Map:
            OpenMapPages();
            return ClearAllMessages();
        default:
            display_pages = page_views.of_cockpit;
    }
}

// ---- The panel

// A view may show the painting and the window of another one. If the painting is mirrored, the
// window is the view's own.
struct ViewShape {
    explicit ViewShape(int view)
        : art(GetArtView(view)),
          mirrored(cockpit.views[view].kind >= kMirroredView),
          window(mirrored ? view : art)
    {
    }
    int art;
    bool mirrored;
    int window;
};

bool HasPanel(int view)
{
    return view != PlayerView::Outside && cockpit.views[view].kind != kNoView;
}

void ClearView()
{
    ClipToView();
    SetTextBackColor(flight_display.background_index);
    FillClipWindow();
}

void SetViewWindow(int x, int y, int width, int height, int vertical_offset)
{
    Viewport& window = camera.viewport;
    window.left = x;
    window.top = y;
    window.width = width;
    window.height = height;
    window.vertical_offset = vertical_offset;
}

void LeaveViewOpen()
{
    const int width = flight_display.view_width, height = flight_display.view_height;
    SetViewWindow(0, 0, width, height, 0);
    view_mask = BuildFullViewMask(width, height);
}

void PaintPanel(const ViewShape& shape)
{
    constexpr int kSeeThrough = 0;
    const ViewArt& art = GetViewArt(shape.art);
    SetGamePaletteEntries(art.colors, 0);
    ApplyPalette();
    DrawRleSprite(art.painting, shape.mirrored ? flight_display.view_width - 1 : 0, 0, kSeeThrough,
                  shape.mirrored);

    const CockpitView& window = cockpit.views[shape.window];
    SetViewWindow(window.x, window.y, window.width, window.height, window.vertical_offset);
    view_mask = BuildViewMask(
        art.mask, GetViewSize() == kNarrowView ? MaskForm::NarrowViewArt : MaskForm::ViewArt,
        window.width, window.height, shape.mirrored);
}

// Writes the view's title on the plain frame, which the views to all sides share.
void DrawViewTitle()
{
    constexpr int kElement = 49;
    const PanelElement& place = GetElement(kElement);
    SetTextFont(kReadingFont);
    SetLineBox(place, place.TextWidth(), 1);
    SetTextBackColor(kPanelGround);
    FillClipWindow();
    SetTextColor(kWhiteText);
    SetTextPos(place.x, place.y);
    DrawStringCentered(GetText(cockpit.views[panel.view].title));
}

void SwitchCockpitView(int view)
{
    constexpr int kPlainFrame = 17;
    const TextStateScope text;
    const ViewShape shape(view);
    panel.view = view;
    panel.bank = view == PlayerView::ReducedCockpit ? kReducedBank
                 : view == PlayerView::Map          ? kMapBank
                                                    : kFullBank;
    ClearView();
    if (HasPanel(view))
        PaintPanel(shape);
    else
        LeaveViewOpen();
    DrawNewPanel();
    if (HasPanel(view) && shape.art == kPlainFrame) DrawViewTitle();
}

// Loads the cockpit of the craft that the local player flies. Without a craft the last one stays.
void LoadOwnCockpit()
{
    if (HasLocalCraft())
        LoadCockpit(GetOwnCraft().type.cockpit_name);
    else if (cockpit.name.empty())
        LoadCockpit(craft_types[GetCraftTypeRow(kFinial)].cockpit_name);  // any will do
}

}  // namespace

void NoteCockpitView(int view, int slot)
{
    if (slot != local_flight.player) return;
    ChangePages(view);
    panel.is_stale = true;
}

void RefreshCockpitLayout(int slot)
{
    if (slot == local_flight.player) panel.is_stale = true;
}

void UpdateCockpitView()
{
    const int view = std::min<int>(GetOwnPlayer().view_mode, kCockpitViews - 1);
    if (view == panel.view && !panel.is_stale) return;
    ChangePages(view);  // The view may also have changed with a restored world.
    LoadOwnCockpit();
    panel.is_stale = false;
    SwitchCockpitView(view);
}

void FreeCockpit()
{
    UnloadCockpit();
    panel = {};
    page_views = {};
    view_mask = {};
}
