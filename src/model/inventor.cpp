/*
 * Turns the text of a scene file in ASCII Inventor form into a tree of nodes. A table gives each
 * known kind of node its fields, and each field its type, width and standard value. Parser moves
 * through the text with one shared position, place_: ParseNode and ParseBody call each other down
 * the nesting, and the Take methods consume words and values. Unknown nodes are reported and
 * skipped, while broken syntax after the header ends in a ModelError with its line number. Get
 * later finds a value through the same table.
 */
#include "model/inventor.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <iostream>

#include "platform/files.h"

namespace {

enum class FieldType { Text, Integer, Real, Choice };

// Tells ParseValue how to read a field, and StandardValue what the field holds when the scene
// leaves it out. Text fields use neither width nor standard.
struct FieldRule {
    std::string_view name;
    FieldType type;
    std::size_t width = 1;  // numbers of one value
    bool is_list = false;
    std::vector<float> standard = {0};
    // A view, not a copy, so the word table must live as long as the rule.
    std::span<const std::string_view> words = {};  // of a choice
};

// The place of a field in fields is also the place of its value in InventorNode::values; ParseBody
// and Get both depend on that.
struct NodeRule {
    std::string_view name;
    std::vector<FieldRule> fields = {};
};

// TakeChoice returns a word's place in its table, so PER_PART is 3 here. Moving or inserting words
// in this or the next tables changes the numbers that readers of the model get.
constexpr std::string_view kBindings[] = {
    "DEFAULT",           "NONE",     "OVERALL",          "PER_PART",
    "PER_PART_INDEXED",  "PER_FACE", "PER_FACE_INDEXED", "PER_VERTEX",
    "PER_VERTEX_INDEXED"};
constexpr std::string_view kWraps[] = {"REPEAT", "CLAMP"};
constexpr std::string_view kTextureModels[] = {"MODULATE", "DECAL", "BLEND"};
constexpr std::string_view kHardpointNames[] = {"HARDPOINT_NONE",
                                                "HARDPOINT_TOVANLASER",
                                                "HARDPOINT_TURBOTOVANLASER",
                                                "HARDPOINT_KELMARLASER",
                                                "HARDPOINT_TURBOKELMARLASER",
                                                "HARDPOINT_IONCANNON",
                                                "HARDPOINT_TURBOIONCANNON",
                                                "HARDPOINT_TORPEDO",
                                                "HARDPOINT_MISSILE",
                                                "HARDPOINT_SUPERTOVANLASER",
                                                "HARDPOINT_SUPERKELMARLASER",
                                                "HARDPOINT_SUPERIONCANNON",
                                                "HARDPOINT_SUPERTORPEDO",
                                                "HARDPOINT_SUPERMISSILE",
                                                "HARDPOINT_DUMBBOMB",
                                                "HARDPOINT_FIREDBOMB",
                                                "HARDPOINT_MAGPULSE",
                                                "HARDPOINT_TURBOMAGPULSE",
                                                "HARDPOINT_SUPERMAGPULSE",
                                                "HARDPOINT_NEWWEAPON1",
                                                "HARDPOINT_NEWWEAPON2",
                                                "HARDPOINT_NEWWEAPON3",
                                                "HARDPOINT_NEWWEAPON4",
                                                "HARDPOINT_NEWWEAPON5",
                                                "HARDPOINT_NEWWEAPON6",
                                                "HARDPOINT_INSIDEHANGAR",
                                                "HARDPOINT_OUTSIDEHANGAR",
                                                "HARDPOINT_DOCKFROMBIG",
                                                "HARDPOINT_DOCKFROMSMALL",
                                                "HARDPOINT_DOCKTOBIG",
                                                "HARDPOINT_DOCKTOSMALL",
                                                "HARDPOINT_COCKPIT"};
constexpr std::string_view kComponentNames[] = {
    "COMPTYPE_DEFAULT",      "COMPTYPE_MAINHULL",       "COMPTYPE_WING",
    "COMPTYPE_FUSELAGE",     "COMPTYPE_GUNTURRET",      "COMPTYPE_SMALLGUN",
    "COMPTYPE_ENGINE",       "COMPTYPE_BRIDGE",         "COMPTYPE_SHIELDGEN",
    "COMPTYPE_ENERGYGEN",    "COMPTYPE_LAUNCHER",       "COMPTYPE_COMMSYS",
    "COMPTYPE_BEAMSYS",      "COMPTYPE_COMMANDBEAM",    "COMPTYPE_DOCKINGPLAT",
    "COMPTYPE_LANDINGPLAT",  "COMPTYPE_HANGAR",         "COMPTYPE_CARGOPOD",
    "COMPTYPE_MISCHULL",     "COMPTYPE_ANTENNA",        "COMPTYPE_ROTWING",
    "COMPTYPE_ROTGUNTURRET", "COMPTYPE_ROTLAUNCHER",    "COMPTYPE_ROTCOMMSYS",
    "COMPTYPE_ROTBEAMSYS",   "COMPTYPE_ROTCOMMANDBEAM", "COMPTYPE_CUSTOM1",
    "COMPTYPE_CUSTOM2",      "COMPTYPE_CUSTOM3",        "COMPTYPE_CUSTOM4",
    "COMPTYPE_CUSTOM5",      "COMPTYPE_CUSTOM6"};

FieldRule Integer(std::string_view name)
{
    return {name, FieldType::Integer};
}
FieldRule Indexes(std::string_view name)
{
    // The width stays 1 although the standard has four numbers, so a written list may have a
    // different length.
    return {.name = name, .type = FieldType::Integer, .is_list = true, .standard = {0, 1, 2, -1}};
}
FieldRule Vector(std::string_view name, std::vector<float> standard = {0, 0, 0})
{
    // Read before standard is moved from. Three standard numbers make a field three numbers wide.
    const std::size_t width = standard.size();
    return {.name = name, .type = FieldType::Real, .width = width, .standard = std::move(standard)};
}
// The standard must be exactly one value of the list, since its length becomes the width: {0, 0}
// makes each point of textureCoordinate2 two numbers.
FieldRule List(std::string_view name, std::vector<float> standard)
{
    FieldRule rule = Vector(name, std::move(standard));
    rule.is_list = true;
    return rule;
}
FieldRule Choice(std::string_view name, std::span<const std::string_view> words)
{
    return {.name = name, .type = FieldType::Choice, .words = words};
}
FieldRule Text(std::string_view name)
{
    return {name, FieldType::Text};
}

// By NodeKind.
const std::array<NodeRule, kNodeKinds> kNodeRules = {{
    {"separator"},
    {"indexedFaceSet",
     {Indexes("coordIndex"), Indexes("materialIndex"), Indexes("normalIndex"),
      Indexes("textureCoordIndex")}},
    {"transform",
     {Vector("translation"), Vector("rotation", {0, 0, 1, 0}), Vector("scaleFactor", {1, 1, 1}),
      Vector("scaleOrientation", {0, 0, 1, 0}), Vector("center")}},
    {"coordinate3", {List("point", {0, 0, 0})}},
    {"translation", {Vector("translation")}},
    {"rotation", {Vector("rotation", {0, 0, 1, 0})}},
    {"scale", {Vector("scaleFactor", {1, 1, 1})}},
    {"use", {Text("filename")}},
    {"def"},
    {"material",
     {List("ambientColor", {.2f, .2f, .2f}), List("diffuseColor", {.8f, .8f, .8f}),
      List("specularColor", {0, 0, 0}), List("emissiveColor", {0, 0, 0}), List("shininess", {.2f}),
      List("transparency", {0})}},
    {"materialBinding", {Choice("value", kBindings)}},
    {"normal", {List("vector", {0, 0, 0})}},
    {"normalBinding", {Choice("value", kBindings)}},
    {"textureCoordinate2", {List("point", {0, 0})}},
    {"textureCoordinateBinding", {Choice("value", kBindings)}},
    {"quadMesh", {Integer("startIndex"), Integer("verticesPerRow"), Integer("verticesPerColumn")}},
    {"faceSet", {Indexes("numVertices")}},
    {"triangleStripSet", {Indexes("numVertices")}},
    {"group"},
    {"baseColor", {Vector("rgb", {.8f, .8f, .8f})}},
    {"texture2",
     {Text("filename"), Choice("wrapS", kWraps), Choice("wrapT", kWraps),
      Choice("model", kTextureModels), Vector("blendColor", {.8f, .8f, .8f})}},
    {"levelofdetail", {List("screenArea", {0})}},
    {"hardpoint", {Choice("type", kHardpointNames), List("point", {0, 0, 0})}},
    {"pivot", {Vector("center"), Vector("axis1"), Vector("axis2"), Vector("axis3")}},
    {"camoswitch"},
    {"componentInfo",
     {Choice("type", kComponentNames), Integer("flags"), Vector("size"), Vector("center"),
      Vector("minvector"), Vector("maxvector"), Integer("groupid"), Vector("groupcenter")}},
}};

// The kind is a bare index, so kNodeRules must keep the order of NodeKind. The table is filled at
// run time, so static initialisers in other files must not count on it.
const NodeRule& RuleOf(NodeKind kind)
{
    return kNodeRules[static_cast<std::size_t>(kind)];
}

// Finds the first name that begins with the word: authors may shorten names.
template <class Rules>
auto FindByWord(const Rules& rules, std::string_view word)
{
    // Table order settles ties: "trans" finds transform, and only "transl" reaches translation. A
    // name must stand before longer names that begin with it, as material does before
    // materialBinding, or it could not be found.
    return std::find_if(rules.begin(), rules.end(), [&](const auto& rule) {
        // Every name begins with the empty word, so that word is refused. ParseBody needs this
        // where TakeWordOrNone finds nothing.
        return !word.empty() && platform::IsSameName(rule.name.substr(0, word.size()), word);
    });
}

bool BeginsWith(std::string_view text, std::string_view beginning)
{
    return platform::IsSameName(text.substr(0, beginning.size()), beginning);
}

// Integers and choices are converted from the floats of the rule, so a choice starts as 0, the
// first word of its table. The given flag is not touched here; ParseValue sets it.
InventorValue StandardValue(const FieldRule& rule)
{
    InventorValue value;
    if (rule.type == FieldType::Real) value.reals = rule.standard;
    if (rule.type == FieldType::Integer || rule.type == FieldType::Choice)
        value.integers.assign(rule.standard.begin(), rule.standard.end());
    return value;
}

// Holds only a view, so the text must outlive the parser. The position never passes the end of the
// text and is not set back by ParseFile, so one parser serves one reading.
class Parser {
public:
    explicit Parser(std::string_view text) : text_(text) {}

