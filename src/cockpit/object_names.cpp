/*
 * Builds the coloured name of an object from up to three parts: its type, its flight group and its
 * number in the group. FormatObjectName finds out what the row stands for, picks the colours of
 * its side and hands the parts to a NameWriter, which leaves out those that the style doesn't ask
 * for. The text goes into one static buffer, so a returned name holds only until the next call and
 * must be copied to be kept.
 */
#include "cockpit/object_names.h"

#include <algorithm>

#include "base/bytes.h"
#include "cockpit/flight_texts.h"
#include "player/reports.h"
#include "render/text_output.h"
#include "scene/object_markers.h"
#include "world/objects/type_tables.h"
#include "world/world.h"

namespace {

// kType and kGroup together give "type: group". With kBareColon the separator is a colon without a
// space, and it is written even if the type is left out.
enum StyleBit { kType = 1, kGroup = 2, kBareColon = 4 };  // of a NameStyle

struct NameColors {
    char type, group;
};
// The table is indexed by side, and sides past its end are yellow.
NameColors GetColors(int side)  // tovan, kelmarin, blue, yellow, red, purple
{
    constexpr NameColors kRed{kDimRedText, kRedText}, kYellow{kDimYellowText, kYellowText};
    constexpr NameColors kColors[] = {
        {kDimGreenText, kGreenText},  kRed, {kDimBlueText, kBlueText}, kYellow, kRed,
        {kDimOrchidText, kOrchidText}};
    return side < std::ssize(kColors) ? kColors[side] : kYellow;
}

class NameWriter {
public:
    // Empties the buffer, so that nothing of the previous name remains.
    NameWriter(TextBuffer& name, int style) : name_(name), style_(style) { name_.Set({}); }

    void AddType(char color, std::string_view type)
    {
        if (!(style_ & kType)) return;
        SetColor(color);
        name_.Append(type);
    }
    // Must follow AddType, as it begins with the separator. Groups from kFlightGroups on have no
    // record and no name.
    void AddGroup(char color, int group, int number = 0)  // 0: is not shown
    {
        if (style_ & kBareColon)
            name_.AppendChar(':');
        else if ((style_ & kType) && (style_ & kGroup))
            name_.Append(": ");
        if (!(style_ & kGroup) || group >= kFlightGroups) return;
        SetColor(color);
        name_.Append(GetText(world.groups[group].name));
        if (number <= 0) return;
        constexpr int kHighestNumber = 999;
        name_.AppendChar(' ');
        // Higher numbers all read 999, which limits the width of a name.
        name_.AppendInt(std::min(number, kHighestNumber));
    }

private:
    void SetColor(char color)
    {
        // A colour change is two characters within the text: the escape and the colour code.
        name_.AppendChar(kColorEscape);
        name_.AppendChar(color);
    }

    TextBuffer& name_;
    int style_;
};

}  // namespace

std::string_view GetOtherTypeName(int type)
{
    // The types of each range must be consecutive and in the order of their texts, because the
    // offset from the first type is the entry. Types outside both ranges get an empty name.
    if (type >= kTorpedo && type <= kDecoy)
        return GetFlightText(TextSection::WeaponNames, type - kTorpedo);
    if (type >= kLaneBuoy && type <= kDebris)
        return GetFlightText(TextSection::OtherNames, type - kLaneBuoy);
    return {};
}

std::string_view FormatObjectName(int row, int style)
{
    static TextBuffer name;
    NameWriter writer(name, style);
    // Such rows stand for places and not for objects, so they must be sorted out before the row is
    // used as an index into world.objects.
    if (row >= kStartPointWord) {
        const std::string_view place =
            GetFlightText(TextSection::PlaceNames, row - kStartPointWord);
        writer.AddType(kWhiteText, place.empty() ? GetNothingText() : place);
        return name;
    }
    if (!IsInUse(row)) {
        name.Set(GetNothingText());
        return name;
    }
    const SpaceObject& object = world.objects[row];
    const int side = GetObjectSide(row);
    const NameColors colors = GetColors(side);
    if (IsCraft(row)) {
        const CraftRecord& craft = world.craft[row];
        writer.AddType(colors.type, GetText(GetCraftType(craft).short_name));
        writer.AddGroup(colors.group, object.flight_group,
                        GetCraftNumberInGroup(object.flight_group, craft));
    } else if (GetExtension(row)) {
        // These objects are named by type alone, whatever group the style asks for.
        writer.AddType(colors.type, GetOtherTypeName(object.type));
    } else {
        // The purple side's buoys and the like have the bright colour.
        writer.AddType(side == Side::Purple ? colors.group : colors.type,
                       GetOtherTypeName(object.type));
        writer.AddGroup(colors.group, object.flight_group);
    }
    return name;
}

// A group that will only ever show one craft needs no number: wave size 1, no further waves and no
// numbering pool. With wave size 1 and two waves the number appears. The group is used as an index
// unchecked, so it must be valid.
int GetCraftNumberInGroup(int flight_group, const CraftRecord& craft)
{
    const FlightGroupRecord& group = world.groups[flight_group];
    const bool single = group.numbering_pool == 0 && group.wave_size == 1 && group.waves == 0;
    return group.no_numbers || single ? 0 : static_cast<int>(craft.number);
}
