/*
 * Sets up the game's display, graphics and world for pictures in tests. The constructor opens a
 * window on a video driver without a screen, loads palette and graphics, starts the mission and
 * seats the first player. Draw paints into the back buffer and reads the pixels from there, while
 * ShowFrame renders whole frames and takes what the window hook caught. Display, camera and world
 * are globals, so scenes have to follow one another and not overlap.
 */
#include "support/flight_scene.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <stdexcept>

#include "base/palette.h"
#include "cockpit/cockpit.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_state.h"
#include "platform/sound.h"
#include "profile/engine_options.h"
#include "render/draw_target.h"
#include "render/flight_display.h"
#include "scene/light_sources.h"
#include "shell/flight_graphics.h"
#include "shell/frame_render.h"
#include "support/simulation_reports.h"
#include "support/test_mission.h"
#include "world/objects/objects.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

std::vector<std::string> simulation_reports;  // stays empty: here the game itself takes the reports

namespace {

// Writes below the current directory, and only if the picture has a name.
void Keep(const ScreenPicture& picture, std::string_view folder, std::string_view name)
{
    if (name.empty()) return;
    const auto path = std::filesystem::path("build/pictures") / folder;
    std::filesystem::create_directories(path);
    WritePng(picture, path / (std::string(name) + ".png"));
}

// The last picture presented. The window hook fills it and ShowFrame returns a copy, so it is
// shared by the scenes of a program.
ScreenPicture shown;

}  // namespace

FlightScene::FlightScene(std::string_view mission_source, int bytes_per_pixel, int width)
{
    // Has to be set before the window is opened, since SDL reads it when its video starts.
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    platform::GetWindowHooks().on_present = [](const std::uint16_t* pixels, int columns, int rows) {
        shown.width = columns;
        shown.height = rows;
        // Copies the pixels, so the picture doesn't depend on how long the window keeps its own.
        shown.pixels.assign(pixels, pixels + std::ptrdiff_t{columns} * rows);
    };
    platform::SetSoundOutput(platform::SoundDevice::Output::None);
    front = {};
    InitFrontWindowAndVideo(false, PixelFormat::Rgb565);
    // Pictures are 4 to 3: a width of 640 gives a height of 480.
    const int height = width * 3 / 4;
    flight_display = {};
    flight_display.mode = {width, height, bytes_per_pixel};
    flight_display.view_width = width;
    flight_display.view_height = height;
    OpenFlightDisplay(GetMainWindow());
    camera.viewport = {.width = width, .height = height, .projection_shift = width == 320 ? 8 : 9};

    engine_options = {};
    LoadFlightPalette("test.zun");
    InitFlightGraphics();
    ResetCockpit();
    // Fills the world, from which the player and his craft's row are taken below.
    StartMission(mission_source, TestGame{.players = 1, .whole = true});
    LoadMissionGraphics("test.zun");
    PlayerRecord& player = world.players[0];  // sits in his craft
    player.view_object = static_cast<std::uint16_t>(player.craft_row);
    player.display_mode = static_cast<std::uint16_t>(GetPictureSize());
}

FlightScene::~FlightScene()
{
    // Goes back through the constructor's steps: first the graphics, then the display, then the
    // front end. The hook is cleared so that a later window doesn't write into this file's
    // picture.
    FreeFlightGraphics();
    CloseFlightDisplay();
    ShutdownFrontEnd();
    platform::GetWindowHooks() = {};
    ResetTypeTables();
}

void FlightScene::Place(int row, const Vector32& position, std::uint16_t heading,
                        std::uint16_t pitch, std::uint16_t roll)
{
    SpaceObject& object = world.objects[row];
    object.position = position;
    object.heading = heading;
    object.pitch = pitch;
    object.roll = roll;
    // Some rows have no extension, and for them the position and angles are enough. For the others
    // the previous position follows, so that the object doesn't seem to have flown here.
    if (ObjectExtension* extension = GetExtension(row)) {
        extension->previous = position;
        extension->MarkTurned();
    }
}

int FlightScene::Add(int type, const Vector32& position, int frame, int object_class)
{
    if (object_class < 0) object_class = object_types[type].object_class;
    // The classes from mines to fields, both ends included, get their rows from a separate
    // allocator.
    const bool stands_still = object_class >= kMineClass && object_class <= kFieldClass;
    const int row = stands_still ? AllocExtraObjectSlot() : AllocObjectSlot(object_class);
    if (row == kNoRow) throw std::length_error("no free row for another object of this class");
    SpaceObject& object = world.objects[row];
    // The link belongs to the row and not to the object in it. Clearing the object wipes it along
    // with what an earlier object left, so it is kept here and put back before GetExtension needs
    // it.
    const std::uint32_t extension_link = object.extension;
    object = {};
    object.type = static_cast<std::uint8_t>(type);
    object.object_class = static_cast<std::uint8_t>(object_class);
    object.frame = static_cast<std::uint8_t>(frame);
    object.flight_group = kNoFlightGroup;
    object.player = -1;
    object.extension = extension_link;
    if (ObjectExtension* extension = GetExtension(row)) extension->kind = object_types[type].kind;
    Place(row, position);
    return row;
}

void FlightScene::LookFrom(const Vector32& eye, std::uint16_t heading, std::uint16_t pitch)
{
    // The eye goes to the camera and to the player's record, so that code reading either one sees
    // the same place.
    camera.rows = MakeViewRows(0, pitch, heading);
    camera.eye = eye;
    world.players[0].camera_position = eye;
}

ScreenPicture FlightScene::Draw(void (*draw)(), std::string_view name) const
{
    // Comes first, because the size and depth read below are those of the target it selects.
    const FlightTargetScope target(FlightBuffer::Back);
    const int sky = flight_display.background_index;
    ScreenPicture picture{draw_target.width, draw_target.height, {}};
    const auto for_pixels = [](const auto& visit) {
        for (int y = 0; y < draw_target.height; ++y)
            for (int x = 0; x < draw_target.width; ++x) visit(draw_target.At(x, y));
    };
    const bool has_palette = draw_target.bytes_per_pixel == 1;
    for_pixels([&](std::uint8_t* pixel) {
        // With a palette a pixel is one byte, an index; otherwise it is the two bytes of the
        // colour itself. They are copied with memcpy since the pointer is to single bytes.
        if (has_palette)
            *pixel = static_cast<std::uint8_t>(sky);
        else
            std::memcpy(pixel, &hicolor_table[sky], 2);
    });
    // Comes before the drawing, so that the explosions now in the world are ready for it.
    CollectExplosions();
    draw();
    for_pixels([&](const std::uint8_t* pixel) {
        // Indices are turned into colours here, so pictures of both depths hold 16-bit colours and
        // can be compared.
        std::uint16_t color = has_palette ? hicolor_table[*pixel] : 0;
        if (!has_palette) std::memcpy(&color, pixel, 2);
        picture.pixels.push_back(color);
    });
    Keep(picture, "scene", name);
    return picture;
}

ScreenPicture FlightScene::ShowFrame(std::string_view name) const
{
    RenderAllViews();
    RenderAllViews();  // shows the instruments that the first frame has painted
    // The picture has come through the window hook while the frames were rendered.
    Keep(shown, "cockpit", name);
    return shown;
}
