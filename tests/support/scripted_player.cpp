/*
 * Runs a program inside this process under a script and collects what it showed, played and said.
 * The output folder is locked and cleared first, then the player's folder is set up, and then a
 * ScriptedPlayer takes over the clock, the window hooks and the sound. From then on the manual
 * clock drives everything: each tick runs the actions that are due and mixes a millisecond of
 * sound. When the program has ended, the messages and expectations are checked, and whatever went
 * wrong is returned as faults in the ScriptedRun.
 */
#include "support/scripted_player.h"

#include <SDL.h>
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <fcntl.h>
#include <fstream>
#include <iostream>
#include <sstream>
#include <stdexcept>
#include <sys/file.h>
#include <unistd.h>

#include "platform/clock.h"
#include "platform/files.h"
#include "platform/sound.h"
#include "platform/window.h"
#include "support/script.h"

namespace fs = std::filesystem;

namespace {

constexpr std::uint32_t kRate = 44100;
constexpr std::uint32_t kPatienceMs = 30'000;  // for the program to end after its last action

// Thrown through the program when it doesn't end.
struct StillRunning {};

void WriteWaveFile(std::span<const std::int16_t> stereo, const fs::path& path)
{
    std::ofstream file(path, std::ios::binary);
    // Lowest byte first, as WAVE files want it: 44100 in 4 bytes is 44 AC 00 00 in hexadecimal.
    auto put = [&](std::uint32_t number, int bytes) {
        for (; bytes; --bytes, number >>= 8) file.put(static_cast<char>(number));
    };
    const auto size = static_cast<std::uint32_t>(stereo.size_bytes());
    file << "RIFF";
    // 36 is 4 bytes for "WAVE", 24 for the format chunk with its header and 8 for the header of
    // the data.
    put(36 + size, 4);  // what follows
    file << "WAVEfmt ";
    put(16, 4);         // bytes of this chunk
    put(1, 2);          // PCM
    put(2, 2);          // channels
    put(kRate, 4);      // frames a second
    put(kRate * 4, 4);  // bytes a second
    put(4, 2);          // bytes of a frame
    put(16, 2);         // bits of a sample
    file << "data";
    put(size, 4);
    // The samples go out as they lie in memory, which fits the format on a little-endian machine.
    file.write(reinterpret_cast<const char*>(stereo.data()), size);
}

// Makes a second run with the same output folder wait: the tests of two builds share theirs.
class OutputLock {
public:
    // Locks the folder itself rather than a file in it, so the folder must exist by now.
    explicit OutputLock(const fs::path& output)
        : folder_(open(output.c_str(), O_RDONLY | O_CLOEXEC))
    {
        flock(folder_, LOCK_EX);
    }
    ~OutputLock()
    {
        flock(folder_, LOCK_UN);  // also for processes that the program has started
        close(folder_);
    }
    OutputLock(const OutputLock&) = delete;
    OutputLock& operator=(const OutputLock&) = delete;

private:
    int folder_;
};

// While this lives, the program sees a new player's folder and its own data, no base game and no
// disc. Programs that it starts use the same folder.
class PlayersFolder {
public:
    // The old roots are saved before anything changes: the program's own data is taken from them,
    // and the destructor puts them back.
    PlayersFolder(const Script& script, const fs::path& folder) : before_(platform::GetDataRoots())
    {
        fs::remove_all(folder);
        fs::create_directories(folder);
        setenv("DRAVOLIS_HOME", folder.c_str(), 1);
        setenv("DRAVOLIS_NETWORK", "local", 1);  // and so it stays
        platform::SetDataRoots({folder, before_.own, {}, {}});
        for (const auto& [file, name] : script.files) {
            // Copying doesn't make missing parent folders, and NAME may lie in one.
            fs::create_directories((folder / name).parent_path());
            fs::copy(script.folder / file, folder / name, fs::copy_options::recursive);
        }
    }
    ~PlayersFolder()
    {
        setenv("DRAVOLIS_HOME", before_.writable.c_str(), 1);
        platform::SetDataRoots(before_);
    }
    PlayersFolder(const PlayersFolder&) = delete;
    PlayersFolder& operator=(const PlayersFolder&) = delete;

private:
    platform::DataRoots before_;
};

class ScriptedPlayer {
public:
    ScriptedPlayer(const Script& script, const fs::path& output, const ScriptedHand& hand);
    ~ScriptedPlayer();
    ScriptedRun Play(const ScriptedProgram& program);

private:
    void Tick(std::uint32_t now);
    void TakePicture(const std::string& name);
    void Fail(int line, const std::string& reason);
    void CheckMessages();

