/*
 * Turns short descriptions of solids into the faces of a hull and works out how a skin lies on
 * them. ReadForm fills in a solid's shape from text, but not its middle and size, which BuildSolid
 * needs too. BuildSolid returns the faces for a level of detail, from SolidBuilder for solids
 * along an axis and from BuildRock for rocks. LaySkin then takes a face with its solid and returns
 * one skin point for each corner. Nothing is kept between calls, so the same input gives the same
 * hull.
 */
#include "hulls.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <optional>

namespace {

using Axes = std::array<std::size_t, 2>;
constexpr Axes kCrossAxes[] = {{1, 2}, {0, 2}, {0, 1}};  // the two others, by axis
using RingPoint = std::array<double, 2>;                 // on a solid's cross-section, -1 to 1

double Dot(const HullPoint& a, const HullPoint& b)
{
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

HullPoint Middle(const std::vector<HullPoint>& points)
{
    HullPoint sum{};
    for (const HullPoint& point : points)
        for (std::size_t i = 0; i < 3; ++i) sum[i] += point[i] / static_cast<double>(points.size());
    return sum;
}

// Cuts a field off the front of the text and drops the mark after it. Without a mark it takes all
// that is left, so a loop over fields ends with an empty text.
std::string_view TakeField(std::string_view& text, char end)
{
    const std::string_view field = text.substr(0, text.find(end));
    text.remove_prefix(std::min(field.size() + 1, text.size()));
    return field;
}

std::optional<double> ParseReal(std::string_view text)
{
    double number;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc{} || end != text.data() + text.size()) return {};
    return number;
}

// ---------------------------------------------------------------- solids along an axis

// Returns corner k of a cross-section. Four sides make a box; six are flat above and below, eight
// on all four sides.
RingPoint GetRingCorner(int sides, int k)
{
    constexpr double kNear = std::numbers::sqrt2 - 1;
    constexpr RingPoint kBox[] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};
    constexpr RingPoint kHexagon[] = {{1, 0}, {.5, 1}, {-.5, 1}, {-1, 0}, {-.5, -1}, {.5, -1}};
    constexpr RingPoint kOctagon[] = {{1, kNear},   {kNear, 1},   {-kNear, 1}, {-1, kNear},
                                      {-1, -kNear}, {-kNear, -1}, {kNear, -1}, {1, -kNear}};
    return sides == 4 ? kBox[k % 4] : sides == 6 ? kHexagon[k % 6] : kOctagon[k % 8];
}

Facing FindFacing(std::size_t axis, double direction)
{
    if (axis == 0) return Facing::Sides;
    if (axis == 1) return direction > 0 ? Facing::Tail : Facing::Nose;
    return direction > 0 ? Facing::Top : Facing::Bottom;
}

// Returns the direction that wall k faces most. The solid's own axis does not count.
Facing FindWallFacing(const Solid& solid, int k)
{
    const auto [u, v] = kCrossAxes[solid.axis];
    const RingPoint a = GetRingCorner(solid.sides, k), b = GetRingCorner(solid.sides, k + 1);
    const double along_u = a[0] + b[0], along_v = a[1] + b[1];
    // A slanted wall of eight sides faces both ways equally, 1.414 each. The small allowance makes
    // such ties fall to the first cross axis whatever the rounding.
    return std::abs(along_u) >= std::abs(along_v) - 1e-6 ? FindFacing(u, along_u)
                                                         : FindFacing(v, along_v);
}

class SolidBuilder {
public:
    explicit SolidBuilder(const Solid& solid) : solid_(solid) {}

    std::vector<HullFace> Build()
    {
        for (std::size_t step = 0; step + 1 < solid_.profile.size(); ++step)
            for (int k = 0; k < solid_.sides; ++k) AddWall(step, k);
        if (solid_.bend < 0) AddEnd(0, -1);
        AddEnd(solid_.profile.size() - 1, 1);
        return std::move(faces_);
    }

private:
    // Finds the corner in a cube from -1 to 1, then stretches it by half the size around the
    // middle: place .25 gives -.5, which with a size of 10 is 2.5 before the middle.
    HullPoint Corner(std::size_t step, int k, double scale = 1) const
    {
        const auto axis = static_cast<std::size_t>(solid_.axis);
        const auto [u, v] = kCrossAxes[axis];
        const RingPoint ring = GetRingCorner(solid_.sides, k);
        const double size = solid_.profile[step].scale * scale;
        HullPoint point{};
        point[axis] = -1 + 2 * solid_.profile[step].place;
        point[u] = ring[0] * size;
        point[v] = ring[1] * size;
        for (std::size_t i = 0; i < 3; ++i)
            point[i] = solid_.middle[i] + point[i] * solid_.size[i] / 2;
        // Cuts the first end of a bent solid at 45 degrees: a corner at 3 on the bend axis also
        // gets 3 along the solid's own. Build adds no face to this end.
        if (step == 0 && solid_.bend >= 0) point[axis] = point[solid_.bend];
        return point;
    }

