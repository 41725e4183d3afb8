// The hit test against the models with the most faces, and the pass that looks for contacts.
#include <benchmark/benchmark.h>

#include "model/model.h"
#include "platform/files.h"
#include "world/contacts.h"
#include "world/type_models.h"
#include "world/type_tables.h"
#include "world/world.h"

namespace {

void LoadAllModels()
{
    // Loading needs the data roots first, and the flags have to be set between the reset and the
    // load.
    platform::SetDataRoots(platform::FindDataRoots());
    ResetTypeTables();
    for (ObjectTypeRecord& type : object_types) type.type_flags |= kNeededByMission;
    LoadNeededModels();
}

std::size_t CountFaces(int type)
{
    std::size_t faces = 0;
    // A type without a model counts as 0 faces, so FindLargestType needs no check of its own.
    if (const Model* model = GetTypeModel(type))
        for (const ModelComponent& component : model->components)
            for (const HitSurface& surface : component.hit_surfaces)
                faces += surface.faces->faces.size();
    return faces;
}

int FindLargestType()
{
    int largest = 0;
    // The strict comparison keeps the lowest number among types with equally many faces.
    for (int type = 1; type < kObjectTypes; ++type)
        if (CountFaces(type) > CountFaces(largest)) largest = type;
    return largest;
}

// Shots of a step's length from all around toward the middle, and some that pass.
void HitLargestModel(benchmark::State& state)
{
    LoadAllModels();
    const int type = FindLargestType();
    world.objects[0].type = type;
    world.objects[0].pitch = 0x4000;
    // The pitch was written straight into the object, so this flag reports that a matrix made from
    // earlier angles is out of date.
    world.extensions[0].matrix_dirty = 1;
    world.objects[1].player = -1;
    const int size = object_types[type].size;
    int hits = 0, tests = 0;
    std::uint16_t angle = 0;
    for (auto _ : state) {
        // The step is odd, so the 16-bit angle takes all 65536 values before it repeats.
        angle += 4999;
        const Vector32 start = SetAnglesToVector(std::min(size / 2, 0xffff), angle, angle * 3);
        Contact contact;
        // The end is nearer to the middle than the start: from (4000, 800, 400) a shot goes to
        // (3000, 600, 200).
        contact.mover = {start, {start.x * 3 / 4, start.y * 3 / 4, start.z / 2}};
        if (state.range(0)) contact.mover.to = Vector32{} - start;  // through all of it
        hits += HitTestModel(contact, 1, 0) != 0;
        ++tests;
    }
    state.SetLabel("type " + std::to_string(type) + ", " + std::to_string(CountFaces(type)) +
                   " faces, " + std::to_string(hits * 100 / tests) + "% hit");
}
BENCHMARK(HitLargestModel)->ArgName("through")->Arg(0)->Arg(1);

}  // namespace
