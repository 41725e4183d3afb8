// The models: every file that the graphics lists name, as a scene that the game imports. Shapes
// come from the tables of parts and points; size, paint and weapons from the graphics lists; what
// one model has beyond its shape from the table of fittings.
//
// Everything is rounded as it is written: hits on models steer the game, and all machines of a game
// must have the same ones.
#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <optional>
#include <set>

#include "base/text_lines.h"
#include "formats.h"
#include "hulls.h"
#include "model/queries.h"
#include "platform/hash.h"
#include "table.h"
#include "world/records.h"

namespace {

const std::string kArt = "art/flight/";
constexpr int kMarkings = 4;

// ---------------------------------------------------------------- tables

struct SkinnedSolid {
    Solid solid;
    // A dash instead of a skin leaves the faces of that facing out of the model.
    std::array<std::string, kFacings> skins;  // by Facing: role@way, such as "hull@400"
};
// The center is a place and grows with the model. The axis is a direction of length 1, which
// WriteAxis stretches to the length used in the file.
struct PartPivot {
    HullPoint center, axis;
};
struct ShapePart {
    std::string name;
    int type = 0, flags = 0, group = 0;
    std::vector<SkinnedSolid> solids;
    std::optional<PartPivot> pivot;
};
// The part is an index into Shape::parts. Guns and tubes get their types part by part, and within
// a part in the order of this list, so moving a row can change which weapon sits where.
struct ShapePoint {
    int part;
    std::string kind;
    HullPoint place;
};
struct Shape {
    // A first distance of 0 means that the shape has no levels: WriteHull then writes detail 0
    // alone.
    std::array<double, kDetailLevels> distances{};  // of its levels of detail, times its size
    std::vector<ShapePart> parts;
    std::vector<ShapePoint> points;
};

// PlanModels fills these tables once; the jobs share them and only read them. The comparison
// std::less<> lets a shape be looked up by the text of a column without making a string first.
struct ModelTables {
    std::map<std::string, Shape, std::less<>> shapes;
    std::map<std::string, std::vector<SkinnedSolid>, std::less<>> fittings;  // by the model's name
    // Pictures of a role, by paint and role: one, or one for each of the markings.
    std::map<std::pair<std::string, std::string>, std::vector<std::string>> textures;
};

// Splits at commas and semicolons: "1,2;3" gives 1, 2 and 3. The loop runs at least once, so an
// empty text is a mistake, while one separator at the very end is passed over. A bad field still
// adds whatever strtod made of it, which keeps the count of numbers equal to the count of fields.
std::vector<double> ParseReals(const Table::Row& row, std::string_view text)
{
    std::vector<double> numbers;
    do {
        const std::string field(text.substr(0, text.find_first_of(",;")));
        text.remove_prefix(std::min(field.size() + 1, text.size()));
        char* end = nullptr;
        numbers.push_back(std::strtod(field.c_str(), &end));
        if (field.empty() || *end || !std::isfinite(numbers.back()))
            row.Complain('"' + field + "\" is no number");
    } while (!text.empty());
    return numbers;
}

HullPoint ReadPoint(const Table::Row& row, const char* x, const char* y, const char* z)
{
    const auto read = [&](const char* column) {
        const auto numbers = ParseReals(row, row.Text(column));
        if (numbers.size() == 1) return numbers[0];
        row.Complain("the column " + std::string(column) + " needs one number");
        return 0.;
    };
    return {read(x), read(y), read(z)};
}

void ReadShapes(const Source& source, ModelTables& tables)
{
    for (const Table table(source); const Table::Row& row : table) {
        const auto distances = ParseReals(row, row.Text("lod"));
        if (distances.size() != kDetailLevels) {
            row.Complain("a shape has three levels of detail");
            continue;
        }
        // A shape that comes twice draws a complaint, and the distances of the later row replace
        // the earlier ones.
        const auto [shape, is_new] = tables.shapes.try_emplace(std::string(row.Text("shape")));
        if (!is_new) row.Complain("this shape stands further up already");
        std::copy(distances.begin(), distances.end(), shape->second.distances.begin());
    }
}

// Complains by itself when there is no such shape, so callers need only skip the row. The pointer
// stays good while other shapes are added to the map.
Shape* FindShape(const Table::Row& row, ModelTables& tables)
{
    const auto shape = tables.shapes.find(row.Text("shape"));
    if (shape != tables.shapes.end()) return &shape->second;
    row.Complain("there is no shape \"" + std::string(row.Text("shape")) + '"');
    return nullptr;
}

std::optional<PartPivot> ReadPivot(const Table::Row& row)
{
    if (row.Text("pivot") == "-") return {};
    const auto n = ParseReals(row, row.Text("pivot"));
    // Six numbers: the center's x, y, z, then the axis's x, y, z. Only the row that opens a part
    // is asked for its pivot; further rows of the same part have theirs ignored.
    if (n.size() == 6) return PartPivot{{n[0], n[1], n[2]}, {n[3], n[4], n[5]}};
    row.Complain("a pivot is a point and an axis");
    return {};
}

Solid ReadSolid(const Table::Row& row)
{
    Solid solid;
    solid.middle = ReadPoint(row, "x", "y", "z");
    solid.size = ReadPoint(row, "sx", "sy", "sz");
    // ReadPoint gives 0 for a column that it could not read, so such a size is complained of here
    // as well.
    if (std::ranges::count(solid.size, 0)) row.Complain("a solid has a size along every axis");
    if (!solid.ReadForm(row.Text("form"))) row.Complain("the form is not known");
    return solid;
}

// Each row is one solid, and the rows of a part stand together. With parts 0 and 1 read, a row for
// part 2 opens a new part, one for part 1 adds a solid to it, and one for part 0 or 3 is out of
// order. The solids of a part count from 0.
void ReadParts(const Source& source, ModelTables& tables)
{
    for (const Table table(source); const Table::Row& row : table) {
        Shape* shape = FindShape(row, tables);
        if (!shape) continue;
        const auto part = static_cast<std::size_t>(row.Number("part", 0, kComponents - 1));
        if (part == shape->parts.size()) {
            shape->parts.push_back({std::string(row.Text("name")),
                                    row.Number("comp_type", 0, 31),
                                    row.Number("flags", 0, 3),
                                    row.Number("group"),
                                    {},
                                    ReadPivot(row)});
        } else if (part + 1 != shape->parts.size()) {
            row.Complain("the parts are not in order");
            continue;
        }
        ShapePart& last = shape->parts.back();
        row.ExpectNumber("solid", static_cast<int>(last.solids.size()));
        // Type, flags and group belong to the part but stand in each of its rows, so further rows
        // must repeat those of the first. For a part just opened these three checks compare the
        // row with itself.
        row.ExpectNumber("comp_type", last.type);
        row.ExpectNumber("flags", last.flags);
        row.ExpectNumber("group", last.group);
        last.solids.push_back({ReadSolid(row), {}});
    }
}

// Reads a role and the way in which it covers a face, such as "hull@400".
std::string ReadSkin(const Table::Row& row, const char* column)
{
    const std::string_view skin = row.Text(column);
    // Only the way after the @ is checked here. Whether the role has a texture depends on the
    // paint of each model, so that shows in WriteTexture.
    if (skin != "-" && !IsSkinWay(skin.substr(skin.find('@') + 1)))
        row.Complain('"' + std::string(skin) +
                     "\" is no skin like hull@400, hull@fit or hull@wrap1x2");
    return std::string(skin);
}

// Fittings belong to a model, not to its shape, so two models of one shape can differ. The key is
// the stem of the model's file, which MakeModel looks up again from the name of its output. One
// skin covers all facings of a fitting.
void ReadFittings(const Source& source, const Table& graphics, ModelTables& tables)
{
    for (const Table table(source); const Table::Row& row : table) {
        const std::string model(row.Text("model"));
        if (std::ranges::none_of(graphics, [&](const Table::Row& line) {
                return line.Text("content") == "model" && GetStem(line.Text("file_640")) == model;
            }))
            row.Complain("there is no model \"" + model + '"');
        SkinnedSolid fitting{ReadSolid(row), {}};
        fitting.skins.fill(ReadSkin(row, "skin"));
        tables.fittings[model].push_back(std::move(fitting));
    }
}

void ReadSkins(const Source& source, ModelTables& tables)
{
    // The columns stand in the order of Facing, since AddSolid uses the facing as the index into
    // the skins.
    constexpr const char* kColumns[] = {"top", "bottom", "sides", "nose", "tail", "inner"};
    for (const Table table(source); const Table::Row& row : table) {
        Shape* shape = FindShape(row, tables);
        if (!shape) continue;
        // A negative number would become huge in this cast and so fail the upper bound below too.
        const auto part = static_cast<std::size_t>(row.Number("part"));
        const auto solid = static_cast<std::size_t>(row.Number("solid"));
        if (part >= shape->parts.size() || solid >= shape->parts[part].solids.size()) {
            row.Complain("there is no such solid");
            continue;
        }
        auto& skins = shape->parts[part].solids[solid].skins;
        // A dash is stored as text, so the first skin is filled even for a solid whose top is left
        // bare.
        if (!skins[0].empty()) row.Complain("this solid stands further up already");
        for (std::size_t i = 0; i < kFacings; ++i) skins[i] = ReadSkin(row, kColumns[i]);
    }
}

// Hardpoint types of the points that carry no weapon.
const std::map<std::string, int, std::less<>> kFixedTypes = {
    {"bay_in", kInsideHangar},      {"bay_out", kOutsideHangar}, {"dock_big", kDockFromBig},
    {"dock_small", kDockFromSmall}, {"to_big", kDockToBig},      {"to_small", kDockToSmall},
    {"eye", kCockpitPoint}};

// Needs the parts to be read already, because a point may only name a part that its shape has.
void ReadPoints(const Source& source, ModelTables& tables)
{
    for (const Table table(source); const Table::Row& row : table) {
        Shape* shape = FindShape(row, tables);
        if (!shape) continue;
        const std::string kind(row.Text("point"));
        if (kind != "gun" && kind != "tube" && !kFixedTypes.contains(kind))
            row.Complain("there is no point \"" + kind + '"');
        shape->points.push_back({row.Number("part", 0, static_cast<int>(shape->parts.size()) - 1),
                                 kind, ReadPoint(row, "x", "y", "z")});
    }
}

// "textures/tovan_hull.png" is "ivfiles\tovan_hull.tex" in the game.
std::string NameInGame(std::string_view picture)
{
    return "ivfiles\\" + GetStem(picture) + ".tex";
}

void ReadTextureFiles(const Source& source, ModelTables& tables)
{
    for (const Table table(source); const Table::Row& row : table) {
        auto& files =
            tables.textures[{std::string(row.Text("paint")), std::string(row.Text("role"))}];
        if (!files.empty()) {
            row.Complain("this texture stands further up already");
            continue;
        }
        // The columns are markings0 to markings3. Dashes are skipped, so a row with one name gives
        // one picture for all markings, and a row with four gives a switch between them in
        // WriteTexture.
        for (int i = 0; i < kMarkings; ++i)
            if (const auto file = row.Text("markings" + std::to_string(i)); file != "-")
                files.emplace_back(file);
        if (files.size() != 1 && files.size() != kMarkings)
            row.Complain("a texture has one file, or one for each of the markings");
    }
}

// ---------------------------------------------------------------- one model

struct ModelOrder {  // a line of the graphics lists
    // Kept so that a mistake found only while the model is made can still be reported at its row.
    int line;
    std::string file, shape, paint;
    double size;
    std::vector<int> guns, tubes;  // hardpoint types of the places, 0 left out
};

using Rounded = std::array<std::int64_t, 3>;

// Writes number / 10^decimals.
void AppendNumber(std::string& text, std::int64_t number, int decimals)
{
    std::string digits = std::to_string(std::abs(number));
    // At least one digit must stand before the point. With 2 decimals, 5 becomes "005" and then
    // "0.05".
    if (digits.size() <= static_cast<std::size_t>(decimals))
        digits.insert(0, static_cast<std::size_t>(decimals) + 1 - digits.size(), '0');
    digits.insert(digits.size() - static_cast<std::size_t>(decimals), 1, '.');
    // The point is put in before zeros are cut, and it stops the cut from reaching the whole part:
    // -1250 with 2 decimals gives "-12.5", 300 gives "3", and 10 with 0 decimals stays "10".
    digits.erase(digits.find_last_not_of('0') + 1);
    if (digits.back() == '.') digits.pop_back();
    if (number < 0) text += '-';
    text += digits;
}

// Writes the scene of one model, part by part, into one text. The weapons handed out, the barrels
// counted and the textures defined carry over from part to part, so the parts must be written in
// order and Write may be called only once on each writer. The shape, order and tables are held by
// reference and must outlive it.
class ModelWriter {
public:
    ModelWriter(const Shape& shape, const ModelOrder& order, const ModelTables& tables)
        : shape_(shape), order_(order), tables_(tables)
    {
    }

