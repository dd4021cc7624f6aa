#include "graphics/displaylist/tokens.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace {

class DisplayListTokens : public testing::Test {
protected:
    disp_list list{};

    DisplayListTokens() {
        init_dl_list(&list, 0, dl_complete, -1, 256);
        restart_dl_list(&list);
    }
    ~DisplayListTokens() override { release_disp_list(&list); }

    std::vector<int> colors() {
        std::vector<int> found;
        for (const dl_token *token = first_token(&list); token && token->kind; token = token->next)
            found.push_back(*token->data<int>());
        return found;
    }
};

TEST_F(DisplayListTokens, StandInOneChainAcrossBlocks) {
    EXPECT_EQ(first_token(&list), nullptr);
    std::vector<int> drawn;
    for (int color = 0; color < 50; ++color) {
        drawn.push_back(color);
        ASSERT_TRUE(dl_append_data(&list, dl_color, color));
        ASSERT_EQ(colors(), drawn);
    }
}

TEST_F(DisplayListTokens, KeepHeadsAndElements) {
    const float points[][3] = {{1, 2, 3}, {4, 5, 6}, {7, 8, 9}};
    const dl_polygon_data colors{5, 7};
    const dl_token *const token = dl_append_data(&list, dl_drawfilledpoly, colors, std::span<const float[3]>(points));
    EXPECT_EQ(token->count, 3);
    EXPECT_EQ(token->data<dl_polygon_data>()->edge_color, 7);
    const float *const copy = reinterpret_cast<const float *>(token->data<dl_polygon_data>() + 1);
    EXPECT_TRUE(std::equal(copy, copy + 9, points[0]));
}

TEST_F(DisplayListTokens, ThatDontFitAreLeftOut) {
    dl_append_data(&list, dl_color, 4);
    EXPECT_EQ(dl_append_token(&list, dl_drawpoint, dl_most_elements + 1, 0, nullptr), nullptr);
    testing::internal::CaptureStdout();
    EXPECT_EQ(dl_append_token(&list, dl_drawpoint, 250, 1, nullptr), nullptr);
    testing::internal::GetCapturedStdout();
    EXPECT_EQ(colors(), std::vector<int>{4});
}

TEST_F(DisplayListTokens, AreGoneAfterARestart) {
    dl_append_data(&list, dl_color, 4);
    list.lock = 1;
    restart_dl_list(&list);
    EXPECT_EQ(first_token(&list), nullptr);
    EXPECT_EQ(list.generation, 1);
    EXPECT_GT(list.box[0], list.box[3]);
    dl_append_data(&list, dl_color, 5);
    EXPECT_EQ(colors(), std::vector<int>{5});
}

} // namespace
