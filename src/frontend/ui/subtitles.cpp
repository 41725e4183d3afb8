/*
 * Turns a text file into subtitles and finds the one for a frame. Reading stops at the first entry
 * whose end frame is no number, and the subtitles before it are kept.
 */
#include "frontend/ui/subtitles.h"

#include <algorithm>
#include <optional>

#include "base/text_lines.h"

namespace {

std::optional<std::string_view> FindNonBlankLine(TextLines& lines)
{
    auto line = lines.Next();
    while (line && line->find_first_not_of(" \t") == line->npos) line = lines.Next();
    return line;
}

std::string GetSubtitleText(const std::optional<std::string_view>& line)
{
    return line && !line->starts_with('.') ? std::string(*line) : std::string();
}

}  // namespace

std::vector<Subtitle> ReadSubtitles(std::span<const std::uint8_t> file)
{
    std::vector<Subtitle> subtitles;
    TextLines lines(file);
    while (auto line = FindNonBlankLine(lines)) {
        const auto end = ParseNumber(TakeWord(*line));
        if (!end) break;
        Subtitle& subtitle = subtitles.emplace_back();
        subtitle.end = *end;
        // Blank lines after the number are no texts, later ones are.
        subtitle.lines[0] = GetSubtitleText(FindNonBlankLine(lines));
        subtitle.lines[1] = GetSubtitleText(lines.Next());
        subtitle.lines[2] = GetSubtitleText(lines.Next());
    }
    return subtitles;
}

const Subtitle* FindSubtitle(std::span<const Subtitle> subtitles, int frame)
{
    // Takes the first one that ends after the frame, so the ends must rise through the file. With
    // ends 50 and 90, frame 49 gives the first subtitle, frame 50 the second and frame 90 null.
    const auto found = std::ranges::find_if(
        subtitles, [&](const Subtitle& subtitle) { return subtitle.end > frame; });
    return found == subtitles.end() ? nullptr : &*found;
}
