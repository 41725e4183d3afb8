// A fresh home over the data that the game comes with.
#pragma once

#include "support/fresh_home.h"

class BuiltDataHome : public FreshHome {
public:
    BuiltDataHome()
    {
        platform::DataRoots roots = platform::GetDataRoots();
        roots.own = platform::FindDataRoots().own;
        platform::SetDataRoots(roots);
    }
};
