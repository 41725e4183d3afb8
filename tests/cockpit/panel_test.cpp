// The panel in flight: what its instruments show of a craft and its surroundings.
#include "cockpit/panel.h"

#include <cstring>
#include <gtest/gtest.h>
#include <memory>
#include <random>
#include <span>
#include <string>

#include "ai/pilots.h"
#include "base/bytes.h"
#include "base/palette.h"
#include "cockpit/cockpit_data.h"
#include "cockpit/instruments/target_facts.h"
#include "player/camera.h"
#include "player/pages.h"
#include "player/views.h"
#include "render/pixel_draw.h"
#include "shell/frame_render.h"
#include "support/damage.h"
#include "support/flight_scene.h"
#include "support/pilot.h"
#include "support/test_mission.h"
#include "world/combat/ship_systems.h"
#include "world/objects/type_tables.h"
#include "world/reports.h"
#include "world/rollback/snapshot.h"
#include "world/world.h"

namespace {

// Renders flight frames and checks the panel by the values its elements last showed, by pixels,
// and by the view's window and open pages. Duel loads one of two missions and puts four craft in
// fixed places; tests then write straight into the world's records and render. The values in
// panel.shown are those of the last frame, so a change has to be followed by RenderAllViews or
// ShowFrame before it is read. ExpectGauges runs tables of such changes from one saved world.
// Other tests compare whole pictures, load damaged layouts, or check that drawing leaves the world
// alone.
constexpr char kTovan[] = R"(
[mission]
type training
[team 0 Tovan]
[team 1 Kelmarin]
[group Tench]
craft Dredge
warhead torpedo
countermeasure decoys
player 1
[group Mallet]
craft Quoin 2
team 1
side kelmarin
warhead missile
[group Abbot]
craft Cloister
team 1
side kelmarin
cargo "slate"
)";
// The counterpart for a Kelmarin cockpit. Both missions need groups named Mallet, with two craft,
// and Abbot, because Duel looks them up by these names.
constexpr char kKelmarin[] = R"(
[mission]
type training
[team 0 Kelmarin]
[team 1 Tovan]
[group Wedge]
craft Plinth
side kelmarin
warhead torpedo
beam tow
player 1
[group Mallet]
craft Hackle 2
team 1
side tovan
[group Abbot]
craft Cloister
team 1
side tovan
)";

// One duel: an enemy ahead, another one behind, a large ship to the left.
class Duel {
public:
    // Members are initialised in the order of their declaration: the scene loads the mission
    // first, and the references and rows after it are looked up in that world.
    explicit Duel(bool tovan = true, int width = 640, int bytes_per_pixel = 2)
        : scene(tovan ? kTovan : kKelmarin, bytes_per_pixel, width),
          player(world.players[0]),
          own(player.craft_row),
          craft(world.craft[own]),
          enemy(FindCraft("Mallet")),
          second(FindCraft("Mallet", 1)),
          ship(FindCraft("Abbot"))
    {
        // The nose points along y: the enemy is 3000 ahead and a little aside, the second one 5000
        // behind and 900 up, and the ship 60000 ahead and 30000 to the left.
        FlightScene::Place(own, {});
        FlightScene::Place(enemy, {100, 3000, 0}, 0x7000);
        FlightScene::Place(second, {-1000, -5000, 900}, 0x1000);
        FlightScene::Place(ship, {-30000, 60000, 0}, 0x2000);
        // These two start without a target, so a case that wants a threat from them has to set
        // one.
        world.craft[second].target_word = world.craft[ship].target_word = kNoRow;
        player.target = static_cast<std::uint16_t>(enemy);
        player.target_component = 0;
    }
    int Shown(int element) const  // once the frame is drawn
    {
        return panel.shown[static_cast<std::size_t>(element)];
    }

    FlightScene scene;
    // This and craft refer into the global world. They stay valid when a saved World is assigned
    // to it, as the object itself stays where it is.
    PlayerRecord& player;
    int own;
    CraftRecord& craft;
    int enemy, second, ship;
};

struct GaugeCase {
    const char* what;
    // A plain function pointer, so the lambdas of the tables cannot capture and get at the craft
    // through the duel.
    void (*change)(Duel&);
    int element, shown;
};