    // The script and the hand are only referred to and must outlive the player.
    const Script& script_;
    fs::path output_;
    const ScriptedHand& hand_;
    // Must stand before stage_, which refers to it: members are initialized in the order of their
    // declaration.
    ScriptedDevices devices_;
    Stage stage_;
    // A copy, because Tick moves the times of repeated actions on.
    std::vector<ScriptAction> actions_;
    std::uint32_t start_ = 0, end_ = 0;  // end: of the script
    ScreenPicture screen_;
    ScriptedRun run_;
};

ScriptedPlayer::ScriptedPlayer(const Script& script, const fs::path& output,
                               const ScriptedHand& hand)
    : script_(script),
      output_(output),
      hand_(hand),
      devices_(script.with_stick),
      stage_{devices_, [this](const std::string& name) { TakePicture(name); }, 0},
      actions_(script.actions)
{
    // A repeated action counts with its first time only, so it can't put off the end.
    for (const ScriptAction& action : actions_) end_ = std::max(end_, action.at);
    // The override priority wins even over a video driver set in the environment.
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "dummy", SDL_HINT_OVERRIDE);
    platform::CloseSoundDevice();
    platform::SetSoundOutput(platform::SoundDevice::Output::None);
    platform::GetWindowHooks() = {
        [this](const std::uint16_t* pixels, int width, int height) {
            screen_.width = width;
            screen_.height = height;
            // Copied, so that a picture can be taken at any time after the frame was shown.
            screen_.pixels.assign(pixels, pixels + std::ptrdiff_t{width} * height);
        },
        [this](const std::string& text) {
            std::cerr << script_.name << ": message box: " << text << '\n';
            run_.messages.push_back(text);
        }};
    platform::UseManualClock([this](std::uint32_t now) { Tick(now); });
    // Read after the switch to the manual clock, since Tick subtracts it from that clock's times.
    start_ = platform::NowMs();
}

// The clock and the hooks hold callbacks into this object, so they must be let go before it dies.
ScriptedPlayer::~ScriptedPlayer()
{
    platform::UseSystemClock();
    platform::GetWindowHooks() = {};
    platform::CloseSoundDevice();
}

void ScriptedPlayer::Tick(std::uint32_t now)
{
    const bool script_waits = hand_ && hand_(devices_);
    // If 500 - 100 made the script's time 400, a waiting tick at 501 moves the start to 101 and
    // the time is 400 again.
    if (script_waits) ++start_;  // so the script's time stands still
    stage_.now = run_.milliseconds = now - start_;
    for (ScriptAction& action : actions_) {
        // While the script waits, its time repeats, and without the first test an action that has
        // just run would run again. The second asks for the exact millisecond, so it counts on a
        // tick for each one.
        if (script_waits || action.at != run_.milliseconds) continue;
        action.run(stage_);
        // With a period of 0 the time stays behind, and the action doesn't come up again.
        action.at += action.period;
    }

    // A millisecond is 44.1 frames of sound.
    const std::size_t heard = run_.sound.size();
    // Nine ticks of 44 frames and one of 45 make 441 in 10 ms. A frame is two samples. This goes
    // by the clock, so sound runs on while the script waits.
    run_.sound.resize(heard + (now % 10 ? 44 : 45) * 2);
    platform::GetSoundDevice().Mix(std::span(run_.sound).subspan(heard));

    // StillRunning is no std::exception, so handlers for those let it through to Play.
    if (run_.milliseconds > end_ + kPatienceMs) throw StillRunning();
}

void ScriptedPlayer::TakePicture(const std::string& name)
{
    // No frame has been shown yet. The exception passes up through the program, and Play makes a
    // fault of it.
    if (screen_.pixels.empty())
        throw std::runtime_error("there is nothing to take the picture " + name + " of");
    WritePng(screen_, output_ / (name + ".png"));
    // Kept in memory for the expectations too. A second picture of the same name replaces the
    // first.
    run_.pictures[name] = screen_;
}

void ScriptedPlayer::Fail(int line, const std::string& reason)
{
    run_.faults.push_back(script_.name + ':' + std::to_string(line) + ": " + reason);
}

