/*
 * Runs one copy of the program per pilot in a forked process and keeps them in step over socket
 * pairs. The test sends either a function's address with its captures, which the machine calls and
 * answers, or a null address with datagrams, which lets the machine run on to its next step. It
 * then hands over what it sent meanwhile, and the test passes that on with the following step.
 * Each order must be matched by one Hear before the next, or answers and datagrams would be mixed
 * up.
 */
#include "machines.h"

#include <algorithm>
#include <deque>
#include <map>
#include <optional>
#include <stdexcept>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

#include "frontend/ui/front_shell.h"
#include "frontend/ui/launch_options.h"
#include "frontend/ui/screen_list.h"
#include "net/network.h"
#include "platform/clock.h"
#include "platform/datagram.h"
#include "platform/sound.h"
#include "profile/pilot_files.h"
#include "support/built_data.h"
#include "support/free_port.h"
#include "world/world.h"

namespace {

void Write(int socket, std::string text)
{
    // The stream keeps no message borders, so the size, without its own bytes, goes first.
    // MSG_NOSIGNAL keeps a send to an ended process from killing this one; the next Read notices
    // the end instead.
    const std::size_t size = text.size();
    text.insert(0, reinterpret_cast<const char*>(&size), sizeof size);
    send(socket, text.data(), text.size(), MSG_NOSIGNAL);
}

// Empty when the other process has ended.
std::optional<std::string> Read(int socket)
{
    std::size_t size = 0;
    if (recv(socket, &size, sizeof size, MSG_WAITALL) != sizeof size) return {};
    std::string text(size, 0);
    // A size of 0 is a whole message, such as the answer of a function that returns nothing, and
    // differs from the empty optional.
    if (size && recv(socket, text.data(), size, MSG_WAITALL) != std::ssize(text)) return {};
    return text;
}

// The head of a datagram on its way.
struct Letter {
    platform::NetAddress from;
    std::uint16_t to;
    std::size_t size;
};

ScriptedDevices* devices;
std::string pilot_name;

}  // namespace

// A machine's own side. The test sends it a function to call, or none and the letters for a step.
class Machines::Inside {
public:
    explicit Inside(int socket) : socket_(socket) {}

    // The program runs inside RunFrontShell, where the clock calls Obey at each step. If the shell
    // returns, the last loop goes on answering until Obey ends the process.
    [[noreturn]] void Play(std::uint32_t head_start, std::uint16_t port)
    {
        flight_clock = {};  // an earlier test of this process may have flown
        home_.emplace();
        home_->Put("home/config2.cfg",
                   "screenres2 0\nwindowsize2 0\nstardensity2 0\nipaddress friend:1\n");
        network.nearby_port = port;
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        platform::SetSoundOutput(platform::SoundDevice::Output::None);
        platform::GetDatagramHooks() = {
            [this](auto& from, auto& to, auto bytes) {
                sent_ += Pack(Letter{from, to.port, bytes.size()});
                sent_.append(bytes.begin(), bytes.end());
            },
            [this](auto& own, auto buffer) { return Receive(own.port, buffer); }};
        // The sleep up to head_start must pass without an order. The first machine starts at 1777,
        // so its first step ends at 1780.
        platform::UseManualClock([this, head_start](std::uint32_t now) {
            if (now > head_start && now % kStep == 0) Obey();
        });
        platform::SleepMs(head_start - platform::NowMs());

        ScriptedDevices own_devices(true);
        devices = &own_devices;
        launch_options.windowed = true;
        RunFrontShell({RunHomeScreen, LeaveHomeScreen, [] {
                           InitFrontEnd();
                           CreatePilot(pilot_name);
                       }});
        for (;;) Obey();
    }

private:
    struct Waiting {
        platform::NetAddress from;
        std::string bytes;
    };

