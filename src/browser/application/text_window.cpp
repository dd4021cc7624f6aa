/*
 * Makes the window first and then fills it from the file, so a failure to read is reported with
 * the window already there. When asked to, it deletes the file in either case.
 */
#include "browser/application/text_window.h"

#include "base/text_conversions.h"
#include "browser/application/exit.h"
#include "browser/windows/window.h"

#include <unistd.h>

static constexpr char window[] = "text_window";

void lmx_text(const std::string &path, bool delete_after) {
    if (uif_secondary_window(window, "lmx_text") != 0) return;
    uif_set_callback(window, "quit", calls<lmx_exit>);
    constexpr int from_file = -1;
    if (uif_manage_text(window, "txt", 0, from_file, path.c_str(), nullptr, 0) != 0)
        show_error(message::file_unreadable, to_wide(path.c_str()).c_str());
    if (delete_after) unlink(path.c_str());
}
