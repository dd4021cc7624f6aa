#include "base/text_codec.h"
#include "base/text_lines.h"

#include "support/language_setting.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>
#include <string>
#include <thread>

#include <pty.h>
#include <unistd.h>

namespace {

std::string narrow(const std::wstring &text) {
    std::string bytes(codec_most_bytes * text.size() + 1, '\0');
    return wstostr(bytes.data(), text.c_str());
}

std::wstring wide(const std::string &bytes) {
    std::wstring text(bytes.size() + 1, L'\0');
    return strtows(text.data(), bytes.c_str());
}

const char *const languages[] = {"C", "C.UTF-8", "ja", "ru"};

// Texts in which whole, cut and impossible characters meet.
std::string random_bytes(std::mt19937 &random) {
    constexpr unsigned char bytes[] = {'a',  '%',  0x7F, 0x80, 0x82, 0x8E, 0x8F, 0xA1, 0xAC, 0xB0,
                                       0xBF, 0xC0, 0xC3, 0xD0, 0xE0, 0xE2, 0xED, 0xEF, 0xF0, 0xFF};
    std::string text(random() % 20, '\0');
    for (char &ch : text)
        ch = static_cast<char>(bytes[random() % std::size(bytes)]);
    return text;
}

} // namespace

TEST(TextCodec, DecodesByTheLanguageAndBack) {
    const struct {
        const char *lang, *bytes;
        std::wstring text;
    } cases[] = {
        {"C", "caf\xE9", L"caf\xE9"},
        {"de", "caf\xE9", L"caf\xE9"},
        {nullptr, "caf\xE9", L"caf\xE9"},
        {"C.UTF-8", "caf\xC3\xA9 10 \xE2\x82\xAC", L"caf\u00E9 10 \u20AC"},
        {"C.UTF-8", "caf\xE9", L"caf\xDCE9"},
        {"C.UTF-8", "\xF0\x9F\x98\x80", L"\xDCF0\xDC9F\xDC98\xDC80"},             // needs four bytes
        {"C.UTF-8", "\xC0\xAF \xE0\x80\xAF", L"\xDCC0\xDCAF \xDCE0\xDC80\xDCAF"}, // a hidden "/"
        {"C.UTF-8", "\xED\xB3\xA9", L"\xDCED\xDCB3\xDCA9"},
        {"ja", "a\xB0\xA1\x8E\xB1\x8F\xB0\xA1z", L"a\x30001821\x10000031\x20001821z"},
        {"ja", "\xB0 \x8F\xB0", L"\x30000030 \x3000000F\x30000030"},
        {"ru", "\xC1z", L"\x30000041z"},
    };
    for (const auto &[lang, bytes, text] : cases) {
        const language_setting setting(lang);
        EXPECT_EQ(wide(bytes), text) << (lang ? lang : "no LANG");
        EXPECT_EQ(narrow(text), bytes) << (lang ? lang : "no LANG");
    }
}

TEST(TextCodec, LosesNoByteInAnyLanguage) {
    std::mt19937 random;
    for (const char *lang : languages) {
        const language_setting setting(lang);
        for (int round = 0; round < 20000; round++) {
            const std::string bytes = random_bytes(random);
            const std::wstring text = wide(bytes);
            ASSERT_EQ(narrow(text), bytes) << lang;

            std::wstring one_by_one;
            wchar_t character;
            for (const char *p = bytes.c_str(); const int length = codec_decode(p, &character); p += length)
                one_by_one += character;
            ASSERT_EQ(one_by_one, text) << lang;
        }
    }
}

TEST(TextCodec, StrayBytesBecomeLettersAgain) {
    wchar_t text[] = L"caf\xDCE9 \u00E9\u20AC";
    EXPECT_STREQ(restore_letters(text), L"caf\u00E9 \u00E9\u20AC");
}

TEST(TextCodec, WritesCodeSetsInEveryLanguage) {
    const language_setting setting("C.UTF-8");
    EXPECT_EQ(narrow(L"\x30001821\x10000031\x20001821\x30000041"), "\xB0\xA1\x8E\xB1\x8F\xB0\xA1\xC1");
    EXPECT_EQ(narrow(L"\x1F600"), "\xEF\xBF\xBD"); // would take four bytes
}

TEST(TextCodec, CutsBetweenCharacters) {
    const language_setting setting("C.UTF-8");
    char bytes[6];
    EXPECT_STREQ(wstostr(bytes, L"\u20AC\u20AC"), "\xE2\x82\xAC");
    EXPECT_STREQ(wstostr(bytes, L"abcdefg"), "abcde");
    wchar_t text[3];
    EXPECT_STREQ(strtows(text, "\xE2\x82\xAC\xE2\x82\xAC\xE2\x82\xAC"), L"\u20AC\u20AC");
    EXPECT_EQ(codec_fitting("a\xE2\x82\xAC", 3), 1u);
    EXPECT_EQ(codec_fitting("a\xE2\x82\xAC", 9), 4u);
}

