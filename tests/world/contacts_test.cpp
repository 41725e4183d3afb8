/*
 * Checks what meets what: swept boxes, hits on a ship's parts, predicted collisions, the aim and a
 * shot's whole flight, along with the list of coming threats that each craft keeps. The first two
 * tests are plain geometry and need no world. The others call Start, look up rows with FindCraft
 * and then use Place or write positions directly, since the mission alone would put things
 * elsewhere. Distances written there are in the world's own units, not in places of the mission
 * source.
 */
#include "support/battle.h"
#include "world/combat/weapons.h"
#include "world/contacts/bounce.h"
#include "world/contacts/collision.h"
#include "world/contacts/hit_code.h"
#include "world/contacts/interaction.h"
#include "world/contacts/model_hits.h"
#include "world/contacts/threat_lists.h"
#include "world/objects/objects.h"

namespace {

TEST(SweptBox, IsMetWhereTheWaysCross)
{
    // A cube of 100 to each side around the origin, and the step's way of a shot.
    const struct {
        // Both ways are flown in the same step, so a hit needs all three axes to overlap at the
        // same moment. In the corner case x is inside only from 2/3 of the step on, while z has
        // left after 1/3, so nothing is hit.
        const char* what;
        Way shot, box;
        int hit_at;  // part of the way in 1/256, -1: missed
    } cases[] = {
        {"flies through it", {{0, -1000, 0}, {0, 1000, 0}}, {}, 115},
        {"ends before it", {{0, -1000, 0}, {0, -101, 0}}, {}, -1},
        {"passes beside it", {{101, -1000, 0}, {101, 1000, 0}}, {}, -1},
        {"passes before it comes", {{-1000, 0, 0}, {1000, 0, 0}}, {{0, 900, 0}, {0, 90, 0}}, -1},
        {"is overtaken by it", {{0, 0, 0}, {0, 100, 0}}, {{0, -500, 0}, {0, 100, 0}}, 204},
        {"begins inside", {{50, 50, 50}, {50, 5000, 50}}, {}, 0},
        {"crosses a corner on two axes at different times", {{-300, 0, 0}, {0, 0, 300}}, {}, -1},
    };
    // The box is met when the shot's way relative to it comes within 100. Flying through, that is
    // after 900 of 2000, or 115/256. When overtaken, the shot's lead shrinks from 500 to 0 and
    // reaches 100 after 4/5, or 204/256.
    for (const auto& [what, shot, box, hit_at] : cases) {
        Contact contact{shot, box};
        const bool hit = SweptBoxTest(contact, 100);
        EXPECT_EQ(hit, hit_at >= 0) << what;
        // The impact is measured from where the shot began: 2000 * 115 / 256 = 898. After a miss
        // it stays zero.
        const int reached = hit ? (shot.to.y - shot.from.y) * hit_at / 256 : 0;
        EXPECT_EQ(contact.impact.y, reached) << what;
    }
}

TEST(ApproxDistance, AddsAQuarterOfTheSmallerParts)
{
    // The longest part counts in full, whatever its sign or axis: for (-4, 8, 16) that is 16 + (8
    // + 4) / 4 = 19.
    const struct {
        Vector32 way;
        int distance;
    } cases[] = {{{100, 0, 0}, 100},
                 {{100, -100, 0}, 125},
                 {{-4, 8, 16}, 19},
                 {{100, 100, 100}, 150},
                 {{0x2000000, -0x2000000, 0x2000000}, 0x3000000}};
    for (const auto& [way, distance] : cases)
        EXPECT_EQ(ApproxDistance(way.x, way.y, way.z), distance);
}

// Tench is group 0 and Perch group 1, numbers that the last test uses as indices. The text has no
// line break at its end, so anything added must begin with one.
constexpr const char* kTwoSides = R"(
[group Tench]
craft Hackle 2
side tovan
team 0
order patrol
[group Perch]
craft Dray
side kelmarin
team 1
order patrol)";

TEST_F(Battle, AListKeepsThe16WhoCouldComeSoonest)
{
    Start("[group Rocks]\ncraft \"Rock field\" 20\n[group Tench]\ncraft Hackle\norder patrol");
    const int row = FindCraft("Tench");
    Place(row, {0, 0, 0});
    ThreatList& list = world.extensions[row].threats;
    // Empties what Start has put into the list. The countdown begins at the top of its range, so
    // that any lowering by UpdateThreatEntry shows below.
    list = {};
    list.rebuild_countdown = 32767;
    for (int i = 0; i < 17; ++i) {  // the farthest first; the last one is nearer than all
        const int rock = kExtraBase + i;
        // The rocks come nearer by 100,000 each, from 2,000,000 down to 400,000. Each new one
        // therefore goes to the front, and the seventeenth pushes out the first.
        world.objects[rock].position = {0, 2000000 - i * 100000, 0};
        UpdateThreatEntry(row, rock);
    }
    EXPECT_EQ(list.count, 16);
    EXPECT_EQ(list.rows[0], kExtraBase + 16);
    for (int i = 1; i < 16; ++i) EXPECT_GE(list.times[i], list.times[i - 1]);
    // The list is built anew after its last entry's time, when the dropped object may come.
    EXPECT_GT(list.rebuild_countdown, list.times[15]);
    EXPECT_LT(list.rebuild_countdown, 32767);
    UpdateThreatEntry(row, kExtraBase);  // and does not come back in
    EXPECT_EQ(list.rows[15], kExtraBase + 1);

    // A rock that is already listed is moved onto the craft itself: its entry goes to the front
    // with time 0 and is not entered twice.
    world.objects[kExtraBase + 9].position = {0, 0, 0};
    UpdateThreatEntry(row, kExtraBase + 9);
    EXPECT_EQ(list.times[0], 0);
    EXPECT_EQ(list.count, 16);
    // With it gone, the rock that was nearest before moves up again.
    RemoveThreatEntry(row, kExtraBase + 9);
    EXPECT_EQ(list.rows[0], kExtraBase + 16);
}

