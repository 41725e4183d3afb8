// The view from a craft, or of one.
#pragma once

void DrawWorldView();
