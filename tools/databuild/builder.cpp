/*
 * Turns source files into the data of the game and skips work whose results are still current.
 * Each format fills a Plan with jobs; Workshop drops those whose sources and outputs still match
 * the stamps in the ledger, runs the rest on several threads, and then checks and writes their
 * files one job after another. Jobs keep their content in memory until then, so the threads do not
 * touch the tables of names. The ledger is written after that, and a run with complaints deletes
 * no stale files.
 */
#include "builder.h"

#include <algorithm>
#include <atomic>
#include <fstream>
#include <iostream>
#include <map>
#include <optional>
#include <thread>

#include "base/text_lines.h"
#include "platform/hash.h"

namespace fs = std::filesystem;

namespace {

std::optional<Bytes> ReadBytes(const fs::path& file)
{
    std::ifstream in(file, std::ios::binary | std::ios::ate);
    // A directory can be opened as a stream on Linux, so it is ruled out here. It gives nothing,
    // as an unreadable file does, while an empty file gives empty Bytes.
    if (!in || fs::is_directory(file)) return {};
    Bytes content(static_cast<std::size_t>(in.tellg()));
    in.seekg(0);
    if (!in.read(reinterpret_cast<char*>(content.data()), std::ssize(content))) return {};
    return content;
}

// Names the program by a hash of its own file, and the source folder by its full path. When either
// changes, KeepCurrentJobs finds another maker in the ledger and lets the jobs run again.
std::string DescribeMaker(const fs::path& sources)
{
    const std::uint64_t hash = platform::HashBytes(ReadBytes("/proc/self/exe").value_or(Bytes{}));
    return std::to_string(hash) + ' ' + fs::absolute(sources).string();
}

// Content may come from strangers, so no name may lead out of the output folder. Nor may one from
// the ledger: there a blank or a line break can turn a harmless name into another one.
bool IsNameOfOutput(const fs::path& name)
{
    // Compares whole parts of the path, so maps/../x is refused and maps/a..b is not.
    return name.is_relative() && std::ranges::find(name, "..") == name.end();
}

}  // namespace

std::string_view Source::Text() const
{
    return {reinterpret_cast<const char*>(content_->data()), content_->size()};
}

void Source::Complain(int line, std::string what) const
{
    complaints_->push_back({name_, line, std::move(what)});
}

Source SourceReader::Read(const std::string& name)
{
    // The stamp is taken before the content. If the file changes in between, the ledger holds the
    // older stamp and the next run makes the job again; the other way round the change would be
    // missed.
    sources_read_[name] = GetStamp(root_ / name);
    auto content = ReadBytes(root_ / name);
    Source source;
    source.name_ = name;
    source.complaints_ = complaints_;
    source.content_ = std::make_shared<const Bytes>(content.value_or(Bytes{}));
    // Reading goes on with empty content, and the complaint later keeps the job's files from being
    // written.
    if (!content) source.Complain(0, "cannot be read");
    return source;
}

void Job::Write(std::string name, Bytes content)
{
    std::replace(name.begin(), name.end(), '\\', '/');
    files_.emplace_back(std::move(name), std::move(content));
}

bool Plan::Has(const std::string& source) const
{
    return fs::is_regular_file(root_ / source);
}

// The ending must be in lower case, as the names are lowered before the comparison. A missing
// folder gives an empty list, and sorting takes away the chance order of the directory.
std::vector<std::string> Plan::List(const std::string& folder, std::string_view ending) const
{
    std::vector<std::string> names;
    std::error_code missing;
    for (const auto& entry : fs::directory_iterator(root_ / folder, missing))
        if (entry.is_regular_file() &&
            LowerCase(entry.path().filename().string()).ends_with(ending))
            names.push_back(folder + '/' + entry.path().filename().string());
    std::sort(names.begin(), names.end());
    return names;
}

void Plan::Add(std::string name, std::function<void(Job&)> make)
{
    Job job(root_);
    job.name_ = std::move(name);
    job.make_ = std::move(make);
    // What the plan has read so far counts as a source of the job too, so a format must read its
    // tables before it adds the jobs that depend on them.
    job.sources_read_ = sources_read_;
    jobs_.push_back(std::move(job));
}

