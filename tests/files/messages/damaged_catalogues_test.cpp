// Whatever a catalogue file holds, loading it and formatting its texts comes to an end. Run with the sanitizers, this
// shows that nothing leaves its memory either.
#include "base/memory_blocks.h"
#include "base/wide_strings.h"
#include "files/messages/compiled_keyed_file.h"
#include "files/messages/keyed_catalogue.h"
#include "files/messages/keyed_format.h"
#include "files/messages/numbered_format.h"
#include "message_files.h"
#include "support/captured_output.h"

#include <algorithm>
#include <random>
#include <span>

namespace {

constexpr int rounds = 400;

// Makes one to four changes to a copy of the text. The generators passed in start from their
// default seed, so a failing round comes back in the next run. Erasing or copying near the end
// simply takes fewer characters than asked for.
std::string damaged(std::string text, std::minstd_rand &random) {
    constexpr std::string_view characters = "%\\(){}.*/#\"|'\n 09dsw\xFF\x80";
    // An empty text ends the changes early, because the remainder by its size would divide by
    // zero.
    for (int changes = 1 + random() % 4; changes > 0 && !text.empty(); changes--) {
        const std::size_t place = random() % text.size(), length = random() % 20;
        switch (random() % 4) {
        case 0:
            text[place] = static_cast<char>(random());
            break;
        case 1:
            text[place] = characters[random() % characters.size()];
            break;
        case 2:
            text.erase(place, length);
            break;
        case 3:
            text.insert(place, text.substr(random() % text.size(), length));
        }
    }
    return text;
}

std::string word(std::uint32_t value) {
    return {static_cast<char>(value >> 24), static_cast<char>(value >> 16), static_cast<char>(value >> 8),
            static_cast<char>(value)};
}

// Widens each character to a four-byte word, high byte first: "a" becomes 00 00 00 61. Going
// through unsigned char keeps bytes from 0x80 up from being extended with ones.
std::string words(std::string_view text) {
    std::string all;
    for (const char ch : text)
        all += word(static_cast<unsigned char>(ch));
    return all;
}

// Loads the file into a bank of its own, without an index, and formats what was accepted. The
// pointers start as null and the slot count as 0.
void load_and_format(const std::string &file) {
    write_file("file", file);
    std::FILE *stream = std::fopen("file", "r");
    mstg_bank bank{1, 9, mknewwstr(L"file"), nullptr, nullptr, 0, 0, mstg_unread_file};
    if (mstg_load_file_to_bank_fp(&bank, stream))
        for (const mstg_slot &slot : std::span(bank.slots, bank.hash_size)) {
            const wchar_t *text = bank.pool + slot.offset;
            // The order matters: an empty slot has tag -1 and no text, the first pass finds out
            // which arguments the text wants, and only when these four fit it may the second pass
            // format.
            if (slot.tag != -1 && msgt_firstpass_fmt(text, 1) >= 0 && mstg_setup_arg_list({1, L"two", 3.0, "four"}))
                mstg_secondpass_fmt(text);
        }
    std::fclose(stream);
    relmem(&bank.slots);
    relmem(&bank.pool);
}

} // namespace

TEST(DamagedCatalogues, NumberedTexts) {
    const temporary_directory directory;
    const std::string file = message_file("1 9", "#define A 1 /* %1(-10)ws has %0(03)d\nitems, %2(8.1)f%% */\n"
                                                 "#define B 2 /* \"'%3s \\n' | %0x %1ws %2g %3(+.3)s\" */\n"
                                                 "#define C 3 /* %0t \\\\ */\n");
    std::minstd_rand random;
    for (int i = 0; i < rounds; i++)
        load_and_format(damaged(file, random));
}

TEST(DamagedCatalogues, NumberedCompiledFiles) {
    const temporary_directory directory;
    char header[80];
    // The header fills the array exactly: 9 characters, five fields of 10, one of 19 and the
    // closing mark make 79, and the terminator is the 80th.
    std::snprintf(header, sizeof header, "#msgcmp ~%-10d%-10d%-10d%-10d%-10d%19s~", 0, 1, 9, 3, 12, "");
    std::string file = header;
    // Three slots of tag and offset: message 1 starts at 0, message 2 at 6, and -1 marks the empty
    // slot.
    for (const std::uint32_t number : {1, 0, 2, 6, -1, 0})
        file += word(number);
    // The length is given because the texts contain zeros, at which a plain literal would end.
    // Each text takes 6 characters with its terminator, hence the offset 6 above.
    file += words({"%0d\\n\0%1ws \0", 12});
    std::minstd_rand random;
    for (int i = 0; i < rounds; i++)
        load_and_format(damaged(file, random));
}

TEST(DamagedCatalogues, KeyedTexts) {
    const temporary_directory directory;
    write_file("index.ndx", "");
    const std::string file = "# Texts\nOpen %1s\nOpen %1(-10)w: %0d\n\nColours\n%Qa %3qb %3S%%\nd %2(8.1)f|\n";
    expect_in_child([&] {
        kov_search_cmplx_component_set(L"CURRENT_DIR", L"", search_current_directory, nullptr);
        msg_init(L"index.ndx");
        std::minstd_rand random;
        printed_by([&] {
            for (int i = 0; i < rounds; i++) {
                // A new name for each round, since a file that is already known would not be read
                // again.
                const std::string text = damaged(file, random), name = std::to_string(i) + ".txt";
                write_file(name.c_str(), text);
                EXPECT_EQ(msg_addfile(std::wstring(name.begin(), name.end()).c_str(), 0), msg_file_loaded);
                wchar_t result[40];
                // The damaged text also serves as the key. A key that isn't found is formatted
                // itself, so this reaches the formatter even if the catalogue has no such entry.
                smsg_put(result, text.c_str(), 1, L"two", 3.0, "four");
                smsg_put(result, "Colours", 1, L"two", 3.0, "four");
            }
        });
    });
}

TEST(DamagedCatalogues, KeyedCompiledFiles) {
    char header[93];
    // 10 characters, three fields of 20 and one of 22 make 92, which leaves room for just the
    // terminator.
    std::snprintf(header, sizeof header, "#compiled %-20d%-20d%-20d%-22d", 4, 10, 24, 7);
    std::string file = header + words({"ab\0cd\0ef\0g", 10});
    for (const std::uint32_t number : {0, 3, 0, 6, 9, 1})
        file += word(number);
    std::minstd_rand random;
    for (int i = 0; i < 10 * rounds; i++) {
        compiled_messages messages;
        // Refusing a damaged file is a good outcome. Only an accepted one has to keep its promise
        // that both offsets of a message lie within the texts.
        if (!read_compiled_messages(damaged(file, random), &messages)) continue;
        for (const auto &[key, text] : messages.messages)
            EXPECT_LT(std::max(key, text), messages.texts.size());
    }
}