// Each case begins with the duel as it was.
void ExpectGauges(std::span<const GaugeCase> cases)
{
    Duel duel;
    const auto start = std::make_unique<World>(world);
    for (const auto& [what, change, element, shown] : cases) {
        change(duel);
        RenderAllViews();
        EXPECT_EQ(duel.Shown(element), shown) << what;
        world = *start;
        // The countdowns lie outside the world and must be cleared apart, or a shield's flash
        // would last into the next case.
        local_flight.player_countdowns[0] = {};
    }
}

TEST(Panel, ShowsTheStateOfTheOwnCraft)
{
    constexpr int kCharge = 3, kReady = 11, kHit = 61, kSight = 52, kFront = 35, kRear = 37;
    constexpr int kHull = 39, kSpeed = 40, kThrottle = 41, kAlert = 50, kLastBar = 42;
    // The charge gauge holds sixteen times the pass plus its lit segments: a charge of 63 gives 1
    // * 16 + 10, and 64 starts the second pass with 2 * 16 + 0. A shield half can be filled twice:
    // the type's strength fills the lower half, colour 62, and leaves the upper one at 44. Speed
    // 225 reads as 100. Full throttle is 100 too, and the boost makes it 200.
    const GaugeCase cases[] = {
        {"a weak charge fills all segments dimly",
         [](Duel& duel) { duel.craft.hardpoint[0].charge = 63; }, kCharge, 1 * 16 + 10},
        {"a strong one begins to fill them anew",
         [](Duel& duel) { duel.craft.hardpoint[0].charge = 64; }, kCharge, 2 * 16 + 0},
        {"no energy", [](Duel& duel) { duel.craft.hardpoint[0].charge = 0; }, kCharge, 0},
        {"the lasers are out", [](Duel& duel) { duel.craft.systems_working &= ~kLaserBit; }, kReady,
         0},
        {"the gun that fires next is strong",
         [](Duel& duel) { duel.craft.hardpoint[0].charge = 127; }, kReady, 4},
        {"it reloads", [](Duel& duel) { duel.craft.bank_cooldown[0] = 30; }, kReady, 6},
        {"warheads are chosen", [](Duel& duel) { duel.player.weapon_mode = 1; }, kReady, 2},
        {"a shot would hit", [](Duel&) {}, kHit, 2},
        {"the sight tells of it", [](Duel&) {}, kSight, 4},
        {"it would miss",
         [](Duel& duel) {
             // As far aside as ahead, 45 degrees, which takes the enemy out of the line of fire.
             FlightScene::Place(duel.enemy, {3000, 3000, 0});
         },
         kSight, 0},
        {"without a target",
         [](Duel& duel) {
             duel.player.weapon_mode = 1;
             duel.player.target = kNoRow;
         },
         kSight, 1},
        {"locked",
         [](Duel& duel) {
             duel.player.weapon_mode = 1;
             duel.player.warhead_lock_state = 2;
         },
         kSight, 3},
        {"the lower half of the shield is full",
         [](Duel& duel) { duel.craft.front_shield = GetCraftType(duel.craft).shield; }, kFront, 62},
        {"and the upper one empty",
         [](Duel& duel) { duel.craft.front_shield = GetCraftType(duel.craft).shield; }, kFront + 1,
         44},
        {"a hit makes the half flash that it takes from",
         [](Duel& duel) {
             duel.craft.rear_shield = 100;
             local_flight.player_countdowns[0][kShieldHitCountdown] = 10;
             NoteShieldHit(1);
         },
         kRear, 46},
        {"a sound hull", [](Duel&) {}, kHull, 2},
        {"half of it is gone",
         [](Duel& duel) { duel.craft.hull_damage = duel.craft.hull_strength / 2; }, kHull, 1},
        {"a speed", [](Duel& duel) { world.extensions[duel.own].speed = 225; }, kSpeed, 100},
        {"full throttle", [](Duel& duel) { duel.craft.throttle = 0xffff; }, kThrottle, 100},
        {"the lasers drive the engines, too",
         [](Duel& duel) { duel.craft.throttle = 0xffff, duel.craft.SetBoost(true); }, kThrottle,
         200},
        {"what guns and shields leave to the engines",
         [](Duel& duel) { duel.craft.gun_recharge = 1, duel.craft.shield_recharge = 3; }, kLastBar,
         4},
        {"it breaks up",
         [](Duel& duel) {
             duel.craft.front_shield = duel.craft.rear_shield = 0;
             // Five sixths in whole numbers: a strength of 60 gives a damage of 50, so some hull
             // is left.
             duel.craft.hull_damage = duel.craft.hull_strength * 5 / 6;
             world.clock.countdown = 59;
         },
         kAlert, 1},
    };
    ExpectGauges(cases);

    Duel duel;
    duel.craft.front_shield = GetCraftType(duel.craft).shield;
    RenderAllViews();
    const PanelElement& front = GetElement(kFront);
    // The value shown is an entry of the palette, so in a frame of two bytes per pixel it appears
    // as that entry's colour in hicolor_table.
    EXPECT_EQ(duel.scene.ShowFrame().At(front.x + 17, front.y), hicolor_table[62])
        << "a full half in its colour";
}

