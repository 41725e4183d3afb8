// The solids that all models are made of, as faces with the place of their textures. Measures are
// thousandths of the model's size; x points right, y toward the tail, z up.
#pragma once

#include <array>
#include <string_view>
#include <vector>

using HullPoint = std::array<double, 3>;
using SkinPoint = std::array<double, 2>;  // in repeats of the texture

enum class Facing { Top, Bottom, Sides, Nose, Tail, Inner };
constexpr int kFacings = 6;

struct HullFace {
    std::vector<HullPoint> corners;  // clockwise, seen from outside
    std::vector<SkinPoint> wrap;     // how far along and round the solid each corner lies, 0 to 1;
                                     // empty for a closed end
    Facing facing;
};

// A solid runs along its axis with a cross-section that changes in steps.
struct Solid {
    struct Step {
        double place, scale;  // both 0 to 1
    };
    HullPoint middle, size;
    int sides = 4;  // 4, 6 or 8
    int axis = 1;
    std::vector<Step> profile;
    double hole = 0;  // the scale of its inner opening, which is open at both ends; 0: none
    int bend = -1;  // an axis: the low end is open and cut aslant, to meet a solid along that axis
    int rock_seed = 0;  // not 0: a lump with random bumps instead

    // The form column of the part tables: "sides:axis:profile/hole/bend" or "rock:seed".
    bool ReadForm(std::string_view form);
};

// Detail 0 is the solid as it is; 1 has fewer steps, 2 only four sides and two steps.
constexpr int kDetailLevels = 3;
std::vector<HullFace> BuildSolid(const Solid& solid, int detail);

// Returns where the corners of a face lie on its texture. `way` is a number for the size of one
// repeat, "fit" for the solid's outline box, or "wrapAxB" for repeats along and round the solid.
std::vector<SkinPoint> LaySkin(const HullFace& face, const Solid& solid, std::string_view way);
bool IsSkinWay(std::string_view way);

HullPoint operator-(const HullPoint& a, const HullPoint& b);
// Returns the face's normal, of length 1 and pointing outward.
HullPoint FindNormal(const std::vector<HullPoint>& corners);
