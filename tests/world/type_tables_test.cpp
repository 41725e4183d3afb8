/*
 * Compares the tables of object and craft types with the data file, then checks what lookups
 * derive from them and the places that formations give. The tables are global and can be written
 * to, so the tests that change them also call ResetTypeTables.
 */
#include "world/objects/type_tables.h"

#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>
#include <string>
#include <vector>

#include "world/mission/formations.h"

namespace {

// The program reads the columns by their places; here they are found by their names.
TEST(TypeTables, HoldWhatTheColumnsOfTheDataSay)
{
    // The path is relative, so the tests must run in the folder that holds data. If the file does
    // not open, no row is read and the count after the loop fails.
    std::ifstream data("data/craft_types.tsv");
    std::vector<std::string> columns;
    int row = 0;
    for (std::string line; std::getline(data, line);) {
        if (line.starts_with('#')) continue;
        std::vector<std::string> fields;
        for (std::istringstream rest(line); std::getline(rest, line, '\t');) fields.push_back(line);
        if (columns.empty()) {
            columns = fields;
            continue;
        }
        const CraftTypeRecord& type = craft_types.at(row);
        const auto find = [&](const char* column) {
            // An unknown column gives an index past the last column, and at throws unless the row
            // has extra fields.
            return fields.at(std::ranges::find(columns, column) - columns.begin());
        };
        // Rows of the file stand in the order of the table, so row is the expected index. It moves
        // on here, while type stays bound to the row just read.
        EXPECT_EQ(object_types.at(std::stoi(find("type"))).craft_row, row++);
        EXPECT_EQ(find("short_name"), type.short_name);
        EXPECT_EQ(find("shield"), std::to_string(type.shield));
        EXPECT_EQ(find("push_rate"), std::to_string(type.push_rate));
        EXPECT_EQ(find("launcher1_load"), std::to_string(type.warheads_per_hardpoint[1]));
        EXPECT_EQ(find("countermeasure_load"), std::to_string(type.countermeasure_load));
        EXPECT_GT(type.kill_value, 0) << type.short_name;  // kill credit divides by it
    }
    EXPECT_EQ(row, kCraftTypes);
    EXPECT_EQ(GetCraftTypeRow(kExplosion), kNoCraftType);
}

TEST(TypeTables, HoldTheSequencesOfTheirTypes)
{
    const ObjectTypeRecord& explosion = object_types[kExplosion];
    EXPECT_EQ(explosion.sequence[explosion.start_frame], 0x8000 + kExplosion * 0x80);
    EXPECT_GT(CountFrames(hull_fire_sequence), 0);
}

TEST(TypeTables, ResetForgetsWhatAMissionChanged)
{
    object_types[1].type_flags |= kNeededByMission;
    craft_types[0].formation_size[0] = 7;
    ResetTypeTables();
    // Compared whole, so the mission's mark must be gone and the other flag still there.
    EXPECT_EQ(object_types[1].type_flags, kDrawnAsModel);
    // Loading a model fills in the formation size; after a reset it is zero again.
    EXPECT_EQ(craft_types[0].formation_size[0], 0);
}

// What players read of a craft before they choose it.
TEST(TypeTables, ShowPerformance)
{
    CraftTypeRecord& type = craft_types[object_types[kHackle].craft_row];
    type.top_speed = 225;
    type.shield = 2500;
    type.bank_kind[0] = kTovanBolt;
    type.bank_kind[1] = kIonBolt;
    type.bank_guns[0] = 4;
    type.bank_guns[1] = 2;
    type.launcher_kind[0] = kTorpedo;
    type.launcher_count[0] = 2;
    type.warheads_per_hardpoint[0] = 6;
    type.launcher_kind[1] = 0;
    const auto shown = GetCraftPerformance(kHackle);
    ASSERT_TRUE(shown);
    // A top speed of 225 is shown as 100, and a shield of 2500 as 50. Warheads are 2 hardpoints
    // times 6, with nothing from the second launcher, whose kind is 0.
    EXPECT_EQ(shown->speed, 100);
    EXPECT_EQ(shown->shield, 50);
    EXPECT_EQ(shown->lasers, 4);
    EXPECT_EQ(shown->ion_guns, 2);
    EXPECT_EQ(shown->warheads, 12);
    object_types[kHackle].object_class = kCapitalShipClass;
    // The same 2500 counts sixteen times as much in a capital ship: 800.
    EXPECT_EQ(GetCraftPerformance(kHackle)->shield, 50 * 16);
    type.shields_fitted = 0;
    EXPECT_EQ(GetCraftPerformance(kHackle)->shield, 0);
    EXPECT_FALSE(GetCraftPerformance(kFirstRock));
    ResetTypeTables();
}

TEST(TypeTables, MissionCodesNeverLeaveTheTables)
{
    EXPECT_EQ(GetTypeOfCraftCode(kRockField), kFirstRock);
    EXPECT_EQ(GetTypeOfCraftCode(kRoadstead), kRoadstead);
    // Goes past both ends of a byte, from -1 to 259.
    for (int code = -1; code < 260; ++code) {
        EXPECT_LT(GetTypeOfCraftCode(code), kObjectTypes);
        EXPECT_LT(GetTypeOfWarheadCode(code), kObjectTypes);
    }
    EXPECT_EQ(GetTypeOfCraftCode(88), 0);
    EXPECT_EQ(GetMissingComponents(kQuay, 1).size(), 6u);
    EXPECT_TRUE(GetMissingComponents(kSlipway, 1).empty());
}

TEST(Formations, GiveEveryCraftAPlaceOfItsOwn)
{
    for (int formation = 0; formation < kFormations; ++formation)
        for (int a = 0; a < 12; ++a)
            for (int b = 0; b < a; ++b) {
                const FormationSlot p = GetFormationSlot(formation, a);
                const FormationSlot q = GetFormationSlot(formation, b);
                // Two places may agree in two of the three directions, but not in all three.
                // Twelve craft make 66 pairs in a formation.
                EXPECT_FALSE(p.right == q.right && p.ahead == q.ahead && p.above == q.above)
                    << formation << ": " << a << " and " << b;
            }
}

}  // namespace
