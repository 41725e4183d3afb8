// A pilot who plays alone, with the game's own missions and no screen that anybody sees.
#pragma once

#include "front_test.h"
#include "frontend/game/setup/mission_reader.h"
#include "frontend/shared/selection.h"
#include "frontend/ui/front_state.h"
#include "profile/pilot_files.h"
#include "profile/settings.h"
#include "support/built_data.h"

// Settings, selection, lobby and pilot are globals that outlive a test, so both ends put them
// back. The member home exists before the constructor's body creates the pilot and until the
// destructor's body is done, so no pilot file lands outside it.
class GameTest : public FrontTest {
protected:
    GameTest()
    {
        settings = GetDefaultSettings();
        EXPECT_TRUE(CreatePilot("Issa"));
        selection.play_mode = PlayMode::Solo;
        lobby.host = true;
        EnterAlone(kSoloPlayerId);
    }
    ~GameTest() override
    {
        ClearPilot();
        selection = {};
        lobby = {};
        settings = GetDefaultSettings();
    }

    static void Select(GameType::Code type, int mission)
    {
        // The type goes first, because the pilot's selection keeps one mission number for each
        // game type. The mission is loaded last, from both.
        pilot.selection.sequence_flag = 0;
        pilot.selection.game_type = type;
        SetSelectedMissionId(mission);
        LoadSelectedMission();
    }
    static bool IsNextScreen(bool (*screen)(int))
    {
        // The target is null unless the lowest screen holds a plain function of this type, so a
        // lambda there gives false.
        const auto* next = front.screens.levels[0].frame.target<bool (*)(int)>();
        return next && *next == screen;
    }

    const BuiltDataHome home;
};
