// The windows of the browser. Each is made from a resource file and named by its caller; a table says what its
// components do:
//
//     static constexpr binding bindings[] = {{"ok", calls<select_volume_ok>}, {"cancel", calls<remove_window>}};
//     show_dialog("select_volumes_window", "lmxselct", bindings);
#pragma once
#include "browser/windows/messages.h"
#include "uif/callbacks.h"
#include "uif/calls.h"
#include "uif/windows.h"

#include <span>
#include <string>

// A callback of the framework that calls a function without parameters.
template <auto... functions> uif_word calls(uif_word, uif_word, uif_callback_info *) {
    (functions(), ...);
    return 0;
}

struct binding {
    const char *component;
    uif_callback_fn function;
    int reason = 0; // 0 for the first one that the component's class knows
};
void bind_components(const char *window, std::span<const binding> bindings);

// Dialogs fill the main window, one above the other. show_dialog makes the window the first time; then it only comes to
// the front. remove_window brings the empty window to the front, above all dialogs.
const char *create_window_(const char *window, const char *entity);
void show_dialog(const char *window, const char *entity, std::span<const binding> bindings);
void remove_window();

// To the component of the window that has it when the window opens.
void give_focus(const char *window);

// A popup, which blocks the other windows until it is answered.
void show_popup(const char *window, const char *entity, std::span<const binding> bindings);

// Makes a drawing area as large as a page, where the screen has room for that beside the frame and the buttons.
void fit_to_page(const char *window, const char *area, int width, int height);

// What a text field holds, empty when it is empty or missing.
std::wstring field_text(const char *window, const char *field);
int field_number(const char *window, const char *field, int otherwise);
void set_field(const char *window, const char *field, const std::wstring &text);

// Names and texts from before UTF-8 as fields and lists show them: with letters where they have stray bytes.
std::wstring readable_name(const std::string &name);

// The positions of the selected items of a list, from 0.
std::span<const int> selected_items(const char *window, const char *list);
void set_list(const char *window, const char *list, const std::vector<std::wstring> &items);

// A message of the catalogue with its argument, as a dialog shows it: names of files can be long, and are broken into
// lines.
std::wstring dialog_text(int message, const wchar_t *argument = nullptr);

// The dialogs with a message. A number below 1 stands for the usual title, or the default text; argument is the text
// that message::text_as_is and others show.
int message_box(int type, int show_ok, int show_cancel, int title_message, int text_message,
                const wchar_t *argument = nullptr);
inline void show_error(int text_message, const wchar_t *argument = nullptr) {
    message_box(standard_dialog::error, 1, 0, 0, text_message, argument);
}

// A line in the main window's message area, for what needs no answer.
void show_note(int text_message, const wchar_t *argument = nullptr);