    std::string Write()
    {
        text_ = "#Inventor V2.1 ascii\n";
        for (std::size_t part = 0; part < shape_.parts.size(); ++part)
            WritePart(static_cast<int>(part));
        // Weapons left over are a mistake, but places left over are not: TakeType gives them type
        // 0 and WriteHardpoints leaves them out.
        if (guns_ < order_.guns.size() || tubes_ < order_.tubes.size())
            throw std::runtime_error("the shape " + order_.shape +
                                     " has too few places for weapons");
        return std::move(text_);
    }
    // Complete only after Write, since WriteTexture collects the names on its way.
    const std::set<std::string>& Pictures() const { return pictures_; }

private:
    static constexpr int kPlaceDecimals = 2, kDirectionDecimals = 4, kSkinDecimals = 5;

    struct Box {  // empty at first, so that any point replaces both corners
        HullPoint low{1e9, 1e9, 1e9}, high{-1e9, -1e9, -1e9};
    };
    // Rounded numbers make this fit to be a key: corners that differ only by a tiny error of
    // calculation nearly always become equal and share one entry.
    struct Corner {
        Rounded place, normal;
        auto operator<=>(const Corner&) const = default;
    };
    // The two lists run side by side, one index for each corner of a face in both and -1 in both
    // after each face.
    struct SkinIndexes {
        std::string corners, skin;  // lists of indexes
    };
    using Level = std::map<std::string, SkinIndexes>;  // by the role of the texture

