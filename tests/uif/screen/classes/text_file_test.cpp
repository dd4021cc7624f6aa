/*
 * Checks how a text file is split into wide strings, either as words or as lines. Each test makes
 * a temporary directory first, writes small files by relative names and compares the whole result.
 * Files that can't be opened must give an empty list.
 */
#include "uif/classes/calls/text_file.h"

#include "support/temporary_directory.h"
#include "uif/calls.h"

#include <gmock/gmock.h>

#include <span>

using testing::ElementsAre;
using testing::IsEmpty;

TEST(TextFile, WordsAreHeldTogetherByQuotes) {
    // Quotes count only at the start of a word, so the one in mid"quote is kept. Inside them a
    // doubled quote stands for one: of four in a row the outer two enclose and the inner two give
    // a single ". A missing end quote is made up for by the end of the line.
    const struct {
        const char *text;
        std::vector<std::wstring> words;
    } cases[] = {
        {"a \"b c\" d e\n", {L"a", L"b c", L"d", L"e"}},
        {"\"say \"\"yes\"\"\" then\n", {L"say \"yes\"", L"then"}},
        {"\"\" x\n", {L"", L"x"}},
        {"\"\"\"\"\n", {L"\""}},
        {"\"no end\nnext\n", {L"no end", L"next"}},
        {"\n  \n\tlast", {L"last"}},
        {"mid\"quote\n", {L"mid\"quote"}},
    };
    temporary_directory directory;
    for (const auto &each : cases) {
        write_file("words", each.text);
        EXPECT_EQ(_uif_read_text_file("words", file_mode::words), each.words) << each.text;
    }
}

TEST(TextFile, LinesMayBeEmptyAndOfAnyLength) {
    temporary_directory directory;
    write_file("lines", "one\n\n  three \n" + std::string(5000, 'x') + "\nend");
    const std::vector<std::wstring> lines = _uif_read_text_file("lines", file_mode::lines);
    // Three short lines, three pieces of the 5000 letters and "end" make seven.
    ASSERT_EQ(lines.size(), 7u); // what is too long goes on in the next line
    EXPECT_THAT(std::span(lines).first(3), ElementsAre(L"one", L"", L"  three "));
    EXPECT_EQ(lines[3] + lines[4] + lines[5], std::wstring(5000, L'x'));
    EXPECT_EQ(lines[6], L"end");
}

TEST(TextFile, WhatCannotBeReadIsEmpty) {
    temporary_directory directory;
    EXPECT_THAT(_uif_read_text_file("missing", file_mode::lines), IsEmpty());
    EXPECT_THAT(_uif_read_text_file(nullptr, file_mode::lines), IsEmpty());
    EXPECT_THAT(_uif_read_text_file(std::string(256, 'n').c_str(), file_mode::lines), IsEmpty());
}
