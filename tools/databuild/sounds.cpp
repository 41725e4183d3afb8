// Sounds, radio lines, music and their lists.
#include "formats.h"

void PlanSounds(Plan& plan)
{
    for (const std::string folder : {"wave", "sfx", "music"})
        for (const std::string& source : plan.List("audio/" + folder, ""))
            plan.Copy(source, source.substr(source.find('/') + 1));
}
