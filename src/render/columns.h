// A stretch of a row of pixels, as spans, sprites and brackets cut it.
#pragma once

struct Columns {
    int first, end;  // The column `end` lies outside.
    bool IsEmpty() const { return first >= end; }
};
