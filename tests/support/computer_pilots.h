// Missions that the computer pilots fly.
#pragma once

#include <gtest/gtest.h>

#include "model/queries.h"
#include "support/built_data.h"
#include "support/flight_story.h"
#include "support/test_mission.h"
#include "world/objects/type_models.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

class PilotTest : public testing::Test {
protected:
    ~PilotTest() override
    {
        FreeTypeGraphics();
        ResetTypeTables();
    }
    static void StartPilots(std::string_view source, int seed = 0)
    {
        StartMission(source, {.whole = true, .seed = 0x1234 + 97 * seed});
    }
    BuiltDataHome home_;
};
