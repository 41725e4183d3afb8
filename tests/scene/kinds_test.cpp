// Every kind of thing in a scene shows: the picture with it differs from the one without.
#include <algorithm>
#include <functional>
#include <gtest/gtest.h>

#include "model/queries.h"
#include "profile/engine_options.h"
#include "render/draw_target.h"
#include "render/flight_display.h"
#include "render/hardware/hardware.h"
#include "scene/hyperspace.h"
#include "scene/map_view.h"
#include "scene/world_view.h"
#include "shell/flight_graphics.h"
#include "shell/frame_render.h"
#include "support/flight_scene.h"
#include "support/test_mission.h"
#include "world/jump_stage.h"
#include "world/mission/training_course.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

// The code below finds craft by these group names, so a renamed group has to be renamed there too.
constexpr char kMission[] = R"(
[mission]
type training
seed 21
[group Tench]
craft Hackle
player 1
[group Mallet]
craft Quoin
[group Pike]
craft Swivel
[group Abbot]
craft Cloister
[group Bell]
craft "Bell buoy"
start 0 90
[group Mines]
craft "Gun mine"
start 0 80
[group Rocks]
craft "Rock field"
start 0 70
[group Lamps]
sky 4 north 0 0
)";

constexpr int kFireball = 6;  // a frame of an explosion

// Straight ahead of the eye, where it fills a good part of the view.
Vector32 Ahead(int type)
{
    // Three times the type's size along y, the way the eye looks after ClearView, so large and
    // small things take up about the same part of the view.
    return {0, 3 * object_types[type].size, 0};
}

int Add(int type, int frame = 0, int object_class = -1)
{
    return FlightScene::Add(type, Ahead(type), frame, object_class);
}

// Moves a craft that the mission already has, instead of adding one, and turns it so that it is
// not seen straight from one side. Returns its object row.
int Bring(std::string_view group)
{
    const int row = FindCraft(group);
    FlightScene::Place(row, Ahead(world.objects[row].type), 0x3000, 0x3000);
    return row;
}

CraftRecord& GetCraftOf(std::string_view group)
{
    return world.craft[FindCraft(group)];
}

void OpenMap()
{
    world.players[0].map_mode = 1;
    FlightScene::Place(FindCraft("Mallet"), {0, 200000, 0});
}

// One row of the test: prepare runs before both pictures and add between them, so whatever add
// changes has to account for the difference. State that add needs but that shows by itself belongs
// in prepare.
struct Kind {
    const char* name;
    std::function<void()> add;
    std::function<void()> prepare = [] {};  // what both pictures have
    void (*draw)() = DrawWorldView;
};

const Kind kKinds[] = {
    {"craft", [] { Bring("Mallet"); }},
    {"bolt", [] { FlightScene::Place(Add(kTovanBolt, 0, kShotClass), Ahead(kTovanBolt), 0x3000); }},
    {"warhead", [] { Add(kTorpedo, 0, kPlayerShotClass); }},
    {"mine", [] { Add(kGunMine); }},
    {"buoy", [] { Add(kBellBuoy); }},
    {"rock", [] { Add(kFirstRock); }},
    {"debris", [] { Add(kDebris, 0, kDebrisClass); }},
    {"explosion", [] { Add(kExplosion, kFireball); }},
    {"torn_part",
     [] {
         // Placed by the size of a Quoin, since the part is taken from the type named in
         // source_type and not from kTornPart.
         const int row = FlightScene::Add(kTornPart, Ahead(kQuoin), 0, kDebrisClass);
         world.extensions[row].source_type = kQuoin;
     }},
    {"large_explosion",
     [] {
         // The explosion is already there from prepare, so the pictures differ by its size alone.
         for (int row = 0; row < kExtendedRows; ++row)
             if (world.objects[row].type == kExplosion) world.extensions[row].explosion_size = 8;
     },
     [] { Add(kExplosion, kFireball); }},
    {"hull_fire", [] { GetCraftOf("Mallet").component_state[GetModelComponentCount(kQuoin)] = 6; },
     [] { Bring("Mallet"); }},
    {"lost_component", [] { GetCraftOf("Mallet").component_state[0] = 1; },
     [] { Bring("Mallet"); }},
    {"turned_turrets", [] { std::ranges::fill(GetCraftOf("Abbot").component_angle, 64); },
     [] {
         // Overrides the place that Bring chose: one size away instead of three, so the turned
         // turrets cover more pixels.
         FlightScene::Place(Bring("Abbot"), {0, object_types[kCloister].size, 0}, 0x3000, 0x3000);
     }},
    {"hull_about_bridge",
     [] { GetCraftOf("Pike").component_angle[FindBridgeComponent(kSwivel)] = 64; },
     [] { world.craft[Bring("Pike")].component_state[FindBridgeComponent(kSwivel)] = 1; }},
    {"paint", [] { world.extensions[FindCraft("Pike")].markings = 1; }, [] { Bring("Pike"); }},
    {"target_bracket", [] { world.players[0].target = std::uint16_t(FindCraft("Mallet")); },
     [] { Bring("Mallet"), world.players[0].markers_on = 1; }},
    {"backdrop", [] { engine_options.backdrop_on = true; }},
    {"streaks", [] { world.players[0].hyperspace_ticks = 300; },
     [] {
         // The jump is under way in both pictures; add then sets the ticks, and with them come the
         // streaks.
         ArmHyperspaceEffect();
         world.players[0].hyperspace_stage = kJumping;
     },
     RenderScene},
    {"map_course_line", [] { GetCraftOf("Mallet").target_word = std::uint16_t(FindCraft("Pike")); },
     [] {
         // The target has no goal at first, so the first map lacks the line. Pike is set far to
         // the side at the same y, which gives the line a length to show.
         OpenMap();
         FlightScene::Place(FindCraft("Pike"), {900000, 200000, 0});
         world.players[0].target = std::uint16_t(FindCraft("Mallet"));
         GetCraftOf("Mallet").target_word = kNoRow;
     },
     DrawMapView},
    {"map_distance", [] { world.players[0].view_object = kNoRow; }, OpenMap, DrawMapView},
    {"course", BuildTrainingCourse,
     [] {
         world.mission.course_on = 1;
         LoadMissionGraphics("test.zun");
     }},
};