// What a gauge showed last must not go on showing beside its cover.
TEST(Panel, CoversWhateverABrokenGaugeLeaves)
{
    constexpr int kUpperGuns = 1 << 1, kShields = 1 << 5;
    const struct {
        bool tovan;
        int system, first, last;  // and the elements that stand still without it
    } cases[] = {{false, kUpperGuns, 3, 6}, {true, kShields, 51, 51}};
    for (int width : {320, 480, 640})
        for (const auto& [tovan, system, first, last] : cases) {
            // The const covers the members but not what they refer to: craft is a reference, so
            // the world can still be changed through it.
            const Duel duel(tovan, width);
            // The gauge has to be drawn once while it works, or there would be nothing left over
            // to cover.
            duel.scene.ShowFrame();
            duel.craft.panel_working &= ~system;
            RefreshSystemLights();
            const ScreenPicture broken = duel.scene.ShowFrame();
            RefreshCockpitLayout(0);
            // The strip runs from the first to the last element with a margin of width / 128,
            // which is 5 pixels at 640 and 2 at 320. Where both are the same element, the margin
            // is its whole height.
            const int top = GetElement(first).y, bottom = GetElement(last).y + width / 128;
            const ScreenRegion gauge{GetElement(first).x, top, width / 24, bottom - top};
            EXPECT_EQ(FindDifference(broken, duel.scene.ShowFrame(), gauge), 0) << width;
        }
}

TEST(Panel, WarnsOfThreats)
{
    constexpr int kAttack = 90, kTurret = 91, kBeam = 92, kLock = 93;
    const GaugeCase cases[] = {
        {"nobody", [](Duel&) {}, kAttack, 0},
        {"a pilot on his run",
         [](Duel& duel) {
             CraftRecord& craft = world.craft[duel.enemy];
             craft.target_word = static_cast<std::uint16_t>(duel.own);
             craft.manoeuvre = Manoeuvre::Attack;
             craft.fire_mode[0] = 3;
         },
         kAttack, 1},
        {"a turret",
         [](Duel& duel) {
             CraftRecord& craft = world.craft[duel.ship];
             // Turrets aim gun by gun, apart from the craft's own target, so the player's row goes
             // into the entry of each gun.
             for (int gun = 0; gun < craft.gun_count; ++gun)
                 craft.hardpoint_target[gun].row = static_cast<std::int16_t>(duel.own);
         },
         kTurret, 1},
        {"a beam",
         [](Duel& duel) {
             CraftRecord& craft = world.craft[duel.enemy];
             craft.target_word = static_cast<std::uint16_t>(duel.own);
             craft.manoeuvre = Manoeuvre::Attack;
             // The gauge repeats beam_fitted, 2 here and 1 in the next case, where the beam warns
             // although its craft does not attack.
             craft.beam_fitted = 2;
             craft.beam_active = 1;
             craft.beam_energy = 500;
         },
         kBeam, 2},
        {"a beam of a craft that does not attack",
         [](Duel& duel) {
             CraftRecord& craft = world.craft[duel.enemy];
             craft.target_word = static_cast<std::uint16_t>(duel.own);
             craft.beam_fitted = craft.beam_active = 1;
             craft.beam_energy = 500;
         },
         kBeam, 1},
        {"a lock that is nearly there blinks",
         [](Duel& duel) {
             CraftRecord& craft = world.craft[duel.enemy];
             craft.target_word = static_cast<std::uint16_t>(duel.own);
             craft.manoeuvre = Manoeuvre::RocketAttack;
             // 944 is the last value that counts as nearly locked; the next case has 945 and
             // stands. A countdown of 100 falls into a lit phase of the blinking.
             craft.lock_ticks = 944;
             world.clock.countdown = 100;
         },
         kLock, 1},
        {"and stands",
         [](Duel& duel) {
             CraftRecord& craft = world.craft[duel.enemy];
             craft.target_word = static_cast<std::uint16_t>(duel.own);
             craft.manoeuvre = Manoeuvre::RocketAttack;
             craft.lock_ticks = 945;
             world.clock.countdown = 150;
         },
         kLock, 2},
    };
    ExpectGauges(cases);
}