ScriptedRun ScriptedPlayer::Play(const ScriptedProgram& program)
{
    try {
        // The clock isn't set back between starts, so the script's times run on through all of
        // them. An exception skips the remaining starts, but not the checks below.
        for (const auto& arguments : script_.starts) {
            run_.exit_status = program(arguments);
            if (run_.exit_status != script_.expected_exit)
                Fail(0, "the program ended with " + std::to_string(run_.exit_status));
        }
    } catch (const std::exception& error) {
        Fail(0, std::string("the program failed: ") + error.what());
    } catch (const StillRunning&) {
        Fail(0, "the program goes on after the end of the script");
    }
    // Finds single actions whose time never came. Repeated ones are left out, as their next time
    // normally lies ahead.
    for (const ScriptAction& action : actions_)
        if (action.line && !action.period && action.at > run_.milliseconds)
            Fail(action.line, "the program had already ended");
    CheckMessages();
    for (const ScriptExpectation& expectation : script_.expectations)
        if (const std::string reason = expectation.check(run_); !reason.empty())
            Fail(expectation.line, reason);
    WriteWaveFile(run_.sound, output_ / "sound.wav");
    // A member isn't moved without being told. It leaves run_ spent, so a player plays once.
    return std::move(run_);
}

void ScriptedPlayer::CheckMessages()
{
    // A copy to cross off from: each expected text answers for one box. With "full" expected once,
    // a second "Disk full" box is a fault.
    auto missing = script_.expected_messages;
    for (const std::string& message : run_.messages) {
        const auto expected = std::ranges::find_if(
            missing, [&](const std::string& part) { return message.find(part) != message.npos; });
        if (expected != missing.end())
            missing.erase(expected);
        else
            Fail(0, "nobody expected the message box \"" + message + '"');
    }
    for (const std::string& part : missing) Fail(0, "no message box said \"" + part + '"');
}

void RemoveLastRun(const fs::path& output)
{
    for (const auto& entry : fs::directory_iterator(output))
        if (entry.path().extension() == ".png" || entry.path().filename() == "sound.wav")
            fs::remove(entry.path());
}

ScriptedRun Play(const Script& script, const fs::path& output, const ScriptedProgram& program,
                 const ScriptedHand& hand = {})
{
    // The lock needs the folder, and clearing must wait for the lock, or it would delete the
    // pictures of a run still going on. At the end the player goes first, then the player's
    // folder, and the lock last.
    fs::create_directories(output);
    const OutputLock lock(output);
    RemoveLastRun(output);
    const PlayersFolder folder(script, fs::absolute(output) / "home");
    return ScriptedPlayer(script, output, hand).Play(program);
}

}  // namespace

// The root mean square of one side's samples, in sample units.
double ScriptedRun::Loudness(std::uint32_t from_ms, std::uint32_t to_ms, int side) const
{
    const auto find_frame = [this](std::size_t ms) {
        // 1500 ms is frame 66150. Times past the end of the sound are cut to its last frame. With
        // a 64-bit size_t the product can't overflow, as 32 bits would after some 97 seconds.
        return std::min(ms * kRate / 1000, sound.size() / 2);
    };
    const std::size_t first = find_frame(from_ms), last = find_frame(to_ms);
    double sum = 0;
    for (std::size_t frame = first; frame < last; ++frame) {
        const double sample = sound[frame * 2 + static_cast<std::size_t>(side)];
        sum += sample * sample;
    }
    // An empty stretch, or one wholly after the end, counts as silence instead of dividing by
    // zero.
    return last > first ? std::sqrt(sum / static_cast<double>(last - first)) : 0;
}

void PutPlayersFile(std::string_view name, std::string_view text)
{
    platform::WriteFile(name, {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

ScriptedRun PlayScript(const fs::path& script, const fs::path& output,
                       const ScriptedProgram& program)
{
    std::ifstream file(script);
    if (!file) throw std::runtime_error("cannot read " + script.string());
    std::ostringstream text;
    text << file.rdbuf();
    // The script is read before Play touches the output folder, so one that can't be read leaves
    // the last run's files in place.
    return Play(ReadScript(text.str(), script.string(), script.parent_path()), output, program);
}

ScriptedRun PlayScriptText(std::string_view text, const fs::path& output,
                           const ScriptedProgram& program, const ScriptedHand& hand)
{
    // A bare text has no folder of its own, so the files it uses are looked for in the current
    // one.
    return Play(ReadScript(text, "script", fs::current_path()), output, program, hand);
}
