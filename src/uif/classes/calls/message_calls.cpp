// Messages of the catalogue as texts of components and titles of windows.
#include "files/messages/numbered_format.h"
#include "uif/application.h"
#include "uif/calls.h"
#include "uif/classes/component_access.h"
#include "uif/classes/file_texts.h"
#include "uif/entities.h"
#include "uif/trail.h"

#include <cwchar>
#include <span>

// Null, with a warning, when the catalogue has no such message.
static const wchar_t *message_text(int tag, format_args args) {
    // Without a buffer of ours the text belongs to the catalogue and is lost with the next
    // message. Callers that go on working with it copy it first.
    const wchar_t *text = vws_mstg_put(nullptr, tag, args);
    if (!text) uif_warning(warning_type::warning, "uif_message_put failed");
    return text;
}

static bool asks_for_label(std::span<const uif_attr> attributes) {
    bool label = false;
    // The last own_label given decides, and without one the answer is no.
    for (const uif_attr &given : attributes)
        if (given.id == attribute::own_label) label = attr_value<int>(given) != 0;
    return label;
}

// A prompt shows a message as its label in any case; panels and text areas do so only when
// own_label asks for it, and other classes take it as their value.
static bool goes_to_label(const uif_component *component, std::span<const uif_attr> attributes) {
    switch (component->class_id) {
    case component_class::prompt:
        return true;
    case component_class::input_panel:
    case component_class::display_panel:
    case component_class::text_area:
        return asks_for_label(attributes);
    }
    return false;
}

// Gives -1 when the message or the component is missing, and then nothing is written to the trail.
// For a label the result is that of set_attributes, for a value it is 0.
int _uif_message_route(const char *window, const char *component, uif_attr *attributes, int n, int tag,
                       format_args args) {
    const wchar_t *formatted = message_text(tag, args);
    if (!formatted) return -1;
    const std::wstring text = formatted; // the catalogue's own text goes with its next message
    uif_component *found = live_component(window, component);
    if (!found) {
        uif_warning(warning_type::warning, "Message routed to non-entity (%s,%s)", window, component);
        return -1;
    }
    int result = 0;
    if (goes_to_label(found, std::span(attributes, n))) {
        // The attribute only points to the text, so the label is held here until it is set.
        const std::wstring label = text_to_show(found, text.c_str(), file_text::label);
        result = set_attributes(found, {attr(attribute::label, label.c_str())});
    } else {
        // A popup keeps its title for when it is shown again.
        const uif_attr title = attr(attribute::title, text.c_str());
        if (found->class_id == component_class::popup) kovuif_attribute_add(found, &title, 1);
        uif_set_value(window, component, text.c_str());
    }
    _uif_log_trail_message(window, component, text.c_str());
    return result;
}

int uif_message_put_args(const char *window, const char *component, uif_attr *attributes, int n, int tag,
                         format_args args) {
    // Only when both names are null does the message go to the application's own window; a single
    // null is passed on as it is.
    if (!window && !component) window = component = uif_application_name();
    const int result = _uif_message_route(window, component, attributes, n, tag, args);
    uif_flush();
    return result;
}

int uif_icon_title_args(const char *window, int tag, format_args args) {
    const wchar_t *formatted = message_text(tag, args);
    if (!formatted) return -1;
    const std::wstring text = formatted;
    // Written to the trail before the window is looked up, so a message for a missing window is
    // logged too, unlike in _uif_message_route.
    _uif_log_trail_message(window, window, text.c_str());
    uif_component *client = live_component(window, window, {component_class::client});
    if (!client) {
        uif_warning(warning_type::error, "Message routed to wrong-entity (%s,%s)", window, window);
        return -1;
    }
    // The converted text is a temporary that lasts until modify_attribute returns.
    modify_attribute(client, attribute::icon_title, text_to_show(client, text.c_str(), file_text::value).c_str());
    return 0;
}

int uif_var_message_translate(wchar_t **text_out, int *length_out, int tag, format_args args) {
    wchar_t *text = vws_mstg_put(nullptr, tag, args);
    if (!text) uif_warning(warning_type::warning, "Message translate %d: Null", tag);
    // What the caller gets is the catalogue's own text, good until its next message; to keep it,
    // use uif_message_translate_args, which copies. The length counts the closing null: a text of
    // two characters gives 3, a missing message gives 0 and the result 3.
    if (text_out) *text_out = text;
    if (length_out) *length_out = text ? std::wcslen(text) + 1 : 0;
    return text ? 0 : 3;
}

int uif_message_translate_args(wchar_t *buffer, int size, int tag, format_args args) {
    if (!buffer || size < 1) {
        uif_warning(warning_type::error, "Bad buffer to message_translate");
        return uif_refused;
    }
    wchar_t *text;
    int length;
    // Text and length are filled in either way, but on failure the text is null, so this returns
    // before the copy and leaves the buffer untouched.
    if (const int code = uif_var_message_translate(&text, &length, tag, args)) return code;
    std::wcsncpy(buffer, text, size - 1);
    // wcsncpy writes no closing null when the text fills the room. With size 5, "Hello" has length
    // 6: the buffer gets "Hell" and this null, and since 6 is more than 5 the result is 3.
    buffer[size - 1] = L'\0';
    if (length <= size) return 0;
    uif_warning(warning_type::warning, "translate: string truncated");
    return 3;
}
