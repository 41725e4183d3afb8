/*
 * Draws a small scripted flight into pictures held in memory and checks what the scene code puts
 * there, from the sorted list of visible objects up to the world and map views. A FlightScene sets
 * up the mission, FindCraft and Place arrange its craft, LookFrom sets the eye, and Draw runs one
 * drawing function and returns a ScreenPicture. Two pictures that differ in one object are then
 * compared, so the tests need no stored images. The world, brightness_factor and engine_options
 * are global: a test that changes an option sets it back.
 */
#include <gtest/gtest.h>

#include "base/palette.h"
#include "profile/engine_options.h"
#include "render/flight_display.h"
#include "render/pixel_draw.h"
#include "render/text_output.h"
#include "scene/backdrop.h"
#include "scene/light_sources.h"
#include "scene/map_view.h"
#include "scene/object_view.h"
#include "scene/visible_list.h"
#include "scene/world_view.h"
#include "support/flight_scene.h"
#include "support/test_mission.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

// The script gives no positions, so the tests place the craft themselves. They find them by group
// name: Tench holds the player's craft and Mallet the other team's.
constexpr char kPatrol[] = R"(
[mission]
type training
seed 21
[team 0 Tovan]
[team 1 Kelmarin]
[group Tench]
craft Hackle
player 1
[group Mallet]
craft Quoin
team 1
side kelmarin
)";

// `color` is a palette index and the pixels are compared with its 16-bit value, so the count also
// works for pictures drawn with one byte per pixel. The result is signed, which lets callers do
// arithmetic on it and compare it with plain numbers.
std::ptrdiff_t CountOtherThan(const ScreenPicture& picture, int color)
{
    return std::ssize(picture.pixels) -
           std::ranges::count(picture.pixels, hicolor_table[static_cast<std::size_t>(color)]);
}

TEST(VisibleList, OrdersByDepthAndIsNeverOverrun)
{
    VisibleList list;
    // The depths are 10, 0, 10 and 7 for rows 1 to 4. Rows 1 and 3 tie, and row 3 must come first
    // in both directions, so one order is not simply the other reversed.
    for (int row : {1, 2, 3, 4}) list.Add(row, row == 4 ? 7 : 10 * (row & 1));
    const auto rows = [&] {
        std::string text;
        for (const VisibleObject& object : list) text += std::to_string(object.row);
        return text;
    };
    list.SortNearestFirst();
    EXPECT_EQ(rows(), "2431");  // of 3 and 1, equally far, the later one
    list.SortFarthestFirst();
    EXPECT_EQ(rows(), "3142");
    // The four entries from above are still in the list. Add has to drop what goes beyond 296
    // instead of writing past the end.
    for (int row = 0; row < kObjectRows; ++row) list.Add(row, 0);
    EXPECT_EQ(list.end() - list.begin(), 296);
}

TEST(IsObjectInView, ReachesToTheEdgeOfTheConeAndNoFartherThanThingsCanBeSeen)
{
    // Neighbouring cases lie one unit apart to pin down each limit. With a radius of 100 an object
    // centred 100 behind the eye still touches its plane, and one at 101 does not.
    struct {
        Vector32 place;
        int radius;
        bool in_view;
    } cases[] = {
        {{0, 0, 1000}, 100, true},     {{1200, 0, 1000}, 100, true},  // half of it beside the edge
        {{1201, 0, 1000}, 100, false}, {{0, -1201, 1000}, 100, false}, {{0, 0, -100}, 100, true},
        {{0, 0, -101}, 100, false},    {{0, 0, 25755}, 100, true},     {{0, 0, 25756}, 100, false}};
    for (const auto& [place, radius, in_view] : cases)
        EXPECT_EQ(IsObjectInView(place, radius), in_view)
            << place.x << ' ' << place.y << ' ' << place.z;
}

