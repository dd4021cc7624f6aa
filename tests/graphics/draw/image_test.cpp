#include "graphics/draw/tools/image.h"

#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "base/text_conversions.h"
#include "graphics/toolkit_windows.h"
#include "support/environment_setting.h"
#include "support/temporary_directory.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <random>

namespace {

using testing::ElementsAre;

class WindowImages : public ToolkitWindows {
protected:
    kovimage image = {}, other = {};
    char text[256];
    const environment_setting no_disk{"TMPDIR", "/dev/shm"}; // thousands of files are written
    temporary_directory directory;
    const std::wstring file = to_wide((directory.path / "My image.txt").c_str());

    ~WindowImages() override {
        release_kovimage(&image);
        release_kovimage(&other);
    }
    static void make(kovimage *picture, int x, int y, int width, const std::vector<int> &pixels,
                     const std::vector<int> &colors) {
        release_kovimage(picture);
        picture->x1 = x;
        picture->y1 = y;
        picture->width = width;
        picture->height = static_cast<int>(pixels.size()) / width;
        picture->x2 = x + width - 1;
        picture->y2 = y + picture->height - 1;
        picture->color_count = static_cast<int>(colors.size());
        std::ranges::copy(colors, xar_alloc_or_extend(&picture->colors, picture->color_count, 4));
        picture->data_count = static_cast<int>(pixels.size());
        picture->pixels = getmem_records<int>(picture->data_count);
        std::ranges::copy(pixels, picture->pixels);
    }
    static std::vector<int> data(const kovimage &picture) {
        return {picture.pixels, picture.pixels + picture.data_count};
    }
};

TEST_F(WindowImages, ChangeTheirFormatAndBack) {
    make(&image, 10, 20, 3, {5, 5, 7}, {5, 7});
    ASSERT_EQ(convert_kovimage_format(&image, image_of_runs), 0);
    EXPECT_THAT(data(image), ElementsAre(2, 0, 1, 1));
    ASSERT_EQ(convert_kovimage_format(&image, image_of_indices), 0);
    EXPECT_THAT(data(image), ElementsAre(0, 0, 1));
    ASSERT_EQ(convert_kovimage_format(&image, image_of_colors), 0);
    EXPECT_THAT(data(image), ElementsAre(5, 5, 7));
    EXPECT_EQ(convert_kovimage_format(&image, 3), 92);
    make(&image, 0, 0, 3, {5, 5, 8}, {5, 7}); // a colour that it doesn't have
    EXPECT_EQ(convert_kovimage_format(&image, image_of_runs), 26);
}

TEST_F(WindowImages, AreCutOutAndFilledWhereTheyLieInTheWindow) {
    make(&image, 10, 20, 3, {1, 2, 3, 4, 5, 6}, {1, 2, 3, 4, 5, 6});
    const image_area right = {11, 20, 12, 21}, outside = {9, 20, 12, 21};
    ASSERT_EQ(extract_kovimage(&image, &other, &right), 0);
    EXPECT_THAT(data(other), ElementsAre(2, 3, 5, 6));
    EXPECT_EQ(other.color_count, 4);
    EXPECT_EQ(extract_kovimage(&image, &other, &outside), 26);
    ASSERT_EQ(fill_kovimage_region(&image, &right, 1), 0);
    EXPECT_THAT(data(image), ElementsAre(1, 1, 1, 4, 1, 1));
    EXPECT_EQ(fill_kovimage_region(&image, &right, 9), 26);
    EXPECT_EQ(fill_kovimage_region(&image, &outside, 1), 26);
}

TEST_F(WindowImages, ShowWhereTheyDiffer) {
    make(&image, 0, 0, 2, {1, 2}, {1, 2});
    make(&other, 0, 0, 2, {1, 1}, {1, 2});
    kovimage *difference;
    ASSERT_EQ(kovimage_difference(&image, &other, &difference, image_of_colors), 0);
    ASSERT_NE(difference, nullptr);
    EXPECT_THAT(data(*difference), ElementsAre(0, 1));
    release_kovimage(difference);
    relmem(&difference);
    ASSERT_EQ(kovimage_difference(&image, &image, &difference, image_of_colors), 0);
    EXPECT_EQ(difference, nullptr);
}

TEST_F(WindowImages, ComeBackFromTheirFiles) {
    make(&image, 10, 20, 3, {5, 5, 7, 7, 7, 7}, {5, 7});
    ASSERT_EQ(save_kovimage(file.c_str(), &image, 42, "two colours"), 0);
    EXPECT_EQ(image.format, image_of_colors);
    ASSERT_EQ(load_kovimage(file.c_str(), &other, 42, text), 0);
    EXPECT_STREQ(text, "!two colours");
    convert_kovimage_format(&other, image_of_colors);
    EXPECT_EQ(data(other), data(image));
    EXPECT_EQ(other.y2, 21);
    release_kovimage(&other);
    EXPECT_EQ(load_kovimage(file.c_str(), &other, 43, text), 52);
    EXPECT_EQ(load_kovimage(L"/nowhere", &other, 42, text), 4);
    ASSERT_EQ(save_kovimage(file.c_str(), &image, 42, ""), 0);
    ASSERT_EQ(load_kovimage(file.c_str(), &other, 42, text), 0);
    EXPECT_STREQ(text, "");
    release_kovimage(&other);
    std::ofstream(directory.path / "My image.txt") << "19 8 42 0 0 1 0\n1 9 2 \n2 0 \n"; // without a text
    ASSERT_EQ(load_kovimage(file.c_str(), &other, 42, text), 0);
    EXPECT_STREQ(text, "");
}

TEST_F(WindowImages, RefuseDamagedFiles) {
    make(&image, 10, 20, 3, {5, 5, 7, 7, 7, 7}, {5, 7});
    ASSERT_EQ(save_kovimage(file.c_str(), &image, 42, "!"), 0);
    std::ifstream in(directory.path / "My image.txt");
    const std::string good((std::istreambuf_iterator<char>(in)), {});
    std::mt19937 random(5);
    for (int i = 0; i < 2000; i++) {
        std::string bad = good;
        bad[random() % bad.size()] = "0123456789- x"[random() % 13];
        if (i % 3 == 0) bad.insert(random() % bad.size(), "999999999");
        std::ofstream(directory.path / "My image.txt") << bad;
        if (load_kovimage(file.c_str(), &other, 42, text) == 0)
            ASSERT_EQ(convert_kovimage_format(&other, image_of_colors), 0);
        else
            ASSERT_EQ(other.pixels, nullptr);
        release_kovimage(&other);
    }
}

} // namespace
