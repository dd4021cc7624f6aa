// Records what the user does. Typing is held back until something else happens, so that a trail says once what a field
// holds and not every key; so is a window that gets the focus, because replaying an action focuses its window anyway.
#include "base/language.h"
#include "base/text_conversions.h"
#include "files/by_name/versioned_files.h"
#include "uif/application.h"
#include "uif/attributes.h"
#include "uif/commands.h"
#include "uif/components.h"
#include "uif/defaults.h"
#include "uif/table_calls.h"
#include "uif/trail.h"
#include "uif/trail/encoders.h"
#include "uif/trail/replay.h"
#include "uif/trail/trail_event.h"
#include "uif/warning.h"

#include <algorithm>
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <utility>

constexpr std::size_t longest_application_name = 35;
constexpr std::size_t longest_file_name = 31;

namespace {
struct modification {
    uif_component *component;
    trail_cell cell; // of a table
    bool operator==(const modification &other) const {
        return component == other.component && cell.column == other.cell.column && cell.row == other.cell.row;
    }
};

struct {
    std::FILE *file = nullptr;
    bool is_on = false;
    bool with_scroll_drags = false;
    int version = 4;
    std::string file_name;
    uif_pick_comment_fn pick_comment = nullptr;
    uif_component *focused = nullptr; // a window whose focus isn't written yet
    std::vector<modification> modified;
} trail;

int put_line(const std::string &line) {
    if (!trail.file) return 0;
    std::fputs(line.c_str(), trail.file);
    std::fputc('\n', trail.file);
    return std::fflush(trail.file) == 0 && !std::ferror(trail.file);
}

int put_comment(const std::wstring &text) {
    return put_line("! " + to_narrow(text.substr(0, text.find(L'\n')).c_str()));
}

std::string doubled_quotes(const std::string &name) {
    std::string field = "\"";
    for (char c : name)
        field += c == '"' ? "\"\"" : std::string(1, c);
    return field + '"';
}

int put_command(const uif_trl_event &event) {
    std::string line = "# " + std::string(uif_trl_operation_name(event.operation)) + " " + doubled_quotes(event.device);
    line += event.operation == trail_operation::shortcut ? " " : " " + doubled_quotes(event.component);
    if (!put_line(line + " ")) return 0;
    for (const std::wstring &data : event.data)
        if (!put_line("  " + to_narrow(data.c_str()) + " ")) return 0;
    return 1;
}

const char *trail_name(const uif_component *component) {
    return component->window_name ? component->window_name : component->name;
}
} // namespace

// --- the file ---

int _uif_set_trail_file_name(const char *application) {
    if (!application || std::char_traits<char>::length(application) > longest_application_name) {
        uif_warning(warning_type::error, "uif_set_trail_file_name: Invalid trail file name or application name is "
                                         "greater than 27 characters");
        return 4;
    }
    trail.file_name = std::string(application) + "_trl.txt";
    return 0;
}

// Each run writes a version of its own.
static std::FILE *create_trail_file() {
    std::wstring name = to_wide(trail.file_name.empty() ? "trail.txt" : trail.file_name.c_str());
    name.resize(std::min(name.size(), longest_file_name));
    const wchar_t *directory = nullptr;
    if (_uifQueryParam("trail_dir", &directory) && directory && *directory)
        name = std::wstring(directory) +
               (directory[std::char_traits<wchar_t>::length(directory) - 1] == L'/' ? L"" : L"/") + name;
    std::FILE *file = kov_qel_fopen(name.c_str(), 0, "w");
    if (file) return file;
    std::printf("ERROR: cannot create trail file %s\n       check disk space and write permission.\n",
                to_narrow(name.c_str()).c_str());
    std::exit(2);
}

void uif_trl_stop_output() {
    if (trail.file) std::fclose(trail.file);
    trail.file = nullptr;
    trail.is_on = false;
}

void uif_enable_trail_output(const char *application, int version, int number, const char *class_name,
                             int log_scroll_drags) {
    trail.version = version;
    trail.with_scroll_drags = log_scroll_drags != 0;
    uif_trl_stop_output();
    trail.is_on = true;
    trail.file = create_trail_file();
    put_line("! Trail file version No. " + std::to_string(version) + " " + std::to_string(number) + " " + application);
    put_line("! " + std::string(class_name));
}

void _uif_log_locale_to_trail() {
    for (const trail_locale &category : trail_locales)
        if (trail.is_on) {
            const char *setting = std::setlocale(category.id, nullptr);
            put_line("! " + std::string(category.name) + " = " + (setting ? setting : "<Null>"));
        }
}

void _uif_log_lang_to_trail() {
    if (!trail.is_on) return;
    const char *variable = std::getenv("LANG"), *name = lang_name_by_id(get_language());
    put_line("! LANG = " + std::string(variable ? variable : "<Undefined>") + " (" + (*name ? name : "Unknown") + ")");
}

// --- comments ---

void uif_set_pick_comment_func(uif_pick_comment_fn function) {
    trail.pick_comment = function;
}

static const wchar_t *label_of(const uif_component *component) {
    return resource_as<const wchar_t *>(component, attribute::label);
}