    // Numbers things in the order in which they come, equal ones alike.
    template <class Thing>
    class Pool {
    public:
        // Numbers count from 0 and are indexes into Things: for A, B, A it returns 0, 1, 0.
        std::size_t GetNumber(const Thing& thing)
        {
            const auto [known, is_new] = numbers_.try_emplace(thing, things_.size());
            if (is_new) things_.push_back(thing);
            return known->second;
        }
        const std::vector<Thing>& Things() const { return things_; }

    private:
        std::map<Thing, std::size_t> numbers_;
        std::vector<Thing> things_;
    };

    // Halves go away from zero: with 2 decimals, 0.125 becomes 13 and -0.125 becomes -13.
    // AppendNumber must be given the same decimals to put the point back.
    static std::int64_t Round(double number, int decimals)
    {
        return std::llround(number * std::pow(10, decimals));
    }
    static Rounded RoundAll(const HullPoint& point, int decimals)
    {
        return {Round(point[0], decimals), Round(point[1], decimals), Round(point[2], decimals)};
    }

    // Turns thousandths into the model's own measure: in a model of size 250, 40 becomes 10.
    HullPoint Scale(HullPoint point) const
    {
        for (double& part : point) part = part * order_.size / 1000;
        return point;
    }

    // Measured at detail 0, in thousandths not yet scaled. Faces without a skin count too, so a
    // bare face still widens the box.
    Box FindBox(const ShapePart& part) const
    {
        Box box;
        for (const SkinnedSolid& solid : part.solids)
            for (const HullFace& face : BuildSolid(solid.solid, 0))
                for (const HullPoint& corner : face.corners) Include(box, corner);
        return box;
    }
    static void Include(Box& box, const HullPoint& point)
    {
        for (std::size_t i = 0; i < 3; ++i) {
            box.low[i] = std::min(box.low[i], point[i]);
            box.high[i] = std::max(box.high[i], point[i]);
        }
    }
    static HullPoint MiddleOf(const Box& box)
    {
        HullPoint middle;
        for (std::size_t i = 0; i < 3; ++i) middle[i] = (box.low[i] + box.high[i]) / 2;
        return middle;
    }

