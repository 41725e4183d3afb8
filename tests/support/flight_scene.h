// A battle that stands still, to look at: a mission with its models, sprites and colours, on a
// window that nobody sees. Whoever uses it moves the objects and the camera, and draws.
#pragma once

#include <string_view>

#include "base/fixmath.h"
#include "player/camera.h"
#include "support/built_data.h"
#include "support/screen_picture.h"

class FlightScene {
public:
    // The source is in the language of data/missions/FORMAT.md. The first seat's player flies.
    explicit FlightScene(std::string_view mission_source, int bytes_per_pixel = 2, int width = 640);
    ~FlightScene();
    FlightScene(const FlightScene&) = delete;
    FlightScene& operator=(const FlightScene&) = delete;

    static void Place(int row, const Vector32& position, std::uint16_t heading = 0,
                      std::uint16_t pitch = kLevel, std::uint16_t roll = 0);
    // Adds an object in a free row of its type's class, or of the given one. Returns the row.
    static int Add(int type, const Vector32& position, int frame = 0, int object_class = -1);
    static void LookFrom(const Vector32& eye, std::uint16_t heading = 0,
                         std::uint16_t pitch = kLevel);

    // Draws the scene alone, without a cockpit. With a name, build/pictures/scene keeps it.
    ScreenPicture Draw(void (*draw)(), std::string_view name = {}) const;
    // Returns what the window shows, with the cockpit. With a name, build/pictures/cockpit keeps
    // it.
    ScreenPicture ShowFrame(std::string_view name = {}) const;

private:
    BuiltDataHome home_;
};