    // Returns the place along the axis and the share of the way round. It is told k, because the
    // last wall must end at 1: with eight sides it goes from .875 to 1, not back to 0.
    SkinPoint Wrap(const HullPoint& corner, int k) const
    {
        const auto axis = static_cast<std::size_t>(solid_.axis);
        return {(corner[axis] - solid_.middle[axis]) / solid_.size[axis] + .5,
                static_cast<double>(k) / solid_.sides};
    }

    void AddWall(std::size_t step, int k)
    {
        for (const bool inner : {false, true}) {
            if (inner && solid_.hole == 0) continue;
            const double scale = inner ? solid_.hole : 1;
            HullFace wall{{Corner(step, k, scale), Corner(step, k + 1, scale),
                           Corner(step + 1, k + 1, scale), Corner(step + 1, k, scale)},
                          {},
                          inner ? Facing::Inner : FindWallFacing(solid_, k)};
            for (int i : {0, 1, 2, 3})
                wall.wrap.push_back(Wrap(wall.corners[i], i == 1 || i == 2 ? k + 1 : k));
            Add(std::move(wall));
        }
    }

    // Closes an end with one face of all corners or, around a hole, with a ring of four-cornered
    // faces whose skin goes from 0 at the outer edge to 1 at the hole.
    void AddEnd(std::size_t step, int direction)
    {
        const Facing facing = FindFacing(static_cast<std::size_t>(solid_.axis), direction);
        HullFace end{{}, {}, facing};
        for (int k = 0; k < solid_.sides; ++k) {
            if (solid_.hole == 0) {
                end.corners.push_back(Corner(step, k));
                continue;
            }
            const double round = static_cast<double>(k) / solid_.sides;
            const double next = static_cast<double>(k + 1) / solid_.sides;
            Add({{Corner(step, k), Corner(step, k + 1), Corner(step, k + 1, solid_.hole),
                  Corner(step, k, solid_.hole)},
                 {{0, round}, {0, next}, {1, next}, {1, round}},
                 facing});
        }
        if (!end.corners.empty()) Add(std::move(end));
    }

    // Orders the corners so that FindNormal points out of the solid, or into the hole for inner
    // walls, judged by the way from the solid's middle to the face's. The skin points are reversed
    // too, as they belong to the corners by index.
    void Add(HullFace face)
    {
        const double outward = Dot(FindNormal(face.corners), Middle(face.corners) - solid_.middle);
        if ((outward < 0) != (face.facing == Facing::Inner)) {
            std::ranges::reverse(face.corners);
            std::ranges::reverse(face.wrap);
        }
        faces_.push_back(std::move(face));
    }

    // Only a reference, so the solid must last until Build is done. BuildSolid passes a temporary,
    // which lives to the end of its statement.
    const Solid& solid_;
    std::vector<HullFace> faces_;
};

// Level 1 keeps both ends and the widest step between them. Higher levels make a four-sided solid
// of the ends alone, enlarged until the wider one fills the size: .4 and .8 become .5 and 1. Hole
// and bend stay.
Solid Simplify(Solid solid, int detail)
{
    if (detail == 0 || solid.profile.size() < 2) return solid;
    const auto by_scale = [](const Solid::Step& a, const Solid::Step& b) {
        return a.scale < b.scale;
    };
    const auto first = solid.profile.begin(), last = solid.profile.end() - 1;
    if (detail == 1) {
        std::vector<Solid::Step> steps = {*first};
        if (last - first > 1) steps.push_back(*std::max_element(first + 1, last, by_scale));
        steps.push_back(*last);
        solid.profile = std::move(steps);
    } else {
        const double widest = std::max(first->scale, last->scale);
        solid.profile = {{0, first->scale / widest}, {1, last->scale / widest}};
        solid.sides = 4;
    }
    return solid;
}

