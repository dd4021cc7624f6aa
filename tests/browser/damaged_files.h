// Damages files in every way that a reader has to bear: other bytes, missing parts, lost ends. The same damage at every
// run.
#pragma once
#include <algorithm>
#include <gtest/gtest.h>
#include <random>
#include <string>
#include <sys/mman.h>
#include <unistd.h>

// Calls use with the path of each copy. The copies are only in memory: on a disk they would take most of the time.
template <class Use> void with_damaged_copies(const std::string &original, int copies, Use use) {
    std::mt19937 dice(20240131);
    const auto below = [&dice](std::size_t limit) { return dice() % std::max<std::size_t>(limit, 1); };
    const int fd = memfd_create("damaged", MFD_CLOEXEC);
    const std::string path = "/proc/self/fd/" + std::to_string(fd);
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
        ASSERT_EQ(ftruncate(fd, 0), 0);
        ASSERT_EQ(pwrite(fd, damaged.data(), damaged.size(), 0), std::ssize(damaged));
        use(path.c_str());
    }
    close(fd);
}
