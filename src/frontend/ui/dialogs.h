// Message boxes, the question for a pilot's name, and the fade-in of texts.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "frontend/ui/fonts.h"

inline constexpr int kMessageFont = kLargeFont, kSmallPrintFont = kFont;
inline constexpr std::size_t kMessageLines = 3;

// Shows up to three lines and the buttons that get a tooltip, or a plain OK when none does.
// Returns true for OK. The box counts as cancelled when another player changes the game that the
// screen below belongs to, and when the window is closed.
bool ShowMessageBox(std::string_view line1, std::string_view line2 = {},
                    std::string_view line3 = {}, std::string_view ok_tooltip = {},
                    std::string_view cancel_tooltip = {});
// No other player cancels this box. It is for use while the session is closing.
bool ShowMessageBoxOffline(std::string_view line1, std::string_view line2 = {},
                           std::string_view line3 = {}, std::string_view ok_tooltip = {},
                           std::string_view cancel_tooltip = {});

// Shows lines that are too many for a message box, four to a box, each box with an OK.
void ShowSmallPrint(std::span<const std::string> lines);

// The question for a name in the middle of a screen, with a field and a button below it.
struct NameQuestion {
    int question, button;  // numbers of texts
    std::size_t capacity;  // one more than the characters that a name may have
    bool (*accepts)(char);
};
// Draws the backdrop from this bitmap, and puts the pointer on the button.
void OpenNameQuestion(std::string_view bitmap);
// Returns true when the name is given: by the button, Tab or Enter.
bool DoNameQuestion(const NameQuestion& question, std::string& name);

// Asks for a new pilot's name until it has one. Returns an empty one only when the window is
// closing.
std::string AskPilotName();

// The texts of the next frames rise from black. Pictures do not fade.
void StartFadeIn(int frames = 20);
void StopFade();
// What is drawn between this and ResumeFade does not fade.
void SuspendFade();
void ResumeFade();
