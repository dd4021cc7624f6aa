/*
 * Checks which message stands in the way of writing a path, 0 meaning none; the files of the
 * temporary directory are reached by relative names.
 */
#include "browser/dialogs/writable_file.h"
#include "browser/windows/messages.h"

#include "support/ordinary_user.h"
#include "support/temporary_directory.h"

#include <filesystem>

TEST(MessagesAboutWriting, SayWhatIsInTheWay) {
    const temporary_directory dir{"mine.ps", "protected.ps", "closed/mine.ps"};
    std::filesystem::permissions("protected.ps", std::filesystem::perms::owner_read);
    // Root may write to files without write permission, so the case of protected.ps needs an
    // ordinary user.
    const ordinary_user user;
    const struct {
        const char *path;
        int message;
    } cases[] = {
        {"new.ps", 0},
        {"/dev/null", 0},
        {"closed", message::is_directory},
        {"protected.ps", message::file_protected},
        {"missing/new.ps", message::no_directory},
        {"mine.ps/new.ps", message::no_directory},
        {"/proc/new.ps", message::directory_protected},
    };
    for (const auto &[path, message] : cases)
        EXPECT_EQ(message_for_writing(path), message) << path;
}