TEST(Panel, DescribesTheTarget)
{
    constexpr int kSystems = 82, kWhole = 83, kHundredths = 84, kShields = 85, kHull = 86;
    constexpr int kFirstLine = 87, kSecondLine = 89, kWaiting = 188, kLooked = 1;
    const GaugeCase cases[] = {
        {"shields that can be filled twice",
         [](Duel& duel) {
             CraftRecord& craft = world.craft[duel.enemy];
             craft.front_shield = craft.rear_shield = 2 * GetCraftType(craft).shield;
         },
         kShields, 200},
        {"a hull that just holds",
         [](Duel& duel) {
             CraftRecord& craft = world.craft[duel.enemy];
             // One point of hull is left and must read as 1, not 0.
             craft.hull_damage = craft.hull_strength - 1;
         },
         kHull, 1},
        {"held down by ions", [](Duel& duel) { world.craft[duel.enemy].disabled_timer = 5; },
         kSystems, 25},
        {"kilometres",
         [](Duel& duel) {
             // About 40700 units make a kilometre: 407100 reads as 10 whole ones. The 65536 of the
             // next case are 1.61, of which its gauge shows the 61.
             FlightScene::Place(duel.enemy, {0, 407100, 0});
         },
         kWhole, 10},
        {"and their hundredths",
         [](Duel& duel) {
             FlightScene::Place(duel.enemy, {0, 65536, 0});
         },
         kHundredths, 61},
        {"who stands about on his way home waits",
         [](Duel& duel) {
             world.craft[duel.enemy].plan = GetPlanSlot(BuiltinPlan::flyhomepln);
             world.extensions[duel.enemy].speed = 0;
         },
         kFirstLine, kWaiting},
        {"whom he is after",
         [](Duel& duel) {
             world.craft[duel.enemy].target_word = static_cast<std::uint16_t>(duel.second);
         },
         kSecondLine, 2},
        {"a cargo that nobody has looked at",
         [](Duel& duel) { duel.player.target = static_cast<std::uint16_t>(duel.ship); }, kFirstLine,
         0},
        {"one that was looked at",
         [](Duel& duel) {
             duel.player.target = static_cast<std::uint16_t>(duel.ship);
             // What is known of a craft is kept by team, so it is the entry of the player's own
             // team that uncovers the cargo.
             world.craft[duel.ship].known_to_team[duel.player.team] = 1;
         },
         kFirstLine, kLooked},
    };
    ExpectGauges(cases);

    Duel duel;
    // 42746 units are 1.05 km, where the hundredths begin with a nought that must be drawn. Its
    // stroke and its hollow middle differ in colour; a blank in its place would give the same
    // pixel twice.
    FlightScene::Place(duel.enemy, {0, 42746, 0});
    RenderAllViews();
    const PanelElement& nought = GetElement(kHundredths);
    const ScreenPicture picture = duel.scene.ShowFrame();
    EXPECT_NE(picture.At(nought.x, nought.y + 3), picture.At(nought.x + 2, nought.y + 3))
        << "1.05, not 1. 5";
}

