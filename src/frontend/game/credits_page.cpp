#include "frontend/game/credits_page.h"

#include <algorithm>
#include <array>
#include <optional>

#include "base/text_lines.h"

namespace {

constexpr std::size_t kMostLines = 32;

class CreditsReader {
public:
    explicit CreditsReader(std::span<const std::uint8_t> file) : lines_(file) {}

    std::vector<CreditsPage> Read()
    {
        std::vector<CreditsPage> pages;
        while (ReadCreditsPage(pages)) continue;
        return pages;
    }

private:
    // Returns true when another page follows.
    bool ReadCreditsPage(std::vector<CreditsPage>& pages)
    {
        const auto header = ReadHeader();
        return header && ReadLines(pages.emplace_back(*header));
    }

    // Reads ten numbers, on one line or several. Returns nothing at the end of the file.
    std::optional<CreditsPage> ReadHeader()
    {
        constexpr int kLargestNumber = 30000;  // pixels or frames; sums of them stay in range
        std::array<int, 10> numbers{};
        std::size_t count = 0;
        while (count < numbers.size()) {
            auto line = lines_.Next();
            if (!line) break;
            for (auto word = TakeWord(*line); !word.empty() && count < numbers.size();
                 word = TakeWord(*line))
                numbers[count++] =
                    std::clamp(ParseLeadingNumber(word), -kLargestNumber, kLargestNumber);
        }
        if (count == 0) return {};
        const auto& [x, y, block, fade, duration, logo, logo_x, logo_y, unused1, unused2] = numbers;
        const std::size_t index = block == 1 ? 0 : 1;
        return CreditsPage{{x, y}, {logo_x, logo_y}, index, fade, duration, logo, {}};
    }

    // Returns true when another page follows. Blank lines before the first text belong to the
    // header.
    bool ReadLines(CreditsPage& page)
    {
        bool in_header = true;
        while (const auto line = lines_.Next()) {
            in_header &= line->find_first_not_of(" \t") == std::string_view::npos;
            if (in_header) continue;
            if (line->starts_with('*')) return true;
            if (line->starts_with("//") || page.lines.size() == kMostLines) continue;
            StoreCreditsLine(page, *line);
        }
        return false;
    }

    // "~255 0 0 text" changes the colour for this line and all that follow.
    void StoreCreditsLine(CreditsPage& page, std::string_view line)
    {
        if (line.starts_with('~')) {
            line.remove_prefix(1);
            for (int* part : {&color_.red, &color_.green, &color_.blue}) {
                const std::size_t end = std::min(line.find(' '), line.size());
                *part = ParseLeadingNumber(line.substr(0, end)) & 0xFF;
                line.remove_prefix(std::min(end + 1, line.size()));
            }
        }
        page.lines.push_back({std::string(line), color_});
    }

    TextLines lines_;
    CreditsLine::Color color_;
};

}  // namespace

std::vector<CreditsPage> ReadCredits(std::span<const std::uint8_t> file)
{
    return CreditsReader(file).Read();
}