    std::vector<InventorNode> ParseFile()
    {
        ParseHeader();
        std::vector<InventorNode> nodes;
        // Skip runs before each test, so trailing blanks and comments end the loop, and ParseNode
        // starts on a letter, as it requires.
        for (Skip(); place_ < text_.size(); Skip()) ParseNode(nodes);
        return nodes;
    }

private:
    // Bounds the recursion of ParseNode and ParseBody. A top node has depth 0, so depth 60 is
    // still read and 61 fails.
    static constexpr int kDeepestWritten = 60;  // less than kDeepestNode allows
    // These end a word even without a blank: "point[0" parts into point, [ and 0.
    static constexpr std::string_view kBrackets = "{}[]\"";

    [[noreturn]] void Fail(std::string_view what) const
    {
        const auto line = 1 + std::count(text_.begin(),
                                         text_.begin() + std::ssize(text_.substr(0, place_)), '\n');
        throw ModelError("line " + std::to_string(line) + ": " + std::string(what));
    }

    void ParseHeader()
    {
        // Splits words without Skip, which would take the # of the first word for a comment and
        // drop the line.
        const auto next = [this] {
            while (place_ < text_.size() && IsBlank(text_[place_])) ++place_;
            const std::size_t start = place_;
            while (place_ < text_.size() && !IsBlank(text_[place_])) ++place_;
            return text_.substr(start, place_ - start);
        };
        if (!BeginsWith(next(), "#inventor")) throw ModelError("it is no Inventor file");
        next();  // the version
        if (!BeginsWith(next(), "ascii")) throw ModelError("it is no Inventor file in text form");
    }

