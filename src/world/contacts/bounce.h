// Two craft that have met and both live on are thrown apart.
#pragma once

void BounceObjects(int row, int other);
