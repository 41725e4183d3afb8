// The words of the flight, from "strings.txt": names, labels, messages. A text is known by its
// place, a section and an entry of it.
#pragma once

#include <string_view>

// The sections are numbered as in the file. Those without a name here are not shown.
enum class TextSection {
    DamagePage = 1,
    Engine = 2,  // loading, waiting and trouble
    CoursePanel = 3,
    GoalRanks = 4,
    MasculinePhrases = 5,  // what goals ask of a craft, by the gender of its name
    GoalOutcomes = 8,
    GoalJoins = 9,
    Sides = 10,
    ObjectCategories = 11,
    CraftCategories = 12,
    MapPage = 13,
    Messages = 14,  // templates; bytes below 32 are marks for the messages' code
    Panel = 15,
    PlaceNames = 16,
    Cockpit = 17,
    Indicators = 18,
    TargetDetail = 19,
    WeaponNames = 21,  // of the object types 143 to 155, and one more text
    OtherNames = 22,   // of the object types 70 to 85
    CraftNames = 23,   // by craft type
    CraftPlurals = 24,
    FemininePhrases = 26,
    NeuterPhrases = 27,
};

// Reads the file and gives the craft types their names. A missing or wrong text ends the program.
void LoadStringTable();

// Returns an empty text for an entry that the section does not have.
std::string_view GetFlightText(TextSection section, int entry);

// This entry of TextSection::Cockpit stands where there is nothing to name.
constexpr int kNothingText = 32;
inline std::string_view GetNothingText()
{
    return GetFlightText(TextSection::Cockpit, kNothingText);
}

// Returns the word for a cargo or a time that is not known.
inline std::string_view GetUnknownText()
{
    constexpr int kBehindNames = 13;
    return GetFlightText(TextSection::WeaponNames, kBehindNames);
}

// Returns the phrase for what a goal asks of a craft whose name has this gender ('m', 'f' or 'n').
// Rows and forms are those of text_sections.h.
std::string_view GetGoalPhrase(char gender, int row, int form);