    // Values may be parted by commas, so these count as blanks.
    static bool IsBlank(char letter)
    {
        // Without the cast, letters above 127 would be negative where char is signed, and would
        // count as blanks.
        return static_cast<unsigned char>(letter) <= ' ' || letter == ',';
    }

    void Skip()
    {
        // A comment ends at its newline, which the next turn skips as a blank. If there is none,
        // min turns npos into the end of the text. A # inside a word starts no comment, as
        // TakeWord runs through it.
        while (place_ < text_.size() && (IsBlank(text_[place_]) || text_[place_] == '#'))
            place_ = text_[place_] == '#' ? std::min(text_.find('\n', place_), text_.size())
                                          : place_ + 1;
    }

    // Moves past blanks and comments even when the answer is no; ParseBody relies on that for the
    // position it returns to.
    bool IsNext(char letter)
    {
        Skip();
        return place_ < text_.size() && text_[place_] == letter;
    }

    bool Take(char letter)
    {
        if (!IsNext(letter)) return false;
        ++place_;
        return true;
    }

    // Gives at least one letter or fails, so callers may use front() unchecked.
    std::string_view TakeWord()
    {
        Skip();
        const std::size_t start = place_;
        while (place_ < text_.size() && !IsBlank(text_[place_]) &&
               kBrackets.find(text_[place_]) == kBrackets.npos)
            ++place_;
        if (place_ == start)
            Fail(place_ < text_.size() ? "a word or number is missing" : "the file breaks off");
        return text_.substr(start, place_ - start);
    }