// A shot on its way through a ship hits the part that is nearest to where it came from.
TEST_F(Battle, AShipIsHitWhereItsFacesAre)
{
    Start(kTwoSides);
    const int ship = FindCraft("Perch"), fighter = FindCraft("Tench");
    Place(ship, {100000, 0, 0}, 0x4000);  // faces east
    // The ship faces east, so this points along +x from its centre to beyond or near its bow.
    const Vector32 nose = GetWayAhead(ship, object_types[kDray].size);
    Contact contact;
    const Vector32 centre = world.objects[ship].position;
    // The same point twice: the ship stands still during the step.
    contact.target = {centre, centre};
    contact.mover = {centre + nose, centre - nose};
    // A hit code is the number of the part plus one, and 0 means no hit. The assertion matters
    // because the code less one is used as an index below.
    const HitCode from_ahead = HitTestModel(contact, fighter, ship);
    ASSERT_GT(from_ahead, 0);
    const int reached = contact.impact.x;
    // The shot flies west, so its way to the impact is negative. It must get past a tenth of the
    // nose's length, which a hit at the very start of its way would not.
    EXPECT_LT(reached, -nose.x / 10);
    contact.mover = {centre - nose, centre + nose};
    const HitCode from_behind = HitTestModel(contact, fighter, ship);
    EXPECT_NE(from_behind, from_ahead);

    // Beside the hull there is nothing.
    contact.mover = {centre + nose + Vector32{0, 0, 20000}, centre - nose + Vector32{0, 0, 20000}};
    EXPECT_EQ(HitTestModel(contact, fighter, ship), 0);

    // A part that is gone lets the shot through to what lies behind.
    contact.mover = {centre + nose, centre - nose};
    // State 2 takes the part away. The next hit must be on another part and further along the way,
    // that is at a smaller x.
    world.craft[ship].component_state[from_ahead - 1] = 2;
    EXPECT_NE(HitTestModel(contact, fighter, ship), from_ahead);
    EXPECT_LT(contact.impact.x, reached);
}

TEST_F(Battle, CraftThatTouchTurnApart)
{
    Start(kTwoSides);
    const int left = FindCraft("Tench", 0), right = FindCraft("Tench", 1);
    Place(left, {0, 0, 0});
    Place(right, {40, 0, 0});  // side by side, both north and level
    world.extensions[left].speed = 200;
    world.extensions[right].speed = 100;
    BounceObjects(left, right);
    // Headings are unsigned with 0 for north. Read as signed, a turn to the left is negative and
    // one to the right positive.
    const auto heading = [](int row) {
        return static_cast<std::int16_t>(world.objects[row].heading);
    };
    EXPECT_LT(heading(left), 0);
    EXPECT_GT(heading(right), 0);
    // A pitch of 0x4000 is level.
    EXPECT_NEAR(world.objects[left].pitch, 0x4000, 9);  // and neither noses up
    EXPECT_EQ(world.craft[left].last_contact, right);
    EXPECT_EQ(world.craft[right].last_contact, left);
}

// The obstacle comes two seconds after the start, when the player's craft is already under way, so
// it must still find its way into the contacts that are checked. It lies at 80 places on the
// straight course to the waypoint at 100.
TEST_F(Battle, WhatArrivesLateInAPlayersWayIsRammedToo)
{
    for (const char* obstacle : {"Gun mine", "Lane buoy"}) {
        Start(
            "[group Tench]\ncraft Hackle\nplayer 1\nway1 0 -100\norder patrol\n[group Late]\ncraft "
            "\"" +
                std::string(obstacle) + "\"\nafter 0:02\nstart 0 -80",
            1);
        FlySeconds(15);
        EXPECT_NE(world.craft[world.players[0].craft_row].damage_total, 0) << obstacle;
    }
}