void Plan::Convert(const std::string& source, const std::string& output,
                   std::function<Bytes(const Source&)> make)
{
    // No source means no job and no complaint; in a run without complaints the output of an
    // earlier run then goes as stale.
    if (!Has(source)) return;
    // Captures copies, because the job runs after this call has returned.
    Add(output, [=](Job& job) { job.Write(output, make(job.Read(source))); });
}

void Plan::Copy(const std::string& source, const std::string& output)
{
    Convert(source, output,
            [](const Source& read) { return Bytes(read.Content().begin(), read.Content().end()); });
}

std::string GetStem(std::string_view file)
{
    // Without a folder find_last_of gives npos, and adding 1 wraps it to 0, so nothing is cut off.
    // The name maps/a.b.txt gives a.b.
    file.remove_prefix(file.find_last_of("/\\") + 1);
    return std::string(file.substr(0, file.rfind('.')));
}

// One run of the builder.
class Workshop {
public:
    Workshop(fs::path sources, fs::path output)
        : sources_(std::move(sources)),
          output_(std::move(output)),
          ledger_file_(output_.string() + ".ledger"),
          old_(ReadLedger(ledger_file_))
    {
        new_.maker = DescribeMaker(sources_);
    }

    int Run(std::span<const Format> formats)
    {
        for (Format format : formats) PlanFormat(format);
        KeepCurrentJobs();
        RunJobs();
        for (Job& job : jobs_) FinishJob(job);
        if (complaints_.empty()) {
            RemoveStaleFiles();
        } else {
            KeepOutdatedJobs();
        }
        WriteLedger(ledger_file_, new_);
        return Report();
    }

private:
    void PlanFormat(Format format)
    {
        Plan plan(sources_);
        format(plan);
        TakeComplaints(*plan.complaints_);
        if (!plan.complaints_->empty()) return;  // the jobs would work with wrong tables
        std::move(plan.jobs_.begin(), plan.jobs_.end(), std::back_inserter(jobs_));
    }

    // Moves the entries of jobs with nothing to do into the new ledger.
    void KeepCurrentJobs()
    {
        if (old_.maker != new_.maker) return;
        std::erase_if(jobs_, [this](const Job& job) {
            const auto entry = old_.jobs.find(job.name_);
            // Outputs count too, so a file that was deleted or changed is made again.
            if (entry == old_.jobs.end() || !AreCurrent(sources_, entry->second.sources) ||
                !AreCurrent(output_, entry->second.outputs))
                return false;
            // Claimed as if made now, so that no other job can take the name and RemoveStaleFiles
            // leaves the file.
            for (const auto& [name, stamp] : entry->second.outputs) ClaimName(job.name_, name);
            // Moving the entry leaves in old_ just the jobs that are gone or must run again, which
            // the last steps of Run go by.
            new_.jobs.insert(old_.jobs.extract(entry));
            return true;
        });
    }

    void RunJobs()
    {
        std::atomic<std::size_t> next = 0;
        const auto work = [&] {
            for (std::size_t i; (i = next++) < jobs_.size();) {
                // An exception that left a helper thread would end the program, so it becomes a
                // complaint of the job.
                try {
                    jobs_[i].make_(jobs_[i]);
                } catch (const std::exception& error) {
                    jobs_[i].complaints_->push_back({jobs_[i].name_, 0, error.what()});
                }
            }
        };
        // Declared after next and work, so its destructor joins the threads while both still
        // exist.
        std::vector<std::jthread> helpers;
        // The call may give 0, hence the 1. This thread works too: 8 hands and 3 jobs make 2
        // helpers.
        const std::size_t hands = std::max(1u, std::thread::hardware_concurrency());
        while (helpers.size() + 1 < std::min(hands, jobs_.size())) helpers.emplace_back(work);
        work();
    }

