#include "base/data_file.h"

#include <algorithm>
#include <string>

#include "base/reports.h"

std::vector<std::uint8_t> ReadDataFile(std::string_view name, platform::Places places)
{
    for (;;) {
        if (auto file = platform::ReadFile(name, places)) return std::move(*file);
        AskToReadAgain(name, platform::FindFile(name, places) ? "cannot be read" : "not found");
    }
}

void AskToReadAgain(std::string_view name, std::string_view reason)
{
    if (!AskToRetryFile(name, reason))
        FatalError(FatalText::DataFile, std::string(name) + ": " + std::string(reason));
}

std::vector<std::vector<std::uint8_t>> SplitRecords(const std::vector<std::uint8_t>& file)
{
    constexpr std::uint8_t kEnd = 0xff;
    std::vector<std::vector<std::uint8_t>> records;
    for (auto from = file.begin();;) {
        const auto end = std::find(from, file.end(), kEnd);
        records.emplace_back(from, end).push_back(kEnd);
        if (end == file.end()) return records;
        from = end + 1;
    }
}