    // Returns when time moves on.
    void Obey()
    {
        // Goes out even when empty, since the test waits for one message per step.
        Write(socket_, std::exchange(sent_, {}));
        while (const auto order = Read(socket_)) {
            const char* rest = order->data() + sizeof(Call);
            // After a fork the code lies at the same addresses in both processes, so the test's
            // function pointer works here.
            const auto call = Unpack<Call>(order->data());
            if (!call) return TakeLetters(rest, order->data() + order->size());
            Write(socket_, call(rest));
        }
        // The test has closed its end. _exit runs no destructors, so the home must go first.
        home_.reset();
        _exit(0);
    }
    void TakeLetters(const char* next, const char* end)
    {
        while (next != end) {
            const auto letter = Unpack<Letter>(next);
            // A letter comes to every machine with a line, its sender too, and the port alone
            // picks the queue.
            waiting_[letter.to].push_back({letter.from, {next + sizeof letter, letter.size}});
            next += sizeof letter + letter.size;
        }
    }
    std::optional<platform::Datagram> Receive(std::uint16_t port, std::span<std::uint8_t> buffer)
    {
        auto& queue = waiting_[port];
        if (queue.empty()) return {};
        const Waiting letter = std::move(queue.front());
        queue.pop_front();
        // A letter longer than the buffer loses its tail, as with UDP.
        const std::size_t size = std::min(letter.bytes.size(), buffer.size());
        std::copy_n(letter.bytes.begin(), size, buffer.begin());
        return platform::Datagram{letter.from, buffer.first(size)};
    }

    int socket_;
    std::optional<BuiltDataHome> home_;
    std::string sent_;
    std::map<std::uint16_t, std::deque<Waiting>> waiting_;  // by port
};

Machines::Machines(const std::vector<std::string>& pilots)
{
    const std::uint16_t port = FindFreePort();
    // No two clocks agree, and so no two machines draw the same numbers by chance.
    std::uint32_t head_start = 1000;
    for (const std::string& name : pilots) {
        head_start += 777;
        int ends[2];
        if (socketpair(AF_UNIX, SOCK_STREAM, 0, ends) != 0) throw std::runtime_error("no sockets");
        processes_.push_back({fork(), ends[0]});
        if (processes_.back().id == 0) {
            // If a machine kept its copies of the test's ends, closing one in the test would no
            // longer end the Read at the other side.
            for (const Process& process : processes_) close(process.socket);
            pilot_name = name;
            Inside(ends[1]).Play(head_start, port);
        }
        close(ends[1]);
    }
    // Waits until each machine has reached its first step; what it sent before that is dropped.
    for (const int machine : GetRunning()) Hear(machine);
}

Machines::~Machines()
{
    for (const int machine : GetRunning()) Kill(machine);
}

void Machines::Wait(std::uint32_t milliseconds)
{
    const std::vector<int> running = GetRunning();
    // Time moves in whole steps, so Wait(30) passes 40 milliseconds. All machines get their orders
    // before the first is heard, so they work side by side.
    for (const std::uint32_t end = time_ + milliseconds; time_ < end; time_ += kStep) {
        const std::string letters = std::exchange(letters_, {});
        for (const int machine : running) {
            const Process& process = processes_[machine];
            // A machine without a line still gets the null call, or its clock would stand still.
            Write(process.socket, Pack(Call{}) + (process.has_line ? letters : ""));
        }
        for (const int machine : running) {
            const std::string sent = Hear(machine);
            if (processes_[machine].has_line) letters_ += sent;
        }
    }
}

void Machines::Kill(int machine)
{
    Process& process = processes_[machine];
    close(process.socket);
    // Must follow the close, which is what makes the machine end. The id of 0 takes it off
    // GetRunning.
    waitpid(std::exchange(process.id, 0), nullptr, 0);
}

void Machines::CutLine(int machine)
{
    processes_[machine].has_line = false;
}

std::vector<int> Machines::GetRunning() const
{
    std::vector<int> running;
    for (int machine = 0; machine < std::ssize(processes_); ++machine)
        if (processes_[machine].id) running.push_back(machine);
    return running;
}

ScriptedDevices& Machines::GetDevices()
{
    return *devices;
}

std::string Machines::Ask(int machine, Call call, const std::string& captures)
{
    Write(processes_[machine].socket, Pack(call) + captures);
    return Hear(machine);
}

std::string Machines::Hear(int machine)
{
    auto answer = Read(processes_[machine].socket);
    if (!answer) throw std::runtime_error("machine " + std::to_string(machine) + " has crashed");
    return std::move(*answer);
}