    // This is the middle of the box round the whole group, not the mean of the parts' middles:
    // parts that reach from 0 to 10 and from 10 to 40 give 20, not 15.
    HullPoint FindGroupMiddle(int group) const
    {
        Box all;
        for (const ShapePart& part : shape_.parts) {
            if (part.group != group) continue;
            const Box box = FindBox(part);
            Include(all, box.low);
            Include(all, box.high);
        }
        return MiddleOf(all);
    }

    void WritePart(int number)
    {
        const ShapePart& part = shape_.parts[number];
        text_ += "# " + part.name + "\nSeparator {\n";
        WriteInfo(part);
        if (part.pivot) WritePivot(part);
        WriteHull(part);
        WriteHardpoints(number);
        text_ += "}\n";
    }

    // Each vector is scaled and rounded by itself, so the size may differ from the written corners
    // by a last digit: corners at 0.004 and 0.016 are written as 0 and 0.02, their distance as
    // 0.01.
    void WriteInfo(const ShapePart& part)
    {
        const Box box = FindBox(part);
        text_ += "ComponentInfo { type " + std::to_string(part.type);
        text_ += " flags " + std::to_string(part.flags);
        WritePlace("size", box.high - box.low);
        WritePlace("center", MiddleOf(box));
        WritePlace("minvector", box.low);
        WritePlace("maxvector", box.high);
        text_ += " groupid " + std::to_string(part.group);
        // Group 0 means that the part is in no group, and its group center is written as zeros.
        WritePlace("groupcenter", part.group ? FindGroupMiddle(part.group) : HullPoint{});
        text_ += " }\n";
    }

