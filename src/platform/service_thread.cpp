#include "platform/service_thread.h"

#include <poll.h>

namespace platform {

std::jthread StartServiceThread(int handle, std::function<void()> serve)
{
    return std::jthread([handle, serve = std::move(serve)](const std::stop_token& stop) {
        constexpr int kPauseMs = 5;
        while (!stop.stop_requested()) {
            serve();
            pollfd watched{handle, POLLIN, 0};
            poll(&watched, 1, kPauseMs);
            // An unplugged device always counts as ready, so only this pause holds the loop up.
            if (watched.revents & (POLLHUP | POLLERR | POLLNVAL)) poll(nullptr, 0, kPauseMs);
        }
    });
}

}  // namespace platform
