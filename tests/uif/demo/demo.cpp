// A small application: resource files describe its windows, menus, commands and macros, and this program says on
// standard output what the user does with them.
#include "base/formatter.h"
#include "files/messages/message_paths.h"
#include "files/search/installation.h"
#include "uif/uif.h"

#include <cstdio>
#include <cstdlib>

constexpr char application[] = "demo";

template <class... Arguments> static uif_word say(const char *format, const Arguments &...arguments) {
    kov_printf(format, arguments...);
    std::fflush(stdout);
    return 1;
}

static uif_word ask_who(uif_word, uif_word, uif_callback_info *) {
    return uif_popup_window("who", "who");
}

static uif_word greet(uif_word, uif_word, uif_callback_info *) {
    wchar_t *name = nullptr, **kinds = nullptr;
    if (uif_query_value("who", "name", &name) != 1) {
        uif_set_exception(1); // the dialog stays
        return say("nobody\n");
    }
    const bool has_kind = uif_list_get_selected_items("who", "kind", &kinds) > 0;
    return say("%ws, %ws, %s\n", name, has_kind ? kinds[0] : L"no kind", uif_radio_get_selection("who", "opts"));
}

static uif_word close_view(uif_word, uif_word, uif_callback_info *) {
    return uif_remove_window("view");
}

static uif_word open_view(uif_word, uif_word, uif_callback_info *) {
    if (uif_is_component("view", "view")) return uif_raise_window("view");
    uif_application_window("view", "view");
    return uif_set_callback("view", "cancel", close_view); // the button in its frame
}

static uif_word run_command(uif_word, uif_word, uif_callback_info *info) {
    return say("%s\n", info->component->name);
}

static uif_word grid_is_on(uif_word, uif_word, uif_callback_info *) {
    return 1;
}

static uif_word leave(uif_word, uif_word, uif_callback_info *) {
    std::exit(0);
}

static void set_callbacks() {
    uif_set_callback("demofile", "Open", ask_who);
    uif_set_callback("demofile", "View", open_view);
    uif_set_callback("demofile", "Exit", leave);
    uif_set_callback(application, application, leave); // the user closes the main window
    uif_set_callback("who", "ok", greet);
    uif_set_callback("commands", "Save", run_command);
    uif_set_callback("commands", "Close", run_command);
    const uif_attr state = attr(attribute::query_state, grid_is_on);
    uif_set_callback("commands", "Grid", run_command, 0, 0, &state, 1);
}

// The environment may say where the framework's files are, and those of the application.
static void start_system() {
    setenv("DEMO_DIRECTORY", SOURCE_DIRECTORY "/share", 0);
    setenv("DEMO_RES_DIRECTORY", SOURCE_DIRECTORY "/tests/uif/demo", 0);
    Initialize_Core_system();
    Initialize_Toolkit_File_Man(application, nullptr);
    Initialize_Utility_Msg_sys();
}

int main(int argc, char **argv) {
    start_system();
    if (uif_initialize(&argc, argv, application, "Demo", 1)) return 2;
    set_callbacks();
    uif_main_loop();
}
