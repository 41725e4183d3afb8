#include "program.h"

#include <algorithm>
#include <exception>
#include <iostream>
#include <string_view>

#include "platform/clock.h"
#include "platform/files.h"
#include "platform/font.h"
#include "platform/instance.h"
#include "platform/media.h"
#include "platform/sound.h"
#include "platform/window.h"

namespace {

using platform::EventKind;

constexpr int kWidth = 640, kHeight = 480;
constexpr std::uint16_t kNight = 0x0865, kPaper = 0xEF5B;
constexpr std::uint8_t kEscape = 1;

// What stands in place of the menus until they are built: a greeting, and the opening film.
class Greeting {
public:
    explicit Greeting(bool full_screen) : window_("Dravolis", full_screen) {}

    void Run()
    {
        ShowText();
        if (!Wait(3000)) return;
        PlayOpening();
    }

private:
    void ShowText()
    {
        std::ranges::fill(canvas_, kNight);
        Write("Dravolis", 20, 150);
        Write("The menus and the flight are still being built.", 15, 200);
        Write("Here is the opening film. Esc ends it.", 15, 224);
        Present();
    }

    void Write(std::string_view text, int pixel_size, int y)
    {
        const auto font = platform::RasteriseTimes(pixel_size);
        if (!font) return;
        int width = 0;
        for (const char c : text) width += (*font)[static_cast<std::uint8_t>(c)].width;
        int x = (kWidth - width) / 2;
        for (const char c : text) {
            const platform::Glyph& glyph = (*font)[static_cast<std::uint8_t>(c)];
            for (std::size_t i = 0; i < glyph.ink.size(); ++i) {
                const int column = static_cast<int>(i) % glyph.width;
                const int row = static_cast<int>(i) / glyph.width;
                if (glyph.ink[i]) canvas_[Offset(x + column, y + row)] = kPaper;
            }
            x += glyph.width;
        }
    }

    // False when the player has had enough.
    bool Wait(std::uint32_t milliseconds)
    {
        const std::uint32_t start = platform::NowMs();
        while (platform::NowMs() - start < milliseconds) {
            while (const auto event = window_.Poll())
                if (event->kind == EventKind::Close ||
                    (event->kind == EventKind::KeyDown && event->code == kEscape))
                    return false;
            platform::SleepMs();
        }
        return true;
    }

    void PlayOpening()
    {
        const auto path = platform::FindFile("movies\\Opening.smk");
        const auto film = path ? platform::Movie::Open(*path) : nullptr;
        if (!film || film->Width() > kWidth || film->Height() > kHeight)
            return window_.MessageBox("The film movies\\Opening.smk is missing or damaged.");
        std::ranges::fill(canvas_, 0);
        auto* corner =
            &canvas_[Offset((kWidth - film->Width()) / 2, (kHeight - film->Height()) / 2)];
        const std::uint32_t start = platform::NowMs();
        for (int frame = 0; film->Decode(corner, kWidth * 2); ++frame) {
            Present();
            if (frame == 0)
                platform::GetSoundDevice().Play(platform::SoundDevice::kMovie, film->Sound());
            const auto passed = static_cast<std::int32_t>(platform::NowMs() - start);
            const std::int32_t left = static_cast<std::int32_t>(film->DueMs(frame + 1)) - passed;
            if (!Wait(static_cast<std::uint32_t>(std::max(left, 1)))) break;
        }
        platform::GetSoundDevice().Play(platform::SoundDevice::kMovie, nullptr);
    }

    void Present() { window_.Present({canvas_.data(), kWidth, kHeight, kWidth * 2}); }

    static std::size_t Offset(int x, int y) { return static_cast<std::size_t>(y * kWidth + x); }

    platform::Window window_;
    std::vector<std::uint16_t> canvas_ = std::vector<std::uint16_t>(kWidth * kHeight);
};

}  // namespace

int RunProgram(std::span<const std::string> arguments)
{
    const std::string root = platform::GetDataRoots().writable.string();
    if (platform::RaiseRunningInstance("Dravolis " + root)) return 0;
    try {
        const bool windowed = std::ranges::count(arguments, "nofullscreen") > 0;
        Greeting(!windowed).Run();
    } catch (const std::exception& error) {
        std::cerr << "Dravolis: " << error.what() << '\n';
        return 1;
    }
    platform::CloseSoundDevice();
    return 0;
}
