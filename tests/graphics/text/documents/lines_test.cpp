/*
 * Checks the container of lines against a plain vector, and then the editing functions on a
 * document with the lines "a" to "e". The random test makes every change in both containers and
 * compares them at intervals. The other tests join the lines to one string, so that a single
 * comparison shows both content and order. Lines are counted from 0 throughout.
 */
#include "graphics/text/documents/lines.h"

#include "graphics/text/documents/windows.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <string>
#include <vector>

static std::vector<std::wstring> texts_of(const document_lines &lines) {
    std::vector<std::wstring> texts;
    for (int i = 0; i < lines.count(); i++)
        texts.push_back(lines[i].text);
    return texts;
}

// Enough changes that blocks fill, hand lines on, and vanish.
TEST(DocumentLines, StayInOrderThroughAnyChanges) {
    // The fixed seed gives the same changes in each run, so a failure can be repeated.
    std::mt19937 engine(5);
    document_lines lines;
    std::vector<std::wstring> expected;
    for (int i = 0; i < 6000; i++) {
        const std::wstring text = std::to_wstring(i);
        // The place may equal the number of lines: an insertion then goes to the end, and a
        // removal is left out.
        const int place = static_cast<int>(engine() % (expected.size() + 1));
        const bool shrinks = i > 4000;
        if (i < 1000) {
            lines.append(text);
            // The first 1000 steps only append. Up to step 4000 three of four changes insert,
            // later only one of four, so the text grows and then shrinks.
            expected.push_back(text);
        } else if (engine() % 4 < (shrinks ? 1u : 3u)) {
            const int near = std::min(place, 500 + place % 7); // most of them in one block
            lines.insert(near, text);
            expected.insert(expected.begin() + near, text);
        } else if (place < lines.count()) {
            lines.remove(place);
            expected.erase(expected.begin() + place);
        }
        // Comparing copies all lines, so it is done only at every 500th step.
        if (i % 500 != 0) continue;
        ASSERT_EQ(texts_of(lines), expected) << i;
    }
    // Removing from the front empties the container completely; the next append must work without
    // any earlier line.
    while (lines.count() > 0)
        lines.remove(0);
    lines.append(L"again");
    EXPECT_EQ(texts_of(lines), std::vector<std::wstring>{L"again"});
}

class Documents : public testing::Test {
protected:
    Documents() {
        // Ids left open by other tests would take places from the limit of six.
        for (int left_over = 0; left_over < 6; left_over++)
            txttool_close(left_over);
        constexpr text_line lines[] = {L"a", L"b", L"c", L"d", L"e"};
        document = txttool_array_open(lines, std::size(lines));
    }
    ~Documents() override { txttool_close(document); }

    std::wstring text() const {
        std::wstring joined;
        for (const std::wstring &line : texts_of(get_document(document)->lines))
            joined += line;
        return joined;
    }

    int document;
};

TEST_F(Documents, BlocksAreCopiedAndMovedBehindALine) {
    EXPECT_EQ(txttool_copy_block(document, 0, 1, 4), 1);
    EXPECT_EQ(text(), L"abcdeab");
    // A target of -1 puts the block in front of the first line.
    EXPECT_EQ(txttool_move_block(document, 5, 6, -1), 1);
    EXPECT_EQ(text(), L"ababcde");
    // The target counts lines as they are before the move: 6 is the "e", although it stands at 4
    // afterwards.
    EXPECT_EQ(txttool_move_block(document, 0, 1, 6), 1);
    EXPECT_EQ(text(), L"abcdeab");
    // A target inside the block, or a block that ends at 7 when the last line is 6, is refused and
    // changes nothing.
    EXPECT_EQ(txttool_move_block(document, 1, 3, 2), -1);
    EXPECT_EQ(txttool_copy_block(document, 3, 7, 0), -1);
    EXPECT_EQ(text(), L"abcdeab");
}

TEST_F(Documents, TheCurrentLineIsAlwaysOneOfTheDocument) {
    txttool_set_current_line(document, 99);
    txttool_set_hlighted_line(document, 99);
    // The 99 was brought down to 4, the "e". "x" takes its place and becomes the current line, so
    // "y" follows "x".
    EXPECT_EQ(txttool_insert_line(document, L"x"), 1);
    EXPECT_EQ(txttool_insert_after_line(document, L"y"), 1);
    EXPECT_EQ(text(), L"abcdxye");
    txttool_set_current_line(document, -5);
    EXPECT_EQ(txttool_delete_line(document), 1);
    EXPECT_EQ(txttool_get_hlighted_line(document), 3);
    for (int i = 0; i < 6; i++)
        EXPECT_EQ(txttool_delete_line(document), 1);
    EXPECT_EQ(txttool_delete_line(document), 0);
    EXPECT_EQ(txttool_replace_line(document, L"z"), 0);
    // An empty document has no line to delete or replace, but it accepts a first one.
    EXPECT_EQ(txttool_insert_after_line(document, L"new"), 1);
    EXPECT_EQ(text(), L"new");
}

TEST_F(Documents, MayLoseLinesWhileTheyAreRead) {
    static int read, own; // of the visit, which has no captures
    read = 0, own = document;
    const auto delete_line = [](const wchar_t *, int, void *) { return ++read, txttool_delete_line(own); };
    EXPECT_EQ(txttool_scan(document, 5, delete_line, nullptr, 0, text_view::unchanged), 1);
    // Deleting moves the rest up while the scan goes on counting: it meets "a" at 0, "c" at 1 and
    // "e" at 2, and then finds no line at 3.
    EXPECT_EQ(read, 3);
    EXPECT_EQ(text(), L"bd");
    const auto close = [](const wchar_t *, int, void *) { return ++read, txttool_close(own); };
    txttool_set_current_line(document, 0);
    txttool_scan(document, 5, close, nullptr, 0, text_view::unchanged);
    // Two lines were left, but only one more visit happens, because the scan ends once its
    // document is closed.
    EXPECT_EQ(read, 4);
}

TEST_F(Documents, SixAreOpenAtMost) {
    constexpr text_line line[] = {L"a"};
    std::vector<int> others;
    // Five, because the fixture's own document is the sixth.
    for (int i = 0; i < 5; i++)
        others.push_back(txttool_array_open(line, 1));
    EXPECT_EQ(txttool_array_open(line, 1), -1);
    for (const int other : others)
        EXPECT_EQ(txttool_close(other), 1);
    // A closed id is refused with 0, also when it is closed a second time.
    EXPECT_EQ(txttool_close(others[0]), 0);
    EXPECT_EQ(txttool_append_line(others[0], L"a"), 0);
}
