// Records what the user does. Typing is held back until something else happens, so that a trail says once what a field
// holds and not every key; so is a window that gets the focus, because replaying an action focuses its window anyway.
#include "uif/trail/writer.h"

#include "base/formatter.h"
#include "base/text_conversions.h"
#include "files/by_name/versioned_files.h"
#include "files/by_name/versioned_names.h"
#include "uif/application.h"
#include "uif/attributes.h"
#include "uif/commands.h"
#include "uif/components.h"
#include "uif/components/component_watch.h"
#include "uif/defaults.h"
#include "uif/table_calls.h"
#include "uif/trail.h"
#include "uif/trail/encoders.h"
#include "uif/trail/trail_text.h"
#include "uif/warning.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <fcntl.h>
#include <set>
#include <sys/stat.h>
#include <tuple>
#include <utility>

namespace {

// Typing may wait for a long time, so the component is watched and not just pointed to. Outside of
// tables the cell keeps its default, and the component alone tells the entries apart.
struct modification {
    component_watch component;
    cell_place cell; // of a table
};

// A null file means that nothing is recorded, and the functions that write or log test it first.
// focused and mod_text_list hold what has happened but isn't in the file yet.
struct {
    std::FILE *file = nullptr;
    std::string name = "trail.txt";
    int version = 4;
    bool with_scroll_drags = false;
    uif_pick_comment_fn pick_comment = nullptr;
    component_watch focused;                 // a window whose focus isn't written yet
    std::vector<modification> mod_text_list; // typing that isn't; a field may stand in it several times
} trail;

void put_line(std::string_view begin, const std::wstring &text, std::string_view end) {
    std::string line(begin);
    line += to_narrow(text.c_str());
    // A newline inside the text would begin a new line of the trail, which the reader would take
    // for something else. The end is added afterwards, so that its own newline stays.
    std::ranges::replace(line, '\n', ' ');
    line += end;
    std::fwrite(line.data(), 1, line.size(), trail.file);
}

// Flushes after each entry, so that the trail is complete up to the last action when the program
// crashes. The error mark of the stream stays set, so one failed write makes the later answers 0
// as well.
int is_written() {
    return std::fflush(trail.file) == 0 && !std::ferror(trail.file);
}

} // namespace

// Keeps the first line of the text and drops the rest.
int uif_trl_put_comment(const std::wstring &text) {
    if (!trail.file) return 0;
    put_line("! ", text.substr(0, text.find(L'\n')), "\n");
    return is_written();
}

int uif_trl_put_command(const uif_trl_event &event) {
    if (!trail.file) return 0;
    const bool has_component = event.operation != trail_operation::shortcut;
    // Gives lines such as # select "files" "names" with a blank at the end. The operation has to
    // be a valid one, because its name is null otherwise.
    kov_fprintf(trail.file, "# %s %s %s \n", uif_trl_operation_name(event.operation),
                trail_name_field(event.device).c_str(), has_component ? trail_name_field(event.component).c_str() : "");
    for (const std::wstring &data : event.data)
        put_line("  ", data, " \n");
    return is_written();
}

// --- the file ---

int _uif_set_trail_file_name(const char *application) {
    constexpr std::size_t longest_application_name = 35;
    if (!application || std::strlen(application) > longest_application_name) {
        uif_warning(warning_type::error, "uif_set_trail_file_name: Invalid trail file name or application name is "
                                         "greater than 27 characters");
        return uif_refused;
    }
    // The application "demo" gives "demo_trl.txt". The name counts from the next start of a trail,
    // and a file that is open keeps its own.
    trail.name = std::string(application) + "_trl.txt";
    return 0;
}

