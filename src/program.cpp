#include "program.h"

#include "frontend/ui/front_shell.h"

int RunProgram(std::span<const std::string> arguments)
{
    return RunFrontEnd(arguments);
}