// ---------------------------------------------------------------- rocks

constexpr int kRockRows = 7, kRockColumns = 12;

// Makes up random heights of bumps, from about three quarters to five quarters.
class Bumps {
public:
    explicit Bumps(int seed) : state_(static_cast<std::uint32_t>(seed)) {}
    double Next()
    {
        double sum = 0;
        for (int i = 0; i < 4; ++i) {
            state_ = state_ * 1664525 + 1013904223;
            sum += static_cast<double>(state_ >> 16) / 65536 - .5;
        }
        // Each of the four numbers lies between -.5 and .5, so the sum stays within 2 and the
        // result between .7 and 1.3.
        return 1 + .15 * sum;
    }

private:
    std::uint32_t state_;
};

using RockPoints = std::array<std::array<HullPoint, kRockColumns>, kRockRows + 1>;

// Sines are rounded, so that their last bits are the same everywhere.
double Sine(double turns)
{
    return std::round(std::sin(turns * 2 * std::numbers::pi) * 1e6) / 1e6;
}

// Lays a grid of points on a bumpy ball, from the bottom row to the top one, and stretches it to
// fill the rock's size exactly. At the poles the level is 0 and all columns share one bump, so the
// whole row is one point.
RockPoints MakeRockPoints(const Solid& rock)
{
    Bumps bumps(rock.rock_seed);
    RockPoints points;
    HullPoint low{}, high{};
    for (int i = 0; i <= kRockRows; ++i) {
        const double pole = bumps.Next();  // used in the first and last row, drawn in each
        const double height = static_cast<double>(i) / kRockRows / 2 - .25;
        for (int j = 0; j < kRockColumns; ++j) {
            const double round = static_cast<double>(j) / kRockColumns;
            const double bump = i == 0 || i == kRockRows ? pole : bumps.Next();
            const double level = Sine(height + .25);
            const HullPoint point = {bump * Sine(round + .25) * level, bump * Sine(round) * level,
                                     bump * Sine(height)};
            for (std::size_t k = 0; k < 3; ++k) {
                low[k] = std::min(low[k], point[k]);
                high[k] = std::max(high[k], point[k]);
            }
            points[i][j] = point;
        }
    }
    for (auto& row : points)
        for (HullPoint& point : row)
            for (std::size_t k = 0; k < 3; ++k)
                point[k] =
                    rock.middle[k] + ((point[k] - low[k]) / (high[k] - low[k]) - .5) * rock.size[k];
    return points;
}

// All levels pick from the same points, so a rock roughly keeps its form: 8 rows and 12 columns,
// then 4 and 6, then 3 and 4. The detail must be 0 to 2.
std::vector<HullFace> BuildRock(const Solid& rock, int detail)
{
    static const std::vector<int> kRows[] = {{0, 1, 2, 3, 4, 5, 6, 7}, {0, 2, 5, 7}, {0, 4, 7}};
    const std::vector<int>& rows = kRows[detail];
    const int step = detail + 1;
    const RockPoints points = MakeRockPoints(rock);
    std::vector<HullFace> faces;
    const auto add = [&](const HullPoint& a, const HullPoint& b, const HullPoint& c) {
        HullFace face{{a, b, c}, {}, Facing::Sides};
        HullPoint normal = FindNormal(face.corners);
        if (Dot(normal, Middle(face.corners) - rock.middle) < 0) std::ranges::reverse(face.corners);
        // Without signs, opposite directions share a facing: Nose also stands for the tail and Top
        // for the bottom. LaySkin treats these pairs alike.
        for (double& part : normal) part = std::abs(part);
        if (normal[1] > normal[0]) face.facing = Facing::Nose;
        if (normal[2] > std::max(normal[0], normal[1])) face.facing = Facing::Top;
        faces.push_back(std::move(face));
    };
    for (std::size_t i = 0; i + 1 < rows.size(); ++i)
        for (int j = 0; j < kRockColumns; j += step) {
            const auto &low = points[rows[i]], &high = points[rows[i + 1]];
            const int next = (j + step) % kRockColumns;
            // At a pole, one of the two triangles has the same point twice. It has no area, and
            // FindNormal would divide by a length of 0.
            if (rows[i] != 0) add(low[j], low[next], high[next]);
            if (rows[i + 1] != kRockRows) add(low[j], high[next], high[j]);
        }
    return faces;
}

}  // namespace

