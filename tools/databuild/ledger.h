// What the data builder made last time, and from what: one text file beside the output folder.
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>

// Tells one state of a file from another. A missing file has its own stamp.
struct Stamp {
    std::int64_t time = 0;
    std::int64_t size = -1;
    friend bool operator==(const Stamp&, const Stamp&) = default;
};
Stamp GetStamp(const std::filesystem::path& file);

using Stamps = std::map<std::string, Stamp>;  // by relative name
bool AreCurrent(const std::filesystem::path& folder, const Stamps& stamps);

struct Ledger {
    struct Entry {
        Stamps sources, outputs;
    };
    std::string maker;  // the builder and the folder of its sources: another one makes all anew
    std::map<std::string, Entry> jobs;
};
Ledger ReadLedger(const std::filesystem::path& file);  // empty when missing or damaged
void WriteLedger(const std::filesystem::path& file, const Ledger& ledger);
