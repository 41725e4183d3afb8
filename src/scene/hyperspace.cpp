/*
 * Draws a field of streaks that rushes at the craft and past it, timed by the player's jump ticks.
 * The first frame after arming scatters the streaks; later frames keep their places and move them
 * all by the same way. One strip model serves for all of them: its corners are rewritten for each
 * streak before it is drawn. The sounds follow the same ticks and must be handled before the
 * arming is cleared.
 */
#include "scene/hyperspace.h"

#include <algorithm>
#include <array>

#include "model/model.h"
#include "player/camera.h"
#include "render/flight_display.h"
#include "render/scene_renderer.h"
#include "scene/object_view.h"
#include "world/mission/mission_codes.h"
#include "world/reports.h"
#include "world/sound_numbers.h"
#include "world/world.h"

namespace {

constexpr int kStreaks = 1024, kSoftwareStreaks = 512;
constexpr int kAhead = 0x4000;                  // where the streaks begin
constexpr int kJumpEnds = 2 * kTicksPerSecond;  // then the streaks are long, and fall behind

struct Streak {
    int x, z;  // beside the craft's way
    float half_width;
    Basis basis;
};

struct Effect {
    bool armed = false;
    // Set by each frame before the jump ends and cleared by the end sound, which so plays once,
    // and not at all if no such frame was drawn.
    bool end_sound_due = false;
    RandomRegister random;
    std::array<Streak, kStreaks> streaks;
};
Effect effect;

// ---- The model of a streak: a strip from its origin to the tail

class StreakModel {
public:
    StreakModel()
    {
        auto top = MakeNode(NodeKind::Separator);
        const auto add = [&top](NodeKind kind, NodeData data) -> NodeData& {
            return top->children.emplace_back(MakeNode(kind, std::move(data)))->data;
        };
        // The span views the node's own vector, so writing through it reshapes the model; that
        // vector must not be resized.
        points_ = std::get<std::vector<Vec3>>(add(NodeKind::Coordinate3, std::vector<Vec3>(4)));
        add(NodeKind::TextureCoordinate2,
            std::vector<TexturePoint>{{1, 0}, {1, 1}, {0, 1}, {0, 0}});
        add(NodeKind::Normal, std::vector<Vec3>{{0, 0, 1}});
        FaceList faces;
        faces.edge_count = 4;
        faces.faces = {{{0, 1, 2, 3}, {0, 1, 2, 3}, {}, {}}};
        faces.normals = {{0, 0, 1}};
        faces.axes = {{{1, 0, 0}, {0, 1, 0}}};
        add(NodeKind::IndexedFaceSet, std::move(faces));
        model_.nodes.push_back(std::move(top));
        FinishModel(model_);
    }

    // Each call overwrites the one model, so a result holds only until the next call.
    const Model& Get(float half_width, float length)
    {
        const Vec3 corners[] = {{half_width, 0, 0},
                                {half_width, length, 0},
                                {-half_width, length, 0},
                                {-half_width, 0, 0}};
        std::ranges::copy(corners, points_.begin());
        return model_;
    }

private:
    Model model_;
    std::span<Vec3> points_;
};

// ---- Where the streaks are

int PickOffset(int spread)
{
    // 14 random bits times spread / 8: up to 4095 for spread 2 and 10239 for spread 5.
    return (effect.random.Next() & 0x3fff) * spread / 8;
}
int PickSign(int offset)
{
    return effect.random.Next() & 0x1000 ? offset : -offset;
}

Streak MakeStreak()
{
    constexpr int kNearest = 8;
    int x, z;
    // Picks again while the mean offset is below 8, which keeps streaks off the craft's own way.
    do {
        const int spread = (effect.random.Next() & 3) + 2;
        x = PickOffset(spread);
        z = PickOffset(spread);
    } while ((x + z) / 2 < kNearest);
    Streak streak;
    // Taken from the offsets before they get signs: 1000 and 600 give 800 / 128 + 1 = 7. The 1
    // keeps near streaks from having no width.
    streak.half_width = static_cast<float>((x + z) / 2 / 128 + 1);  // all look equally wide
    streak.x = PickSign(x);
    streak.z = PickSign(z);
    const int roll = Atan2Fixed(streak.z, streak.x) + kQuarterTurn;  // flat side to the craft's way
    streak.basis = MakeObjectBasis(static_cast<std::uint16_t>(roll), kLevel, 0);
    return streak;
}

struct Rush {
    int way;       // that the streaks have come since the jump began
    float length;  // of each
};
Rush GetRush(int ticks)
{
    constexpr int kSpeed = 16, kLongest = 16000;
    if (ticks >= kJumpEnds) {
        // Starts from 0, so the streaks speed up without a leap: 10 ticks late adds 20 * 20 = 400
        // to the way.
        const int late = 2 * (ticks - kJumpEnds);
        return {kSpeed * kJumpEnds + late * late, kLongest};
    }
    // The length grows with the square of time: at tick 40 the way is 640 and the length 100.
    const int quarter = ticks / 4;
    return {kSpeed * ticks, static_cast<float>(quarter * quarter)};
}

// One sound begins the jump and one ends it; the sides' drives sound different.
void PlaySounds(int ticks)
{
    const int player = local_flight.player;
    const bool is_kelmarin = world.players[player].side == Side::Kelmarin;
    if (effect.armed)
        PlaySoundEffect(is_kelmarin ? kSoundKelmarinJump : kSoundTovanJump, kInCockpit, player);
    if (ticks < kJumpEnds) {
        effect.end_sound_due = true;
    } else if (effect.end_sound_due) {
        PlaySoundEffect(is_kelmarin ? kSoundKelmarinJumpEnd : kSoundTovanJumpEnd, kInCockpit,
                        player);
        effect.end_sound_due = false;
    }
}

}  // namespace

void ArmHyperspaceEffect()
{
    effect.armed = true;
}

void DrawHyperspaceEffect()
{
    static StreakModel streak_model;
    const int ticks = GetOwnPlayer().hyperspace_ticks;
    PlaySounds(ticks);
    if (effect.armed) std::ranges::generate(effect.streaks, MakeStreak);
    effect.armed = false;

    const Rush rush = GetRush(ticks);
    // Without 3-D hardware only the first half of the streaks is drawn, though all were given
    // places.
    const int count = flight_display.hardware_3d ? kStreaks : kSoftwareStreaks;
    for (const Streak& streak : std::span(effect.streaks).first(count)) {
        ModelInView model;
        model.model = &streak_model.Get(streak.half_width, rush.length);
        model.origin = ToVec3(ToCamera({streak.x, kAhead - rush.way, streak.z}));
        model.to_camera = ToMat3(GetCameraRowsInObject(streak.basis));
        model.glows = true;
        model.filters = false;
        DrawModel(model);
    }
}
