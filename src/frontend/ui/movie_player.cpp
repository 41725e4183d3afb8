/*
 * Plays a film on the canvas in a loop of its own, outside the frames of the screens. PlayMovie
 * finds the file, PlayOpenedMovie sets up pixel format, canvas and fade and puts them back, and
 * MoviePlayback::Run shows a frame and then waits until the next is due. The wait also takes
 * window events and serves the network. Whatever ends the film does so by setting result_, which
 * both the frame loop and the wait look at.
 */
#include "frontend/ui/movie_player.h"

#include <algorithm>
#include <optional>
#include <string>
#include <utility>

#include "base/data_file.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/draw_target.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_music.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/screen_list.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/screens.h"
#include "frontend/ui/subtitles.h"
#include "net/lobby_session.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/media.h"

namespace {

constexpr int kTextMovieNotFound = 827;
constexpr std::string_view kOpening = "Opening", kStandIn = "Flyby1a";

std::string GetMovieFile(std::string_view name, std::string_view ending)
{
    return "movies\\" + std::string(name) + std::string(ending);
}

bool IsInput(const platform::Event& event)
{
    using enum platform::EventKind;
    return event.kind == ButtonDown || event.kind == ButtonUp || event.kind == Char ||
           event.kind == KeyUp;
}

// One playing of a film. It borrows the film and the sync, which must outlive it, and owns the
// subtitles, into which shown_ points. Run works once per object, because result_ is not reset.
class MoviePlayback {
public:
    MoviePlayback(platform::Movie& film, std::vector<Subtitle> subtitles, const MovieSync* sync)
        : film_(film), subtitles_(std::move(subtitles)), sync_(sync)
    {
    }

    MovieResult Run()
    {
        started_ = GetFrontTicks();
        for (int frame = 0; !result_; ++frame) {
            ShowMovieFrame(frame);
            WaitForFrame(frame + 1);
        }
        SetSound(false);
        return *result_;
    }

private:
    void ShowMovieFrame(int frame)
    {
        // Decode writes straight into the canvas as 16-bit pixels, which is right only because
        // PlayOpenedMovie has switched the format to Rgb565. Once over_ is set, Decode is not
        // called again.
        const ScreenRect picture = GetPicture();
        over_ = over_ || !film_.Decode(GetDrawRow<std::uint16_t>(picture.top) + picture.left,
                                       GetDrawPitch());
        DrawSubtitles(over_ ? nullptr : FindSubtitle(subtitles_, frame));
        // With a sync its callback alone decides about the end, so frames go on being shown after
        // the film is over.
        if (sync_ ? sync_->after_frame({frame, over_, picture}) : over_)
            result_ = MovieResult::Played;
        else
            ShowCanvas();
    }

    // A film that one player watches stands still without the focus.
    void WaitForFrame(int frame)
    {
        constexpr std::int32_t kLongestSleep = 10;
        constexpr std::uint32_t kPeriodWhenOver = 50;  // milliseconds
        // Counted from started_, like DueMs. After the end it is 50 ms from now: started at 1000
        // and now at 9000 gives 8050, and so 50 left below.
        const std::uint32_t due =
            over_ ? GetFrontTicks() - started_ + kPeriodWhenOver : film_.DueMs(frame);
        while (TakeEvents()) {
            PumpFrontNetwork();
            const bool runs = sync_ || GetMainWindow().Active();
            SetSound(runs && !over_);
            const std::uint32_t now = GetFrontTicks();
            // The signed difference turns a late frame into a negative rest: started at 1000, due
            // 66 and now 1070 gives -4, and the next frame follows without a sleep. Sleeps are cut
            // to 10 ms so that events and network are served in between.
            const auto left =
                runs ? static_cast<std::int32_t>(started_ + due - now) : kLongestSleep;
            if (left <= 0) return;
            platform::SleepMs(static_cast<std::uint32_t>(std::min(left, kLongestSleep)));
            // Moves the start along with the pause, so that the film goes on where it stood
            // instead of rushing to catch up.
            if (!runs) started_ += GetFrontTicks() - now;
        }
    }

    // Takes keys, clicks and what else has happened. Returns false when the film has ended.
    bool TakeEvents()
    {
        // Polling stops as soon as an event has set a result; later events stay with the window.
        while (const auto event = result_ ? std::nullopt : GetMainWindow().Poll()) {
            if (IsInput(*event))
                TakeInput(*event);
            else
                HandleFrontEvent(*event);
        }
        if (IsFrontEndClosing()) result_ = MovieResult::Played;
        return !result_;
    }

    // The release of a button that was pressed before the film is no click.
    void TakeInput(const platform::Event& event)
    {
        using enum platform::EventKind;
        constexpr int kSkipKeys[] = {kBackspace, kEnter, kEscape, kSpace};
        pressed_ |= event.kind == ButtonDown;
        const int character = event.kind == Char ? event.code : 0;
        const bool skips =
            (event.kind == ButtonUp && pressed_) || std::ranges::count(kSkipKeys, character);
        if (sync_ ? sync_->take_input(skips, character) : skips)
            result_ = sync_ ? MovieResult::GivenUp : MovieResult::Played;
    }