    void WritePivot(const ShapePart& part)
    {
        const bool is_turret = part.type == kRotatingGunTurret;
        text_ += "Pivot {";
        WritePlace("center", part.pivot->center);
        WriteAxis("axis1", part.pivot->axis);
        // A turret's angle counts from axis2, which points ahead, toward axis3, to the left.
        WriteAxis("axis2", is_turret ? HullPoint{0, -1, 0} : HullPoint{});
        WriteAxis("axis3", is_turret ? HullPoint{-1, 0, 0} : HullPoint{});
        text_ += " }\n";
    }

    // Without a field's name the vector gets a line of its own.
    void WriteVector(const char* field, const Rounded& vector, int decimals)
    {
        text_ += *field ? ' ' : '\n';
        text_ += field;
        for (std::int64_t part : vector) AppendNumber(text_ += ' ', part, decimals);
    }
    // Takes thousandths and scales them itself; a place that is scaled already would shrink or
    // grow twice.
    void WritePlace(const char* field, const HullPoint& place)
    {
        WriteVector(field, RoundAll(Scale(place), kPlaceDecimals), kPlaceDecimals);
    }
    void WriteAxis(const char* field, const HullPoint& axis)
    {
        constexpr double kUnit = 32768;  // the length of an axis in the file
        // Axes are not scaled by the model's size. A component of 0.5 is written as 16384.
        WriteVector(field, RoundAll({axis[0] * kUnit, axis[1] * kUnit, axis[2] * kUnit}, 0), 0);
    }

    void WriteHull(const ShapePart& part)
    {
        // Corners are shared by faces that look the same way, so that edges stay sharp.
        Pool<Corner> corners;
        Pool<std::array<std::int64_t, 2>> skin;
        // One distance decides for the whole shape, so either all its parts have levels of detail
        // or none has.
        const bool has_levels = shape_.distances[0] > 0;
        std::vector<Level> levels(has_levels ? kDetailLevels : 1);
        // All levels go into the same pools, so a corner that survives from one level to the next
        // is stored once. The lists can be written only after the last level is added, as the face
        // sets hold indexes into them.
        for (std::size_t detail = 0; detail < levels.size(); ++detail)
            for (const SkinnedSolid& solid : part.solids)
                AddSolid(solid, static_cast<int>(detail), corners, skin, levels[detail]);

        text_ += "Coordinate3 { point [";
        // Places and normals come from the same pool, so entry n of one list belongs to entry n of
        // the other. A place appears once for each direction its faces look: a plain box has 8
        // corners but 24 entries.
        for (const Corner& corner : corners.Things()) WriteVector("", corner.place, kPlaceDecimals);
        text_ += " ] }\nNormal { vector [";
        for (const Corner& corner : corners.Things())
            WriteVector("", corner.normal, kDirectionDecimals);
        text_ += " ] }\nTextureCoordinate2 { point [";
        for (const auto& [u, v] : skin.Things()) {
            AppendNumber(text_ += '\n', u, kSkinDecimals);
            AppendNumber(text_ += ' ', v, kSkinDecimals);
        }
        text_ += " ] }\n";

        if (has_levels) WriteDistances();
        for (const Level& level : levels) WriteLevel(level);
        // Closes the brace that WriteDistances opened.
        if (has_levels) text_ += "}\n";
    }

