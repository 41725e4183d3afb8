// A place for files that is empty when the test begins and gone when it ends. Every test program
// has one from its start; a test that wants its own roots makes another.
#pragma once

#include <string>
#include <string_view>

#include "platform/files.h"

class FreshHome {
public:
    FreshHome();
    ~FreshHome();
    FreshHome(const FreshHome&) = delete;
    FreshHome& operator=(const FreshHome&) = delete;

    // A file below the folder that holds the roots: "home", "own", "base" and "disc".
    void Put(const std::string& path, std::string_view content) const;
    std::string Get(const std::string& path) const;  // "" for a missing one

    const std::filesystem::path& Folder() const { return folder_; }

private:
    std::filesystem::path folder_;
    platform::DataRoots before_;
};