TEST(LightSources, ShineFromExplosionsNearbyInTheObjectsOwnAxes)
{
    const FlightScene scene(kPatrol);
    const int craft = FindCraft("Mallet");
    // 0x4000 is a quarter of the full turn of 0x10000. The burst below lies 1000 along x and 200
    // along y from the craft. In the craft's own axes ahead is -y and left is -x, which gives
    // (-200, -1000, 30).
    FlightScene::Place(craft, {5000, 0, 0}, 0x4000);  // looks to +x
    const Basis basis = GetObjectBasis(craft);
    // Both steps run on each call, because the test writes to the objects directly and the
    // explosions have to be gathered again before lights are chosen from them.
    const auto collect = [&] {
        CollectExplosions();
        return CollectLightSources(craft, basis);
    };
    EXPECT_EQ(collect().size(), 0u);

    const int burst = FlightScene::Add(kSmallExplosion, {6000, 200, 30}, 4);
    const LightSources lights = collect();
    ASSERT_EQ(lights.size(), 1u);
    EXPECT_NEAR(lights[0].position.x, -200, 1);  // to its left
    EXPECT_NEAR(lights[0].position.y, -1000, 1);
    EXPECT_NEAR(lights[0].position.z, 30, 1);
    struct {
        int type, frame, size;
        float intensity;
    } cases[] = {{kSmallExplosion, 4, 0, 3840}, {kLargeExplosion, 11, 0, 384},
                 {kLargeExplosion, 12, 0, 128}, {kSmallExplosion + 1, 4, 4, 7680},
                 {kLaserImpact, 3, 4, 768},     {kIonImpact, 5, 0, 256},
                 {kFirstFlame, 0, 0, 8 * 64}};
    // The flame's expected 8 * 64 is eight times what the factor has above 256, so at a plain 256
    // this term would be zero.
    brightness_factor = 256 + 64;  // by which flames go
    for (const auto& [type, frame, size, intensity] : cases) {
        // One burst is rewritten for each case instead of adding another, so the light under test
        // stays at index 0.
        world.objects[burst].type = static_cast<std::uint8_t>(type);
        world.objects[burst].frame = static_cast<std::uint8_t>(frame);
        world.extensions[burst].explosion_size = static_cast<std::uint8_t>(size);
        EXPECT_EQ(collect()[0].intensity, intensity) << type << ' ' << frame;
    }
    brightness_factor = 256;

    // Twelve more explosions in reach still give 8 lights, the most that one craft gets. Moved to
    // 60000, the craft is 54000 away from them and gets none.
    for (int i = 0; i < 12; ++i) FlightScene::Add(kSmallExplosion, {6000, 0, 0}, 4);
    EXPECT_EQ(collect().size(), 8u);
    FlightScene::Place(craft, {60000, 0, 0});
    EXPECT_EQ(collect().size(), 0u);
}

TEST(PointStars, LieOnNothingButTheEmptySky)
{
    for (int bytes_per_pixel : {1, 2}) {
        const FlightScene scene(kPatrol, bytes_per_pixel);
        FlightScene::LookFrom({}, 0x1234);
        const auto count = [&] {
            return CountOtherThan(scene.Draw(DrawPointStars), flight_display.background_index);
        };
        // The divisor thins the stars out by more than its own value: at 4, fewer than an eighth
        // may be left, not a quarter.
        const std::ptrdiff_t dense = count();
        EXPECT_GT(dense, 200);
        engine_options.star_density_divisor = 4;
        EXPECT_LT(count(), dense / 8);
        engine_options.star_density_divisor = 1;

        constexpr int kWall = 60;
        // The wall is painted before the stars, and the count afterwards covers the whole picture,
        // so a single star on the wall fails the test.
        const ScreenPicture covered = scene.Draw([] {
            text_state.back_color = kWall;
            SetClipRect(0, 0, -1, -1);
            FillClipWindow();
            DrawPointStars();
        });
        EXPECT_EQ(CountOtherThan(covered, kWall), 0);
    }
}

// Adds up the green parts of the 16-bit pixels, six bits from bit 5 on, as a measure of light.
// White, 0xffff, counts 63, so 80 by 80 pixels reach at most 403200.
int GetBrightness(const ScreenPicture& picture, const ScreenRegion& region)
{
    int sum = 0;
    for (int y = 0; y < region.height; ++y)
        for (int x = 0; x < region.width; ++x)
            sum += picture.At(region.x + x, region.y + y) >> 5 & 63;
    return sum;
}

// Centred on (320, 240), the middle of a 640 by 480 picture, where the eye sees whatever lies
// straight ahead.
constexpr ScreenRegion kMiddle = {280, 200, 80, 80};
constexpr std::uint8_t kFireball = 6;  // frame of an explosion

