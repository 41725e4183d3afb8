#include "frontend/ui/movie_player.h"

#include <algorithm>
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
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/media.h"

namespace {

constexpr int kTextNotFound = 827;
constexpr int kSubtitleFont = 12;
constexpr std::string_view kOpening = "Opening";

std::string GetMovieFile(std::string_view name, std::string_view ending)
{
    return "movies\\" + std::string(name) + std::string(ending);
}

bool EndsMovie(const platform::Event& event)
{
    using enum platform::EventKind;
    constexpr int kKeys[] = {kBackspace, kEnter, kEscape, kSpace};
    return event.kind == ButtonUp || (event.kind == Char && std::ranges::count(kKeys, event.code));
}

bool IsInput(const platform::Event& event)
{
    using enum platform::EventKind;
    return event.kind == ButtonDown || event.kind == Char || event.kind == KeyUp;
}

class MoviePlayer {
public:
    MoviePlayer(platform::Movie& film, std::vector<Subtitle> subtitles)
        : film_(film), subtitles_(std::move(subtitles))
    {
    }

    void Run()
    {
        started_ = GetFrontTicks();
        for (int frame = 0; DecodeFrame(); ++frame) {
            ShowSubtitle(FindSubtitle(subtitles_, frame));
            ShowCanvas();
            if (frame == 0) PlaySound(true);
            if (!WaitForFrame(frame + 1)) break;
        }
        PlaySound(false);
    }

private:
    bool DecodeFrame()
    {
        const int x = (kScreenWidth - film_.Width()) / 2;
        return film_.Decode(GetDrawRow<std::uint16_t>(GetTop()) + x, GetDrawPitch());
    }

    // False when the player has had enough. Without the focus the film stands still.
    bool WaitForFrame(int frame)
    {
        platform::Window& window = GetMainWindow();
        for (;;) {
            while (const auto event = window.Poll()) {
                if (EndsMovie(*event)) return false;
                if (!IsInput(*event)) FrontWindowProc(*event);
            }
            if (IsFrontEndClosing()) return false;
            if (!window.Active()) {
                StandStill();
                continue;
            }
            const auto left =
                static_cast<std::int32_t>(started_ + film_.DueMs(frame) - GetFrontTicks());
            if (left <= 0) return true;
            platform::SleepMs(static_cast<std::uint32_t>(std::min(left, 10)));
        }
    }

    void StandStill()
    {
        constexpr std::uint32_t kPause = 20;
        PlaySound(false);
        platform::SleepMs(kPause);
        started_ += kPause;
        if (GetMainWindow().Active()) PlaySound(true);
    }

    void PlaySound(bool on)
    {
        platform::GetSoundDevice().Play(platform::SoundDevice::kMovie,
                                        on ? film_.Sound() : platform::SoundStream());
    }

    // In the band below the film, which a film as high as the screen doesn't leave.
    void ShowSubtitle(const Subtitle* subtitle)
    {
        if (subtitle == std::exchange(shown_, subtitle)) return;
        const int band = GetTop() + film_.Height(), row = (kScreenHeight - band) / 3;
        FillScreenRect({0, band, kScreenWidth - 1, kScreenHeight - 1}, kBlack);
        if (!subtitle || row == 0) return;
        ScreenRect line{0, band, kScreenWidth - 1, band + row - 1};
        for (const std::string& text : subtitle->lines) {
            DrawTextCentered(kSubtitleFont, text, line);
            line = MoveScreenRect(line, 0, row);
        }
    }

    int GetTop() const { return (kScreenHeight - film_.Height()) / 2; }

    platform::Movie& film_;
    std::vector<Subtitle> subtitles_;
    const Subtitle* shown_ = nullptr;
    std::uint32_t started_ = 0;
};

std::unique_ptr<platform::Movie> OpenMovie(std::string_view name)
{
    const auto path = platform::FindFile(GetMovieFile(name, ".smk"));
    return path ? platform::Movie::Open(*path) : nullptr;
}

bool AskToLookAgain()
{
    EnableBackgroundRestore();
    const bool look_again = ConfirmBox(kTextNotFound);
    DisableBackgroundRestore();
    ClearFrontBackBuffer();
    return look_again;
}

MovieResult ShowMovie(platform::Movie& film, std::string_view name)
{
    if (film.Width() > kScreenWidth || film.Height() > kScreenHeight) return MovieResult::TooLarge;
    const auto subtitles = ReadOptionalFile(GetMovieFile(name, ".txt"));
    LoadFrontFont(kSubtitleFont);

    SuspendFade();
    ClearFrontBackBuffer();
    const PixelFormat format = std::exchange(front.display.format, PixelFormat::Rgb565);
    MoviePlayer(film, subtitles ? ReadSubtitles(*subtitles) : std::vector<Subtitle>()).Run();
    front.display.format = format;
    ClearFrontBackBuffer();
    ResumeFade();
    return MovieResult::Played;
}

}  // namespace

MovieResult PlayMovie(std::string_view name)
{
    auto film = OpenMovie(name);
    while (!film) {
        if (!AskToLookAgain()) return MovieResult::Missing;
        film = OpenMovie(name);
    }
    return ShowMovie(*film, name);
}

MovieResult PlayMovieBetweenScreens(std::string_view name)
{
    auto blacken = [] {
        ClearFrontBackBuffer();
        PresentFrontFrame();
        ClearFrontBackBuffer();
    };
    PauseFrontCdAudio();
    DisableBackgroundRestore();
    blacken();
    const MovieResult result = PlayMovie(name);
    blacken();
    ClearBackgroundSurface();
    EnableBackgroundRestore();
    ResumeFrontCdAudioLater();
    return result;
}

void InitOpeningScreen()
{
    SetClearColor(kBlack);
    HideSoftCursor();
    DisableAutoClear();
    DisableBackgroundRestore();
}

bool RunOpeningScreen(int)
{
    // Nothing is loaded yet that could ask for a missing film.
    if (const auto film = OpenMovie(kOpening)) ShowMovie(*film, kOpening);
    PrepareCredits();
    SwitchScreen(RunCreditsScreen, LeaveCreditsScreen);
    return false;
}