    std::string TakeText()
    {
        if (!Take('"')) return std::string(TakeWord());
        // The text runs to the next quote, across lines if need be; a backslash has no special
        // meaning.
        const std::size_t end = text_.find('"', place_);
        if (end == text_.npos) Fail("a text has no end");
        const std::string_view text = text_.substr(place_, end - place_);
        place_ = end + 1;
        return std::string(text);
    }

    template <class Number, class... Base>  // Integers need a base.
    Number ParseNumber(std::string_view digits, Base... base)
    {
        Number number{};
        const char* end = digits.data() + digits.size();
        const auto [rest, error] = std::from_chars(digits.data(), end, number, base...);
        // from_chars stops quietly at the first letter it cannot use, so rest is checked too:
        // "12x" is refused, as is a number out of range.
        if (error != std::errc{} || rest != end)
            Fail('"' + std::string(digits) + "\" is no number");
        return number;
    }

    std::int32_t TakeInteger()
    {
        std::string_view digits = TakeWord();
        const bool is_negative = digits.front() == '-';
        // from_chars accepts no sign for an unsigned number, so the sign is kept apart. A lone "-"
        // leaves no digits, and ParseNumber fails.
        if (is_negative || digits.front() == '+') digits.remove_prefix(1);
        int base = 10;
        if (BeginsWith(digits, "0x")) {
            base = 16;
            digits.remove_prefix(2);
        } else if (digits.size() > 1 && digits.front() == '0') {
            // A leading 0 means octal: 010 is 8, and 08 is refused. A single 0 stays decimal.
            base = 8;
        }
        // Unsigned reading lets 0xFFFFFFFF through, which the cast below turns into -1. The 64-bit
        // type leaves room to negate first.
        const std::int64_t number = ParseNumber<std::uint32_t>(digits, base);
        return static_cast<std::int32_t>(is_negative ? -number : number);
    }

    float TakeReal()
    {
        std::string_view digits = TakeWord();
        if (digits.size() > 1 && digits.front() == '+') digits.remove_prefix(1);
        return ParseNumber<float>(digits);
    }

    std::int32_t TakeChoice(std::span<const std::string_view> words)
    {
        // A field name right before the closing brace counts as the first word; TakeWord would
        // fail here.
        if (IsNext('}')) return 0;
        const std::string_view word = TakeWord();
        for (std::size_t i = 0; i < words.size(); ++i)
            if (platform::IsSameName(words[i], word)) return static_cast<std::int32_t>(i);
        // Words must match in full, unlike the names of nodes and fields. Anything else is tried
        // as a number, which is not compared with the table's size. from_chars leaves the 0 in
        // place for a word that is no number.
        std::int32_t number = 0;
        std::from_chars(word.data(), word.data() + word.size(), number);
        return number;
    }

    // Takes one whole value or fails, so the numbers of a list come to a multiple of width. At
    // width 3, "[1 2 3, 4 5 6]" takes two calls and gives six reals, while a ] after the fifth
    // number is an error.
    void TakeNumbers(const FieldRule& rule, InventorValue& value)
    {
        for (std::size_t i = 0; i < rule.width; ++i)
            if (rule.type == FieldType::Real)
                value.reals.push_back(TakeReal());
            else
                value.integers.push_back(TakeInteger());
    }

