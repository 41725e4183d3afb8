/*
 * Runs the program with its arguments, and starts it again if that was asked for.
 */
#include <string>
#include <vector>

#include "platform/instance.h"
#include "program.h"

int main(int count, char** values)
{
    const int status = RunProgram(std::vector<std::string>(values + 1, values + count));
    if (!platform::IsRestartAsked()) return status;
    platform::Restart();
    return 1;  // the restart has failed
}
