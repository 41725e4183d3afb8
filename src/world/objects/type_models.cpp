/*
 * Matches the lines of three graphics lists with the object types that the mission needs, and
 * manages the handles that those types share. A list and a line number in it select the types, and
 * each line with a match becomes one NeededGraphics, so that a single load serves all types of
 * that line. LoadNeededModels runs the whole path: free, look up, load, derive the geometry.
 */
#include "world/objects/type_models.h"

#include "base/data_file.h"
#include "base/text_lines.h"
#include "model/queries.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/world.h"

namespace {

constexpr int kHasGraphics = 0x02;  // in `present`

bool IsNeeded(const ObjectTypeRecord& type)
{
    return type.present & kHasGraphics && type.type_flags & (kAlwaysLoaded | kNeededByMission) &&
           (!(type.type_flags & kOnlyOnCourse) || world.mission.course_on);
}

std::vector<int> FindNeededTypes(int list, int line)
{
    std::vector<int> types;
    for (int type = 0; type < kObjectTypes; ++type) {
        const ObjectTypeRecord& record = object_types[type];
        if (IsNeeded(record) && record.graphics_kind == list && record.graphics_index == line)
            types.push_back(type);
    }
    return types;
}

}  // namespace

std::vector<NeededGraphics> FindNeededGraphics(int columns)
{
    constexpr const char* kLists[] = {"SPEC", "SPEC2", "SPEC3"};
    std::vector<NeededGraphics> needed;
    for (int list = 0; list < 3; ++list) {
        // With 640 columns the second list is ivfiles\SPEC2640.LST.
        const auto file =
            ReadWholeFile("ivfiles\\" + (kLists[list] + std::to_string(columns)) + ".LST");
        TextLines lines(file);
        for (int line = 0; const auto name = lines.Next();) {
            if (name->empty()) continue;
            // The number advances even when no type needs the line, as graphics_index counts every
            // name. Blank lines were skipped before this and take no number.
            std::vector<int> types = FindNeededTypes(list, line++);
            if (types.empty()) continue;
            const bool is_model = object_types[types.back()].type_flags & kDrawnAsModel;
            needed.push_back({std::string(*name), is_model, std::move(types)});
        }
    }
    return needed;
}

void SetTypeGraphics(std::span<const int> types, Handle graphics)
{
    for (const int type : types) {
        object_types[type].graphics_handle = graphics;
        SetTypeModel(type, graphics);
    }
}

void FreeTypeGraphics()
{
    // Types may share a handle. Freeing it again does no harm, as nothing takes a handle meanwhile.
    for (int type = 0; type < kObjectTypes; ++type) {
        FreeHandle(object_types[type].graphics_handle);
        // Otherwise the type would keep a handle to freed graphics, and the next call would free
        // it again.
        SetTypeGraphics({&type, 1}, kNoHandle);
    }
}

void LoadNeededModels()
{
    FreeTypeGraphics();
    for (const NeededGraphics& graphics : FindNeededGraphics(640)) {
        if (!graphics.is_model) continue;
        StepLoadingBar();
        SetTypeGraphics(graphics.types, LoadModelHandle(graphics.file));
        StepLoadingBar();
    }
    // Has to come last, since it works from the models that are loaded by now.
    DeriveTypeGeometry();
}