TEST(Panel, ShowsTheBeamOfKelmarinCraftAlone)
{
    constexpr int kArches = 51, kLamp = 116;
    for (bool tovan : {false, true}) {
        Duel duel(tovan);
        // Both craft get the same beam and the same shield mode, so the difference lies in the
        // cockpit alone. Element 51 has two uses: it shows the beam's energy, 2500, in one and the
        // shields' mode, 2, in the other.
        duel.craft.systems_fitted |= kBeamBit;
        duel.craft.systems_working |= kBeamBit;
        duel.craft.beam_energy = 2500;
        duel.craft.beam_active = 1;
        duel.craft.shield_mode = 2;
        RenderAllViews();
        EXPECT_EQ(duel.Shown(kLamp), tovan ? kNothingShown : 1);
        EXPECT_EQ(duel.Shown(kArches), tovan ? 2 : 2500);  // there it is the shields' mode
    }
}

// Every place and size is in pixels of the view.
TEST(Radar, MarksObjectsAheadAndBehindAndTakesTheMarksBack)
{
    const Duel duel;
    const PanelElement &front = GetElement(0), &rear = GetElement(1);
    const auto color = [](int entry) { return hicolor_table[static_cast<std::size_t>(entry)]; };
    constexpr int kFoe = 55, kFarFoe = 54, kRing = 206;
    FlightScene::Place(duel.enemy, {520, 1000, 0});  // 16 pixels are 45 degrees
    FlightScene::Place(duel.second, {0, -3000, 3000});
    ScreenPicture picture = duel.scene.ShowFrame();
    // 520 aside to 1000 ahead is 0.52, and 0.52 * 16 = 8.3, so the mark sits 8 pixels right of the
    // middle. The ring two pixels further on belongs to the player's target.
    EXPECT_EQ(picture.At(front.x + 8, front.y), color(kFoe));
    EXPECT_EQ(picture.At(front.x + 8 + 2, front.y), color(kRing));
    EXPECT_EQ(picture.At(rear.x, rear.y - 16), color(kFoe));

    FlightScene::Place(duel.enemy, {-100000, 1000, 0});  // abreast: on the rim
    picture = duel.scene.ShowFrame();
    // The mark of the frame before must be gone, with the radar's ground back in its place.
    EXPECT_EQ(picture.At(front.x + 8, front.y), color(kRadarGround));
    EXPECT_EQ(picture.At(front.x - 44, front.y), color(kFarFoe));
    EXPECT_EQ(picture.At(front.x - 44 - 2, front.y), color(kRing));
}

TEST(Views, ChangeThePanelAndItsWindow)
{
    const Duel duel;
    // The bank tells where a view's elements begin: 144 for the reduced cockpit and twice that for
    // the map, while the other views use the first bank.
    const struct {
        int view;
        int bank, top, height;
    } cases[] = {{PlayerView::Cockpit, 0, 0, 352}, {6, 0, 3, 444},
                 {PlayerView::Outside, 0, 0, 480}, {PlayerView::ReducedCockpit, 144, 0, 480},
                 {PlayerView::Target, 0, 0, 336},  {PlayerView::Map, 288, 18, 346}};
    for (const auto& [view, bank, top, height] : cases) {
        SetPlayerView(view, 0);
        RenderAllViews();
        EXPECT_EQ(panel.view, view);
        EXPECT_EQ(panel.bank, bank) << view;
        EXPECT_EQ(camera.viewport.top, top) << view;
        EXPECT_EQ(camera.viewport.height, height) << view;
    }
}

TEST(Views, BringBackThePagesOfTheCockpit)
{
    const Duel duel;
    RenderAllViews();
    ToggleDisplayPage(kGoalsPage);
    RenderAllViews();
    const auto is_open = [](int page) { return display_pages.state[page] == kPageOpen; };
    SetPlayerView(PlayerView::ReducedCockpit, 0);
    EXPECT_TRUE(is_open(kGoalsPage));
    duel.player.map_mode = 1;
    SetPlayerView(PlayerView::Map, 0);
    RenderAllViews();
    // The map swaps in pages of its own, and the goals page has to come back below without a key.
    EXPECT_TRUE(!is_open(kGoalsPage) && is_open(kOwnRosterPage) && is_open(kMapTextPage));
    duel.player.map_mode = 0;
    SetPlayerView(PlayerView::Cockpit, 0);
    RenderAllViews();
    EXPECT_TRUE(is_open(kGoalsPage) && !is_open(kOwnRosterPage) && !is_open(kMapTextPage));
}