// In the directory that the system file names. A name that was too long may have lost its extension.
static std::wstring trail_path() {
    constexpr std::size_t longest_name = 31;
    wchar_t base[longest_name + 1], rest[longest_name + 1];
    get_path_name_ext(to_wide(trail.name.c_str()).substr(0, longest_name).c_str(), nullptr, base, rest);
    // Cuts at the second dot, if there is one, so that a single extension is left.
    const std::wstring extension = std::wstring(rest).substr(0, std::wstring(rest).find(L'.', 1));
    std::wstring path;
    if (const wchar_t *directory = nullptr; _uifQueryParam("trail_dir", &directory) && directory) path = directory;
    if (!path.empty() && !path.ends_with(L'/')) path += L'/';
    // With 27 characters before "_trl.txt" the cut at 31 leaves "_trl" and no extension, and with
    // 26 it leaves "_trl." and a bare dot. In both cases ".txt" is put back.
    return path + base + (extension.size() > 1 ? extension : L".txt");
}

// Each run writes a version of its own, which others can't read: it holds what the user types.
static void uif_trl_start_output(const char *application, int version, int number, const char *class_name) {
    const std::wstring path = trail_path();
    // O_CLOEXEC keeps the open trail from programs that this one starts.
    const int file = kov_qel_open(path.c_str(), 0, O_WRONLY | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR);
    trail.file = file < 0 ? nullptr : fdopen(file, "w");
    // When the version numbers are used up, the program runs on without a trail. Any other failure
    // to create the file ends it with status 2.
    if (!trail.file && kov_get_highest_version(path.c_str()) == INT16_MAX) {
        kov_printf("WARNING: %ws has its last version. No trail is written.\n", path.c_str());
        return;
    }
    if (!trail.file) {
        kov_printf("ERROR: cannot create trail file %ws\n", path.c_str());
        kov_printf("       check disk space and write permission.\n");
        std::exit(2);
    }
    // These are the two lines that uif_trl_start_input takes. The first has to keep its order of
    // version, number and application, because check_header finds them by that.
    kov_fprintf(trail.file, "! Trail file version No. %d %d %s\n! %s\n", version, number, application, class_name);
    std::fflush(trail.file);
}

// --- comments ---

void uif_set_pick_comment_func(uif_pick_comment_fn function) {
    trail.pick_comment = function;
}

static const char *trail_name(const uif_component *component) {
    return component->window_name ? component->window_name : component->name;
}

static std::wstring application_comment() {
    wchar_t comment[32] = L"";
    if (!trail.pick_comment || !trail.pick_comment(comment)) return {};
    // The function may have filled the whole array without a NUL. So the length is measured within
    // its bounds, and at most 31 characters are accepted.
    if (wcsnlen(comment, std::size(comment)) < std::size(comment)) return comment;
    uif_warning(warning_type::error, "Application comment too long\n");
    return {};
}

static void comment_pick(const uif_component *component) {
    constexpr std::size_t longest_label = 80;
    const auto *const label = resource_as<const wchar_t *>(component, attribute::label);
    const int window_class = component->top_window->class_id;
    if (!label || window_class == component_class::main) return;
    std::wstring comment = window_class == component_class::menu ? L"Menu Pick" : L"Button Pick";
    // Keys take the place of the kind of pick, so the comment reads Shortcut Key "..." followed by
    // the label.
    if (const char *const keys = _uif_get_indirect_string(component))
        comment = L"Shortcut Key \"" + to_wide(keys) + L'"';
    comment.append(L" \"").append(std::wstring_view(label).substr(0, longest_label)).append(L"\"");
    uif_trl_put_comment(comment + application_comment());
}

void _uif_log_window_create(uif_component *window, int created) {
    // Stands before the test for a file, so that a window on its way out is forgotten in any case
    // and its focus is never written.
    if (!created && trail.focused == window) trail.focused = nullptr;
    if (!trail.file) return;
    const int class_id = window->class_id;
    std::wstring comment = class_id == component_class::menu_bar   ? L"UseMenuBar"
                           : class_id == component_class::tool_bar ? L"ToolBar"
                                                                   : L"Window";
    comment += L" \"" + to_wide(trail_name(window)) + L"\" ";
    const auto *const title = word_as<const wchar_t *>(_uif_id_get_resource_last(window, attribute::title));
    if (!created)
        comment += L"removed";
    else if (title)
        comment.append(L"\"").append(title).append(L"\"");
    uif_trl_put_comment(comment);
}

