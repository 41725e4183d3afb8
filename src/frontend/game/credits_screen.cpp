// The credits, which follow the opening film. They end on the home screen.
#include <array>
#include <vector>

#include "base/data_file.h"
#include "frontend/game/credits_page.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_music.h"
#include "frontend/ui/list_files.h"
#include "frontend/ui/named_bitmaps.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screens.h"

namespace {

// Pixels from one line of text down to the next, and the volume from which End fades the music.
constexpr int kLinePitch = 19, kVolume = 0x8000;

struct NamedPicture {
    std::string_view name, file;
    bool encode = true;
};
constexpr NamedPicture kPictures[] = {{"background", "frontres\\credits.bmp"},
                                      {"doplogo", "frontres\\doplogo.bmp", false},
                                      {"skavonilogo", "frontres\\skavonip.bmp", false},
                                      {"comp01", "frontres\\comp01.bmp"},
                                      {"testers", "frontres\\test.bmp"},
                                      {"pemrit", "frontres\\wotk.bmp"},
                                      {"artists", "frontres\\arts.bmp"}};

struct CreditsState {
    // The pointers in `blocks` point into this vector, so it must not grow or be replaced while
    // they are in use.
    std::vector<CreditsPage> pages;
    std::size_t page = 0;     // shown last
    // An absolute frame number, to which ShowPage adds each duration. Pages of 300 and 200 frames
    // end at frames 300 and 500.
    int next_page_frame = 0;  // when its time is over
    // Each block keeps its page until another takes its place.
    std::array<const CreditsPage*, 2> blocks{};
    bool done = false;
} credits;

// Needs at least one page. RunCreditsScreen keeps to that, because `done` is set from the start
// when there are none.
const CreditsPage& GetPage()
{
    return credits.pages[credits.page];
}

// An empty block, or a logo number other than 1 and 2, gives an empty name.
std::string_view GetLogo(const CreditsPage* page)
{
    if (!page) return {};
    return page->logo == 1 ? "skavonilogo" : page->logo == 2 ? "doplogo" : "";
}

// Puts a page into its block and draws the logos of both blocks into the background. The texts are
// not part of it: DrawBlocks draws them anew in each frame.
void ShowPage(std::size_t page)
{
    credits.page = page;
    credits.blocks[GetPage().block] = &GetPage();
    // Counts on from the planned end of the page before, not from the current frame, so a late
    // change does not delay the pages after it.
    credits.next_page_frame += GetPage().duration;

    // Starts from the bare picture, so the logo of the replaced page disappears while the other
    // block's logo is drawn again.
    BeginBackgroundDrawing();
    DrawNamedBitmapOpaque("background");
    for (const CreditsPage* block : credits.blocks)
        if (block)
            DrawNamedBitmapTranslucent(GetLogo(block), block->logo_place.x, block->logo_place.y);
    EndBackgroundDrawing();
}

void DrawBlock(const CreditsPage* page)
{
    if (!page) return;
    // A page at height 100 has its lines at 100, 119, 138 and so on. Blank lines within the text
    // are stored as lines too, and so leave a gap.
    int y = page->text_place.y;
    for (const auto& [text, color] : page->lines) {
        DrawTextAt(kLargeFont, text, page->text_place.x, y,
                   MakeFrontColor(color.red, color.green, color.blue));
        y += kLinePitch;
    }
}

// Only the text that came last fades in.
void DrawBlocks()
{
    for (std::size_t block = 0; block < credits.blocks.size(); ++block) {
        const bool fades = block == GetPage().block;
        // The older block was faded in when its own page came. Suspend and resume must stay paired
        // around it, or the new text would lose its fade.
        if (!fades) SuspendFade();
        DrawBlock(credits.blocks[block]);
        if (!fades) ResumeFade();
    }
}

void DrawHiddenPicture()
{
    // The test runs in each frame, so the picture stays just as long as the keys are held. Pages
    // count from 0: the last entry belongs to the fifth page.
    if (!AreFrontKeysDown({VirtualKey::Shift, VirtualKey::Alt, VirtualKey::F12})) return;
    const struct {
        std::size_t page;
        std::string_view picture;
        int y;
    } pictures[] = {
        {0, "comp01", 157}, {1, "artists", 163}, {2, "testers", 152}, {4, "pemrit", 143}};
    for (const auto& [page, picture, y] : pictures)
        if (page == credits.page) DrawNamedBitmap(picture, 160, y);
}

// Leaves an empty frame on the screen and sets `done`, on which the next call of RunCreditsScreen
// goes to the home screen. The music goes down to an eighth of its volume, 0x1000 of 0x8000.
void End()
{
    constexpr int kSoft = 0x1000;
    constexpr std::uint32_t kFadeTime = 2000;
    credits.done = true;
    ClearBackground();
    ClearFrontCanvas();
    PresentFrontFrame();
    FadeMenuMusic(kVolume, kSoft, kFadeTime);
}

// Takes the next key or click. Returns true when it ends the credits.
bool TakeEndingInput()
{
    // Reads the key before looking at the click, so a key is taken from the queue in either case.
    // Other keys are dropped.
    const int key = ReadFrontKey();
    return WasClicked() || key == kEscape || key == kEnter || key == kSpace;
}

void RunPages(int frame)
{
    constexpr int kFirstFade = 200;
    if (frame == 0) {
        // Keys left over from before the credits would otherwise end them at once.
        FlushFrontKeys();
        ShowPage(0);
        StartFadeIn(kFirstFade);
        CopyBackgroundToCanvas();
    }
    // Comes before the text, which is thus drawn over the picture.
    DrawHiddenPicture();
    DrawBlocks();
    const bool last = credits.page + 1 == credits.pages.size();
    // Input ends the credits on whatever page they are, time only on the last one.
    if (TakeEndingInput() || (last && frame >= credits.next_page_frame)) {
        End();
    } else if (frame >= credits.next_page_frame) {
        ShowPage(credits.page + 1);
        // Set after ShowPage, since GetPage must already return the new page.
        StartFadeIn(GetPage().fade_frames);
        if (credits.page + 1 == credits.pages.size()) StopRepeatingMenuTracks();
    }
}

}  // namespace

void PrepareCredits()
{
    constexpr int kTrack = 4;
    SetClearColor(kBlack);
    HideSoftCursor();
    DisableAutoClear();
    EnableBackgroundRestore();
    LoadFrontFont(kLargeFont);
    LoadFrontSoundList("sfx\\sfx.lst");
    for (const auto& [name, file, encode] : kPictures) LoadNamedBitmapEx(file, name, encode);
    OpenMenuMusic();
    RepeatMenuTracks();
    SetMenuTrackVolume(kVolume);
    PlayMenuTrack(kTrack);

    // Clears the pages together with the pointers to them. Without the file, or with no page in
    // it, `done` is set and the first frame already goes on to the home screen.
    credits = {};
    if (const auto file = ReadOptionalFile("credits.txt")) credits.pages = ReadCredits(*file);
    credits.done = credits.pages.empty();
}

bool RunCreditsScreen(int frame)
{
    if (credits.done)
        SwitchScreen(RunHomeScreen, LeaveHomeScreen);
    else
        RunPages(frame);
    return false;
}

void LeaveCreditsScreen()
{
    credits = {};
    // Goes through the same table from which PrepareCredits loaded the pictures, so a new entry
    // there needs no change here.
    for (const NamedPicture& picture : kPictures) FreeNamedBitmap(picture.name);
    StopFade();
    InitFrontEnd();
}
