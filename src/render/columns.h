// A stretch of a row of pixels.
#pragma once

struct Columns {
    int first, end;  // the end lies outside
    bool IsEmpty() const { return first >= end; }
};