// Both pictures must have the same size, as the loop goes by the first one's.
std::ptrdiff_t CountChangedPixels(const ScreenPicture& a, const ScreenPicture& b)
{
    std::ptrdiff_t changed = 0;
    for (std::size_t i = 0; i < a.pixels.size(); ++i) changed += a.pixels[i] != b.pixels[i];
    return changed;
}

// Nothing but the stars is in view.
void ClearView()
{
    // Things are put far behind the eye instead of being removed, so FindCraft still finds them
    // for prepare and add. The backdrop is switched off here because it is not part of world and
    // would stay on from an earlier row.
    engine_options.backdrop_on = false;
    for (int row = 0; row < kObjectRows; ++row)
        if (world.objects[row].type != kNoObject) FlightScene::Place(row, {0, -900000, 0});
    FlightScene::LookFrom({});
}

TEST(Scene, ShowsEveryKindOfThing)
{
    const struct {
        std::string name;
        int bytes_per_pixel;
        bool on_device;
    } ways[] = {{"8", 1, false}, {"16", 2, false}, {"device", 2, true}};
    for (const auto& [way, bytes_per_pixel, on_device] : ways) {
        const FlightScene scene(kMission, bytes_per_pixel);
        // Set for each way, so the first two are drawn without a device even if one was started
        // before.
        flight_display.hardware_3d =
            on_device && StartHardware3D(GetFlightTarget(FlightBuffer::Back));
        ASSERT_EQ(flight_display.hardware_3d, on_device);
        // Taken once the mission is built. Copying it back before each row undoes placed objects,
        // damage and map mode, so the rows do not depend on one another.
        const auto start = std::make_unique<World>(world);
        for (const auto& [name, add, prepare, draw] : kKinds) {
            world = *start;
            ClearView();
            prepare();
            const ScreenPicture without = scene.Draw(draw);
            // Drawing twice must give the same picture; otherwise a difference found below might
            // come from the drawing itself and not from what add did.
            EXPECT_EQ(CountChangedPixels(scene.Draw(draw), without), 0) << name << ", " << way;
            add();
            const ScreenPicture with =
                scene.Draw(draw, on_device ? std::string("kind_") + name : "");
            EXPECT_GT(CountChangedPixels(with, without), 20) << name << ", " << way;
        }
    }
}

TEST(Scene, DrawsNearSpritesOverFarOnes)
{
    // 20 x 20 pixels about (320, 240), where things straight ahead appear.
    constexpr ScreenRegion kMiddle = {310, 230, 20, 20};
    const FlightScene scene(kMission);
    ClearView();
    const int near = Add(kExplosion, kFireball);
    const ScreenPicture alone = scene.Draw(DrawWorldView);
    // The second explosion lies 50 behind the first and has to be hidden by it. Moving the first
    // back by 100 puts it 50 behind the second. Their rows stay the same, so distance and not row
    // order must decide which one shows.
    FlightScene::Add(kLargeExplosion, world.objects[near].position + Vector32{0, 50, 0},
                     kFireball - 2);
    EXPECT_LT(FindDifference(scene.Draw(DrawWorldView), alone, kMiddle), .05);
    FlightScene::Place(near, world.objects[near].position + Vector32{0, 100, 0});
    EXPECT_GT(FindDifference(scene.Draw(DrawWorldView), alone, kMiddle), .3);
}

}  // namespace