TEST(WorldView, LightsCraftByExplosionsAndHidesWhatLiesBehindThem)
{
    const FlightScene scene(kPatrol);
    const int own = world.players[0].craft_row, craft = FindCraft("Mallet");
    FlightScene::Place(own, {0, 0, 0});
    FlightScene::Place(craft, {0, 2500, 0}, 0x8000);
    FlightScene::LookFrom({0, -600, 0});
    const auto draw = [&](std::string_view name = {}) { return scene.Draw(DrawWorldView, name); };
    const ScreenPicture alone = draw();

    // Behind the eye nobody sees the explosion, only its light.
    const int burst = FlightScene::Add(kSmallExplosion, {300, -900, 300}, 4);
    const ScreenPicture lit = draw("explosion_light");
    EXPECT_GT(GetBrightness(lit, kMiddle), GetBrightness(alone, kMiddle) * 3 / 2);

    // From here on the burst itself is in sight, first beyond the craft at y 2500 and then before
    // it. Removing the craft comes last because the picture without it serves both comparisons:
    // hidden behind the fireball, the craft must make hardly any difference.
    world.objects[burst].frame = kFireball;
    FlightScene::Place(burst, {0, 6000, 0});
    const ScreenPicture behind = draw();
    FlightScene::Place(burst, {0, 1500, 0});
    const ScreenPicture in_front = draw("explosion_in_front");
    world.objects[craft].type = kNoObject;
    const ScreenPicture without_craft = draw();
    EXPECT_GT(FindDifference(behind, without_craft, kMiddle), 0.3);
    EXPECT_LT(FindDifference(in_front, without_craft, kMiddle), 0.1);
}

TEST(WorldView, ShowsTheOwnCraftFromOutsideAlone)
{
    const FlightScene scene(kPatrol);
    PlayerRecord& player = world.players[0];
    // The own craft lies straight ahead of the eye, yet stays out of the picture until
    // external_view is set. Other things may be drawn in both pictures, hence the comparison with
    // from_inside instead of zero.
    FlightScene::Place(player.craft_row, {0, 1000, 0});
    FlightScene::LookFrom({});
    const auto shown = [&] {
        return CountOtherThan(scene.Draw(DrawWorldView), flight_display.background_index);
    };
    const std::ptrdiff_t from_inside = shown();
    player.external_view = 1;
    EXPECT_GT(shown(), from_inside + 1000);
}

// Whatever lies in the middle of the map is found there, with a line to the grid below it.
TEST(MapView, ShowsCraftAsIconsWithNamesOverTheGrid)
{
    for (int width : {320, 480, 640}) {
        const FlightScene scene(kPatrol, 2, width);
        world.players[0].view_object = kNoRow;
        const int craft = FindCraft("Mallet");
        // The own craft is moved far aside, while the other shares x and z with the eye and so
        // falls on the middle of the map.
        FlightScene::Place(FindCraft("Tench"), {-900000, 0, 0});
        FlightScene::Place(craft, {0, 0, 0x20000});
        FlightScene::LookFrom({0, -0x50000, 0x20000});
        const ScreenPicture with = scene.Draw(DrawMapView, "map" + std::to_string(width));
        world.objects[craft].type = kNoObject;
        const ScreenPicture without = scene.Draw(DrawMapView);
        // Offsets count from the middle of a picture three quarters as high as wide, so at width
        // 640 from (320, 240). Icon and name keep their size in pixels, but the line is looked for
        // width / 8 lower: 40, 60 or 80 pixels.
        const auto differs = [&](int x, int y, int wide, int high) {
            return FindDifference(with, without, {width / 2 + x, width * 3 / 8 + y, wide, high}) >
                   0;
        };
        EXPECT_TRUE(differs(-3, -3, 6, 6)) << width;         // the icon
        EXPECT_TRUE(differs(-15, -14, 30, 8)) << width;      // its name
        EXPECT_TRUE(differs(-1, width / 8, 3, 4)) << width;  // the line down to the grid
        // A strip at the left edge must stay equal, which shows that removing the craft changes
        // its own marks and not the whole map.
        EXPECT_FALSE(differs(-width / 2, -width / 4, width / 4, width / 2)) << width;
    }
}

}  // namespace
