#include "platform/instance.h"

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstddef>
#include <cstdio>
#include <filesystem>
#include <pthread.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include "platform/clock.h"

namespace platform {
namespace {

int held_socket = -1;
std::vector<std::string> restart_arguments;

struct Address {
    sockaddr_un data{};
    socklen_t size = 0;
    const sockaddr* Get() const { return reinterpret_cast<const sockaddr*>(&data); }
};

// Makes an abstract address, which begins with a zero byte and goes away with the process. A name
// that is too long keeps its end, where paths differ.
Address MakeAddress(const std::string& name)
{
    Address address;
    address.data.sun_family = AF_UNIX;
    const std::size_t room = sizeof address.data.sun_path - 1;
    const std::string user = std::to_string(getuid()) + ':';
    const std::string tail = name.substr(name.size() - std::min(name.size(), room - user.size()));
    const std::string whole = user + tail;
    std::ranges::copy(whole, address.data.sun_path + 1);
    address.size = static_cast<socklen_t>(offsetof(sockaddr_un, sun_path) + 1 + whole.size());
    return address;
}

// The system's message boxes run in a separate process, which must neither hold the name nor
// outlive this one.
void DependOnParent()
{
    EndInstance();
    prctl(PR_SET_PDEATHSIG, SIGKILL);
}

}  // namespace

bool BeginInstance(const std::string& name)
{
    if (IsClockManual()) return true;
    const Address address = MakeAddress(name);
    const int own = socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    if (own < 0) return true;
    [[maybe_unused]] static const int once = pthread_atfork(nullptr, nullptr, DependOnParent);
    // The other copy may be ending: its music fades for two seconds, and then its name is free.
    constexpr int kTries = 30, kPause = 100;
    bool is_other_asked = false;
    for (int i = 0; i < kTries; ++i) {
        if (bind(own, address.Get(), address.size) == 0) {
            if (held_socket >= 0) close(held_socket);
            held_socket = own;
            return true;
        }
        if (errno != EADDRINUSE) break;
        if (!is_other_asked)
            is_other_asked = sendto(own, "r", 1, 0, address.Get(), address.size) == 1;
        SleepMs(kPause);
    }
    close(own);
    return !is_other_asked;
}

void EndInstance()
{
    if (held_socket >= 0) close(held_socket);
    held_socket = -1;
}

bool TakeRaiseRequest()
{
    char request;
    return held_socket >= 0 && recv(held_socket, &request, 1, 0) == 1;
}

void AskForRestart(std::vector<std::string> arguments)
{
    restart_arguments = std::move(arguments);
}

bool IsRestartAsked()
{
    return !restart_arguments.empty();
}

void Restart()
{
    std::error_code unread;
    std::string self = std::filesystem::read_symlink("/proc/self/exe", unread);
    std::vector<char*> words{self.data()};
    for (std::string& argument : restart_arguments) words.push_back(argument.data());
    words.push_back(nullptr);
    execv(self.c_str(), words.data());
    std::perror("Dravolis: cannot start again");
}

}  // namespace platform
