#include "graphics/draw/colours/rainbow.h"

#include "base/growable_array.h"
#include "graphics/draw/colours/colour_device.h"
#include "graphics/draw/colours/slots.h"
#include "graphics/view_calls.h"

namespace {

using testing::ElementsAre;

class RainbowColours : public ColourDevice {
protected:
    int first, last, count;

    RainbowColours() {
        start();
        set_desired_num_rainbow_cols(0);
        define_pseudo_ramp(0);
        get_rainbow_color_info(&first, &last, &count);
    }
    ~RainbowColours() override {
        set_desired_num_rainbow_cols(0);
        set_color_relations(nullptr);
        set_custom_rainbow(0, L"");
    }

    static std::vector<std::string> ramp(int length) {
        const auto rgb = std::make_unique<vector[]>(length);
        fill_rainbow_ramp(length, rgb.get());
        std::vector<std::string> letters;
        for (int i = 0; i < length; i++) {
            std::string parts;
            for (const double part : rgb[i])
                parts += part == 0 ? '0' : part == 1 ? '1' : '.';
            letters.push_back(parts);
        }
        return letters;
    }
};

TEST_F(RainbowColours, RunsThroughItsColours) {
    const std::vector<std::string> colors = ramp(19);
    EXPECT_EQ(colors[0], "001");
    EXPECT_EQ(colors[4], "011");
    EXPECT_EQ(colors[7], "010");
    EXPECT_EQ(colors[11], "110");
    EXPECT_EQ(colors[14], "100");
    EXPECT_EQ(colors[18], "101");
    EXPECT_EQ(colors[2], "0.1");
    EXPECT_THAT(ramp(1), ElementsAre("001"));
    EXPECT_EQ(ramp(2)[1], "101");
}

TEST_F(RainbowColours, HasARampOfItsOwnBesideTheDefaultColour) {
    EXPECT_GT(get_pseudo_ramp_id(), 0);
    int real_first, real_last, real_count;
    get_rainbow_real_color(&real_first, &real_last, &real_count);
    EXPECT_EQ(real_count, get_ramp_size());
    EXPECT_THAT(device().defined[real_first], ElementsAre(0, 0, 1));
    EXPECT_THAT(device().defined[real_last], ElementsAre(1, 0, 1));
    const int uses = get_shading_color_info()->slots[get_pseudo_ramp_id()].uses;
    define_pseudo_ramp(0);
    EXPECT_EQ(get_shading_color_info()->slots[get_pseudo_ramp_id()].uses, uses);
}

TEST_F(RainbowColours, SpreadsOverTheNumberOfColoursThatIsWanted) {
    EXPECT_EQ(set_desired_num_rainbow_cols(count + 1), -1);
    EXPECT_EQ(set_desired_num_rainbow_cols(6), 0);
    int shown_last, shown_count;
    get_rainbow_real_color(nullptr, &shown_last, &shown_count);
    EXPECT_EQ(shown_count, 6);
    EXPECT_THAT(device().defined[shown_last], ElementsAre(1, 0, 1));
}

TEST_F(RainbowColours, ShowsValuesEvenlyBetweenMinimumAndMaximum) {
    set_color_scale(10, 0);
    EXPECT_FLOAT_EQ(get_color_value(5), first + (count - 1) / 2.0);
    EXPECT_EQ(get_color_value(11), last);
    EXPECT_EQ(get_color_value(-1), first);
    set_color_scale(3, 3);
    EXPECT_EQ(get_color_value(3), first);
}

TEST_F(RainbowColours, ShowsValuesAsRelationsSay) {
    const color_relation given[] = {{9, 3}, {4, 2}, {0, 1}};
    color_relation *relations = array_to_xarray(given, 3, 1);
    set_color_relations(relations);
    xar_free(&relations);
    const std::array<std::array<double, 2>, 6> cases = {{{-3, 0}, {1, 0}, {1.5, 2}, {2, 4}, {2.5, 6.5}, {7, 9}}};
    for (const auto &[value, place] : cases)
        EXPECT_FLOAT_EQ(get_color_value(value), first + place) << value;
}

TEST_F(RainbowColours, MayRunBackwards) {
    const color_relation given[] = {{9, 0}, {1, 10}};
    color_relation *relations = array_to_xarray(given, 2, 1);
    set_color_relations(relations);
    xar_free(&relations);
    EXPECT_FLOAT_EQ(get_color_value(5), first + 5);
}

TEST_F(RainbowColours, ColoursThePointsOfAllLists) {
    struct data_point {
        float place[3], color;
        int key;
    };
    set_color_scale(9, 0);
    void **lists = nullptr;
    const data_point points[] = {{{}, 0, 2}, {{}, 0, 5}};
    for (int i = 0; i < 2; i++)
        *xar_alloc_or_extend(&lists, 1, 1) = array_to_xarray(points, 2, 1);
    create_color_data(
        lists, [](const int *key, void *) { return static_cast<float>(*key); }, nullptr);
    for (void *list : xar_elements(lists)) {
        const auto *const read = static_cast<data_point *>(list);
        EXPECT_FLOAT_EQ(read[0].color, first + 2);
        EXPECT_FLOAT_EQ(read[1].color, first + 5);
        EXPECT_EQ(read[1].key, 5);
        xar_free(&list);
    }
    xar_free(&lists);
}

TEST_F(RainbowColours, RunsThroughNamedColours) {
    const struct {
        const wchar_t *names;
        int answer;
    } cases[] = {{L"red-gre-blu", 0}, {L"Red,white", 0}, {L"re-blue", 100}, {L"red", 100},
                 {L"red-mauve", 100}, {L"", 100},        {nullptr, 100},    {L"reddish-blue", 100}};
    for (const auto &[names, answer] : cases)
        EXPECT_EQ(set_custom_rainbow(0, names), answer) << (names ? names : L"null");
    EXPECT_EQ(ramp(1)[0], "001"); // the standard one again
    set_custom_rainbow(0, L"red-gre-blu");
    EXPECT_THAT(ramp(3), ElementsAre("100", "010", "001"));
}

TEST_F(RainbowColours, ComesBackAfterAnother) {
    EXPECT_EQ(push_custom_rainbow(L"black-blue-cyan-green-yellow-red-magenta-white"), 0);
    EXPECT_EQ(push_custom_rainbow(L"white-black"), 0);
    EXPECT_EQ(pop_custom_rainbow(), 0);
    EXPECT_EQ(ramp(8)[6], "101");
    EXPECT_EQ(pop_custom_rainbow(), 0);
    EXPECT_EQ(ramp(1)[0], "001");
    EXPECT_EQ(pop_custom_rainbow(), 100);
    for (int i = 0; i < 10; i++)
        EXPECT_EQ(push_custom_rainbow(L"white-black"), 0);
    EXPECT_EQ(push_custom_rainbow(L"white-black"), 100);
    while (pop_custom_rainbow() == 0) {
    }
}

} // namespace
