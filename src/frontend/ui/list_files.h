// The text lists that name the front end's pictures, sounds and films.
#pragma once

#include <span>
#include <string>
#include <string_view>

// These return false when the list is missing or has a damaged line; what came before it is loaded.
bool LoadBitmapList(std::string_view list);
bool UnloadBitmapList(std::string_view list);
bool LoadFrontSoundList(std::string_view list);

enum CutsceneStage { kBeforeMission, kAfterMission };
struct CutsceneEntry {
    std::string movie, thumbnail, title;
    int campaign_id;
    int stage;  // CutsceneStage
    int mission_id;
};
bool LoadCutsceneList(std::string_view list);
std::span<const CutsceneEntry> GetCutscenes();