void _uif_log_trail_message(const char *window, const char *component, const wchar_t *text) {
    if (!trail.file) return;
    std::wstring comment = L"Message";
    for (const char *const name : {window, component})
        comment += L" \"" + to_wide(name ? name : "") + L'"';
    comment.append(L" \"").append(text ? text : L"").append(L"\"");
    // uif_trl_put_comment stops at the first newline, so without this a message of several lines
    // would lose all but its first.
    std::ranges::replace(comment, L'\n', L' ');
    uif_trl_put_comment(comment);
}

// --- events ---

int _uif_trl_check_CB_valid(int class_id, int reason) {
    return reason != reason::arm && reason != reason::disarm && has_trail_encoder(class_id, reason);
}

static bool is_window(const uif_component *component) {
    return component == component->top_window && component->class_id != component_class::main;
}

static int operation_of(const uif_component *component, int reason, const void *call_data) {
    switch (reason) {
    case reason::activate:
        // The operation holds the new state of the button. Without call data it counts as off.
        if (component->class_id == component_class::check_button)
            return call_data && *static_cast<const int *>(call_data) ? trail_operation::on : trail_operation::off;
        if (is_window(component)) return trail_operation::focus;
        return component->class_id == component_class::scrollbar ? trail_operation::scroll : trail_operation::pick;
    case reason::select:
        return trail_operation::select;
    case reason::modify:
        return trail_operation::modify;
    case reason::option_pick:
        return trail_operation::option;
    case reason::input:
        return trail_operation::cr;
    case reason::edit:
        return trail_operation::edit;
    case reason::navigate:
        return trail_operation::navigate;
    case reason::begin_edit:
        return trail_operation::begin_edit;
    case reason::notify:
        return trail_operation::notify;
    case reason::graphics_input:
        return trail_operation::input;
    case reason::graphics_event:
        return trail_operation::ext;
    }
    // write_event takes this for a failure: it warns and writes nothing.
    return -1;
}

// Commands and macros that were run by their keys go by these.
static void name_component(const uif_component *component, uif_trl_event *event) {
    const uif_component *const window = component->top_window;
    if (const char *const keys = _uif_get_indirect_string(component)) {
        // The keys stand in the field of the window and the component stays empty, which is how
        // parse_event expects a shortcut.
        event->operation = trail_operation::shortcut;
        event->device = keys;
        return;
    }
    event->device = window->class_id == component_class::menu_bar ? uif_application_name() : trail_name(window);
    event->component = trail_name(component);
}

static void write_event(uif_component *component, int reason, const void *call_data) {
    uif_trl_event event;
    event.operation = operation_of(component, reason, call_data);
    // The data is encoded first, because just a result of written leads to an entry. A failure
    // gives a warning, and other results leave the event out in silence.
    const encoding result =
        event.operation < 0
            ? encoding::failed
            : encode_trail_data({component, call_data, trail.version, trail.with_scroll_drags}, reason, &event.data);
    if (result == encoding::failed)
        uif_warning(warning_type::warning, "uif trail file: Error logging event %s %s %d", component->top_window->name,
                    component->name, reason);
    if (result != encoding::written) return;

    const bool is_switch = event.operation == trail_operation::on || event.operation == trail_operation::off;
    // Has to come before name_component, which may turn the operation into a shortcut and so hide
    // that it was a pick.
    if (event.operation == trail_operation::pick || (is_switch && _uif_is_indirect_component(component)))
        comment_pick(component);
    name_component(component, &event);
    uif_trl_put_command(event);
}

static void settle_focus(const uif_component *window) {
    // The focus is taken out before it is compared. When it belongs to the window of the coming
    // action, no entry is needed, because the replay focuses that window by itself.
    uif_component *const focused = std::exchange(trail.focused, nullptr);
    if (focused && focused != window) write_event(focused, reason::activate, nullptr);
}

static bool is_open(const uif_component *window) {
    // A different window may have been opened under the same name, so the one that is found has to
    // be the same object.
    return DbFindComponent(component_db::instances, window->name) == window;
}

