#include "frontend/game/craft/craft_models.h"

#include "base/data_file.h"
#include "base/text_lines.h"
#include "platform/files.h"
#include "world/objects/type_tables.h"

std::vector<FrontSpecEntry> LoadFrontSpecList()
{
    constexpr std::size_t kEnding = 3;
    std::vector<FrontSpecEntry> entries;
    const auto file = ReadOptionalFile("frontres\\frntspec.lst");
    if (!file) return entries;
    TextLines lines(*file);
    while (auto line = lines.Next()) {
        const std::string_view model = TakeWord(*line);
        const int craft_type = ParseNumber(TakeWord(*line)).value_or(-1);
        if (model.size() > kEnding && craft_type >= 0 && craft_type < kObjectTypes &&
            platform::IsSameName(model.substr(model.size() - kEnding), "opt"))
            entries.push_back({std::string(model), craft_type});
    }
    return entries;
}

std::vector<SpecRecord> LoadSpecDescriptions()
{
    std::vector<SpecRecord> records;
    const auto file = ReadOptionalFile("specdesc.txt");
    if (!file) return records;
    TextLines lines(*file);
    constexpr std::string SpecRecord::*kFields[] = {&SpecRecord::name, &SpecRecord::builder,
                                                    &SpecRecord::role, &SpecRecord::description,
                                                    &SpecRecord::crew};
    std::size_t field = 0;
    while (const auto line = lines.NextUncommented()) {
        if (field == 0) records.emplace_back();
        records.back().*kFields[field] = *line;
        field = (field + 1) % std::size(kFields);
    }
    return records;
}
