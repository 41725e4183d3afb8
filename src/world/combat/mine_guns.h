// Mines fire at what their group's first order names, a little ahead of it.
#pragma once

void UpdateMineGun(int row);
