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
    const auto table = craft_types;
    LoadNeededModels();
    for (int type = 1; type < kObjectTypes; ++type) {
        const ObjectTypeRecord& record = object_types[type];
        if (record.craft_row == kNoCraftType) continue;
        EXPECT_GT(record.size, 0) << type;
        const CraftTypeRecord& loaded = craft_types[record.craft_row];
        const CraftTypeRecord& listed = table[record.craft_row];
        if (record.object_class > 2) continue;
        for (const auto field : {&CraftTypeRecord::bank_kind, &CraftTypeRecord::bank_first_gun,
                                 &CraftTypeRecord::bank_last_gun, &CraftTypeRecord::bank_charge,
                                 &CraftTypeRecord::bank_mode, &CraftTypeRecord::launcher_kind,
                                 &CraftTypeRecord::launcher_first, &CraftTypeRecord::launcher_last,
                                 &CraftTypeRecord::launcher_count})
            EXPECT_THAT(loaded.*field, ElementsAre((listed.*field)[0], (listed.*field)[1])) << type;
    }
}

TEST_F(TypeGeometry, ComesFromTheModel)
{
    object_types[1].type_flags |= kNeededByMission;   // a fighter 573 long
    object_types[45].type_flags |= kNeededByMission;  // a cruiser 22118 long
    LoadNeededModels();
    EXPECT_EQ(GetTypeModel(2), nullptr);

    const CraftTypeRecord& fighter = craft_types[object_types[1].craft_row];
    EXPECT_EQ(object_types[1].size, 573);
    EXPECT_EQ(fighter.size_shift, 0);
    EXPECT_THAT(fighter.formation_size, ElementsAre(573, 186, 573));
    EXPECT_THAT(fighter.eye_offset, ElementsAre(54, 68));
    EXPECT_EQ(fighter.guns[0].position, (Vector32{-114, 40, -48}));

    const CraftTypeRecord& cruiser = craft_types[object_types[45].craft_row];
    EXPECT_EQ(cruiser.size_shift, 6);
    EXPECT_THAT(cruiser.formation_size, ElementsAre(172, 100, 345));
    EXPECT_EQ(cruiser.launch_point_a, (Vector32{0, -1769, -1327}));
    EXPECT_THAT(cruiser.bank_mode, ElementsAre(2, 2));
    EXPECT_EQ(cruiser.guns[0].partner, 1);
}

TEST_F(TypeGeometry, CountsOnlyLinesOfTheListsThatHaveAName)
{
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
    EXPECT_EQ(DerefHandle<Model>(handle), nullptr);
    EXPECT_EQ(object_types[kSpareDecoy].graphics_handle, kNoHandle);
}

}  // namespace
