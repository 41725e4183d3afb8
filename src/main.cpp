#include <string>
#include <vector>

#include "program.h"

int main(int count, char** values)
{
    return RunProgram(std::vector<std::string>(values + 1, values + count));
}