HullPoint operator-(const HullPoint& a, const HullPoint& b)
{
    return {a[0] - b[0], a[1] - b[1], a[2] - b[2]};
}

// Uses the first three corners, which must not lie on one line. The normal points to the side from
// which they run clockwise: (0, 0, 0), (1, 0, 0), (1, 1, 0) give (0, 0, -1).
HullPoint FindNormal(const std::vector<HullPoint>& corners)
{
    const HullPoint a = corners[1] - corners[0], b = corners[1] - corners[2];
    HullPoint normal = {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2],
                        a[0] * b[1] - a[1] * b[0]};
    const double length = std::sqrt(Dot(normal, normal));
    for (double& part : normal) part /= length;
    return normal;
}

bool Solid::ReadForm(std::string_view form)
{
    const std::string_view kind = TakeField(form, ':');
    if (kind == "rock") {
        const auto seed = ParseReal(form);
        rock_seed = static_cast<int>(seed.value_or(0));
        return rock_seed > 0;
    }
    const std::string_view along = TakeField(form, ':');
    std::string_view steps = TakeField(form, '/');
    if (kind != "4" && kind != "6" && kind != "8") return false;
    if (along != "x" && along != "y" && along != "z") return false;
    sides = kind[0] - '0';
    axis = along[0] - 'x';
    const std::string_view opening = TakeField(form, '/');
    hole = opening.empty() ? 0 : ParseReal(opening).value_or(-1) / 100;
    if (!form.empty()) bend = form[0] - 'x';
    while (!steps.empty())
        profile.push_back({0, ParseReal(TakeField(steps, ',')).value_or(-1) / 100});
    for (std::size_t i = 0; i < profile.size(); ++i)
        profile[i].place = static_cast<double>(i) / static_cast<double>(profile.size() - 1);
    return hole >= 0 && hole < 1 && bend < 3 && bend != axis && profile.size() > 1 &&
           std::ranges::all_of(profile, [](const Step& step) { return step.scale > 0; });
}

std::vector<HullFace> BuildSolid(const Solid& solid, int detail)
{
    if (solid.rock_seed) return BuildRock(solid, detail);
    return SolidBuilder(Simplify(solid, detail)).Build();
}

// Accepts "fit", a number above 0, or "wrap" with two numbers, as in "wrap2x3". LaySkin does not
// check again but falls back to defaults for what it cannot read.
bool IsSkinWay(std::string_view way)
{
    if (!way.starts_with("wrap")) return way == "fit" || ParseReal(way).value_or(0) > 0;
    way.remove_prefix(4);
    return ParseReal(TakeField(way, 'x')) && ParseReal(way);
}

// A wrap multiplies the skin points that SolidBuilder has laid; faces without any, such as full
// ends and rocks, are treated as with "fit". That stretches the skin once over the solid's size,
// while a number is the length after which it repeats: with 4, a corner 6 from the middle gets
// 1.5.
std::vector<SkinPoint> LaySkin(const HullFace& face, const Solid& solid, std::string_view way)
{
    if (way.starts_with("wrap") && !face.wrap.empty()) {
        std::string_view repeats = way.substr(4);
        const double along = ParseReal(TakeField(repeats, 'x')).value_or(1);
        const double round = ParseReal(repeats).value_or(1);
        std::vector<SkinPoint> skin = face.wrap;
        for (SkinPoint& point : skin) point = {point[0] * along, point[1] * round};
        return skin;
    }
    const std::optional<double> repeat = ParseReal(way);
    std::vector<SkinPoint> skin;
    for (const HullPoint& corner : face.corners) {
        HullPoint place = corner - solid.middle;
        for (std::size_t i = 0; i < 3; ++i)
            place[i] = repeat ? place[i] / *repeat : place[i] / solid.size[i] + .5;
        // Skins count downwards and heights upwards: with "fit", the top of the solid is at 1 and
        // gives 0.
        const double down = (repeat ? 0 : 1) - place[2];
        switch (face.facing) {
            case Facing::Top:
            case Facing::Bottom:
                skin.push_back({place[1], place[0]});
                break;
            case Facing::Nose:
            case Facing::Tail:
                skin.push_back({place[0], down});
                break;
            case Facing::Sides:
                skin.push_back({place[1], down});
                break;
            case Facing::Inner:
                skin.push_back({place[1], place[0] + place[2]});
                break;
        }
    }
    return skin;
}
