// Message boxes, the question for a pilot's name, and the fade-in of texts.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "frontend/ui/fonts.h"

inline constexpr int kMessageFont = kLargeFont, kSmallPrintFont = kFont;
inline constexpr std::size_t kMessageLines = 3;

// Up to three lines and the buttons whose labels are given; without labels an OK. True: OK.
// A message that changes the game of several players cancels the box, and so does closing the
// window.
bool ShowMessageBox(std::string_view line1, std::string_view line2 = {},
                    std::string_view line3 = {}, std::string_view ok_label = {},
                    std::string_view cancel_label = {});
// For use while the session with the other players is being closed: their messages don't cancel.
bool ShowMessageBoxOffline(std::string_view line1, std::string_view line2 = {},
                           std::string_view line3 = {}, std::string_view ok_label = {},
                           std::string_view cancel_label = {});

// Shows lines that are too many for a message box, four to a box, each box with an OK.
void ShowSmallPrint(std::span<const std::string> lines);

// 1 to 12 characters. Cannot be cancelled; empty only when the window is closing.
std::string AskName();

// The texts of the next frames rise from black.
void StartFadeIn(int frames = 20);
void StopFade();
void SuspendFade();  // some parts of a frame may be drawn without it
void ResumeFade();
