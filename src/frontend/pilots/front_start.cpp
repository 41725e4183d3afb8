// What is loaded once, before the home screen: fonts, pictures, sounds, texts, settings, the last
// pilot, and the music.
#include <iostream>
#include <string_view>

#include "base/bytes.h"
#include "base/text_table.h"
#include "frontend/ui/fonts.h"
#include "frontend/ui/front_display.h"
#include "frontend/ui/front_input.h"
#include "frontend/ui/front_music.h"
#include "frontend/ui/launch_options.h"
#include "frontend/ui/list_files.h"
#include "frontend/ui/screen_list.h"
#include "platform/files.h"
#include "profile/pilot_files.h"
#include "profile/settings.h"

namespace {

// A list that fails to load does not stop the start. The file is read again just to word the
// message: if that works, the contents must be at fault, otherwise the reason for the failed read
// is printed.
void LoadList(bool (*load)(std::string_view), std::string_view list)
{
    if (load(list)) return;
    const platform::FileBytes file = platform::ReadFile(list);
    std::cerr << "Dravolis: "
              << (file ? platform::DescribeDamage(list, "it is damaged") : file.fault) << '\n';
}

void LoadPicturesAndSounds()
{
    for (const int size : {kLargeFont, kFont, kSmallFont}) LoadFrontFont(size);
    for (const std::string_view list :
         {"frontres\\top.lst", "frontres\\side.lst", "frontres\\awards.lst", "frontres\\promo.lst",
          "frontres\\icons.lst"})
        LoadList(LoadBitmapList, list);
    LoadList(LoadFrontSoundList, "sfx\\sfx.lst");
    SetCursorBitmap("cursor");
}

}  // namespace

void InitFrontEnd()
{
    SetClearColor(kBlack);
    ShowSoftCursor();
    DisableAutoClear();
    EnableBackgroundRestore();
    LoadPicturesAndSounds();
    LoadFrontTexts("fronttxt.txt");
    LoadList(LoadCutsceneList, "movies\\cutscene.lst");

    ClearPilot();
    // The order matters from here: the launch parameters are applied over the settings from the
    // file, and the name of the last pilot is known only once the settings have been read. The
    // pilot is cleared before that, so no old record is left in place.
    ReadConfig();
    ApplyLaunchParams();
    LoadPilotByName(GetText(settings.lastpilot));
    StartMenuMusic();
}
