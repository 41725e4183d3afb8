// All craft with their figures, as a popup over any screen that has the menu bar.
#pragma once

bool RunCraftReviewScreen(int frame);
void CloseCraftReview();
