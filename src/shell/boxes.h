// The flight engine's own boxes, drawn over whatever the view shows. Each leaves the text state,
// the draw target and the pixels as it found them.
#pragma once

#include <cstdint>
#include <string_view>

bool CanShowFlightBoxes();  // false until the flight has its fonts

// Both return the key that was pressed; R retries and F gives up.
std::uint8_t ShowRetryFailBox(std::string_view file_name, std::string_view fault);
std::uint8_t ShowFlightMessageBox(std::string_view text);

// The bar fills and starts again in another colour, as nobody knows how much is to be loaded.
// StepLoadingBar (world/reports.h) redraws it seldom enough to keep loading quick.
void StartLoadingBar();
void FinishLoadingBar();  // draws the bar full

// The wait box shows while other machines are waited for.
void OpenWaitBox();
enum class WaitBoxLine { Heading = 1, Status = 3 };  // the heading draws the box with its border
void ShowWaitBoxText(WaitBoxLine line, std::string_view text, int color);
void CloseWaitBox();
