#include "support/fresh_home.h"

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

fs::path MakeFolder()
{
    std::string name = fs::temp_directory_path() / "dravolis-test-XXXXXX";
    if (!mkdtemp(name.data())) std::abort();
    return name;
}

// The home of the whole test program, and of the programs that it starts. They find the game's own
// data, whatever folders and devices the caller's environment names. Wherever the program is
// started, it works in the project's folder: tests read data/ there.
class ProgramHome {
public:
    ProgramHome() : folder_(MakeFolder()), owner_(getpid())
    {
        fs::current_path(DRAVOLIS_PROJECT);
        for (const char* name : {"DRAVOLIS_DATA", "DRAVOLIS_BASE", "DRAVOLIS_DISC",
                                 "DRAVOLIS_STICK", "DRAVOLIS_SERIAL", "DRAVOLIS_MODEM"})
            unsetenv(name);
        setenv("DRAVOLIS_HOME", folder_.c_str(), 1);
        setenv("DRAVOLIS_NETWORK", "local", 1);
    }
    ~ProgramHome()
    {
        std::error_code error;
        if (getpid() == owner_) fs::remove_all(folder_, error);
    }

private:
    fs::path folder_;
    pid_t owner_;
} program_home;

}  // namespace

FreshHome::FreshHome() : folder_(MakeFolder()), before_(platform::GetDataRoots())
{
    platform::SetDataRoots({folder_ / "home", folder_ / "own", folder_ / "base", folder_ / "disc"});
}

FreshHome::~FreshHome()
{
    platform::SetDataRoots(before_);
    std::error_code error;
    fs::remove_all(folder_, error);
}

void FreshHome::Put(const std::string& path, std::string_view content) const
{
    fs::create_directories((folder_ / path).parent_path());
    std::ofstream(folder_ / path, std::ios::binary) << content;
}

std::string FreshHome::Get(const std::string& path) const
{
    std::ifstream file(folder_ / path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}