    // Runs on one thread after the jobs are done, so the tables of names need no lock. The names
    // are checked before the first write: a job with a complaint writes none of its files.
    void FinishJob(Job& job)
    {
        for (const auto& [name, content] : job.files_)
            if (!IsNameOfOutput(name))
                job.complaints_->push_back({name, 0, "is no name for a file of the game"});
            else if (!ClaimName(job.name_, name))
                job.complaints_->push_back(
                    {name, 0, "is made twice, or its folder has two spellings"});
        TakeComplaints(*job.complaints_);
        if (!job.complaints_->empty()) return;

        Ledger::Entry entry{std::move(job.sources_read_), {}};
        for (const auto& [name, content] : job.files_) {
            WriteOutput(output_ / name, content);
            entry.outputs[name] = GetStamp(output_ / name);
        }
        new_.jobs[job.name_] = std::move(entry);
    }

    // The game finds files in any letter case, so no two may differ in that alone.
    bool ClaimName(const std::string& job, const std::string& name)
    {
        const std::string folder = fs::path(name).parent_path().string();
        // The first spelling of a folder holds: after maps/a.txt, Maps/b.txt fails here and
        // maps/A.TXT in the second half.
        return folders_.emplace(LowerCase(folder), folder).first->second == folder &&
               makers_.emplace(LowerCase(name), job).second;
    }

    // A file that stays equal keeps its time: the game makes its own files again from newer ones.
    void WriteOutput(const fs::path& file, const Bytes& content)
    {
        // A missing file reads as nothing, not as empty Bytes, so an empty output is still
        // created.
        if (ReadBytes(file) == content) return;
        std::error_code told_by_the_stream;
        fs::create_directories(file.parent_path(), told_by_the_stream);
        std::ofstream out(file, std::ios::binary | std::ios::trunc);
        out.write(reinterpret_cast<const char*>(content.data()), std::ssize(content));
        // Flushing brings a full disk to light here; the destructor of the stream would not tell
        // of it.
        if (!out.flush()) complaints_.push_back({file.string(), 0, "cannot be written"});
        ++files_written_;
    }

    void RemoveStaleFiles()
    {
        for (const auto& [job, entry] : old_.jobs)
            for (const auto& [name, stamp] : entry.outputs)
                if (IsNameOfOutput(name) && !makers_.contains(LowerCase(name))) {
                    std::error_code not_empty;
                    fs::remove(output_ / name, not_empty);
                    // Removes the folder if it is empty now; otherwise the call fails and its
                    // error is dropped.
                    fs::remove((output_ / name).parent_path(), not_empty);
                }
    }

    // What a failed job would have made is not known, so its old files may still be needed. They
    // are remembered with a stamp that no file has.
    void KeepOutdatedJobs()
    {
        for (auto& [job, entry] : old_.jobs)
            for (auto& [name, stamp] : entry.outputs) stamp = {-1, -1};
        // An entry without outputs has no stamp to spoil and could pass as current next time, so
        // it is dropped.
        std::erase_if(old_.jobs, [](const auto& job) { return job.second.outputs.empty(); });
        // Entries that new_ already has are left alone by merge, so jobs done in this run keep
        // their new stamps.
        new_.jobs.merge(old_.jobs);
    }

    void TakeComplaints(const Complaints& complaints)
    {
        complaints_.insert(complaints_.end(), complaints.begin(), complaints.end());
    }

    int Report() const
    {
        for (const auto& [source, line, what] : complaints_) {
            const fs::path file =
                fs::exists(sources_ / source) ? sources_ / source : fs::path(source);
            // With a line the place reads a.txt:12, without one just a.txt.
            std::cerr << file.string() << (line ? ':' + std::to_string(line) : "") << ": " << what
                      << '\n';
        }
        if (files_written_) std::cout << "data: " << files_written_ << " files written\n";
        return complaints_.empty() ? 0 : 1;
    }

    // The order matters, as members are initialised in it: ledger_file_ is made from output_, and
    // old_ is read from ledger_file_.
    fs::path sources_, output_, ledger_file_;
    Ledger old_, new_;
    std::vector<Job> jobs_;
    Complaints complaints_;
    std::map<std::string, std::string> folders_, makers_;  // by lower-case name
    int files_written_ = 0;
};

int BuildData(const fs::path& sources, const fs::path& output, std::span<const Format> formats)
{
    return Workshop(sources, output).Run(formats);
}
