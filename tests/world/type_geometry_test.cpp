/*
 * Loads models and reads what that writes into the shared tables object_types and craft_types:
 * sizes, gun places, weapon banks and handles. A test puts small lists and models into the data
 * folder of home_, marks the types it wants with kNeededByMission, and then calls LoadNeededModels
 * or FindNeededGraphics. The marks must stand before that call.
 */
#include <gmock/gmock.h>

#include "model/model.h"
#include "model/queries.h"
#include "support/built_data.h"
#include "world/objects/type_models.h"
#include "world/objects/type_tables.h"

using testing::ElementsAre;

namespace {

class TypeGeometry : public testing::Test {
protected:
    TypeGeometry() { ResetTypeTables(); }
    // Frees first, while object_types still holds the handles of the loaded models.
    ~TypeGeometry() override
    {
        FreeTypeGraphics();
        ResetTypeTables();
    }
    BuiltDataHome home_;
};

// Small craft have their weapons in the table of craft types too, where the menus read them without
// any model.
TEST_F(TypeGeometry, GivesSmallCraftTheWeaponsThatTheirTableSays)
{
    for (ObjectTypeRecord& type : object_types) type.type_flags |= kNeededByMission;
    // A copy taken before the load, since loading writes to craft_types itself and the table would
    // otherwise be compared with itself.
    const auto table = craft_types;
    LoadNeededModels();
    for (int type = 1; type < kObjectTypes; ++type) {
        const ObjectTypeRecord& record = object_types[type];
        if (record.craft_row == kNoCraftType) continue;
        EXPECT_GT(record.size, 0) << type;
        const CraftTypeRecord& loaded = craft_types[record.craft_row];
        const CraftTypeRecord& listed = table[record.craft_row];
        if (!IsSmallCraftClass(record.object_class)) continue;
        // These nine fields are arrays of one type, so pointers to members let one loop compare
        // them.
        for (const auto field : {&CraftTypeRecord::bank_kind, &CraftTypeRecord::bank_first_gun,
                                 &CraftTypeRecord::bank_last_gun, &CraftTypeRecord::bank_guns,
                                 &CraftTypeRecord::bank_mode, &CraftTypeRecord::launcher_kind,
                                 &CraftTypeRecord::launcher_first, &CraftTypeRecord::launcher_last,
                                 &CraftTypeRecord::launcher_count})
            EXPECT_THAT(loaded.*field, ElementsAre((listed.*field)[0], (listed.*field)[1])) << type;
    }
}

TEST_F(TypeGeometry, ComesFromTheModel)
{
    // The list names .opt files, yet the models put into the folder are .iv files of the same
    // stem.
    home_.Put("home/ivfiles/SPEC640.LST", "fighter.opt\ncruiser.opt\n");
    home_.Put("home/fighter.iv", R"(#Inventor V2.1 ascii
        Separator {
            ComponentInfo { type COMPTYPE_FUSELAGE minvector -100 -300 -50 maxvector 100 300 50 }
            Coordinate3 { point [ -100 -300 -50, 100 -300 -50, 100 300 50, -100 300 50 ] }
            IndexedFaceSet { coordIndex [ 0 1 2 3 -1 ] }
            Hardpoint { type HARDPOINT_COCKPIT point 0 -40 30 }
            Hardpoint { type HARDPOINT_TOVANLASER point -90 -20 10 } })");
    home_.Put("home/cruiser.iv", R"(#Inventor V2.1 ascii
        Separator {
            ComponentInfo { type COMPTYPE_GUNTURRET
                minvector -2000 -10000 -3000 maxvector 2000 10000 3000 }
            Coordinate3 { point [ -2000 -10000 -3000, 2000 -10000 -3000, 2000 10000 3000 ] }
            IndexedFaceSet { coordIndex [ 0 1 2 -1 ] }
            Hardpoint { type HARDPOINT_INSIDEHANGAR point 0 800 -1500 }
            Hardpoint { type HARDPOINT_TURBOTOVANLASER point -10 0 3000 }
            Hardpoint { type HARDPOINT_TURBOTOVANLASER point 10 0 3000 } })");
    object_types[kHackle].type_flags |= kNeededByMission;
    object_types[kGroyne].type_flags |= kNeededByMission;
    // Names in the list count from zero, so 1 takes cruiser.opt; kHackle keeps its own index,
    // which leads to fighter.opt.
    object_types[kGroyne].graphics_index = 1;
    LoadNeededModels();
    EXPECT_EQ(GetTypeModel(kDredge), nullptr);

    const CraftTypeRecord& fighter = craft_types[object_types[kHackle].craft_row];
    EXPECT_EQ(object_types[kHackle].size, 600);
    EXPECT_EQ(fighter.size_shift, 0);
    // The box spans 200 by 600 by 100, and the table puts the model's z before its y. Points also
    // have y turned round, so the gun at -90 -20 10 lands at -90, 10, 20.
    EXPECT_THAT(fighter.formation_size, ElementsAre(200, 100, 600));
    EXPECT_THAT(fighter.eye_offset, ElementsAre(30, 40));
    EXPECT_EQ(fighter.guns[0].position, (Vector32{-90, 10, 20}));

    const CraftTypeRecord& cruiser = craft_types[object_types[kGroyne].craft_row];
    EXPECT_EQ(cruiser.size_shift, 5);
    // The spans 4000, 6000 and 20000 are shifted right by 5, which divides them by 32: 125, 187
    // (from 187.5) and 625. The hangar point stays unshifted.
    EXPECT_THAT(cruiser.formation_size, ElementsAre(125, 187, 625));
    EXPECT_EQ(cruiser.hangar_point, (Vector32{0, -1500, -800}));
    EXPECT_THAT(cruiser.bank_mode, ElementsAre(kTurretBank, 0));
    EXPECT_EQ(cruiser.guns[0].partner, 2);
}

TEST_F(TypeGeometry, LeavesOutTheLauncherWhenGunsFillTheTable)
{
    std::string guns;
    // One gun for each place in the table, so the torpedo that follows in the file finds none
    // left.
    for (int i = 0; i < kHardpoints; ++i) guns += "Hardpoint { type HARDPOINT_TOVANLASER }\n";
    home_.Put("home/ivfiles/SPEC640.LST", "fighter.opt\n");
    home_.Put("home/fighter.iv", "#Inventor V2.1 ascii\nSeparator {\n" + guns +
                                     "Hardpoint { type HARDPOINT_TORPEDO } }");
    object_types[kHackle].type_flags |= kNeededByMission;
    LoadNeededModels();
    const CraftTypeRecord& fighter = craft_types[object_types[kHackle].craft_row];
    EXPECT_EQ(fighter.bank_guns[0], kHardpoints);
    EXPECT_EQ(fighter.launcher_kind[0], kNoObject);
}

TEST_F(TypeGeometry, CountsOnlyLinesOfTheListsThatHaveAName)
{
    // Three names among blank lines. Were blank lines counted, the third entry would be an empty
    // one instead of three.opt.
    home_.Put("home/ivfiles/SPEC640.LST", "\none.opt\r\n\n\ntwo.opt\nthree.opt\n");
    home_.Put("home/ivfiles/SPEC2640.LST", "");
    home_.Put("home/ivfiles/SPEC3640.LST", "");
    object_types[3].type_flags |= kNeededByMission;
    const auto needed = FindNeededGraphics(640);
    ASSERT_EQ(needed.size(), 1u);
    EXPECT_EQ(needed[0].file, "three.opt");
    EXPECT_TRUE(needed[0].is_model);
    EXPECT_THAT(needed[0].types, ElementsAre(3));
}

TEST_F(TypeGeometry, TypesOfOneModelShareItsHandleUntilItIsFreed)
{
    LoadNeededModels();
    const Handle handle = object_types[kDecoy].graphics_handle;
    EXPECT_EQ(object_types[kSpareDecoy].graphics_handle, handle);
    EXPECT_NE(GetTypeModel(kSpareDecoy), nullptr);
    FreeTypeGraphics();
    // The handle kept from before the free gives null, not a pointer to a dead model, and the
    // table forgets it too.
    EXPECT_EQ(DerefHandle<Model>(handle), nullptr);
    EXPECT_EQ(object_types[kSpareDecoy].graphics_handle, kNoHandle);
}

}  // namespace
