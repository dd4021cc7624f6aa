/*
 * Sends mail through a command that can be set, with a shell script in the place of the mailer.
 * The command is shared by the program, so the fixture sets a usual one after each test.
 */
#include "graphics/text/tools/mail.h"

#include "files/vzo/name_parser.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

namespace {

class Mail : public testing::Test {
protected:
    ~Mail() override { set_kov_mail_cmd("mail -s '%s' %s < %s"); }

    const temporary_directory directory{"letter.txt"};
};

TEST_F(Mail, GoesToEachRecipientWhateverItsTextsHold) {
    // Fails for bob; otherwise appends its arguments, each followed by |, and the letter to sent.
    write_file("mailer", "#!/bin/sh\n[ \"$2\" = bob ] && exit 1\n{ printf '%s|' \"$@\"; cat; echo; } >>sent\n");
    std::filesystem::permissions("mailer", std::filesystem::perms::owner_all);
    ASSERT_EQ(set_kov_mail_cmd("./mailer '%s' %s < %s"), 1);
    write_file("a;touch b", "text");
    KovFile file;
    ASSERT_EQ(vzo_parse_to_kov_file(&file, "a;touch b"), 0);
    mail_recipient recipients[] = {{"ann"}, {"bob", ""}, {"eve", "far`touch c`"}};
    // The result counts the recipients that failed, here only bob.
    EXPECT_EQ(kov_send_email_message(recipients, "It's $HOME; \"now\"", &file), 1);
    EXPECT_EQ(read_file("sent"), "It's $HOME; \"now\"|ann|text\nIt's $HOME; \"now\"|eve@far`touch c`|text\n");
    EXPECT_EQ(recipients[0].status, mail_sent);
    EXPECT_EQ(recipients[1].status, mail_not_sent);
    // No file b or c: the backquotes and semicolon reached the mailer as plain text.
    EXPECT_THAT(names_in(), testing::ElementsAre("a;touch b", "letter.txt", "mailer", "sent"));
}

TEST_F(Mail, IsNotSentWithoutItsFileOrWithACommandThatIsCut) {
    KovFile file;
    ASSERT_EQ(vzo_parse_to_kov_file(&file, "absent.txt"), 0);
    mail_recipient recipients[] = {{"ann", "", mail_sent}, {"bob", "", mail_sent}};
    EXPECT_EQ(kov_send_email_message(recipients, "", &file), 2);
    EXPECT_EQ(recipients[1].status, mail_not_sent);
    EXPECT_EQ(set_kov_mail_cmd(std::string(80, 'x').c_str()), 0);
    // The longest command that fits has 79 characters.
    EXPECT_EQ(set_kov_mail_cmd(std::string(79, 'x').c_str()), 1);
    EXPECT_EQ(get_kov_mail_cmd(), std::string(79, 'x'));
}

} // namespace
