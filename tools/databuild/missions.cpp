// Missions, mission lists and sequences. The latter two are written in the form that the game
// reads.
#include "formats.h"
#include "missions/compiler.h"

static Bytes MakeMission(const Source& source)
{
    const CompiledMission compiled = CompileMission(source.Text());
    for (const auto& [line, what] : compiled.mistakes) source.Complain(line, what);
    return WriteMissionFile(compiled.mission);
}

void PlanMissions(Plan& plan)
{
    for (const std::string folder : {"train", "melee", "tourn", "combat", "battle", "campaign"}) {
        const std::string sources = "missions/" + folder;
        for (const char* ending : {".lst", ".seq"})
            for (const std::string& source : plan.List(sources, ending))
                plan.Copy(source, folder + source.substr(source.rfind('/')));
        for (const std::string& source : plan.List(sources, ".msn"))
            plan.Convert(source, folder + '/' + GetStem(source) + ".zun", MakeMission);
    }
}