// The fields hold what the user has left there. Those of windows that have closed meanwhile are past.
static void uif_trl_process_text_input() {
    // Takes the list away before anything is written, so that no entry is written again by a later
    // call.
    const std::vector<modification> held_back = std::exchange(trail.mod_text_list, {});
    std::set<std::tuple<const uif_component *, int, int>> written;
    for (const auto &[component, cell] : held_back) {
        if (!component || !is_open(component->top_window)) continue;
        // Nothing has been written at this point, so the held focus is settled once, and just when
        // there is an entry from a window that is still open.
        if (written.empty()) settle_focus(component->top_window);
        // Typing in field a, then b, then a again leaves three entries and writes two, a and b.
        // The first entry for a already gives what the field holds now, so the last one would add
        // nothing.
        if (written.insert({component, cell.row, cell.column}).second) write_event(component, reason::modify, &cell);
    }
}

static void uif_trl_log_text_input(uif_component *component, const void *call_data) {
    modification typed{component, {}};
    if (component->class_id == component_class::input_table && call_data)
        typed.cell = *static_cast<const cell_place *>(call_data);
    // Compares with the last entry alone. Many keys in one field make one entry, but coming back
    // to a field makes another.
    const bool goes_on = !trail.mod_text_list.empty() && trail.mod_text_list.back().component == component &&
                         trail.mod_text_list.back().cell == typed.cell;
    if (!goes_on) trail.mod_text_list.push_back(typed);
}

// Tables also tell of cells that the program goes to.
static bool is_by_program(int reason, const void *call_data) {
    constexpr int by_user = 1;
    const auto *const navigation = static_cast<const table_navigation *>(call_data);
    // Without call data the source can't be asked, and the move counts as the program's.
    return reason == reason::navigate && (!navigation || _uif_table_navigate_cb_source(navigation) != by_user);
}

void uif_log_trail_event(uif_component *component, int reason, void *call_data) {
    if (!trail.file || reason == reason::arm || reason == reason::disarm || is_by_program(reason, call_data)) return;
    if (reason == reason::modify) return uif_trl_log_text_input(component, call_data);
    if (reason == reason::activate && is_window(component)) {
        // Writes the focus that was held before if it belonged to another window. The new one
        // waits for an action, which may make it needless.
        settle_focus(component);
        trail.focused = component;
        return;
    }
    // A notification goes to the file at once, while typing and focus stay held back. Any other
    // event first writes what came before it, or the replay would act on fields that aren't filled
    // yet.
    if (reason != reason::notify) {
        uif_trl_process_text_input();
        settle_focus(component->top_window);
    }
    write_event(component, reason, call_data);
}

// --- the beginning and the end ---

int uif_trl_stop_output() {
    if (!trail.file) return 0;
    // Asks the components what was typed, so they have to exist still. A focus that is held after
    // that is dropped, as no action follows it.
    uif_trl_process_text_input();
    trail.focused = nullptr;
    const bool is_whole = is_written();
    // fclose stands first, so that the file is closed even when an earlier write has failed.
    // trail.file is already null by then.
    return std::fclose(std::exchange(trail.file, nullptr)) == 0 && is_whole;
}

void uif_enable_trail_output(const char *application, int version, int number, const char *class_name,
                             int log_scroll_drags) {
    // The last typing of the trail before is encoded here, so its version and its setting for
    // scroll drags must not change until this is done.
    uif_trl_stop_output();
    trail.version = version;
    trail.with_scroll_drags = log_scroll_drags;
    uif_trl_start_output(application, version, number, class_name);

    // What was typed last is asked of its component when the program ends. Then the objects of the thread go first, and
    // the static ones, which components need, after them.
    struct end_of_program {
        ~end_of_program() { uif_trl_stop_output(); }
    };
    // Made once in a thread, however often a trail is started there. If the trail was stopped
    // before, the stop at the end finds no file and does nothing.
    thread_local const end_of_program at_end;
}
