/*
 * Reads the text file that lists an application's commands and builds the entity "commands" from
 * it, with one child for each usable line. Each line is taken apart token by token from left to
 * right, and the pointer to its rest is handed along, so the order of the options is fixed. Bad
 * lines bring a warning with their number and don't stop the reading. Texts may hold two versions
 * with a bar between them, and kovuif_get_vbar_pref decides whether one or both are kept.
 */
#include "uif/commands/command_file.h"

#include "base/text_conversions.h"
#include "files/messages/bilingual_text.h"
#include "uif/attributes.h"
#include "uif/commands/key_sequences.h"
#include "uif/commands/standard_commands.h"
#include "uif/entities.h"
#include "uif/text_files.h"
#include "uif/texts.h"
#include "uif/warning.h"

namespace {

// About the line that is being read; the line's number is the last argument of the format.
template <class... Arguments> void warn(const char *format, const Arguments &...arguments) {
    uif_warning(warning_type::warning, format, arguments..., get_line_num());
}

std::wstring side_of(const wchar_t *text, int side) {
    wchar_t *const found = kov_get_after_bar_low(text, side);
    // The block that comes back is ours to free, so the text is copied out of it first.
    const std::wstring copy = found;
    rlsmem(found);
    return copy;
}

// Any word but these two leaves a plain push button; the word itself may then be the next option.
int class_of_option(const wchar_t *word) {
    if (is_word(word, "Toggle")) return component_class::check_button;
    return is_word(word, "Defer") ? component_class::popup_defer : component_class::push_button;
}

// From "Save|Sichern" the label is "Sichern", or the whole text when both sides are wanted. Null
// when the component can't be added.
uif_component *add_command(uif_component *commands, const std::string &name, const wchar_t *text, int class_id) {
    std::wstring label = side_of(text, after_bar);
    if (kovuif_get_vbar_pref() == whole_text) label = side_of(text, before_bar) + L'|' + label;
    const uif_attr attributes[] = {attr(attribute::label, label.c_str())};
    uif_component *command = nullptr;
    if (!kovuif_component_add(commands, name.c_str(), class_id, attributes, 1, nullptr, &command)) uif_res_db_err(0);
    return command;
}

void set_help_text(uif_component *command, const wchar_t *text) {
    if (!text) {
        warn("HelpText missing for command on line: %d");
        return;
    }
    command->help_text = kovuif_get_after_bar(text);
    const uif_attr both_sides = attr(attribute::help_text, command->help_text);
    // When both sides are wanted, the text also goes into the entity as an attribute.
    if (kovuif_get_vbar_pref() == whole_text) kovuif_attribute_add(command, &both_sides, 1);
}

// Keys that don't form a short-cut are left out, and the command stays without one.
void set_shortcut(uif_component *command, const wchar_t *keys) {
    const uif_attr shortcut = attr(attribute::short_cut, keys);
    if (!keys)
        warn("Shortcut key missing for command on line: %d");
    else if (is_key_sequence(keys))
        kovuif_attribute_add(command, &shortcut, 1);
}

void read_command(uif_component *commands, wchar_t *line) {
    const wchar_t *const label = next_token(&line);
    if (!label) {
        warn("Completely invalid line, number: %0d.");
        return;
    }
    // The name is the side before the bar, so it stays the same whichever side the label shows.
    const std::string name = to_narrow(side_of(label, before_bar).c_str());
    // The standard commands are added to the same list later, so their names must stay free.
    if (_uif_is_std_command(name.c_str())) {
        warn("Reserved command name %s in line number %0d.", name.c_str());
        return;
    }
    const wchar_t *word = next_token(&line);
    const int class_id = class_of_option(word);
    uif_component *const command = add_command(commands, name, label, class_id);
    if (!command) return;
    // Only "Toggle" and "Defer" use up the word. For a push button it still has to be tried as
    // "HelpText" or "ShortCut".
    if (class_id != component_class::push_button) word = next_token(&line);
    if (is_word(word, "HelpText")) {
        set_help_text(command, next_token(&line));
        word = next_token(&line);
    }
    if (is_word(word, "ShortCut")) {
        set_shortcut(command, next_token(&line));
        word = next_token(&line);
    }
    // Something is left over, perhaps an option out of order: after "Grid ShortCut Ctrl+G", a
    // "HelpText" ends up here. The command stays, with what was read before.
    if (word) warn("Error in definition of command on line: %d");
}

} // namespace

uif_component *kovuif_get_commands(const char *name, const char *extension) {
    uif_text_file file(to_wide(name).c_str(), extension, "Failed to find commands file %0ws%s .",
                       "Parsing commands file: %0ws.");
    if (!file) return nullptr;
    uif_component *const commands = kovuif_resource_create("commands", component_class::menu);
    while (wchar_t *const line = file.next_line())
        read_command(commands, line);
    // An empty list is still completed and returned; null is for a file that isn't there or an
    // entity that can't be completed.
    if (children_of(commands).empty())
        uif_warning(warning_type::warning, "No commands created from file : %s", commands->name);
    return kovuif_resource_complete(commands) ? commands : nullptr;
}