    void AddSolid(const SkinnedSolid& solid, int detail, Pool<Corner>& corners,
                  Pool<std::array<std::int64_t, 2>>& skin, Level& level)
    {
        for (const HullFace& face : BuildSolid(solid.solid, detail)) {
            const std::string& role_and_way = solid.skins[static_cast<std::size_t>(face.facing)];
            if (role_and_way == "-") continue;
            const std::size_t at = role_and_way.find('@');
            // Faces of all solids of the part that have the same role end up in one face set,
            // whatever their facing.
            SkinIndexes& indexes = level[role_and_way.substr(0, at)];
            // All corners of a face share its normal. It is found before scaling and rounding, so
            // a small model does not get cruder normals than a large one; scaling all axes alike
            // does not turn it.
            const Rounded normal = RoundAll(FindNormal(face.corners), kDirectionDecimals);
            for (const HullPoint& corner : face.corners)
                indexes.corners += ' ' + std::to_string(corners.GetNumber(
                                             {RoundAll(Scale(corner), kPlaceDecimals), normal}));
            for (const SkinPoint& point :
                 LaySkin(face, solid.solid, std::string_view(role_and_way).substr(at + 1)))
                indexes.skin +=
                    ' ' + std::to_string(skin.GetNumber(
                              {Round(point[0], kSkinDecimals), Round(point[1], kSkinDecimals)}));
            indexes.corners += " -1";
            indexes.skin += " -1";
        }
    }

    void WriteDistances()
    {
        constexpr int kDecimals = 9;
        text_ += "LevelOfDetail { screenArea [";
        // The larger the model, the smaller the number: a distance of 2 in a model of size 500
        // gives 0.004, hence the many decimals. PlanModels asks for a size of at least 1, which
        // keeps the divisor from being 0.
        for (double distance : shape_.distances)
            AppendNumber(text_ += ' ', Round(distance / order_.size, kDecimals), kDecimals);
        text_ += " ]\n";
    }

    void WriteLevel(const Level& level)
    {
        text_ += "Group {\n";
        for (const auto& [role, indexes] : level) {
            // The texture must come ahead of the face set, as it holds for the shapes that follow
            // it.
            WriteTexture(role);
            text_ += "IndexedFaceSet { coordIndex [" + indexes.corners + " ] textureCoordIndex [" +
                     indexes.skin + " ] }\n";
        }
        text_ += "}\n";
    }

    void WriteTexture(const std::string& role)
    {
        const auto texture = tables_.textures.find({order_.paint, role});
        // MakeModel catches this and turns it into a complaint at the model's row.
        if (texture == tables_.textures.end())
            throw std::runtime_error("paint " + order_.paint + " has no texture for " + role);
        // Counts for the whole model, not the part: the first use of a role defines it, and later
        // ones in any part or level refer back to it. The name stands for one node, so several
        // pictures need the switch round them.
        if (!roles_written_.insert(role).second) {
            text_ += "USE " + role + '\n';
            return;
        }
        text_ += "DEF " + role + ' ';
        if (texture->second.size() > 1) text_ += "CamoSwitch {\n";
        for (const std::string& picture : texture->second) {
            text_ += "Texture2 { filename \"" + NameInGame(picture) + "\" }\n";
            pictures_.insert(picture);
        }
        if (texture->second.size() > 1) text_ += "}\n";
    }

    void WriteHardpoints(int part)
    {
        for (const ShapePoint& point : shape_.points) {
            if (point.part != part) continue;
            const auto fixed = kFixedTypes.find(point.kind);
            const int type = fixed != kFixedTypes.end() ? fixed->second
                             : point.kind == "gun"      ? TakeGunType(part)
                                                        : TakeType(order_.tubes, tubes_);
            // A place gets 0 when its list of weapons has a 0 there or has run out. With guns 5,
            // 0, 7 on three plain places, the first and third are written.
            if (type == 0) continue;
            text_ += "Hardpoint { type " + std::to_string(type);
            WritePlace("point", point.place);
            text_ += " }\n";
        }
    }

    // Moves on by one for each place, even when the type is 0, so a 0 in the list uses up a place.
    static int TakeType(const std::vector<int>& types, std::size_t& next)
    {
        return next < types.size() ? types[next++] : 0;
    }

