// modelsheet NAME... -o FOLDER: draws each model of ivfiles\ as one picture, NAME.png. Across, four
// views; down, every level of detail with 16-bit colours and then with the game's palette.
#include <algorithm>
#include <array>
#include <cmath>
#include <iostream>
#include <numbers>
#include <png.h>

#include "base/palette.h"
#include "model/model.h"
#include "platform/files.h"

namespace {

constexpr int kWidth = 320, kHeight = 240;
constexpr double kFocalLength = 2.3 * kHeight, kDistance = 2.5;  // the latter in sizes of the model

struct Picture {
    int width, height;
    std::vector<std::uint8_t> rgb = std::vector<std::uint8_t>(std::size_t(width) * height * 3);
};

struct SheetView {
    double turn, rise;  // degrees: from behind, to the craft's left and above
    int level;
    int bits;
};

// ---------------------------------------------------------------- a simple picture of a model

using Point = std::array<double, 3>;

double Dot(const Point& a, const Vec3& b)
{
    return a[0] * b.x + a[1] * b.y + a[2] * b.z;
}

// Draws every pixel of every face by itself: slow, and with nothing to go wrong. The game's own
// renderer can take its place.
class ModelPicture {
public:
    ModelPicture(const Model& model, const SheetView& view, Picture& picture, int left, int top)
        : view_(view), picture_(picture), left_(left), top_(top), depth_(kWidth * kHeight)
    {
        const double a = view.turn * std::numbers::pi / 180, b = view.rise * std::numbers::pi / 180;
        forward_ = {std::sin(a) * std::cos(b), -std::cos(a) * std::cos(b), -std::sin(b)};
        right_ = {std::cos(a), std::sin(a), 0};
        up_ = {std::sin(a) * std::sin(b), -std::cos(a) * std::sin(b), std::cos(b)};
        const Vec3 size = model.box.max - model.box.min;
        middle_ = (model.box.max + model.box.min) * .5f;
        distance_ = kDistance * std::max({size.x, size.y, size.z});
        State state;
        for (const auto& node : model.nodes) Draw(*node, state);
    }

private:
    struct State {
        const ModelNode* points = nullptr;
        const ModelNode* texture_points = nullptr;
        const Texture* texture = nullptr;
    };

    void Draw(const ModelNode& reference, State& state)
    {
        const ModelNode& node = reference.Followed();
        if (node.kind == NodeKind::Coordinate3) state.points = &node;
        if (node.kind == NodeKind::TextureCoordinate2) state.texture_points = &node;
        if (node.texture) state.texture = node.texture.get();
        if (node.faces)
            for (std::size_t i = 0; i < node.faces->faces.size(); ++i)
                DrawFace(*node.faces, i, state);
        if (node.kind == NodeKind::LevelOfDetail || node.kind == NodeKind::CamoSwitch) {
            const int level = node.kind == NodeKind::CamoSwitch ? 0 : view_.level;
            if (!node.children.empty())
                Draw(*node.children[std::min<std::size_t>(level, node.children.size() - 1)], state);
        } else {
            State below = state;
            for (const auto& child : node.children) Draw(*child, below);
        }
    }

    Point ToCamera(const Vec3& point) const
    {
        const Vec3 offset = point - middle_;
        return {Dot(right_, offset), -Dot(up_, offset), Dot(forward_, offset) + distance_};
    }

    Vec3 ToModel(const Point& offset) const
    {
        std::array<float, 3> parts;
        for (std::size_t i = 0; i < 3; ++i)
            parts[i] = static_cast<float>(right_[i] * offset[0] - up_[i] * offset[1] +
                                          forward_[i] * offset[2]);
        return {parts[0], parts[1], parts[2]};
    }

    // Where the line of sight through a pixel meets the face gives the place on the texture.
    void DrawFace(const FaceList& list, std::size_t number, const State& state)
    {
        const ModelFace& face = list.faces[number];
        std::vector<Point> corners;
        for (int i = 0; i < face.Corners(); ++i)
            corners.push_back(ToCamera(state.points->Points()[face.vertex[i]]));
        const Vec3& n = list.normals[number];
        const Point normal = {Dot(right_, n), -Dot(up_, n), Dot(forward_, n)};
        const double plane =
            normal[0] * corners[0][0] + normal[1] * corners[0][1] + normal[2] * corners[0][2];
        if (plane >= 0) return;  // seen from behind

        std::vector<std::array<double, 2>> outline;
        for (const Point& corner : corners)
            outline.push_back({kWidth / 2. + kFocalLength * corner[0] / corner[2],
                               kHeight / 2. + kFocalLength * corner[1] / corner[2]});
        const auto [left, right] = std::ranges::minmax(outline, {}, [](auto& p) { return p[0]; });
        const auto [high, low] = std::ranges::minmax(outline, {}, [](auto& p) { return p[1]; });
        for (int y = std::max(0., high[1]); y < std::min<double>(kHeight, low[1] + 1); ++y)
            for (int x = std::max(0., left[0]); x < std::min<double>(kWidth, right[0] + 1); ++x) {
                if (!IsInside(outline, x + .5, y + .5)) continue;
                const Point ray = {(x + .5 - kWidth / 2.) / kFocalLength,
                                   (y + .5 - kHeight / 2.) / kFocalLength, 1};
                const double z =
                    plane / (normal[0] * ray[0] + normal[1] * ray[1] + normal[2] * ray[2]);
                double& depth = depth_[y * kWidth + x];
                if (depth != 0 && depth <= z) continue;
                depth = z;
                const Point offset = {ray[0] * z - corners[0][0], ray[1] * z - corners[0][1],
                                      z - corners[0][2]};
                SetPixel(x, y, FindColor(list, number, state, offset));
            }
    }

