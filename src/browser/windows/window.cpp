/*
 * Wraps the toolkit's calls for windows, fields, lists and messages, which address a component by
 * the names of its window and itself. Windows are created or popped up first and get their
 * callbacks afterwards. Message texts are translated and broken into lines here, then handed on as
 * finished text.
 */
#include "browser/windows/window.h"

#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "browser/documents/doc_file.h"
#include "browser/text/text_case.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/xp_windows.h"

#include <algorithm>
#include <vector>

void bind_components(const char *window, std::span<const binding> bindings) {
    for (const binding &entry : bindings) {
        const uif_attr reason = attr(attribute::callback_reason, entry.reason);
        // A reason of 0 passes no attribute at all, so the toolkit chooses the reason itself.
        uif_set_callback(window, entry.component, entry.function, 0, 0, &reason, entry.reason ? 1 : 0);
    }
}

const char *create_window_(const char *window, const char *entity) {
    // As large as the main window allows, without a frame of its own.
    static constexpr int fills_main_window[] = {3, 1, 0};
    const uif_attr size = attr(attribute::size_hint, fills_main_window);
    uif_application_window(window, entity, &size, 1);
    return window;
}

void show_dialog(const char *window, const char *entity, std::span<const binding> bindings) {
    // A window that exists is raised again instead of being created twice; its callbacks are set
    // anew on each call.
    if (!uif_is_component(window, window)) create_window_(window, entity);
    uif_raise_window(window);
    bind_components(window, bindings);
}

void remove_window() {
    // Destroys nothing itself: another window is raised in place of the present one.
    uif_raise_window("empty_window");
}

void give_focus(const char *window) {
    uif_attr current = attr(attribute::make_current, 1);
    uif_modify_component(window, window, component_db::instances, &current, 1);
}

void show_popup(const char *window, const char *entity, std::span<const binding> bindings) {
    uif_popup_window(window, entity);
    bind_components(window, bindings);
}

void fit_to_page(const char *window, const char *area, int width, int height) {
    constexpr int room_beside = 100, room_above = 140;
    int screen_width, screen_height;
    XpGetScreenSize(&screen_width, &screen_height);
    // On a screen of 1280 by 1024, a page of 1700 by 2200 gets an area of 1180 by 884; a smaller
    // page keeps its size.
    uif_attr size[] = {attr(attribute::width, std::min(width, screen_width - room_beside)),
                       attr(attribute::height, std::min(height, screen_height - room_above))};
    uif_modify_component(window, area, component_db::instances, size, std::size(size));
}

std::wstring field_text(const char *window, const char *field) {
    const wchar_t *text = nullptr;
    // A failed query and a null text both give an empty string. The text is copied, so the result
    // doesn't depend on the field afterwards.
    return uif_query_value(window, field, &text) == 1 && text ? text : L"";
}

int field_number(const char *window, const char *field, int otherwise) {
    int number = 0;
    return uif_query_value(window, field, &number) == 1 ? number : otherwise;
}

void set_field(const char *window, const char *field, const std::wstring &text) {
    uif_set_value(window, field, text.c_str());
}

std::wstring readable_name(const std::string &name) {
    return readable_text(to_wide(name.c_str()));
}

std::span<const int> selected_items(const char *window, const char *list) {
    int *positions = nullptr;
    const int count = uif_list_get_selections(window, list, &positions);
    // The span copies nothing and refers to the array that the call has handed out. A negative
    // count becomes an empty span.
    return {positions, static_cast<std::size_t>(count > 0 ? count : 0)};
}

void set_list(const char *window, const char *list, const std::vector<std::wstring> &items) {
    std::vector<const wchar_t *> texts;
    // Taken by reference, because the pointers must lead into the caller's strings, which live
    // until the list is set; those of a copy would dangle.
    for (const std::wstring &item : items)
        texts.push_back(item.c_str());
    uif_list_set_entries(window, list, static_cast<int>(texts.size()), texts.data());
}

namespace {
struct message_kind {
    int type;
    const char *window;
    int title_message;
};
constexpr message_kind kinds[] = {
    {standard_dialog::message, "stdmess", message::title_information},
    {standard_dialog::warning, "stdwarn", message::title_warning},
    {standard_dialog::error, "stderror", message::title_error},
};

const message_kind &kind_of(int type) {
    for (const message_kind &kind : kinds)
        if (kind.type == type) return kind;
    // An unknown type is shown as an error, so the error row must stay third in the table.
    return kinds[2];
}
} // namespace

// After a blank or a slash, where there is one.
static std::size_t end_of_line(std::wstring_view text) {
    constexpr std::size_t most_columns = 80;
    const std::size_t newline = text.find(L'\n');
    // A newline counts as part of its line. Without one, npos is larger than the size, and a text
    // of up to 80 characters is taken whole.
    if (std::min(newline, text.size()) <= most_columns) return newline == text.npos ? text.size() : newline + 1;
    const std::size_t gap = text.substr(0, most_columns).find_last_of(L" /");
    // If the last blank before column 80 is at index 72, the line has 73 characters; without a
    // gap, a word is cut at 80. The result is above 0 for a text that isn't empty, which lets the
    // loop in dialog_text end.
    return gap == text.npos ? most_columns : gap + 1;
}

std::wstring dialog_text(int message, const wchar_t *argument) {
    constexpr int longest = 2047;
    wchar_t buffer[longest + 1];
    // A null argument becomes an empty string here, so callers may leave it out.
    uif_message_translate(buffer, std::size(buffer), message, argument ? argument : L"");
    std::wstring text;
    for (std::wstring_view rest = buffer; !rest.empty();) {
        const std::wstring_view line = rest.substr(0, end_of_line(rest));
        rest.remove_prefix(line.size());
        text += line;
        // A break is added just between two parts, and not where the text brings its own; the last
        // line gets none.
        if (!rest.empty() && !line.ends_with(L'\n')) text += L'\n';
    }
    return text;
}

int message_box(int type, int show_ok, int show_cancel, int title_message, int text_message, const wchar_t *argument) {
    const message_kind &kind = kind_of(type);
    // A number below 1 selects the title of the kind or the default text. The same argument goes
    // into both.
    const std::wstring title = dialog_text(title_message < 1 ? kind.title_message : title_message, argument);
    const std::wstring text = dialog_text(text_message < 1 ? message::text_default : text_message, argument);

    // The dialog comes first, since the calls below change components in it.
    uif_standard_dialog(kind.window, kind.type);
    uif_set_visible(kind.window, "ok", show_ok);
    uif_set_visible(kind.window, "cancel", show_cancel);
    uif_window_title(kind.window, message::text_as_is, title.c_str());
    uif_message_put(kind.window, "text", nullptr, 0, message::text_as_is, text.c_str());
    // The caller's type comes back unchanged, even where the error window stood in for it; it
    // doesn't tell which button was pressed.
    return type;
}

void show_note(int text_message, const wchar_t *argument) {
    // Names no window or component, and opens no dialog here, unlike message_box.
    uif_message_put(nullptr, nullptr, nullptr, 0, text_message, argument ? argument : L"");
}
