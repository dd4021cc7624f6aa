/*
 * Switches the document window between the user's volume and a manual, which is found by its file
 * name in the volume list. lmx_help puts the place shown before and a restoring function into one
 * shared state, and help_quit takes both out again to go back. Since help_reset is hooked to the
 * volume's reset and empties that state, both functions hold a local copy while volumes change.
 */
#include "browser/view/help_volume.h"

#include "browser/documents/paths.h"
#include "browser/documents/volume.h"
#include "browser/documents/volume_list.h"
#include "browser/view/canvas.h"
#include "browser/view/document_window.h"
#include "browser/view/hot_views.h"
#include "browser/windows/window.h"

#include <algorithm>
#include <cctype>
#include <string>

static struct help_state {
    int is_on = 0;
    shown_place before;
    std::function<void()> restore; // what the user had chosen there
} help;

static std::function<void()> (*keep_choice)() = [] { return std::function([] {}); };

static void help_reset() {
    help = {};
}
static const volume_reset_hook when_volume_goes(help_reset);

// --- which volumes are manuals ---

static int file_name_holds(std::string_view path, std::string_view part) {
    // The name is raised to capitals, so part must be given in capitals too; "MyHelp.vol" then
    // holds "HELP.VOL", but "qrshlp.vol" doesn't.
    std::string name = get_path_tail(path);
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::toupper(c); });
    return name.find(part) != std::string::npos;
}

int is_help_volume(std::string_view path) {
    return file_name_holds(path, "HELP.VOL");
}

int is_quorsel_help_volume(std::string_view path) {
    return file_name_holds(path, "QRSHLP.VOL");
}

static int first_volume(int (*is_wanted)(std::string_view)) {
    for (int volume = 0; volume < get_vols_max(); volume++)
        if (is_wanted(get_vols_file_name(volume))) return volume;
    return -1;
}

int get_help_volume_no() {
    return first_volume(is_help_volume);
}

int get_quorsel_help_volume_no() {
    return first_volume(is_quorsel_help_volume);
}

// --- help mode ---

int help_mode() {
    return help.is_on;
}

int set_help_vol_window(int is_help) {
    const char *window = get_volume_window_name();
    for (const char *button : {"next", "index", "previous", "sel_page", "hel"})
        uif_set_visible(window, button, !is_help);
    uif_attr own_label = attr(attribute::own_label, 1);
    uif_message_put(window, "contents", &own_label, 1, is_help ? message::label_index : message::label_contents);
    return is_help;
}

static void show_help_index() {
    if (!display_index()) close_document();
}

// What was kept earlier gives way to a function that does nothing, so help_quit can still call it.
void keep_over_help(std::function<void()> (*keep)()) {
    keep_choice = keep;
    help.restore = [] {};
}

void lmx_help() {
    make_volume_list();
    const int volume = get_help_volume_no();
    if (volume < 0) return show_error(message::no_help);
    // With help on already, the old state is carried over; taking the place anew would make the
    // manual itself the place to go back to.
    const help_state state = help.is_on ? help : help_state{1, get_shown_place(), keep_choice()};
    if (!load_listed_volume(volume)) return; // also when it shows already, but has been made anew
    // Set after loading, so that a reset on the way can't empty it, and before the window opens,
    // because show_help_index may run at once and close again.
    help = state;
    wchar_t title[64];
    uif_message_translate(title, std::size(title), message::title_help);
    open_document_window(title, show_help_index, 1);
}

int help_quit() {
    // Copied before help_reset, which would leave an empty place and an empty function.
    const shown_place before = help.before;
    const std::function<void()> restore = help.restore;
    help_reset();
    // Outside help the path is empty, and this return comes before restore, which may hold no
    // function then.
    if (before.volume.path.empty() || !return_to_place(before)) {
        reset_current_volume();
        return 0;
    }
    restore();
    return before.has_window;
}

int renew_document() {
    if (!has_volume_changed()) return 0;
    help_mode() ? lmx_help() : reload_document();
    return 1;
}

// --- the dialog that asks for a page ---

constexpr char page_dialog[] = "select_volumes_page_window";

static uif_word page_select_ok(uif_word, uif_word, uif_callback_info *) {
    constexpr std::size_t longest_reference = 31;
    const std::wstring page = field_text(page_dialog, "select").substr(0, longest_reference);
    // Comes before the lookup, as a volume made anew may have other page numbers.
    renew_document();
    const int number = page.empty() ? -1 : get_volume_page_num(page);
    if (number >= 0) {
        // Page 3 of pages 1000 rows high begins at row 3000.
        reset_volume_y(number * get_volume_height());
    } else {
        uif_set_exception(1); // the dialog stays open
        show_error(message::no_page);
    }
    return 0;
}

void lmx_select_page() {
    static constexpr binding bindings[] = {{"ok", page_select_ok}};
    show_popup(page_dialog, "lmxselpg", bindings);
    set_field(page_dialog, "select", L"");
}