    static bool IsInside(const std::vector<std::array<double, 2>>& outline, double x, double y)
    {
        int sides = 0;
        for (std::size_t i = 0; i < outline.size(); ++i) {
            const auto &a = outline[i], &b = outline[(i + 1) % outline.size()];
            const double side = (b[0] - a[0]) * (y - a[1]) - (b[1] - a[1]) * (x - a[0]);
            sides |= side > 0 ? 1 : side < 0 ? 2 : 0;
        }
        return sides != 3;
    }

    std::array<std::uint8_t, 3> FindColor(const FaceList& list, std::size_t number,
                                          const State& state, const Point& offset) const
    {
        const Vec3& normal = list.normals[number];
        const double light = .8 * std::max(0., (-.45 * normal.x - .55 * normal.y + .7 * normal.z));
        const int shade = std::min(14, static_cast<int>(15 * light + 1.2));
        const Texture* texture = state.texture;
        if (!texture) return {200, 200, 200};

        // Along u, and along v, of the two axes that span the face.
        const auto& [u_axis, v_axis] = list.axes[number];
        const Vec3 along = ToModel(offset);
        const double uu = Dot3(u_axis, u_axis), uv = Dot3(u_axis, v_axis),
                     vv = Dot3(v_axis, v_axis);
        const double pu = Dot3(along, u_axis), pv = Dot3(along, v_axis), area = uu * vv - uv * uv;
        TexturePoint place{};
        if (state.texture_points)
            place = state.texture_points->TexturePoints()[list.faces[number].texture_point[0]];
        const double u = place.u + (pu * vv - pv * uv) / area;
        const double v = place.v + (pv * uu - pu * uv) / area;
        const int column = static_cast<int>(std::floor(u * texture->width)) & (texture->width - 1);
        const int row = static_cast<int>(std::floor(v * texture->height)) & (texture->height - 1);
        return ShowEntry(*texture, shade * 256 + texture->pixels[row * texture->width + column]);
    }

    std::array<std::uint8_t, 3> ShowEntry(const Texture& texture, int entry) const
    {
        const auto widen = [](int part, int most) {
            return static_cast<std::uint8_t>(part * 255 / most);
        };
        if (view_.bits == 8) {
            const PaletteColor color = game_palette[texture.shades->remap[entry]];
            return {widen(color.red, 63), widen(color.green, 63), widen(color.blue, 63)};
        }
        const int pixel = texture.shades->hicolor[entry];
        return {widen(pixel >> 11, 31), widen(pixel >> 5 & 63, 63), widen(pixel & 31, 31)};
    }

    void SetPixel(int x, int y, const std::array<std::uint8_t, 3>& color)
    {
        std::ranges::copy(color,
                          &picture_.rgb[(std::size_t(top_ + y) * picture_.width + left_ + x) * 3]);
    }

    const SheetView& view_;
    Picture& picture_;
    int left_, top_;
    std::vector<double> depth_;
    Point forward_, right_, up_;
    Vec3 middle_;
    double distance_;
};

// ---------------------------------------------------------------- sheets

bool WritePicture(const std::string& file, const Picture& picture)
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = picture.width;
    image.height = picture.height;
    image.format = PNG_FORMAT_RGB;
    if (png_image_write_to_file(&image, file.c_str(), 0, picture.rgb.data(), 0, nullptr))
        return true;
    std::cerr << "cannot write " << file << ": " << image.message << '\n';
    return false;
}

bool DrawSheet(const std::string& name, const std::string& folder)
{
    constexpr double kViews[][2] = {{142, 24}, {-60, 20}, {90, 0}, {20, -55}};
    constexpr int kLevels = 3, kColumns = 4;
    Picture sheet{kColumns * kWidth, 2 * kLevels * kHeight};
    for (int row = 0; row < 2 * kLevels; ++row) {
        texture_options.bits = row < kLevels ? 16 : 8;
        const auto model = LoadModel("ivfiles\\" + name + ".opt");
        if (!model) return false;
        for (int column = 0; column < kColumns; ++column) {
            const SheetView view{kViews[column][0], kViews[column][1], row % kLevels,
                                 texture_options.bits};
            ModelPicture(*model, view, sheet, column * kWidth, row * kHeight);
        }
    }
    return WritePicture(folder + '/' + name + ".png", sheet);
}

// The file has the last colour first, with 8 bits.
void LoadGamePalette()
{
    const auto file = platform::ReadFile("newpal.act").value_or(std::vector<std::uint8_t>(768));
    for (std::size_t i = 0; i < 256; ++i) {
        const std::uint8_t* color = &file[3 * (255 - i)];
        game_palette[i] = {static_cast<std::uint8_t>(color[0] >> 2),
                           static_cast<std::uint8_t>(color[1] >> 2),
                           static_cast<std::uint8_t>(color[2] >> 2)};
    }
}

}  // namespace

int main(int argc, char** argv)
{
    std::vector<std::string> names(argv + 1, argv + argc);
    const auto option = std::ranges::find(names, "-o");
    if (names.end() - option != 2 || option == names.begin()) {
        std::cerr << "modelsheet NAME... -o FOLDER\nDraws the models ivfiles\\NAME.opt.\n";
        return 2;
    }
    const std::string folder = names.back();
    names.erase(option, names.end());

    LoadGamePalette();
    const std::vector<std::uint8_t> inverse_colors = BuildRgb565Map(game_palette, 64, 256);
    texture_options.inverse_colors = inverse_colors.data();
    return std::ranges::count_if(names, [&](auto& name) { return !DrawSheet(name, folder); }) ? 1
                                                                                              : 0;
}
