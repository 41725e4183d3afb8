// A mission whose craft have their models, so that guns have their places and hulls can be hit.
#pragma once

#include <gtest/gtest.h>

#include "model/queries.h"
#include "support/built_data.h"
#include "support/simulation_reports.h"
#include "support/test_mission.h"
#include "world/objects/type_models.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

// Tests derive from this, start a mission and set its craft where they need them. The world is
// global, so these helpers are static and the destructor clears up for the next test.
class Battle : public testing::Test {
protected:
    ~Battle() override
    {
        // This runs before home_ is destroyed.
        FreeTypeGraphics();
        ResetTypeTables();
    }
    static void Start(std::string_view source, int players = 0)
    {
        StartMission(source, TestGame{.players = players, .whole = true});
    }
    static void Place(int row, const Vector32& position, std::uint16_t heading = 0,
                      std::uint16_t pitch = kLevel)
    {
        world.objects[row].position = position;
        // Both positions agree, so the move doesn't look like a flight from the old place.
        world.extensions[row].previous = position;
        world.objects[row].heading = heading;
        world.objects[row].pitch = pitch;
        // The angles were written directly, so the extension has to be told.
        world.extensions[row].MarkTurned();
    }
    BuiltDataHome home_;
};
