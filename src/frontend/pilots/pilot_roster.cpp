/*
 * Lets the player pick, sign on and delete pilots, with one shared roster that lives on between
 * frames. Frame 0 empties the name field and reads the list; after that each frame runs the rows,
 * the name field and the delete button in this order. Whatever changes the pilots also lists them
 * again, so roster.pilots must not be refreshed while a pointer into it is in use. The pilot who
 * is left is saved before another is loaded or created.
 */
#include <algorithm>
#include <string>
#include <utility>

#include "base/text_table.h"
#include "frontend/pilots/home_screen.h"
#include "frontend/ui/dialogs.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_sound.h"
#include "frontend/ui/screen_parts.h"
#include "frontend/ui/widgets.h"
#include "platform/files.h"
#include "profile/pilot_files.h"
#include "profile/settings.h"

namespace {

constexpr int kShownPilots = 13, kRowPitch = 15;
constexpr int kNameField = 0, kScrollBar = 4, kDeleteButton = 20;

struct PilotRoster {
    std::vector<PilotFile> pilots;
    int first_row = 0;
    std::string new_name;
} roster;

bool IsCurrentPilot(const PilotFile& listed)
{
    return platform::IsSameName(listed.file, GetCurrentPilotFile());
}

// Lists the pilots again. In a long list the current one's row becomes the first on show. A pilot
// who could not be saved has no row.
void ListAroundCurrentPilot()
{
    roster.pilots = ListPilots();
    const auto current = std::ranges::find_if(roster.pilots, IsCurrentPilot);
    // With 20 pilots and the current one at index 5, row 5 comes to the top. A list that fits
    // needs no scrolling.
    if (current != roster.pilots.end() && roster.pilots.size() > kShownPilots)
        roster.first_row = static_cast<int>(current - roster.pilots.begin());
}

void SwitchToPilot(const PilotFile& listed)
{
    // Saving has to happen while the old pilot is still the current one. If the other cannot be
    // loaded, neither the sound nor the change of career follows.
    SavePilot();
    if (!LoadPilot(listed.file)) return;
    PlayButtonSound("logonsound");
    TakeCareerSelection();
}

std::string TrimBlanks(const std::string& text)
{
    // For " Al " first is 1 and the length 2 + 1 - 1 = 2. For three blanks nothing is found: first
    // becomes the size, 3, and the length wraps round to a huge number, which substr limits to the
    // nothing that is left.
    const std::size_t first = std::min(text.find_first_not_of(' '), text.size());
    return text.substr(first, text.find_last_not_of(' ') + 1 - first);
}

void CreateOrSwitchToPilot(const std::string& name)
{
    // A name that is already listed switches to that pilot, so typing it again does not make a
    // second one.
    const auto known = std::ranges::find_if(roster.pilots, [&](const PilotFile& listed) {
        return platform::IsSameName(listed.name, name);
    });
    if (known != roster.pilots.end()) {
        SwitchToPilot(*known);
        return;
    }
    SavePilot();
    PlayButtonSound("logonsound");
    CreatePilot(name);
    ListAroundCurrentPilot();
}

// ---- What is drawn

// Returns the pilot that was clicked, or null.
const PilotFile* DoPilotRows(const ScreenRect& list)
{
    const PilotFile* clicked = nullptr;
    ScreenRect row{list.left, list.top, list.right, list.top + kRowPitch - 1};
    const int last =
        std::min(roster.first_row + kShownPilots, static_cast<int>(roster.pilots.size()));
    for (int i = roster.first_row; i < last; ++i, row = MoveScreenRect(row, 0, kRowPitch)) {
        const PilotFile& listed = roster.pilots[i];
        if (IsMouseIn(row)) {
            BlendFillRect(row, front_colors.highlight_green);
            // The click is just noted, so the remaining rows are still drawn before anything is
            // loaded. The pointer leads into roster.pilots and is void once the list is refreshed.
            if (WasClicked()) clicked = &listed;
        }
        DrawCutText(kFont, listed.name, row, TextAlign::Left,
                    IsCurrentPilot(listed) ? front_colors.yellow : kWhite);
    }
    return clicked;
}

bool DoPilotList()
{
    const int count = static_cast<int>(roster.pilots.size());
    // A list that has shrunk to 13 or fewer goes back to its top, since it has no scroll bar to do
    // so.
    roster.first_row = count > kShownPilots
                           ? DoScrollBar({596, 117, 605, 320}, roster.first_row, count, kScrollBar)
                           : 0;
    const PilotFile* clicked = DoPilotRows({461, 117, 595, 320});
    if (!clicked) return false;
    // A click on the current pilot loads nothing but still counts as a choice.
    if (!IsCurrentPilot(*clicked)) SwitchToPilot(*clicked);
    roster.new_name.clear();
    // Comes last because clicked points into the old list.
    roster.pilots = ListPilots();
    return true;
}

bool DoNewPilot()
{
    // With no pilots at all the player is asked for a name outright. Otherwise the field is run,
    // and nothing more happens until it reports a finished name.
    if (roster.pilots.empty())
        roster.new_name = AskPilotName();
    else if (!DoEditField({461, 321, 595, 340}, roster.new_name, kPilotNameLength + 1, kNameField,
                          kFont, IsPilotNameCharacter))
        return false;
    // Blanks around a name would make two pilots that look alike, or one that nobody can see.
    const std::string name = TrimBlanks(std::exchange(roster.new_name, {}));
    // The field has been emptied by now, so an entry of nothing but blanks simply vanishes.
    if (name.empty()) return false;
    CreateOrSwitchToPilot(name);
    return true;
}

bool DoDeleteButton()
{
    constexpr int kTextDelete = 464, kTextQuestion = 527, kTextConfirm = 529, kTextKeep = 530;
    const bool pressed = DoTextButton({451, 358, 605, 378}, GetFrontText(kTextDelete), kLargeFont,
                                      kDeleteButton) != kNotClicked;
    // While a name is typed the key does not count: the Enter after the name would confirm it.
    const bool key = roster.new_name.empty() && IsFrontKeyDown(VirtualKey::Delete);
    // Needs a current pilot, because DeletePilot takes no argument and the row under the mouse
    // plays no part.
    if ((!pressed && !key) || GetCurrentPilotFile().empty()) return false;
    roster.first_row = 0;
    if (!ShowMessageBox(GetFrontText(kTextQuestion), GetFrontText(kTextQuestion + 1), {},
                        GetFrontText(kTextConfirm), GetFrontText(kTextKeep)))
        return false;
    DeletePilot();
    roster.pilots = ListPilots();
    return true;
}

}  // namespace

bool DoPilotRoster(int frame)
{
    constexpr int kTextTitle = 463;
    DrawTextCentered(kFont, GetFrontText(kTextTitle), {451, 90, 605, 106});
    if (frame == 0) {
        // Keys left over from the screen before would otherwise end up in the name field.
        FlushFrontKeys();
        roster.new_name.clear();
        roster.pilots = ListPilots();
    }
    // Three separate values rather than one chain of ||, which would skip the later parts, and
    // their drawing, in the frame of a click.
    const bool chosen = DoPilotList(), signed_on = DoNewPilot(), deleted = DoDeleteButton();
    const bool changed = chosen || signed_on || deleted;
    // The settings name the pilot for the next start, however the program ends.
    if (changed && !GetCurrentPilotFile().empty()) WriteConfig();
    return changed;
}