static void comment_pick(const uif_component *component) {
    constexpr std::size_t longest_label = 80, longest_addition = 31;
    const wchar_t *label = label_of(component);
    const int window_class = component->top_window->class_id;
    if (!label || window_class == component_class::main) return;

    std::wstring comment;
    if (_uif_is_indirect_component(component))
        comment = L"Shortcut Key \"" + to_wide(_uif_get_indirect_string(component)) + L"\"";
    else
        comment = window_class == component_class::menu ? L"Menu Pick" : L"Button Pick";
    comment += L" \"" + std::wstring(label).substr(0, longest_label) + L"\"";

    wchar_t addition[longest_addition + 1] = L"";
    if (trail.pick_comment && trail.pick_comment(addition)) {
        if (wcsnlen(addition, longest_addition + 1) <= longest_addition)
            comment += addition;
        else
            uif_warning(warning_type::error, "Application comment too long\n");
    }
    put_comment(comment);
}

void _uif_log_window_create(uif_component *window, int created) {
    if (!created) {
        if (trail.focused == window) trail.focused = nullptr;
        forget_modifications(window);
    }
    if (!trail.is_on) return;
    const char *kind = window->class_id == component_class::menu_bar   ? "UseMenuBar"
                       : window->class_id == component_class::tool_bar ? "ToolBar"
                                                                       : "Window";
    std::wstring comment = to_wide((std::string(kind) + " \"" + trail_name(window) + "\" ").c_str());
    if (!created)
        comment += L"removed";
    else if (const auto title = word_as<const wchar_t *>(_uif_id_get_resource_last(window, attribute::title)))
        comment += L"\"" + std::wstring(title) + L"\"";
    put_comment(comment);
}

void _uif_log_trail_message(const char *window, const char *component, const wchar_t *text) {
    if (!trail.is_on) return;
    std::wstring comment = to_wide(("Message \"" + std::string(window) + "\" \"" + component + "\" \"").c_str());
    comment += std::wstring(text ? text : L"") + L"\"";
    std::ranges::replace(comment, L'\n', L' ');
    put_comment(comment);
}

// --- events ---

int _uif_trl_check_CB_valid(int class_id, int reason) {
    return reason != reason::arm && reason != reason::disarm && has_trail_encoder(class_id, reason);
}

static int operation_of(const uif_component *component, int reason, const void *call_data) {
    switch (reason) {
    case reason::activate:
        if (component->class_id == component_class::check_button)
            return call_data && *static_cast<const int *>(call_data) ? trail_operation::on : trail_operation::off;
        if (component->class_id == component_class::scrollbar) return trail_operation::scroll;
        if (component == component->top_window && component->class_id != component_class::main)
            return trail_operation::focus;
        return trail_operation::pick;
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
    return -1;
}

static void write_event(uif_component *component, int reason, void *call_data) {
    uif_trl_event event;
    event.operation = operation_of(component, reason, call_data);
    const encoding result = event.operation < 0 ? encoding::failed
                                                : encode_trail_data(component, reason, call_data, trail.version,
                                                                    trail.with_scroll_drags, event.data);
    if (result == encoding::failed)
        uif_warning(warning_type::warning, "uif trail file: Error logging event %s %s %d", component->top_window->name,
                    component->name, reason);
    if (result != encoding::written) return;

    const bool is_indirect = _uif_is_indirect_component(component);
    const bool is_switch = event.operation == trail_operation::on || event.operation == trail_operation::off;
    if (event.operation == trail_operation::pick || (is_switch && is_indirect)) comment_pick(component);
    if (is_indirect) {
        event.operation = trail_operation::shortcut;
        event.device = _uif_get_indirect_string(component);
    } else {
        const bool is_in_menu_bar = component->top_window->class_id == component_class::menu_bar;
        event.device = is_in_menu_bar ? uif_get_main_window_id()->name : trail_name(component->top_window);
        event.component = trail_name(component);
    }
    put_command(event);
}

// The replay focuses the window of the next action by itself.
static void settle_focus(const uif_component *window) {
    uif_component *const focused = std::exchange(trail.focused, nullptr);
    if (focused && focused != window) write_event(focused, reason::activate, nullptr);
}

static void write_modifications() {
    const std::vector<modification> modified = std::exchange(trail.modified, {});
    if (modified.empty()) return;
    settle_focus(modified.front().component->top_window);
    for (modification change : modified)
        write_event(change.component, reason::modify, &change.cell);
}

static void hold_back_modification(uif_component *component, const void *call_data) {
    modification change{component, {}};
    if (component->class_id == component_class::input_table && call_data) {
        const auto &cell = *static_cast<const number_pair *>(call_data);
        change.cell = {cell.first - 1, cell.second - 1};
    }
    if (!std::ranges::count(trail.modified, change)) trail.modified.push_back(change);
}

void forget_modifications(const uif_component *window) {
    std::erase_if(trail.modified, [=](const modification &change) { return change.component->top_window == window; });
}

void uif_log_trail_event(uif_component *component, int reason, void *call_data) {
    if (!trail.is_on || reason == reason::arm || reason == reason::disarm) return;
    if (reason == reason::modify) return hold_back_modification(component, call_data);
    const bool is_window = component == component->top_window && component->class_id != component_class::main;
    if (reason == reason::activate && is_window) {
        settle_focus(component);
        trail.focused = component;
        return;
    }
    constexpr int by_user = 1;
    if (reason == reason::navigate &&
        (!call_data || _uif_table_navigate_cb_source(static_cast<const table_navigation *>(call_data)) != by_user))
        return;
    if (reason != reason::notify) {
        write_modifications();
        settle_focus(component->top_window);
    }
    write_event(component, reason, call_data);
}
