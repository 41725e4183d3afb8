// The frame of the data builder. A format is one .cpp file of this folder with one function that
// adds jobs to the plan; it stands in the table in main.cpp.
//
// Planning happens on every run, so it only looks which sources there are and reads short tables. A
// job runs again when a file has changed that it or its format's planning read last time, so what
// it writes must depend on nothing else. Jobs run side by side.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "ledger.h"

using Bytes = std::vector<std::uint8_t>;

struct Complaint {
    std::string source;
    int line;  // 0: the file as a whole
    std::string what;
};
using Complaints = std::vector<Complaint>;

// A source file that was read, and where to say what is wrong with it. After a complaint nothing
// of the job is written, so readers can go on and find the next fault.
class Source {
public:
    std::span<const std::uint8_t> Content() const { return *content_; }
    std::string_view Text() const;
    void Complain(int line, std::string what) const;

private:
    friend class SourceReader;
    std::string name_;
    std::shared_ptr<const Bytes> content_;
    std::shared_ptr<Complaints> complaints_;
};

// Names of sources are relative to the folder of the sources, with slashes.
class SourceReader {
public:
    Source Read(const std::string& name);  // an empty one, with a complaint, when there is none

protected:
    explicit SourceReader(std::filesystem::path root) : root_(std::move(root)) {}

    std::filesystem::path root_;
    Stamps sources_read_;
    std::shared_ptr<Complaints> complaints_ = std::make_shared<Complaints>();
};

class Job : public SourceReader {
public:
    // Adds an output file. `name` is as the game asks for it, with slashes or backslashes.
    void Write(std::string name, Bytes content);

private:
    friend class Plan;
    friend class Workshop;
    explicit Job(std::filesystem::path root) : SourceReader(std::move(root)) {}

    std::string name_;
    std::function<void(Job&)> make_;
    std::vector<std::pair<std::string, Bytes>> files_;
};

class Plan : public SourceReader {
public:
    bool Has(const std::string& source) const;
    // Returns the sorted files of a folder with this ending in any letter case (any, if empty),
    // without those of folders in it.
    std::vector<std::string> List(const std::string& folder, std::string_view ending) const;

    // The name tells the jobs apart: that of the file which the job writes, if it writes one.
    void Add(std::string name, std::function<void(Job&)> make);
    // Adds a job that makes one file from one source, unless there is no such source.
    void Convert(const std::string& source, const std::string& output,
                 std::function<Bytes(const Source&)> make);
    void Copy(const std::string& source, const std::string& output);

private:
    friend class Workshop;
    explicit Plan(std::filesystem::path root) : SourceReader(std::move(root)) {}

    std::vector<Job> jobs_;
};

// Returns the name of a file without its folder and its ending.
std::string GetStem(std::string_view file);

using Format = void (*)(Plan&);

// Brings the output folder up to date and returns the program's exit status. Complaints go to the
// standard error stream as "file:line: what is wrong".
int BuildData(const std::filesystem::path& sources, const std::filesystem::path& output,
              std::span<const Format> formats);