// The view of the target paints no pages, so the map's roster still lies in their buffer.
TEST(Views, OfTheTargetShowNoPageOfTheOneBefore)
{
    const Duel duel;
    Pilot pilot(0, 4);
    const auto draw = [&](char key) {
        pilot.Press(key);
        RenderAllViews();
        return duel.scene.ShowFrame();
    };
    for (char key : {'m', 'm', 't'}) draw(key);
    const ScreenPicture before = draw('z');
    // This key asks for a roster, which the view of the target must not show.
    EXPECT_LT(FindDifference(before, draw('f')), 0.001) << "more than a star that twinkles";
}

// Changes bytes in each resource of a view's art, and leaves the headers, which are checked.
std::vector<std::uint8_t> DamageResources(std::vector<std::uint8_t> file, std::mt19937& random)
{
    // Walks the file header by header. The headers further on can still be read because the
    // changes stay inside the bodies.
    for (ByteReader reader(file); !reader.AtEnd() && !reader.Failed();) {
        const auto length = static_cast<std::size_t>(reader.Read<LfdResourceHeader>().length);
        // Once the header is read, whatever is no longer left lies before the body. A resource
        // needs a length above 0, since the remainder below divides by it; at() throws if a body
        // runs past the file's end.
        const std::size_t body = file.size() - reader.Left();
        for (int change = 0; change < 8; ++change)
            file.at(body + random() % length) = static_cast<std::uint8_t>(random());
        reader.Skip(length);
    }
    return file;
}

// The elements of a layout are not refused, whatever they say; the sanitizers watch them drawn.
TEST(Panel, IsDrawnFromAnyLayoutThatLoads)
{
    const Duel duel;
    // Loaded first because the name of the art file stands in the cockpit's table of views.
    LoadCockpit("tovcab");
    const auto sound = platform::ReadFile("CP640\\tovcab.INT").value();
    const auto images = platform::ReadFile("CP640\\tovcab.PNL").value();
    const std::string art_file =
        "CP640\\" + std::string(GetText(cockpit.views[PlayerView::Cockpit].name)) + ".LFD";
    const auto art = platform::ReadFile(art_file).value();
    // The layout file holds the views first and then the elements, so element n starts at first +
    // n * sizeof(PanelElement).
    const std::size_t first = kCockpitViews * sizeof(CockpitView),
                      speed = first + kSpeedElement * sizeof(PanelElement);
    // The fixed seed makes the same damage in each run, so a failing round can be had again.
    std::mt19937 random(3);
    for (int round = 0; round < CountDamagedFiles(25); ++round) {
        auto file = sound;
        // Round 0 changes this one byte of the layout and no other; the 150 random changes begin
        // with round 1. Images and art are damaged in either case.
        if (round == 0) file[speed + offsetof(PanelElement, field_4)] = 33;  // digits
        for (int change = 0; round > 0 && change < 150; ++change) {
            // Covers two banks, that of the cockpit and that of the reduced cockpit, which are the
            // two views drawn below.
            const std::size_t element = random() % (2 * kElementBank);
            if (element % kElementBank == kTargetWindowElement) continue;  // the game checks it
            file[first + element * sizeof(PanelElement) + random() % sizeof(PanelElement)] =
                static_cast<std::uint8_t>(random());
        }
        ASSERT_TRUE(platform::WriteFile("CP640\\tovcab.INT", file));
        ASSERT_TRUE(platform::WriteFile("CP640\\tovcab.PNL", Damage(images, random)));
        ASSERT_TRUE(platform::WriteFile(art_file, DamageResources(art, random)));
        // With the old name still standing, LoadCockpit could keep the layout it has instead of
        // reading the new files.
        cockpit.name.clear();
        LoadCockpit("tovcab");
        for (int view : {PlayerView::ReducedCockpit, PlayerView::Cockpit}) {
            SetPlayerView(view, 0);
            duel.scene.ShowFrame();
        }
        // The element in memory must be byte for byte the one written, which shows that the
        // damaged layout was taken as it is.
        ASSERT_EQ(std::memcmp(&cockpit.elements[kSpeedElement], &file[speed], sizeof(PanelElement)),
                  0);
    }
    // Leaves no name behind, so that a later LoadCockpit does not take the damaged layout for a
    // good one.
    cockpit.name.clear();
}

