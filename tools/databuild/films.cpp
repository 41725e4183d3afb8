// Films and their subtitles, and the list that ties films to missions.
#include "formats.h"

void PlanFilms(Plan& plan)
{
    for (const char* ending : {".smk", ".txt"})
        for (const std::string& source : plan.List("movies", ending)) plan.Copy(source, source);
    plan.Copy("cutscene.lst", "movies/cutscene.lst");
}
