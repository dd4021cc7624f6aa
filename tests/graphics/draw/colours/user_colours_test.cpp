#include "graphics/draw/colours/user_colours.h"

#include "base/growable_array.h"
#include "graphics/draw/colours/colour_device.h"
#include "support/temporary_directory.h"

#include <memory>
#include <random>

namespace {

using testing::ElementsAre;
using testing::SizeIs;

class UserColours : public ColourDevice {
protected:
    temporary_directory directory;

    UserColours() { start(); }
    ~UserColours() override { forget(); }

    static void forget() { xar_free(get_user_defined_col_xarray()); }
    static std::span<color> read(const char *text) {
        forget();
        write_file("color.map", text);
        return xar_elements(*get_user_defined_col_xarray());
    }
};

TEST_F(UserColours, AreKeptInAFile) {
    read("1 1 1\n");
    color brass = rgb(0.8, 0.6, 0.2512);
    brass.shininess = 0.125;
    EXPECT_EQ(add_user_defined_color(&brass), 19);
    EXPECT_THAT(device().defined[19], ElementsAre(0.8, 0.6, 0.2512));
    menu_store_colormap(0);
    EXPECT_EQ(read_file("color.map"), "1.000 1.000 1.000 0.900 0.900 0.800 0.500\n"
                                      "0.800 0.600 0.251 0.900 0.900 0.800 0.125\n");
    forget();
    EXPECT_EQ(initialize_user_defined_col(), 2);
    EXPECT_EQ(get_user_defined_col(1)->blue, 0.251);
    EXPECT_EQ(get_user_defined_col(1)->shininess, 0.125);
}

TEST_F(UserColours, TakeOverOnlyNumbersThatMakeSense) {
    const auto colors = read("0.2 0.4 0.6\n"
                             "0.5 nan 7 0.1 -3 1e999 0.2 and more\n"
                             "\n");
    ASSERT_THAT(colors, SizeIs(3));
    EXPECT_THAT((std::array{colors[0].red, colors[0].green, colors[0].blue, colors[0].ambient}),
                ElementsAre(0.2, 0.4, 0.6, 0.9));
    EXPECT_THAT((std::array{colors[1].red, colors[1].green, colors[1].blue, colors[1].ambient, colors[1].diffuse,
                            colors[1].specular, colors[1].shininess}),
                ElementsAre(0.5, 1, 1, 0.1, 0.9, 0.8, 0.2));
    EXPECT_EQ(colors[2].red, 1);
}

TEST_F(UserColours, AreNoMoreThanTheirRegionHoldsAndStayInTheFile) {
    const std::string line = "0.1 0.2 0.3\n";
    std::string many;
    for (int i = 0; i < 30; i++)
        many += line;
    EXPECT_THAT(read(many.c_str()), SizeIs(user_color_region_size()));
    const color added = rgb(1, 0, 0);
    EXPECT_EQ(add_user_defined_color(&added), 2);
    EXPECT_EQ(create_user_defined_color(0x20ff0000), -1);
    menu_store_colormap(0);
    const std::string kept = read_file("color.map");
    EXPECT_EQ(std::ranges::count(kept, '\n'), 30);
    EXPECT_TRUE(kept.ends_with(line));
}

TEST_F(UserColours, ComeFromTheInstallationWithoutAFileOfTheirOwn) {
    forget();
    std::filesystem::remove("color.map");
    EXPECT_LT(initialize_user_defined_col(), user_color_region_size()); // there is room for the user's own
    EXPECT_NEAR(get_user_defined_col(1)->green, 0.647, 1e-9);
}

TEST_F(UserColours, AreReadBeforeTheFirstOneIsAdded) {
    read("1 1 1\n0 0 1\n");
    forget();
    const color red = rgb(1, 0, 0);
    EXPECT_EQ(add_user_defined_color(&red), 20);
}

TEST_F(UserColours, ChangeUnlessAnotherOneIsTheSame) {
    read("1 1 1\n0 0 1\n0 1 0\n");
    const color red = rgb(1, 0, 0), green = rgb(0, 1, 0);
    EXPECT_EQ(update_user_defined_color(1, &green), 1);
    EXPECT_EQ(get_user_defined_col(1)->blue, 1);
    EXPECT_EQ(update_user_defined_color(1, &red), 0);
    EXPECT_THAT(device().defined[19], ElementsAre(1, 0, 0));
    const color grey = rgb(0.5, 0.5, 0.5);
    EXPECT_EQ(update_user_defined_color(0, &grey), 21);
    EXPECT_EQ(get_user_defined_col(0)->red, 1);
}

TEST_F(UserColours, AreColoursWhateverTheFileHolds) {
    const std::string sound = "0.500 0.250 1.000 0.900 0.900 0.800 0.500\n0.1 0.2 0.3\n1 0 0\n";
    std::mt19937 random(22);
    const auto any = [&](std::size_t below) { return random() % below; };
    for (int i = 0; i < 3000; i++) {
        std::string damaged = sound;
        for (std::size_t changes = 1 + any(6); changes > 0; changes--) {
            const std::size_t place = any(damaged.size());
            if (any(4) == 0)
                damaged.insert(place, std::string(any(600), "0.9 e-\n"[any(7)]));
            else
                damaged[place] = static_cast<char>(any(3) ? "0123456789.eE+- infa\n"[any(21)] : random());
        }
        const std::unique_ptr<std::FILE, int (*)(std::FILE *)> file(fmemopen(damaged.data(), damaged.size(), "r"),
                                                                    std::fclose);
        for (color c; read_color_from_file(file.get(), &c);)
            for (const double part : {c.red, c.green, c.blue, c.ambient, c.diffuse, c.specular, c.shininess})
                ASSERT_TRUE(part >= 0 && part <= 1) << damaged;
    }
}

} // namespace