// Saves the world before summing it, so that the sum is of the world as it is at the call.
WorldChecksum Checksum()
{
    SaveWorld();
    return ChecksumWorld();
}

// It leaves pictures for eyes in build/pictures/cockpit.
TEST(Views, LeaveTheWorldAsItIs)
{
    for (bool tovan : {true, false})
        for (int width : {320, 480, 640}) {
            // The middle width runs with one byte per pixel, so both pixel formats get drawn.
            const Duel duel(tovan, width, width == 480 ? 1 : 2);
            const std::string name = (tovan ? "tovan-" : "kelmarin-") + std::to_string(width);
            duel.scene.ShowFrame(name + "-fight");
            duel.player.target = static_cast<std::uint16_t>(duel.ship);
            duel.craft.panel_working &= 0x1e4f;  // the shields' gauge and both scopes are out
            RefreshSystemLights();
            duel.scene.ShowFrame(name + "-damaged");
            duel.craft.panel_working = duel.craft.panel_fitted;
            for (int view : {PlayerView::ReducedCockpit, PlayerView::Target, PlayerView::Cockpit}) {
                SetPlayerView(view, 0);
                duel.scene.ShowFrame(name + "-view-" + std::to_string(view));
                // The camera is placed before the first sum, so whatever this does to the world is
                // not laid to the frame.
                PlaceCamera(0);
                const WorldChecksum before = Checksum();
                ShowFrame([] {});
                EXPECT_EQ(Checksum(), before) << name << ' ' << view;
            }
        }
}

// Each case differs from the duel as it was in one thing alone, which must show in the frame.
TEST(Frame, ShowsWhoFliesACraftAndWhatTheTargetLooksLike)
{
    Duel duel;
    const auto draw = [&] {
        RenderAllViews();
        return duel.scene.ShowFrame();
    };
    const ScreenPicture before = draw();
    const PanelElement& place = GetElement(kTargetWindowElement);
    const ScreenRegion window = {place.x, place.y, place.WindowWidth(), place.WindowHeight()};
    FlightScene::Place(duel.enemy, {100, 3000, 0}, 0x3000);
    EXPECT_GT(FindDifference(before, draw(), window), 0.02) << "the target turns in its window";

    const ScreenRegion sky = {200, 100, 240, 200};
    // Without a target, no mark of the target can fall into this part of the sky, where the next
    // comparison has to give exactly 0.
    duel.player.target = kNoRow;
    duel.player.markers_on = 1;
    const ScreenPicture unmarked = draw();
    // The enemy counts as flown by player 1 from here, but stays concealed until known_to_team is
    // set for team 0.
    world.objects[duel.enemy].player = 1;
    world.mission.locate_players = 0;
    EXPECT_EQ(FindDifference(unmarked, draw(), sky), 0) << "nobody has identified this enemy";
    EXPECT_TRUE(IsConcealed(duel.enemy));
    world.craft[duel.enemy].known_to_team[0] = 1;
    EXPECT_GT(FindDifference(unmarked, draw(), sky), 0) << "a marker around another player";
    EXPECT_FALSE(IsConcealed(duel.enemy));
}

TEST(Frame, TellsInTheTargetsViewWhenItWillArrive)
{
    Duel duel;
    world.craft[duel.enemy].target_word = static_cast<std::uint16_t>(duel.ship);
    Pilot(0, 4).Press('z');
    const PanelElement &way = GetElement(106), &line = GetElement(107);
    // Sets target and speed anew each time, so that the pictures differ by what the caller
    // changed.
    const auto draw = [&](int speed) {
        world.craft[duel.enemy].target_word = static_cast<std::uint16_t>(duel.ship);
        world.extensions[duel.enemy].speed = static_cast<std::uint16_t>(speed);
        RenderAllViews();
        return duel.scene.ShowFrame();
    };
    const ScreenPicture slow = draw(10);
    EXPECT_GT(FindDifference(slow, draw(100), {line.x, line.y, 640 - line.x, 10}), 0);
    // The speed is 10 again as in the slow picture, so the difference in the line of element 106
    // comes from the moved point.
    world.craft[duel.enemy].target_point.x += 10000;
    EXPECT_GT(FindDifference(slow, draw(10), {way.x, way.y, 640 - way.x, 10}), 0);
}

}  // namespace
