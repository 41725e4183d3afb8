// The pilots on disk. Each has two files of one name: the whole record (".pl2") and the career in
// the base game's layout (".plt"), in which everything that is not ours stays as it was. One of the
// two is enough to fly on. They are replaced together; a file that cannot be read is never
// replaced, and a damaged one is first kept as "NAME.pl2.damaged0" and so on. Every failure is
// reported.
//
// The file name of the current pilot is kept, so two pilots of one name never mix. Names compare
// without regard to case.
#pragma once

#include <string>
#include <string_view>
#include <vector>

inline constexpr std::size_t kPilotNameLength = 12;

bool IsPilotNameCharacter(char character);

struct PilotFile {
    std::string name;  // the pilot's
    std::string file;  // without the ending
};
// Lists the pilots by file name. A folder that cannot be listed is reported, once.
std::vector<PilotFile> ListPilots();
const std::string& GetCurrentPilotFile();  // empty without a current pilot
std::string MakeGameName();                // of a game that the current pilot has not named

// Makes a new pilot current and saves the files. Returns false when the name or the disk does not
// allow it.
bool CreatePilot(std::string_view name);

// These make another pilot the current one. When they fail, there is no current pilot.
bool LoadPilot(const std::string& file);
bool LoadPilotByName(std::string_view name);

// Both return false without a current pilot, and when a file cannot be written.
bool SavePilot();
bool SavePilotAndConfig();

void ClearPilot();   // leaves nobody current; files stay
bool DeletePilot();  // deletes the current pilot's files, and leaves nobody current
