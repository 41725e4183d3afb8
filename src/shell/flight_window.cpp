/*
 * Handles the window's events during a flight and lets callers wait without freezing it. Waiting
 * code calls ServiceMessages on each pass, so that an uncovered window is painted again and a
 * closing one is noticed.
 */
#include "shell/flight_window.h"

#include "frontend/ui/front_display.h"
#include "frontend/ui/front_shell.h"
#include "frontend/ui/front_state.h"
#include "net/reports.h"
#include "platform/clock.h"
#include "player/keys.h"
#include "render/flight_display.h"

void ServiceMessages()
{
    while (const auto event = GetMainWindow().Poll()) {
        if (event->kind == platform::EventKind::Close) CloseFrontEnd();
        if (event->kind != platform::EventKind::Expose) continue;
        if (IsFlightDisplayOpen())
            PresentAgain();
        else
            ShowCanvas();
    }
}

bool IsWindowClosed()
{
    return IsFrontEndClosing();
}

bool HasWindowFocus()
{
    return GetMainWindow().Active();
}

std::uint8_t WaitKey()
{
    for (;;) {
        ServiceMessages();
        // A closing window counts as Escape, so that no box goes on waiting for a key.
        if (IsWindowClosed()) return kEscapeKey;
        if (IsKeyPressWaiting()) return TakeKeyPress();
        platform::SleepMs();
    }
}

bool GoOnWaiting()
{
    ServiceMessages();
    return !IsWindowClosed();
}
