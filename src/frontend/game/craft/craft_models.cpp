/*
 * Reads the two lists that tell the craft screens which model file shows a craft type and which
 * texts describe it. Each loader returns an empty vector when its file is absent, so callers must
 * cope with having no craft or no texts.
 */
#include "frontend/game/craft/craft_models.h"

#include "base/data_file.h"
#include "base/text_lines.h"
#include "platform/files.h"
#include "world/objects/type_tables.h"

std::vector<CraftModel> LoadCraftModels()
{
    constexpr std::string_view kEnding = "opt";
    std::vector<CraftModel> models;
    const auto list = ReadOptionalFile("frontres\\frntspec.lst");
    if (!list) return models;
    TextLines lines(*list);
    while (auto line = lines.Next()) {
        const std::string_view file = TakeWord(*line);
        const int craft_type = ParseNumber(TakeWord(*line)).value_or(-1);
        // A line without a number has type -1 and is dropped here, so a type in the result lies
        // between 0 and kObjectTypes - 1.
        if (file.size() > kEnding.size() && craft_type >= 0 && craft_type < kObjectTypes &&
            platform::IsSameName(file.substr(file.size() - kEnding.size()), kEnding))
            models.push_back({std::string(file), craft_type});
    }
    return models;
}

std::vector<CraftDescription> LoadCraftDescriptions()
{
    std::vector<CraftDescription> descriptions;
    const auto file = ReadOptionalFile("specdesc.txt");
    if (!file) return descriptions;
    TextLines lines(*file);
    constexpr std::string CraftDescription::*kFields[] = {
        &CraftDescription::name, &CraftDescription::builder, &CraftDescription::role,
        &CraftDescription::description, &CraftDescription::crew};
    std::size_t field = 0;
    while (const auto line = lines.NextUncommented()) {
        // Five lines make one record; the first adds the entry that the next four fill.
        if (field == 0) descriptions.emplace_back();
        descriptions.back().*kFields[field] = *line;
        field = (field + 1) % std::size(kFields);
    }
    return descriptions;
}
