#include "world/objects/type_tables.h"

#include <gtest/gtest.h>

#include "world/mission/formations.h"

namespace {

TEST(TypeTables, HoldTheContentOfTheData)
{
    const CraftTypeRecord& hackle = craft_types[0];
    EXPECT_STREQ(hackle.short_name, "Hackle");
    EXPECT_EQ(hackle.shield, 2500);
    EXPECT_EQ(hackle.push_rate, 600);
    EXPECT_EQ(hackle.launcher_kind[0], 143);
    EXPECT_EQ(hackle.countermeasure_load, 10);
    EXPECT_EQ(object_types[91].craft_row, 70);
    EXPECT_EQ(object_types[129].sequence[object_types[129].start_frame], 0xc080);
    EXPECT_EQ(object_types[75].name, "Gun mine");
    EXPECT_EQ(GetCraftTypeRow(129), kNoCraftType);
    EXPECT_EQ(hull_fire_sequence[24], 0xff0c);

    for (const CraftTypeRecord& type : craft_types)
        EXPECT_GT(type.kill_value, 0) << type.short_name;  // kill credit divides by it
}

TEST(TypeTables, ResetForgetsWhatAMissionChanged)
{
    object_types[1].type_flags |= kNeededByMission;
    craft_types[0].formation_size[0] = 7;
    ResetTypeTables();
    EXPECT_EQ(object_types[1].type_flags, kDrawnAsModel);
    EXPECT_EQ(craft_types[0].formation_size[0], 0);
}

// What players read of a craft before they choose it.
TEST(TypeTables, ShowPerformance)
{
    struct {
        int type, speed, shield, lasers, ion_guns, warheads;
    } cases[] = {{1, 100, 50, 4, 0, 8},  {2, 80, 75, 2, 2, 12}, {8, 120, 25, 4, 0, 8},
                 {13, 120, 20, 2, 0, 8}, {15, 96, 35, 2, 2, 6}, {42, 18, 160 * 16, 0, 0, 0}};
    for (const auto& expected : cases) {
        const auto shown = GetCraftPerformance(expected.type);
        ASSERT_TRUE(shown) << expected.type;
        EXPECT_EQ(shown->speed, expected.speed) << expected.type;
        EXPECT_EQ(shown->shield, expected.shield) << expected.type;
        EXPECT_EQ(shown->lasers, expected.lasers) << expected.type;
        EXPECT_EQ(shown->ion_guns, expected.ion_guns) << expected.type;
        EXPECT_EQ(shown->warheads, expected.warheads) << expected.type;
    }
    EXPECT_FALSE(GetCraftPerformance(100));
}

TEST(TypeTables, MissionCodesNeverLeaveTheTables)
{
    EXPECT_EQ(GetTypeOfCraftCode(86), 100);
    EXPECT_EQ(GetTypeOfCraftCode(91), 91);
    for (int code = -1; code < 260; ++code) {
        EXPECT_LT(GetTypeOfCraftCode(code), kObjectTypes);
        EXPECT_LT(GetTypeOfWarheadCode(code), kObjectTypes);
    }
    EXPECT_EQ(GetTypeOfCraftCode(88), 0);
    EXPECT_EQ(GetMissingComponents(60, 1).size(), 6u);
    EXPECT_TRUE(GetMissingComponents(59, 1).empty());
}

TEST(Formations, GiveEveryCraftAPlaceOfItsOwn)
{
    for (int formation = 0; formation < kFormations; ++formation)
        for (int a = 0; a < 12; ++a)
            for (int b = 0; b < a; ++b) {
                const FormationSlot p = GetFormationSlot(formation, a);
                const FormationSlot q = GetFormationSlot(formation, b);
                EXPECT_FALSE(p.right == q.right && p.ahead == q.ahead && p.above == q.above)
                    << formation << ": " << a << " and " << b;
            }
}

}  // namespace
