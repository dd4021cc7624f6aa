/*
 * Brings the application up in a single call, from its name to a main window on the display.
 * Settings are gathered in a startup_options on the stack, from the attributes first and the
 * command line second, so on recording the command line has the last word. Options handled here
 * are taken out of argv before the toolkit sees it. A trail to replay is handed over while the
 * arguments are still being read, so note_locale can already ask whether a replay is on. The
 * widget of the main window is kept only when all of this has succeeded.
 */
#include "base/formatter.h"
#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "files/messages/message_warnings.h"
#include "uif/appearance.h"
#include "uif/application.h"
#include "uif/attribute_values.h"
#include "uif/class_operations.h"
#include "uif/commands.h"
#include "uif/component_life.h"
#include "uif/defaults.h"
#include "uif/frames.h"
#include "uif/instances.h"
#include "uif/menus.h"
#include "uif/text_files.h"
#include "uif/trail.h"
#include "uif/vocabulary.h"
#include "uif/warning.h"
#include "uif/xp_app.h"
#include "uif/xp_windows.h"

#include <algorithm>
#include <cstdlib>

namespace {

Widget application_widget;

struct startup_options {
    int (*function)() = nullptr;
    bool records = true;
    bool records_scroll_drags = false;
    int trail_number;
};

// Ids without a case are passed over, and of two attributes with the same id the later one wins.
// start_mapped bypasses the options and goes straight into the application's mapped state.
void take_attributes(std::span<const uif_attr> attributes, startup_options *options) {
    for (const uif_attr &given : attributes) {
        switch (given.id) {
        case attribute::startup_function:
            options->function = attr_value<int (*)()>(given);
            break;
        case attribute::no_trail:
            options->records = false;
            break;
        case attribute::log_scroll_drags:
            options->records_scroll_drags = true;
            break;
        case attribute::start_mapped:
            _uif_set_mapped(attr_value<int>(given));
        }
    }
}

// --- the command line ---

// The first word of the next line that the user types; empty at the end of the input.
std::string ask_for_file() {
    kov_printf("uiftrail : Invalid trail file - re-enter > ");
    // The prompt has no newline at its end, so a buffered stdout could hold it back while fgets
    // waits.
    std::fflush(stdout);
    char line[256], word[256];
    // The width 255 leaves room for the terminator in word. A blank line gives no word either, and
    // so ends the asking just as the end of the input does.
    return std::fgets(line, sizeof line, stdin) && std::sscanf(line, "%255s", word) == 1 ? word : "";
}

// Asks until there is a trail to replay. Without an answer the application starts for the user.
void replay(std::string file) {
    while (!file.empty() && uif_play_trail_file(to_wide(file.c_str()).c_str()) != 0)
        file = ask_for_file();
}

constexpr struct {
    const char *name;
    int arguments; // with the name
    void (*take)(const char *value, startup_options *);
} own_options[] = {
    {"-uiflog", 1, [](const char *, startup_options *options) { options->records = true; }},
    {"-uifnolog", 1, [](const char *, startup_options *options) { options->records = false; }},
    {"-uiflogscrolldrag", 1, [](const char *, startup_options *options) { options->records_scroll_drags = true; }},
    {"-uiftrail", 2, [](const char *file, startup_options *) { replay(file); }},
    {"-uifdirname", 2, [](const char *directory, startup_options *) { setenv("UIF_USER_DIR", directory, 1); }},
};

// Answers how many arguments it took: 0 for those of the application.
int take_option(char *const *arguments, int left, startup_options *options) {
    for (const auto &option : own_options) {
        // An option whose value is missing is not taken: with "-uiftrail" as the last word, left
        // is 1 and 2 are needed, so it stays among the application's arguments.
        if (u_strcmp(arguments[0], option.name) != 0 || left < option.arguments) continue;
        option.take(arguments[1], options);
        return option.arguments;
    }
    return 0;
}

// Closes the gaps in argv in place. From "app -uifnolog -x -uiftrail t", i steps over one word,
// keeps "-x" at index 1, then steps over two; argc goes from 5 to 2.
void take_arguments(int *argc, char **argv, startup_options *options) {
    int kept = std::min(*argc, 1);
    for (int i = kept; i < *argc;) {
        const int taken = take_option(argv + i, *argc - i, options);
        if (taken == 0) argv[kept++] = argv[i++];
        i += taken;
    }
    *argc = kept;
    // When nothing was taken, kept equals the old argc, so argv must have a slot after its last
    // argument, as that of main does.
    argv[kept] = nullptr;
}

// --- the main window ---

uif_component *find_menu_bar(const uif_component *main_window) {
    for (uif_component *const child : children_of(main_window))
        if (child->class_id == component_class::menu_bar) return child;
    return nullptr;
}

void set_up_menu_bar(uif_component *menu_bar) {
    _uif_set_default_menubar(menu_bar);
    _uif_set_current_menubar(menu_bar);
    // The data is that of the current menu bar, so the bar has to be made current first.
    if (uif_menubar_data *const data = _uif_get_current_menubar_data()) {
        _uif_init_menubar_data(data);
        _uif_setup_standard_cascades(data);
    }
}

uif_component *create_main_window() {
    const char *const name = uif_application_name();
    uif_component *const main_window = uif_create_instance(name, name, component_db::instances);
    if (!main_window) return nullptr;
    _uif_load_command_file();
    _uif_load_macros_file();
    uif_id_create_component(main_window);
    // Set before the create list is processed, so that whatever runs from there can already ask
    // for the main window.
    uif_set_main_window_id(main_window);
    uif_add_to_create_list(main_window);
    uif_process_create_list();
    XpRealizeTopShell();
    _uif_init_clientarea_data();
    if (uif_component *const menu_bar = find_menu_bar(main_window)) set_up_menu_bar(menu_bar);
    return main_window;
}

void start_trail(const startup_options &options, const char *class_name) {
    uif_enable_trail_output(uif_application_name(), uif_trail_version(), options.trail_number, class_name,
                            options.records_scroll_drags);
}

// The two parts are independent: a session that records while it replays both writes its locale
// and language and checks them.
void note_locale(const startup_options &options) {
    if (options.records) {
        _uif_log_locale_to_trail();
        _uif_log_lang_to_trail();
    }
    if (uif_trail_mode()) {
        _uif_validate_trail_locale();
        _uif_validate_trail_lang();
    }
}

} // namespace

