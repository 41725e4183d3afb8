#include "base/data_file.h"

#include <algorithm>
#include <iostream>
#include <set>
#include <string>

#include "base/reports.h"

namespace {

void AskOrGiveUp(std::string_view name, std::string_view fault)
{
    if (!AskToRetryFile(name, fault)) FatalError(FatalText::DataFile, fault);
}

}  // namespace

std::vector<std::uint8_t> ReadWholeFile(std::string_view name, platform::Places places)
{
    for (;;) {
        auto file = platform::ReadFile(name, places);
        if (file) return std::move(*file);
        AskOrGiveUp(name, file.fault);
    }
}

std::optional<std::vector<std::uint8_t>> ReadOptionalFile(std::string_view name,
                                                          platform::Places places)
{
    static std::set<std::filesystem::path> reported_folders;
    auto file = platform::ReadFile(name, places);
    if (file) return std::move(*file);
    if (file.missing) return {};
    const std::filesystem::path path = platform::DescribeFile(name);
    if (reported_folders.insert(path.parent_path()).second)
        ReportFileFault(file.fault);
    else
        std::cerr << "Dravolis: " << file.fault << '\n';
    return {};
}

void ReportMissing(const std::string& what)
{
    static std::set<std::string> reported;
    if (reported.insert(what).second) std::cerr << "Dravolis: the menus have no " << what << '\n';
}

void AskToReadAgain(std::string_view name, std::string_view reason)
{
    AskOrGiveUp(name, platform::DescribeFile(name) + ' ' + std::string(reason));
}

std::vector<std::vector<std::uint8_t>> ReadRecordList(std::string_view name)
{
    const std::vector<std::uint8_t> file = ReadWholeFile(name);
    constexpr std::uint8_t kEnd = 0xff;
    std::vector<std::vector<std::uint8_t>> records;
    for (auto from = file.begin();;) {
        const auto end = std::find(from, file.end(), kEnd);
        records.emplace_back(from, end).push_back(kEnd);
        if (end == file.end()) return records;
        from = end + 1;
    }
}
