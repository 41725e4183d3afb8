// A small craft that touches something is thrown aside, and so is a craft that it touches.
#pragma once

void BounceObjects(int row, int other);
