/*
 * Brings up the layers below the first window and then opens what the settings name.
 * Initialize_Utility_UI starts the core, the files and the messages before the framework.
 * load_startup_volume reads start_mode and chooses between a page of a listed volume and a text
 * file; with another mode it opens nothing.
 */
#include "browser/application/startup.h"

#include "base/language.h"
#include "base/text_conversions.h"
#include "browser/application/exit.h"
#include "browser/documents/volume.h"
#include "browser/documents/volume_list.h"
#include "browser/start/config.h"
#include "browser/view/document_window.h"
#include "browser/windows/window.h"
#include "files/by_name/versioned_files.h"
#include "files/messages/message_paths.h"
#include "files/search/installation.h"
#include "files/vzo/directory_listing.h"
#include "uif/uif.h"

#include <cstdio>
#include <cstdlib>
#include <unistd.h>

static void Initialize_Core_and_Msg(const char *application_name) {
    Initialize_Core_system();
    Initialize_Toolkit_File_Man(application_name, nullptr);
    Initialize_Utility_Msg_sys();
}

int Initialize_Utility_UI(int *argc, char **argv, const char *application_name, const char *class_name,
                          int trail_number, const uif_attr *attributes, int n) {
    // Settled before the messages and the framework start, so that both begin with a language that
    // can be shown.
    if (get_language() == language_japanese && !uif_can_use_japanese()) reset_language(language_usascii);
    // Directory listings are cached just while the program starts; the earlier setting is put back
    // below, whatever the status is.
    const int cached_before = vzo_set_dir_cache(1);
    Initialize_Core_and_Msg(application_name);
    const int status = uif_initialize(argc, argv, application_name, class_name, trail_number, attributes, n);
    vzo_set_dir_cache(cached_before);
    return status;
}

static void load_startup_page() {
    std::wstring title, page_id;
    get_reset_config_key_value("title", title);
    get_reset_config_key_value("page_id", page_id);
    const int volume = get_vols_num(title);
    // An unknown title, a volume that doesn't load or an unknown page ends the function without a
    // message and before the close function is set.
    if (volume < 0 || !load_listed_volume(volume)) return;
    const int page = get_volume_page_num(page_id);
    if (page < 0) return;
    set_close_function(calls<lmx_exit>);
    open_document(page * get_volume_height());
}

static bool can_be_read(const std::string &path) {
    std::FILE *const file = kov_qel_fopen(to_wide(path.c_str()).c_str(), -1, "r");
    return file && std::fclose(file) == 0;
}

// A text file, such as a full help text, in a window of its own.
static void lmx_text(const std::string &path, bool delete_after) {
    constexpr char window[] = "text_window";
    // Tested before the window is made, so an unreadable file leaves an error message and no empty
    // window. This return and the next one also leave a temporary file in place.
    if (!can_be_read(path)) return show_error(message::file_unreadable, to_wide(path.c_str()).c_str());
    if (uif_secondary_window(window, "lmx_text") != 0) return;
    if (MB_CUR_MAX == 1) { // else the widest letter, by which columns are counted, is as wide as two or three others
        uif_attr columns = attr(attribute::columns, 80);
        uif_modify_component(window, "txt", component_db::instances, &columns, 1);
    }
    for (const char *const button : {"quit", "cancel"}) // the second one is in the frame
        uif_set_callback(window, button, calls<lmx_exit>);
    constexpr int from_file = -1;
    uif_manage_text(window, "txt", 0, from_file, path.c_str(), nullptr, 0);
    // Comes after uif_manage_text, which needs the file to be there still when it fills the
    // window.
    if (delete_after) unlink(path.c_str());
}

void load_startup_volume() {
    std::string mode, text;
    get_reset_config_key_value("start_mode", mode);
    if (mode == "ref") {
        load_startup_page();
    } else if (mode == "text" || mode == "tmptext") {
        get_reset_config_key_value("text", text);
        lmx_text(text, mode == "tmptext");
    }
}