TEST(TextCodec, ShortLivedConversionsTakeTurns) {
    wchar_t *first = wstr_ret("1"), *second = wstr_ret("2"), *third = wstr_ret("3"), *fourth = wstr_ret("4");
    EXPECT_EQ(std::wstring(first) + second + third + fourth, L"1234");
    EXPECT_EQ(wstr_ret("5"), first);

    const std::string long_text(1000, 'x');
    EXPECT_EQ(std::wcslen(wstr_ret(long_text.c_str())), 255u);
    EXPECT_EQ(std::strlen(str_ret(std::wstring(1000, L'x').c_str())), 767u);
    EXPECT_STREQ(itowstr(-2147483647 - 1), L"-2147483648");
}

TEST(TextCodec, LinesComeInPiecesThatFitTheBuffer) {
    std::mt19937 random;
    for (const char *lang : languages) {
        const language_setting setting(lang);
        for (int round = 0; round < 500; round++) {
            const std::string bytes = random_bytes(random) + "\n" + random_bytes(random);
            std::FILE *file = std::tmpfile();
            std::fputs(bytes.c_str(), file);
            std::rewind(file);
            wchar_t piece[4];
            std::wstring text;
            while (codec_fgetws(file, piece, std::size(piece))) {
                ASSERT_TRUE(std::wcslen(piece) == 3 || text.size() + std::wcslen(piece) == wide(bytes).size() ||
                            piece[std::wcslen(piece) - 1] == L'\n');
                text += piece;
            }
            std::fclose(file);
            ASSERT_EQ(text, wide(bytes)) << lang;
        }
    }
}

// In whatever pieces they are read.
TEST(TextCodec, LinesAreTheSameWhicheverEditorSavedThem) {
    const std::string saved = "\xEF\xBB\xBF"
                              "first\r\n\r\nin\rside\r\ntwice\r\r\n\r\r\nlast\r",
                      plain = "first\n\nin\rside\ntwice\n\nlast\r";
    for (const char *lang : languages) {
        const language_setting setting(lang);
        for (const int room : {2, 3, 4, 80}) {
            std::FILE *file = std::tmpfile();
            std::fputs(saved.c_str(), file);
            std::rewind(file);
            wchar_t piece[80];
            std::wstring text;
            while (codec_fgetws(file, piece, room))
                text += piece;
            std::fclose(file);
            EXPECT_EQ(text, wide(plain)) << lang << room;
        }
    }
    std::string text = saved;
    plain_lines(text);
    EXPECT_EQ(text, plain);
}

// The bytes of a byte order mark are one Japanese letter and a half.
TEST(TextCodec, JapaneseLinesMayBeginLikeAMark) {
    const language_setting setting("japanese");
    for (const std::string line : {"\xEF\xBB\xBF\xCD\n", "\xEF\xBB\xBF\xCD\xA4\xA2 a\n"}) {
        std::FILE *file = std::tmpfile();
        std::fputs(line.c_str(), file);
        std::rewind(file);
        wchar_t read[20];
        EXPECT_EQ(codec_fgetws(file, read, std::size(read)), wide(line));
        std::fclose(file);
        std::string text = line;
        plain_lines(text);
        EXPECT_EQ(text, line);
    }
}

TEST(TextCodec, TellsNumbersFromOtherTexts) {
    const struct {
        const wchar_t *text;
        int is_integer, is_float;
    } cases[] = {
        {L" -12 ", 1, 1}, {L"+7", 1, 1},   {L"", 0, 0},   {L"-", 0, 0},  {L"1 2", 0, 0},
        {L"5.25", 0, 1},  {L".5", 0, 1},   {L"5.", 0, 0}, {L".", 0, 0},  {L"5.0e-3", 0, 1},
        {L"5E3\n", 0, 1}, {L"5.0e", 0, 0}, {L"e5", 0, 0}, {L"5x", 0, 0}, {nullptr, 0, 0},
    };
    for (const auto &[text, is_integer, is_float] : cases) {
        EXPECT_EQ(ct_wsisinteger(text), is_integer) << (text ? narrow(text) : "null");
        EXPECT_EQ(ct_wsisfloat(text), is_float) << (text ? narrow(text) : "null");
    }
    EXPECT_EQ(ct_wc_eq_char(L'a', 'a'), 1);
    EXPECT_EQ(ct_wc_eq_char(L'a', 'b'), 0);
    EXPECT_EQ(ct_wc_eq_char(L'\u20AC', '\xE2'), 0);
}

TEST(TextCodec, TerminalIsSilentWhileALineIsTyped) {
    int terminal, shell;
    ASSERT_EQ(openpty(&terminal, &shell, nullptr, nullptr, nullptr), 0);
    const int old_input = dup(STDIN_FILENO);
    dup2(shell, STDIN_FILENO);
    const auto echoes = [&] {
        termios settings;
        tcgetattr(shell, &settings);
        return (settings.c_lflag & ECHO) != 0;
    };
    ASSERT_TRUE(echoes());
    std::thread typist([&] {
        while (echoes())
            std::this_thread::yield();
        ASSERT_EQ(write(terminal, "secret\nnext\n", 12), 12);
    });
    wchar_t word[5];
    EXPECT_STREQ(kov_getws_no_echo(word), L"secr");
    typist.join();
    EXPECT_TRUE(echoes());
    wchar_t next[20];
    EXPECT_STREQ(codec_fgetws(stdin, next, std::size(next)), L"next\n"); // nothing of the secret is left over

    dup2(old_input, STDIN_FILENO);
    for (int fd : {old_input, terminal, shell})
        close(fd);
}