// Nothing turns back into the ship that it flies away from.
TEST_F(Battle, ACourseBehindAShipMeetsNobody)
{
    Start(kTwoSides);
    const int ship = FindCraft("Perch"), fighter = FindCraft("Tench");
    Place(ship, {0, 0, 0});
    world.extensions[ship].speed = 200;
    world.extensions[fighter].speed = 200;
    const int size = object_types[kDray].size;
    Place(fighter, {0, -3 * size, 0});
    // Both fly north at the same speed, so the gap of three sizes never closes.
    EXPECT_EQ(PredictCollision(fighter, 6), kNoRow);
    world.extensions[ship].speed = 0;
    // Now the ship stands still and the fighter is close behind it, so the same course leads into
    // it.
    Place(fighter, {0, -size - 5000, 0});
    EXPECT_EQ(PredictCollision(fighter, 6), ship);
    // From the same place but facing south, the fighter leaves the ship behind.
    Place(fighter, {0, -size - 5000, 0}, 0x8000);
    EXPECT_EQ(PredictCollision(fighter, 6), kNoRow);
}

TEST_F(Battle, TheAimSaysWhatAShotWouldMeet)
{
    Start(std::string(kTwoSides) + "\n[group Mine]\ncraft \"Gun mine\"\nteam 1\n" +
          "[group Keep]\ncraft Barbican\nteam 1\norder hold");
    const int shooter = FindCraft("Tench", 0), fighter = FindCraft("Tench", 1);
    const int ship = FindCraft("Perch"), keep = FindCraft("Keep"), mine = kExtraBase;
    Place(shooter, {0, 0, 0});
    // The targets are lined up with the first gun and not with the craft's centre. The gun's y is
    // its height, so it becomes the third coordinate of `place` below.
    const Vector32 gun = GetCraftType(world.craft[shooter]).guns[0].position;
    const struct {
        int target, sideways, ahead;
        bool hit;
    } cases[] = {
        {fighter, 0, 12000, true},  {fighter, 1500, 12000, false}, {fighter, 0, -12000, false},
        {fighter, 0, 90000, false}, {ship, 0, 20000, true},        {mine, 0, 9000, true},
        {mine, 1500, 9000, false},  {keep, -6000, 20000, true},    {keep, 16000, 20000, false}};
    for (const auto& [target, sideways, ahead, hit] : cases) {
        // Sends the craft of the previous case a million units up, out of the line of fire.
        for (int other : {fighter, ship, keep}) Place(other, {0, 0, 1000000});
        const Vector32 place = {gun.x + sideways, ahead, gun.y};
        // Only craft go through Place; the mine has a row beyond them and gets its position
        // directly. The keep is turned side on.
        if (target < kCraftRows) Place(target, place, target == keep ? 0x4000 : 0);
        world.objects[mine].position = place;
        world.objects[shooter].player = 0;
        const int parts = target == keep ? GetModelComponentCount(world.objects[keep].type) : 0;
        // -1 becomes 0xFFFF, no part chosen, and is the single round for all targets but the keep.
        // For the keep the answer must be the same whichever part the player has selected.
        for (int part = -1; part < parts; ++part) {  // whichever of them is chosen
            world.players[0].target_component = static_cast<std::uint16_t>(part);
            EXPECT_EQ(WouldShotHit(shooter, target, 0), hit)
                << target << " at " << sideways << ", " << ahead << " with part " << part;
        }
    }
}

TEST_F(Battle, AnApproachingShotHitsAndCounts)
{
    Start(kTwoSides);
    const int target = FindCraft("Perch"), shooter = FindCraft("Tench");
    Place(target, {0, 40000, 0});
    Place(shooter, {0, 0, 0});
    world.extensions[target].age = world.extensions[shooter].age = 10;
    world.craft[shooter].target_word = target;
    FireGuns(shooter, 0);  // a computer pilot's bank is off until he begins a burst
    EXPECT_FALSE(IsInUse(kComputerShotBase));
    world.craft[shooter].fire_mode[0] = 1;
    FireGuns(shooter, 0);
    const int shot = kComputerShotBase;
    // No WorldStep runs here, so the length of a step is set by hand; the way of the shot below is
    // worked out with the same 29.
    step.ticks = 29;
    int steps = 0;
    for (; world.objects[shot].object_class == kShotClass && steps < 40; ++steps) {
        // Contacts are checked before the shot moves. If it has hit, its row has become something
        // else and must not be moved on. `previous` keeps the start of the step, so that the next
        // check covers the whole way between the two places.
        UpdateContacts();
        if (world.objects[shot].object_class != kShotClass) break;
        world.extensions[shot].previous = world.objects[shot].position;
        world.objects[shot].position =
            world.objects[shot].position +
            GetWayAhead(shot, world.extensions[shot].speed * 18 * 29 / 236);
    }
    // The impact takes over the shot's row, so its type and place can be read there.
    EXPECT_EQ(world.objects[shot].type, kLaserImpact);
    // The shot comes from the south and must stop between the ship's near end and its centre.
    EXPECT_GT(world.objects[shot].position.y, 40000 - object_types[kDray].size);
    EXPECT_LT(world.objects[shot].position.y, 40000);
    EXPECT_EQ(world.craft[shooter].laser_hits, 1);
    // All the damage is put down to group 0, Tench.
    EXPECT_EQ(world.craft[target].damage_by_group[0], world.craft[target].damage_total);
    EXPECT_EQ(world.craft[target].attacker_row, shooter);
    EXPECT_EQ(world.group_stats[1].counters[kEventAttacked], 1);
}

}  // namespace
