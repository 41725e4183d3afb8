/*
 * Records the state of files as time and size, and keeps these stamps job by job in a text file.
 * ReadLedger takes back what WriteLedger puts out, so both must agree on the order of values in a
 * line and on each job's line standing ahead of its sources and outputs.
 */
#include "ledger.h"

#include <algorithm>
#include <fstream>

namespace fs = std::filesystem;

Stamp GetStamp(const fs::path& file)
{
    // With an error code, a missing file gives the default stamp of size -1 instead of an
    // exception, so a file recorded as missing is current while it stays missing.
    std::error_code missing;
    const auto time = fs::last_write_time(file, missing);
    if (missing) return {};
    const auto size = fs::file_size(file, missing);
    if (missing) return {};
    return {time.time_since_epoch().count(), static_cast<std::int64_t>(size)};
}

bool AreCurrent(const fs::path& folder, const Stamps& stamps)
{
    return std::all_of(stamps.begin(), stamps.end(), [&](const auto& entry) {
        return GetStamp(folder / entry.first) == entry.second;
    });
}

// A line has its kind, its values and last a name, which may hold blanks.
Ledger ReadLedger(const fs::path& file)
{
    std::ifstream in(file);
    Ledger ledger;
    Ledger::Entry* job = nullptr;
    std::string kind, name;
    while (in >> kind) {
        Stamp stamp;
        if (kind == "source" || kind == "output") in >> stamp.time >> stamp.size;
        if (!std::getline(in >> std::ws, name)) return {};
        if (kind == "maker") {
            ledger.maker = name;
        } else if (kind == "job") {
            // The pointer holds while further jobs are added, since a map never moves its entries.
            job = &ledger.jobs[name];
        } else if (job) {
            (kind == "source" ? job->sources : job->outputs)[name] = stamp;
        }
    }
    return ledger;
}

void WriteLedger(const fs::path& file, const Ledger& ledger)
{
    std::ofstream out(file, std::ios::trunc);
    const auto write_stamps = [&](const char* kind, const Stamps& stamps) {
        for (const auto& [name, stamp] : stamps)
            out << kind << ' ' << stamp.time << ' ' << stamp.size << ' ' << name << '\n';
    };
    out << "maker " << ledger.maker << '\n';
    for (const auto& [name, job] : ledger.jobs) {
        out << "job " << name << '\n';
        write_stamps("source", job.sources);
        write_stamps("output", job.outputs);
    }
}
