// Damages files in every way that a reader has to bear: other bytes, missing parts, lost ends. The same damage at every
// run.
#pragma once
#include "support/memory_file.h"

#include <algorithm>
#include <random>

// Calls use with the path of each copy.
template <class Use> void with_damaged_copies(const std::string &original, int copies, Use use) {
    std::mt19937 dice(20240131);
    const auto below = [&dice](std::size_t limit) { return dice() % std::max<std::size_t>(limit, 1); };
    const memory_file file;
    for (int copy = 0; copy < copies; copy++) {
        std::string damaged = original;
        // Headers decide most, so that every other byte is one of the first 200.
        for (std::size_t changes = below(8); changes > 0; changes--) {
            constexpr char telling[] = {0, 1, '\x7F', '\x80', '\xFF'};
            const std::size_t place = below(dice() % 2 ? damaged.size() : std::min<std::size_t>(damaged.size(), 200));
            damaged[place] = dice() % 2 ? static_cast<char>(dice()) : telling[below(sizeof telling)];
        }
        if (dice() % 4 == 0) damaged.resize(below(damaged.size()));
        if (dice() % 4 == 0) damaged.erase(below(damaged.size()), below(16));
        file.write(damaged);
        use(file.path.c_str());
    }
}
