// Message boxes, the question for a pilot's name, and the fade-in of texts.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "frontend/ui/fonts.h"

inline constexpr int kMessageFont = kLargeFont, kSmallPrintFont = kFont;
inline constexpr std::size_t kMessageLines = 3;

// Shows up to three lines and the buttons whose labels are given, or an OK without labels. Returns
// true for OK. A message that changes the game of several players cancels the box, and so does
// closing the window.
bool ShowMessageBox(std::string_view line1, std::string_view line2 = {},
                    std::string_view line3 = {}, std::string_view ok_label = {},
                    std::string_view cancel_label = {});
// The other players' messages do not cancel this box. It is for use while the session is closing.
bool ShowMessageBoxOffline(std::string_view line1, std::string_view line2 = {},
                           std::string_view line3 = {}, std::string_view ok_label = {},
                           std::string_view cancel_label = {});

// Shows lines that are too many for a message box, four to a box, each box with an OK.
void ShowSmallPrint(std::span<const std::string> lines);

// The question for a name in the middle of a screen, over a field and a button.
struct NameQuestion {
    int question, button;  // texts
    std::size_t capacity;  // as DoEditField takes it
    bool (*accepts)(char);
};
// Shows the backdrop with this named bitmap, and puts the pointer on the button.
void OpenNameQuestion(std::string_view bitmap);
// Returns true when the name is given: by the button, Tab or Enter.
bool DoNameQuestion(const NameQuestion& question, std::string& name);

// Asks for a name of 1 to 12 characters. It cannot be cancelled, and is empty only when the window
// is closing.
std::string AskName();

// The texts of the next frames rise from black.
void StartFadeIn(int frames = 20);
void StopFade();
// What is drawn between this and ResumeFade does not fade.
void SuspendFade();
void ResumeFade();
