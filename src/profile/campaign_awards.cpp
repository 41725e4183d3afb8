/*
 * Reads the list of campaign pictures from an optional text file: a count on the first line, then
 * for each campaign an id and 31 names. A file that ends inside an entry ends the list there, and
 * the complete entries before it are kept.
 */
#include "profile/campaign_awards.h"

#include <algorithm>
#include <optional>

#include "base/data_file.h"
#include "base/text_lines.h"

namespace {

constexpr std::size_t kLongestLine = 254;
constexpr std::size_t kLongestName = 31;

bool ReadName(TextLines& lines, std::string& name)
{
    const auto line = lines.NextUncommented();
    if (line) name = line->substr(0, kLongestName);
    return line.has_value();
}

std::optional<CampaignAwardEntry> ReadEntry(TextLines& lines)
{
    const auto id = lines.NextUncommented();
    if (!id) return {};
    CampaignAwardEntry entry;
    entry.id = ParseLeadingNumber(*id);
    const auto read = [&](std::string& name) { return ReadName(lines, name); };
    // The network names come first in the file, although solo is declared first, so the order of
    // the two calls matters.
    if (!read(entry.base) || !std::ranges::all_of(entry.network, read) ||
        !std::ranges::all_of(entry.solo, read))
        return {};
    return entry;
}

}  // namespace

std::vector<CampaignAwardEntry> LoadCampaignAwardsList(std::string_view file_name)
{
    std::vector<CampaignAwardEntry> entries;
    const auto file = ReadOptionalFile(file_name);
    if (!file) return entries;
    TextLines lines(*file, kLongestLine);
    const int count = ParseLeadingNumber(lines.Next().value_or(""));
    for (int i = 0; i < count; ++i) {
        auto entry = ReadEntry(lines);
        if (!entry) break;
        entries.push_back(std::move(*entry));
    }
    return entries;
}
