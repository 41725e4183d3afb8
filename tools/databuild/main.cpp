// databuild SOURCES OUTPUT: turns the content in data/ into the files that the game reads.
#include <iostream>

#include "formats.h"

static constexpr Format kFormats[] = {
    PlanTexts,     // fronttxt.txt, strings.txt, other words
    PlanPalettes,  // newpal.act, newpal.inv, the colours of missions
    PlanFonts,     // MICRO32.FNT and its larger sisters, times*.abp
    PlanIcons,     // RESOURCE\*.ico
    PlanSprites,   // ivfiles\SPEC*.LST, ivfiles\*.img
    PlanPictures,  // frontres\*.bmp and the lists of the menus
    PlanCockpits,  // CP320\*, CP480\*, CP640\*
    PlanModels,    // ivfiles\*.iv
    PlanTextures,  // ivfiles\*.tex
    PlanMissions,  // the folders of missions
    PlanSounds,    // wave\, sfx\, music\.
    PlanFilms,     // movies\.
};

int main(int argc, char** argv)
{
    if (argc != 3) {
        std::cerr << "databuild SOURCES OUTPUT\n"
                     "Makes the files that the game reads from the content in the folder SOURCES.\n"
                     "Makes only what has changed, and removes what has no source any more.\n";
        return 2;
    }
    return BuildData(argv[1], argv[2], kFormats);
}
