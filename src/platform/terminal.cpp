/*
 * Opens a serial port, makes it pass raw bytes, and moves them without blocking. Open turns a path
 * into a device number and rejects consoles by it before it opens the device; SetUp then locks the
 * handle and returns the earlier settings. These stay with the Terminal until its destructor puts
 * them back.
 */
#include "platform/terminal.h"

#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <fstream>
#include <linux/major.h>
#include <string>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <termios.h>
#include <unistd.h>

#include "platform/datagram.h"

namespace platform {
namespace {

std::string FindDevice(TerminalUse use)
{
    constexpr int kMostAdapters = 32;
    const bool modem = use == TerminalUse::Modem;
    const char* named = std::getenv(modem ? "DRAVOLIS_MODEM" : "DRAVOLIS_SERIAL");
    if (named && *named) return named;
    // When IsKeptLocal holds, no path is tried; the empty path that results fails in stat, and
    // Open returns null.
    for (int number = 0; number < kMostAdapters && !IsKeptLocal(); ++number) {
        const std::string path = (modem ? "/dev/ttyACM" : "/dev/ttyUSB") + std::to_string(number);
        if (access(path.c_str(), F_OK) == 0) return path;
    }
    return {};
}

std::optional<dev_t> FindDeviceNumber(const std::string& path)
{
    struct stat status;
    if (stat(path.c_str(), &status) != 0 || !S_ISCHR(status.st_mode)) return std::nullopt;
    return status.st_rdev;
}

// Setting a console up for the game would disturb whoever reads it.
bool IsConsole(dev_t device)
{
    constexpr unsigned kFirstSerialPort = 64;  // the screens' consoles come before it
    // The first serial port, ttyS0, is major 4, minor 64: it passes this test and is refused only
    // when the list below names it.
    if (major(device) == TTYAUX_MAJOR ||
        (major(device) == TTY_MAJOR && minor(device) < kFirstSerialPort))
        return true;
    std::ifstream active("/sys/class/tty/console/active");
    for (std::string name; active >> name;)
        if (FindDeviceNumber("/dev/" + name) == device) return true;
    return false;
}

// Returns what was set before, or nothing when the handle is no terminal or is in use.
std::optional<termios> SetUp(int handle, TerminalUse use)
{
    termios mode;
    if (flock(handle, LOCK_EX | LOCK_NB) != 0 || tcgetattr(handle, &mode) != 0) return {};
    const termios before = mode;
    cfmakeraw(&mode);
    mode.c_iflag &= ~static_cast<tcflag_t>(IXOFF | IXANY);
    // Assigning the flags drops parity, a second stop bit and the old speed bits, so the speed
    // must be set afterwards.
    mode.c_cflag = CS8 | CREAD | CLOCAL | HUPCL | (use == TerminalUse::Modem ? CRTSCTS : 0);
    if (cfsetspeed(&mode, B115200) != 0 || tcsetattr(handle, TCSANOW, &mode) != 0 ||
        tcflush(handle, TCIFLUSH) != 0)
        return {};
    return before;
}

}  // namespace

std::unique_ptr<Terminal> Terminal::Open(TerminalUse use)
{
    const std::string path = FindDevice(use);
    const auto device = FindDeviceNumber(path);
    if (!device || IsConsole(*device)) return nullptr;
    // Without O_NONBLOCK, open could wait for a carrier; without O_NOCTTY, the port could become
    // the program's controlling terminal.
    const int handle = open(path.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    if (handle < 0) return nullptr;
    if (const auto before = SetUp(handle, use))
        return std::unique_ptr<Terminal>(new Terminal(handle, *before));
    close(handle);
    return nullptr;
}

Terminal::Terminal(int handle, const termios& before)
    : handle_(handle), before_(std::make_unique<termios>(before))
{
}

Terminal::~Terminal()
{
    constexpr int kReady = TIOCM_DTR;
    // Closing would wait half a minute for bytes that cannot leave.
    if (!IsAllSent()) tcflush(handle_, TCOFLUSH);
    // The earlier settings may lack HUPCL, and then close alone would leave the line up.
    ioctl(handle_, TIOCMBIC, &kReady);
    tcsetattr(handle_, TCSANOW, before_.get());
    close(handle_);
}

std::optional<std::size_t> Terminal::Read(std::span<std::uint8_t> buffer) const
{
    const ssize_t size = read(handle_, buffer.data(), buffer.size());
    if (size > 0) return size;
    if (size < 0 && (errno == EAGAIN || errno == EINTR)) return 0;
    return std::nullopt;
}

bool Terminal::Write(std::span<const std::uint8_t> bytes) const
{
    // A short write has already queued its first part, so false does not mean that nothing goes
    // out.
    return write(handle_, bytes.data(), bytes.size()) == std::ssize(bytes);
}

bool Terminal::IsAllSent() const
{
    int waiting = 0;
    // A failed query counts as sent, so a device that is gone keeps nobody waiting.
    return ioctl(handle_, TIOCOUTQ, &waiting) != 0 || waiting == 0;
}

}  // namespace platform
