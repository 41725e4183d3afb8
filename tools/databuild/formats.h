// All formats of the data builder, each in its own file. A new one gets a line here and one in the
// table in main.cpp; missions.cpp is a short one to begin from.
#pragma once

#include "builder.h"

void PlanTexts(Plan& plan);
void PlanFonts(Plan& plan);
void PlanIcons(Plan& plan);
void PlanSprites(Plan& plan);
void PlanPalettes(Plan& plan);
void PlanPictures(Plan& plan);
void PlanCockpits(Plan& plan);
void PlanModels(Plan& plan);
void PlanTextures(Plan& plan);
void PlanMissions(Plan& plan);
void PlanSounds(Plan& plan);
void PlanFilms(Plan& plan);
