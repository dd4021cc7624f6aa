/*
 * Ends the program one question at a time: lmx_exit hands itself on as the step after a question,
 * so its checks start over until none of them holds.
 */
#include "browser/application/exit.h"

#include "browser/application/requests.h"
#include "browser/bookmarks/bookmarks.h"
#include "browser/dialogs/bookmark_dialogs.h"
#include "browser/editor/volume_editor.h"
#include "browser/windows/window.h"
#include "uif/application.h"

#include <cstdlib>

static void lmx_exit2() {
    std::exit(0);
}

void lmx_exit() {
    if (has_unsaved_volume() && !lmx_get_server_mode()) {
        uif_map_application(1);
        ask_to_close_editor(lmx_exit);
    } else if (bookmark_changed()) {
        uif_map_application(1); // a modeller's help window may be hidden when the modeller ends
        ask_to_save_bookmarks(message::save_on_exit, calls<close_bookmark_question, lmx_exit>);
    } else if (lmx_get_server_mode()) {
        // The process goes on behind the hidden window and can still answer requests.
        uif_map_application(0);
    } else {
        lmx_exit2();
    }
}