    InventorValue ParseValue(const FieldRule& rule)
    {
        InventorValue value;
        // Set even for "[]", which gives an empty list and not the standard one.
        value.given = true;
        if (rule.type == FieldType::Text) {
            value.text = TakeText();
        } else if (rule.type == FieldType::Choice) {
            value.integers = {TakeChoice(rule.words)};
        } else if (rule.is_list && Take('[')) {
            while (!Take(']')) TakeNumbers(rule, value);
        } else {
            // Also reads a list written without brackets, which then has one value, as in "point 1
            // 2 3".
            TakeNumbers(rule, value);
        }
        return value;
    }

    // Adds the node unless its type is not known.
    void ParseNode(std::vector<InventorNode>& nodes, int depth = 0)
    {
        if (depth > kDeepestWritten) Fail("nodes are nested too deep");
        // Reads the letter unchecked, so callers must have skipped blanks and ruled out the end of
        // the text.
        if (kBrackets.find(text_[place_]) != kBrackets.npos) return SkipUnknown();
        InventorNode node;
        auto rule = FindByWord(kNodeRules, TakeWord());
        // "DEF wing Separator {" becomes a separator named wing, so the kind comes from the word
        // after the name.
        if (rule == &RuleOf(NodeKind::Def)) {
            node.name = TakeWord();
            rule = FindByWord(kNodeRules, TakeWord());
        }
        if (rule == kNodeRules.end() || rule == &RuleOf(NodeKind::Def)) {
            std::cout << "Node Type Not Supported, ignored\n";
            // The body goes with all its children. Without brackets only the word is dropped, and
            // reading goes on at the next one.
            if (IsNext('{') || IsNext('[')) SkipUnknown();
            return;
        }
        node.kind = static_cast<NodeKind>(rule - kNodeRules.begin());
        // One value per field, in table order, before anything is read; ParseBody then only
        // overwrites.
        for (const FieldRule& field : rule->fields) node.values.push_back(StandardValue(field));
        if (node.kind == NodeKind::Use) {
            node.values[0].text = TakeText();
        } else {
            ParseBody(node, *rule, depth);
        }
        nodes.push_back(std::move(node));
    }

    void ParseBody(InventorNode& node, const NodeRule& rule, int depth)
    {
        if (!Take('{')) Fail("a \"{\" is missing");
        while (!IsNext('}')) {
            const std::size_t start = place_;
            const auto field = FindByWord(rule.fields, TakeWordOrNone());
            if (field == rule.fields.end()) {
                // Fields must come before children. The first word that names no field is given
                // back, so that ParseNode can read it as a node.
                place_ = start;
                break;
            }
            // A field written twice keeps its last value.
            node.values[field - rule.fields.begin()] = ParseValue(*field);
        }
        while (!Take('}')) {
            // Take has skipped the blanks, so this test is enough to keep ParseNode from reading
            // past the end.
            if (place_ == text_.size()) Fail("the file breaks off");
            ParseNode(node.children, depth + 1);
        }
    }

    // Skips no blanks before its test, so IsNext must have run first.
    std::string_view TakeWordOrNone()
    {
        return place_ < text_.size() && kBrackets.find(text_[place_]) == kBrackets.npos
                   ? TakeWord()
                   : std::string_view{};
    }

    // Skips a text, or brackets with all that is in them.
    void SkipUnknown()
    {
        // Counting instead of recursing keeps deep nesting in unknown nodes off the stack.
        std::size_t open = 0;
        do {
            Skip();
            if (place_ == text_.size()) Fail("the file breaks off");
            const char letter = text_[place_];
            if (letter == '"') {
                // Taken whole, so that brackets inside a text are not counted.
                TakeText();
            } else if (letter == '{' || letter == '[') {
                ++open;
                ++place_;
            } else if (letter == '}' || letter == ']') {
                if (open == 0) Fail("a bracket closes what was never open");
                --open;
                ++place_;
            } else {
                TakeWord();
            }
        } while (open > 0);
    }

    std::string_view text_;
    std::size_t place_ = 0;
};

}  // namespace

const InventorValue& InventorNode::Get(std::string_view field) const
{
    const std::vector<FieldRule>& fields = RuleOf(kind).fields;
    const auto rule = std::find_if(fields.begin(), fields.end(),
                                   [&](const FieldRule& one) { return one.name == field; });
    // The name must be the full one from the table. For an unknown name the index is one past the
    // last field, and at() throws std::out_of_range for a node that the parser filled.
    return values.at(static_cast<std::size_t>(rule - fields.begin()));
}

std::vector<InventorNode> ParseInventorFile(std::string_view text)
{
    return Parser(text).ParseFile();
}
