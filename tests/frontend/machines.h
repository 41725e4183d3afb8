// Several copies of the whole program, each in a process of its own, which one test plays. Their
// clock and their network are the test's: they stand still until it lets time pass for all of them,
// so the machine's load changes nothing.
#pragma once

#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <string>
#include <sys/types.h>
#include <type_traits>
#include <vector>

#include "support/scripted_devices.h"

class Machines {
public:
    static constexpr std::uint32_t kStep = 20;  // milliseconds; a datagram takes up to one step

    // Each starts on the home screen with a pilot of that name.
    explicit Machines(const std::vector<std::string>& pilots);
    ~Machines();
    Machines(const Machines&) = delete;
    Machines& operator=(const Machines&) = delete;

    void Wait(std::uint32_t milliseconds);
    std::uint32_t GetTime() const { return time_; }  // milliseconds since the start
    void Kill(int machine);                          // it ends without a word
    void CutLine(int machine);                       // it neither sends nor receives from now on
    std::vector<int> GetRunning() const;

    // Calls the function in the machine's process, so it must capture plain values only. It returns
    // nothing, a plain value or a string.
    template <class Function>
    auto On(int machine, Function function)
    {
        using Result = decltype(function());
        static_assert(std::is_trivially_copyable_v<Function>);
        const Call call = [](const char* captures) {
            std::array<char, sizeof(Function)> copy;
            std::memcpy(copy.data(), captures, copy.size());
            const auto there = std::bit_cast<Function>(copy);
            if constexpr (std::is_void_v<Result>)
                return there(), std::string();
            else if constexpr (std::is_same_v<Result, std::string>)
                return there();
            else
                return Pack(there());
        };
        const std::string answer = Ask(machine, call, Pack(function));
        if constexpr (std::is_same_v<Result, std::string>)
            return answer;
        else if constexpr (!std::is_void_v<Result>)
            return Unpack<Result>(answer.data());
    }

    // In a machine's process.
    static ScriptedDevices& GetDevices();

private:
    using Call = std::string (*)(const char* captures);
    struct Process {
        pid_t id;  // 0: it has ended
        int socket;
        bool has_line = true;
    };
    class Inside;

    template <class T>
    static std::string Pack(const T& value)
    {
        return {reinterpret_cast<const char*>(&value), sizeof value};
    }
    template <class T>
    static T Unpack(const char* bytes)
    {
        T value;
        std::memcpy(&value, bytes, sizeof value);
        return value;
    }
    std::string Ask(int machine, Call call, const std::string& captures);
    std::string Hear(int machine);

    std::vector<Process> processes_;
    std::uint32_t time_ = 0;
    std::string letters_;  // sent during the last step
};
