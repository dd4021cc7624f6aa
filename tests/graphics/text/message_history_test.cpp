#include "graphics/text/messages/history.h"

#include <gtest/gtest.h>

#include <string>

namespace {

message_history with_lines(int count, int rows = 7, int columns = 20) {
    message_history history;
    history.begin(rows, columns);
    for (int i = 1; i <= count; i++)
        history.append({L"line " + std::to_wstring(i)});
    return history;
}

TEST(MessageHistory, KeepsTheLastHundredLinesAndScrollsBackToTheOldest) {
    message_history history = with_lines(101);
    EXPECT_EQ(history.row(0)->text, L"line 101");
    EXPECT_EQ(history.back.most, 93);
    EXPECT_TRUE(history.back.move(history.back.step_to(1)));
    EXPECT_EQ(history.row(6)->text, L"line 2");
    EXPECT_FALSE(history.back.move(1));
    EXPECT_EQ(history.row(7), nullptr);
    EXPECT_EQ(history.row(-1), nullptr);
}

TEST(MessageHistory, ShowsTheBeginningOfTheNewestLineAgainWhenItComes) {
    message_history history = with_lines(20);
    history.append({std::wstring(50, L'x')});
    EXPECT_EQ(history.sideways.most, 30);
    history.sideways.move(12);
    history.back.move(3);
    history.append({L"new"});
    EXPECT_EQ(history.sideways.by, 0);
    EXPECT_EQ(history.row(0)->text, L"new");
    EXPECT_EQ(history.sideways.most, 30);
}

TEST(MessageHistory, KeepsNothingWithoutRowsAndNoEmptyLines) {
    EXPECT_EQ(with_lines(5, -2).newest(), nullptr);
    message_history history = with_lines(1);
    history.append({L""});
    EXPECT_EQ(history.newest()->text, L"line 1");
    EXPECT_EQ(history.row(1)->text, L"");
}

TEST(MessageHistory, MovesToTheNearestPlaceOfAFraction) {
    const scrolled half_way = {5, 10};
    EXPECT_EQ(half_way.step_to(0.25), -3);
    EXPECT_EQ(half_way.step_to(0.5), 0);
    EXPECT_EQ(half_way.step_to(7), 5);
    EXPECT_EQ(scrolled{}.fraction(), 0);
}

} // namespace
