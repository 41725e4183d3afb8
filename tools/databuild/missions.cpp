// Mission lists and sequences. They are written in the form that the game reads.
#include "formats.h"

void PlanMissions(Plan& plan)
{
    for (const std::string folder : {"train", "melee", "tourn", "combat", "battle", "campaign"})
        for (const char* ending : {".lst", ".seq"})
            for (const std::string& source : plan.List("missions/" + folder, ending))
                plan.Copy(source, folder + source.substr(source.rfind('/')));
}