    // On turrets two barrels make one place.
    int TakeGunType(int part)
    {
        const int type = shape_.parts[part].type;
        if (type != kGunTurret && type != kRotatingGunTurret) return TakeType(order_.guns, guns_);
        // The first barrel of a pair takes a type and the second repeats it: guns 3 and 4 on four
        // barrels give 3, 3, 4, 4. The count runs on through all turrets of the model, so a turret
        // with an odd number of barrels would share its last type with the next turret.
        if (barrels_++ % 2 == 0) barrel_type_ = TakeType(order_.guns, guns_);
        return barrel_type_;
    }

    const Shape& shape_;
    const ModelOrder& order_;
    const ModelTables& tables_;
    std::string text_;
    std::set<std::string> roles_written_, pictures_;
    std::size_t guns_ = 0, tubes_ = 0;
    int barrels_ = 0, barrel_type_ = 0;
};

// The game keeps a model with its textures, and makes it again only when the scene has changed. So
// the scene changes with them.
std::string DescribePictures(Job& job, const std::set<std::string>& pictures)
{
    std::uint64_t hash = platform::HashBytes({});
    // The set is sorted, so the hash depends on which pictures are used and what they hold, not on
    // where they come in the scene. Each hash is the start of the next.
    for (const std::string& picture : pictures)
        hash = platform::HashBytes(job.Read(kArt + picture).Content(), hash);
    return "# pictures " + std::to_string(hash) + '\n';
}

void MakeModel(Job& job, const ModelOrder& order, const ModelTables& tables)
{
    // A copy, because the fittings are added for this model alone while the tables serve all jobs.
    // The shape is sure to be there: PlanModels makes no order without one.
    Shape shape = tables.shapes.find(order.shape)->second;
    const auto fittings = tables.fittings.find(GetStem(order.file));
    if (fittings != tables.fittings.end())
        shape.parts.push_back({"fittings", kMiscHull, 0, 0, fittings->second, {}});

    ModelWriter writer(shape, order, tables);
    try {
        std::string text = writer.Write();
        text += DescribePictures(job, writer.Pictures());
        job.Write(order.file, {text.begin(), text.end()});
    } catch (const std::runtime_error& fault) {
        // When the scene can't be finished, nothing is written and the fault is reported at the
        // model's row.
        job.Read("graphics_lists.tsv").Complain(order.line, fault.what());
    }
}

std::vector<int> ReadTypes(const Table::Row& row, const char* column)
{
    // A dash stands for no weapons at all.
    if (row.Text(column) == "-") return {};
    const auto numbers = ParseReals(row, row.Text(column));
    return {numbers.begin(), numbers.end()};
}

}  // namespace

void PlanModels(Plan& plan)
{
    if (!plan.Has("models.tsv")) return;
    // The jobs outlive this function, so each holds a share of the tables.
    const auto tables = std::make_shared<ModelTables>();
    // The order matters: parts need the shapes, points and skins need the parts, and fittings are
    // checked against the rows of the graphics lists.
    ReadShapes(plan.Read("models.tsv"), *tables);
    ReadParts(plan.Read("model_parts.tsv"), *tables);
    ReadPoints(plan.Read("model_points.tsv"), *tables);
    const Table graphics(plan.Read("graphics_lists.tsv"));
    if (plan.Has("model_fittings.tsv"))
        ReadFittings(plan.Read("model_fittings.tsv"), graphics, *tables);
    ReadSkins(plan.Read(kArt + "texture_map.tsv"), *tables);
    ReadTextureFiles(plan.Read(kArt + "texture_files.tsv"), *tables);

    for (const Table::Row& row : graphics) {
        // The content is tested first, so that rows for other things draw no complaint about a
        // shape.
        if (row.Text("content") != "model" || !FindShape(row, *tables)) continue;
        std::string file(row.Text("file_640"));
        if (!LowerCase(file).ends_with(".opt")) {
            row.Complain("a model's file ends in .opt");
            continue;
        }
        // Only the last ending is replaced: "a.b.opt" becomes "a.b.iv".
        file.replace(file.rfind('.'), file.npos, ".iv");
        const ModelOrder order{row.Line(),
                               file,
                               std::string(row.Text("shape")),
                               std::string(row.Text("paint")),
                               static_cast<double>(row.Number("size", 1)),
                               ReadTypes(row, "guns"),
                               ReadTypes(row, "tubes")};
        // Copies the order and the shared pointer into the job, as the loop's own variables are
        // gone when it runs.
        plan.Add(file, [=](Job& job) { MakeModel(job, order, *tables); });
    }
}