// Answers 0, or uif_refused as soon as a step fails. The name has to be set first, since
// start_trail and create_main_window read it back from uif_application_name.
int uif_initialize(int *argc, char **argv, const char *application_name, const char *class_name, int trail_number,
                   const uif_attr *attributes, int n) {
    startup_options options{.trail_number = trail_number};
    uif_set_application_name(application_name);
    if (_uif_set_trail_file_name(application_name) != 0) return uif_refused;
    take_attributes(std::span(attributes, n), &options);
    take_arguments(argc, argv, &options);

    uif_search_path_init();
    if (!kovuif_get_num_classes()) init_classes();
    uifInitDfltsDatabase();
    _uif_initialize_colors();
    uif_get_system_settings();
    if (options.records) start_trail(options, class_name);
    const int level = uif_get_debug_level();
    // Level 2 is passed on as 1, and other levels go through unchanged.
    mstg_set_debug_level(level == 2 ? 1 : level);

    if (!XpInitialize(argc, argv, application_name, class_name)) return uif_refused;
    note_locale(options);
    uif_get_system_defaults();
    _uif_color_allocate();

    const uif_component *const main_window = create_main_window();
    if (!widget_of(main_window)) return uif_refused;
    application_widget = widget_of(main_window);
    // Runs once the main window exists, so it may work on it; its result is not looked at.
    if (options.function) options.function();
    init_graphics_toolkit_funcs();
    return 0;
}

// Answers the widget itself, which is null until uif_initialize has made the main window.
Widget is_uif_application() {
    return application_widget;
}
