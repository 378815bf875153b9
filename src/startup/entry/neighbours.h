// What the start of the module has done by functions that are not its own. Unset ones are left out.
#pragma once

#include <functional>

struct EntryNeighbours {
    std::function<void()> readTaxBurden;  // the file with the tax burden of products, after an upgrade
};

inline EntryNeighbours entryNeighbours;
