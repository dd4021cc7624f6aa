/*
 * Ties the menu entries to the functions that they start, in two stages. lmx_set_uif_callbacks
 * binds the menus by name in the main window, and the function bound to a menu then binds that
 * menu's own entries. Binding them at the start would be too early, since they don't exist before
 * the menu opens.
 */
#include "browser/application/menus.h"

#include "browser/application/exit.h"
#include "browser/dialogs/bookmark_dialogs.h"
#include "browser/dialogs/print_dialog.h"
#include "browser/dialogs/search_dialogs.h"
#include "browser/dialogs/select_volume.h"
#include "browser/editor/volume_editor.h"
#include "browser/start/config.h"
#include "browser/text/text_case.h"
#include "browser/view/help_volume.h"
#include "browser/windows/window.h"
#include "uif/application.h"

// Dialogs stand in the main window. A menu that was opened from the document window, by keys, has given it back the
// focus.
template <auto open> static constexpr uif_callback_fn opens_dialog = calls<uif_raise_application, open>;

// A menu is a window of its own, whose entries exist from the first time that it opens.
static constexpr char file_menu[] = "lmxflmnu", view_menu[] = "lmxvwmnu", help_menu[] = "lmxhpmnu";

static void lmx_version() {
    message_box(standard_dialog::message, 1, 0, 0, message::version);
}

static void file_menu_callbacks() {
    static constexpr binding entries[] = {
        {"print_btn", opens_dialog<lmx_print>},
        {"load_bmf_btn", opens_dialog<lmx_load_bookmarks_file>},
        {"save_bmf_btn", calls<lmx_save_bookmarks_file>},
        {"exit_btn", calls<lmx_exit>},
    };
    bind_components(file_menu, entries);

    // Editing has to be switched on by the setting edit with the value VOLUMES. With another
    // value, or none, the entry is made inactive and gets no callback.
    std::string edited;
    get_config_key_value("edit", edited);
    if (is_same_name(edited, "VOLUMES"))
        uif_set_callback(file_menu, "edit_btn", opens_dialog<lmx_edit_volume>);
    else
        uif_set_active(file_menu, "edit_btn", 0);
}

static void view_menu_callbacks() {
    static constexpr binding entries[] = {
        {"product_btn", opens_dialog<lmx_product>},
        {"select_btn", opens_dialog<lmx_select>},
        {"search_btn", opens_dialog<lmx_search>},
        {"bookmarks_btn", opens_dialog<lmx_bookmarks>},
    };
    bind_components(view_menu, entries);
}

static void help_menu_callbacks() {
    static constexpr binding entries[] = {{"help_btn", calls<lmx_help>}, {"version_btn", calls<lmx_version>}};
    bind_components(help_menu, entries);
}

int lmx_set_uif_callbacks() {
    // The names of the menus serve twice: here as components of the main window, and in the
    // functions bound to them as windows whose entries are filled in. Both uses must keep the same
    // name.
    static constexpr binding menus[] = {
        {"lumidex", calls<lmx_exit>},
        {file_menu, calls<file_menu_callbacks>},
        {view_menu, calls<view_menu_callbacks>},
        {help_menu, calls<help_menu_callbacks>},
    };
    bind_components("lumidex", menus);
    return 1;
}
