/*
 * Writes a window's picture to an open file with x11_hard_shade_save and puts it back with
 * x11_hard_shade_restore. The two answer in opposite ways: save gives 1 on success and 0 when it
 * can't write, restore gives 0 on success and 1 on refusal. Both work on a bare descriptor, so a
 * file that was just written is rewound before it is restored.
 */
#include "graphics/screen/x11/started_toolkit.h"

#include <cstdio>
#include <random>
#include <vector>

#include <unistd.h>

namespace {

struct open_file {
    std::FILE *file = std::tmpfile();
    // Declared after file because members are initialized in this order. The stream owns the
    // descriptor, so fclose closes both.
    int number = fileno(file);
    ~open_file() { std::fclose(file); }
    void rewind() const { lseek(number, 0, SEEK_SET); }
};

void draw_picture(const started_toolkit &toolkit) {
    graph_window *const w = toolkit.base;
    const float_point a = {10, 50, 0}, b = {400, 20, 0};
    set_color(color_highlight);
    w->functions.draw_filled_box(w, a, b);
}

} // namespace

TEST(HardShades, ComeBackFromTheirFiles) {
    for (const screen_size &server : {true_color_server, pseudo_color_server})
        on_toolkit(server, [](started_toolkit &toolkit) {
            const window_info &info = *toolkit.base->device;
            const open_file saved;
            draw_picture(toolkit);
            const std::vector<int> picture = toolkit.picture_above_messages();
            EXPECT_EQ(x11_hard_shade_save(saved.number, info.display, info.window), 1);
            toolkit.base->functions.clear_window(toolkit.base);
            // Shows that the picture is really gone, so that the equality below can come only from
            // the restore.
            EXPECT_FALSE(toolkit.picture_above_messages() == picture);
            saved.rewind();
            EXPECT_EQ(x11_hard_shade_restore(saved.number, info.display, info.window), 0);
            EXPECT_TRUE(toolkit.picture_above_messages() == picture);
        });
}

TEST(HardShades, OfAnyContentAreRefusedOrDrawn) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        const window_info &info = *toolkit.base->device;
        const open_file saved;
        EXPECT_EQ(x11_hard_shade_save(saved.number, info.display, info.window), 1);
        // The offset of the end is the file's size. pread takes its own offset, so no rewind is
        // needed.
        std::vector<unsigned char> bytes(lseek(saved.number, 0, SEEK_END));
        EXPECT_EQ(pread(saved.number, bytes.data(), bytes.size(), 0), static_cast<ssize_t>(bytes.size()));
        std::mt19937 random(5);
        for (int i = 0; i < 30; ++i) {
            std::vector<unsigned char> changed = bytes;
            for (int n = 0; n < 3; ++n)
                changed[random() % changed.size()] = static_cast<unsigned char>(random());
            // Two times in three the length stays. Otherwise the file is cut to between 0 and size
            // - 1 bytes.
            changed.resize(random() % 3 ? changed.size() : random() % changed.size());
            const open_file damaged;
            EXPECT_EQ(write(damaged.number, changed.data(), changed.size()), static_cast<ssize_t>(changed.size()));
            damaged.rewind();
            const int answer = x11_hard_shade_restore(damaged.number, info.display, info.window);
            // Either answer will do, as a changed byte may still leave a readable file.
            EXPECT_TRUE(answer == 0 || answer == 1);
        }
    });
}

TEST(HardShades, LeaveNoWindowOfTheirOwnWhenTheyAreRefused) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        const window_info &info = *toolkit.base->device;
        const auto count_windows = [&info] {
            Window root, parent, *windows = nullptr;
            unsigned count = 0;
            XQueryTree(info.display, DefaultRootWindow(info.display), &root, &parent, &windows, &count);
            if (windows) XFree(windows);
            return count;
        };
        const open_file saved;
        EXPECT_EQ(x11_hard_shade_save(saved.number, info.display, info.window), 1);
        const unsigned before = count_windows();
        saved.rewind();
        // With 0 for a window, restore makes one of its own, which adds one to the root's
        // children.
        EXPECT_EQ(x11_hard_shade_restore(saved.number, info.display, 0), 0);
        EXPECT_EQ(count_windows(), before + 1);
        constexpr int inside_color_table = 400;
        EXPECT_EQ(ftruncate(saved.number, inside_color_table), 0);
        saved.rewind();
        EXPECT_EQ(x11_hard_shade_restore(saved.number, info.display, 0), 1);
        // The one extra window is still that of the first restore. The refused one has added none.
        EXPECT_EQ(count_windows(), before + 1);
    });
}

TEST(HardShades, SayThatTheDiskIsFull) {
    on_toolkit(true_color_server, [](started_toolkit &toolkit) {
        // Writes to this Linux device fail as on a full disk. The stream serves only to get a
        // descriptor.
        std::FILE *const full = std::fopen("/dev/full", "w");
        const window_info &info = *toolkit.base->device;
        EXPECT_EQ(x11_hard_shade_save(fileno(full), info.display, info.window), 0);
        std::fclose(full);
    });
}
