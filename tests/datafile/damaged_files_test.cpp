#include "data_files.h"
#include "menagerie_sample.h"

#include "support/captured_output.h"

#include <gmock/gmock.h>

#include <random>

// Files that were changed at random places. Whatever comes out must be a sound record: writing it visits every pointer
// and every element.
TEST(DamagedFiles, NeverMakeUnsoundRecords) {
    const expected_leaks of_what_stands_twice;
    temporary_directory dir;
    const menagerie sample = make_sample();
    std::mt19937 random(1);
    const auto below = [&](std::size_t limit) { return random() % limit; };
    int sound = 0, damaged = 0, refused = 0;
    printed_by([&] {
        for (const written_form form : {written_form{1, 1}, {0, 0}}) {
            write_record(L"sound.lsl.1", form, &menagerie_record, const_cast<menagerie *>(&sample));
            const std::string text = read_file("sound.lsl.1");
            const std::size_t body = text.find("\n#Kov/");
            constexpr std::string_view characters = "0123456789-> ,*[]()@$#\n\r.FRNUL\0\xff";
            for (int i = 0; i < 2000; i++) {
                std::string changed = text;
                for (std::size_t changes = 1 + below(3); changes > 0; changes--) {
                    const std::size_t place = body + below(changed.size() - body), length = below(8);
                    const char character = characters[below(characters.size())];
                    switch (below(4)) {
                    case 0:
                        changed[place] = character;
                        break;
                    case 1:
                        changed.insert(place, 1, character);
                        break;
                    case 2:
                        changed.erase(place, length);
                        break;
                    case 3: // another line of the file
                        changed.insert(changed.find('\n', place) + 1, changed, changed.find('\n', below(place)) + 1,
                                       20);
                    }
                }
                std::filesystem::remove("damaged.lsl"); // writing over a file can take long
                write_file("damaged.lsl", changed);
                menagerie *read;
                const int status = read_record(L"damaged.lsl", &menagerie_record, &read);
                (status == 0 ? sound : status == ugc_damaged ? damaged : refused)++;
                if (read) write_record(L"/dev/null", form, &menagerie_record, read);
            }
        }
    });
    EXPECT_GT(sound, 0);
    EXPECT_GT(damaged, 0);
    EXPECT_EQ(sound + damaged + refused, 4000);
}

TEST(DamagedFiles, EndWithTheirStatus) {
    const expected_leaks of_what_stands_twice;
    temporary_directory dir;
    const std::string long_text(2000, 'x');
    const std::string lines[] = {
        "1 growable [900000000]\n",
        "1 growable [99999999999]\n",
        "1 growable [-1]\n",
        "1 growable [2\n",
        "1 chunked [900000000]\n2 chunked 900000000*1\n",
        "1 counted [900000000]\n",
        "1 fixed [70000][70000]\n",
        "1 fixed [1][1][1][1][1]\n",
        "1 growable [3]\n2 growable 0*5\n",
        "1 growable [3]\n2 growable 99999999999*5\n",
        "1 herd [1]\n2 home(pond) ->\n",                                                    // records of another field
        "1 counted [2]\n2 counted 1,2\n1 counted_length 1000\n",                            // more than there are
        "1 counted [4]\n2 counted 4*1\n1 counted [2]\n2 counted 1,2\n1 counted_length 4\n", // the second one counts
        "1 inside_length 1000\n",
        "1 word " + long_text + "\n",
        "1\n",
        "word without a level\n",
        "-1 word of no level\n",
    };
    for (const std::string &line : lines) {
        SCOPED_TRACE(line.substr(0, 80));
        write_data_file("a.lsl", 887, "0 Menagerie ->\n1 whole 3\n" + line);
        menagerie *read;
        int status;
        printed_by([&] { status = read_record(L"a.lsl", &menagerie_record, &read); });
        EXPECT_EQ(status, ugc_damaged);
        ASSERT_TRUE(read);
        EXPECT_EQ(read->whole, 3);
        EXPECT_LE(read->counted_length, 2);
        EXPECT_LE(read->inside_length, 5);
    }
}

TEST(DamagedFiles, NameOnlyWhatTheyDeclare) {
    const expected_leaks of_what_stands_twice;
    temporary_directory dir;
    for (const char *line :
         {"1 3 5\n", "1 4096 5\n", "1 409600 5\n", "1 0 5\n", "@whole 409600 1\n", "@whole -1 1\n", "@whole\n"}) {
        write_data_file("a.lsl", 887, std::string("@Menagerie 1 0\n@whole 2 1\n0 1 ->\n1 2 5\n") + line, true);
        menagerie *read;
        EXPECT_EQ(read_record(L"a.lsl", &menagerie_record, &read), ugc_damaged) << line;
        EXPECT_EQ(read->whole, 5);
    }
}

// Newer programs may have more room, or more fields.
TEST(DamagedFiles, LoseWhatTheRecordHasNoRoomFor) {
    const expected_leaks of_what_stands_twice;
    temporary_directory dir;
    write_data_file("a.lsl", 887,
                    "0 Menagerie ->\n1 word 123456789\n1 wide_word longer than that\n1 future 5\n"
                    "1 fixed [3][4]\n2 fixed[0] 1,2,3,4\n2 fixed[1] 5,6,7,8\n2 fixed[2] 4*9\n"
                    "1 inside [7]\n2 inside 7*2\n1 words [4]\n2 words a\n2 words b\n2 words c\n2 words d\n1 whole 3\n");
    menagerie *read;
    EXPECT_EQ(read_record(L"a.lsl", &menagerie_record, &read), 0);
    EXPECT_STREQ(read->word, "1234567");
    EXPECT_STREQ(read->wide_word, L"longer ");
    EXPECT_THAT(read->fixed[0], testing::ElementsAre(1, 2, 3));
    EXPECT_THAT(read->fixed[1], testing::ElementsAre(5, 6, 7));
    EXPECT_EQ(read->inside_length, 5);
    EXPECT_STREQ(read->words[2], "c");
    EXPECT_THAT(read->inside, testing::Each(2)) << "the neighbours of what is lost";
    EXPECT_THAT(read->letters, testing::Each('\0'));
    EXPECT_EQ(read->whole, 3);
}

TEST(DamagedFiles, AreNeitherReadNorWrittenTooDeep) {
    const expected_leaks of_what_stands_twice;
    struct node {
        int number;
        node *child;
    };
    dd_entry fields[2] = {{.name = "number", .flags = dd_integer, .offset = offsetof(node, number)}};
    fields[1] = {.name = "child",
                 .flags = dd_pointer,
                 .size = sizeof(node),
                 .sub_table = fields,
                 .sub_count = 2,
                 .offset = offsetof(node, child)};
    temporary_directory dir;
    std::string body = "0 child ->\n";
    for (int level = 1; level < 20000; level++)
        body += std::to_string(level) + " child ->\n";
    write_data_file("a.lsl", 887, body);
    node *read;
    EXPECT_EQ(read_record(L"a.lsl", &fields[1], &read), ugc_damaged);
    node ring = {1, &ring};
    EXPECT_EQ(write_record(L"ring.lsl", {1, 1}, &fields[1], &ring), -1);
}