    void SetSound(bool on)
    {
        // WaitForFrame calls this on each pass, so only a change may reach the device; otherwise
        // the sound would be handed over again every few milliseconds.
        if (std::exchange(sounds_, on) == on) return;
        platform::GetSoundDevice().Play(platform::SoundDevice::kMovie,
                                        on ? film_.Sound() : platform::SoundStream());
    }

    // Draws in the band below the film, if the film leaves any.
    void DrawSubtitles(const Subtitle* subtitle)
    {
        // The film does not paint over the band, so a subtitle stays on the canvas until another,
        // or none, takes its place.
        if (subtitle == std::exchange(shown_, subtitle)) return;
        const int band = GetPicture().bottom + 1, row = (kScreenHeight - band) / 3;
        FillScreenRect({0, band, kScreenWidth - 1, kScreenHeight - 1}, kBlack);
        if (!subtitle || row == 0) return;
        ScreenRect line{0, band, kScreenWidth - 1, band + row - 1};
        for (const std::string& text : subtitle->lines) {
            DrawTextCentered(kFont, text, line);
            line = MoveScreenRect(line, 0, row);
        }
    }

    // Centres the film: 320 by 200 gives left 160, top 140, right 479 and bottom 339, edges
    // included.
    ScreenRect GetPicture() const
    {
        const int x = (kScreenWidth - film_.Width()) / 2, y = (kScreenHeight - film_.Height()) / 2;
        return {x, y, x + film_.Width() - 1, y + film_.Height() - 1};
    }

    platform::Movie& film_;
    std::vector<Subtitle> subtitles_;
    const MovieSync* sync_;
    const Subtitle* shown_ = nullptr;
    std::uint32_t started_ = 0;
    bool over_ = false, sounds_ = false, pressed_ = false;
    std::optional<MovieResult> result_;
};

std::unique_ptr<platform::Movie> OpenMovie(std::string_view name)
{
    const auto path = platform::FindFile(GetMovieFile(name, ".smk"));
    return path ? platform::Movie::Open(*path) : nullptr;
}

bool AskToLookAgain()
{
    EnableBackgroundRestore();  // a box needs it
    const bool look_again = AskToConfirm(kTextMovieNotFound);
    DisableBackgroundRestore();
    ClearFrontCanvas();
    return look_again;
}

MovieResult PlayOpenedMovie(platform::Movie& film, std::string_view name,
                            const MovieSync* sync = nullptr)
{
    // Tested before anything is changed, so a refusal needs no clean-up. A larger film would get a
    // negative corner from GetPicture and be decoded outside the canvas.
    if (film.Width() > kScreenWidth || film.Height() > kScreenHeight) return MovieResult::TooLarge;
    const auto subtitles = ReadOptionalFile(GetMovieFile(name, ".txt"));
    LoadFrontFont(kFont);

    SuspendFade();
    ClearFrontCanvas();
    const PixelFormat format = std::exchange(front.display.format, PixelFormat::Rgb565);
    const MovieResult result =
        MoviePlayback(film, subtitles ? ReadSubtitles(*subtitles) : std::vector<Subtitle>(), sync)
            .Run();
    front.display.format = format;
    ClearFrontCanvas();
    ResumeFade();
    // The film took presses and releases that HandleFrontEvent did not see, so what the front end
    // remembers of its input is out of date.
    ForgetFrontInput();
    return result;
}

}  // namespace

MovieResult PlayMovie(std::string_view name, const MovieSync* sync)
{
    auto film = OpenMovie(name);
    if (!film && sync) {
        // The name changes along with the film, because PlayOpenedMovie looks up the subtitles by
        // it.
        name = kStandIn;
        film = OpenMovie(name);
    }
    while (!film) {
        if (sync || !AskToLookAgain()) return MovieResult::Missing;
        film = OpenMovie(name);
    }
    return PlayOpenedMovie(*film, name, sync);
}

MovieResult PlayMovieBetweenScreens(std::string_view name, const MovieSync* sync)
{
    const auto show_black = [] {
        ClearFrontCanvas();
        PresentFrontFrame();
    };
    PauseMenuMusic();
    // Stays off during the film. AskToLookAgain relies on this: it switches restoring on for its
    // box and off again afterwards.
    DisableBackgroundRestore();
    show_black();
    const MovieResult result = PlayMovie(name, sync);
    show_black();
    // Emptied before restoring is switched on again, so that the old background does not come
    // back.
    ClearBackground();
    EnableBackgroundRestore();
    ResumeMenuMusicLater();
    return result;
}

void InitOpeningScreen()
{
    SetClearColor(kBlack);
    HideSoftCursor();
    DisableAutoClear();
    DisableBackgroundRestore();
}

// The whole film plays inside one call. Whether it was played, skipped or missing, the credits
// come next, and they must be prepared before their first frame.
bool RunOpeningScreen(int)
{
    // Nothing is loaded yet that could ask for a missing film.
    if (const auto film = OpenMovie(kOpening)) PlayOpenedMovie(*film, kOpening);
    PrepareCredits();
    SwitchScreen(RunCreditsScreen, LeaveCreditsScreen);
    return false;
}
