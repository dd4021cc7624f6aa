#include "uif/commands/macro_file.h"

#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/messages/bilingual_text.h"
#include "uif/application.h"
#include "uif/attributes.h"
#include "uif/commands/key_sequences.h"
#include "uif/commands/macros.h"
#include "uif/entities.h"
#include "uif/text_files.h"
#include "uif/texts.h"
#include "uif/warning.h"

namespace {

// About the line that is being read; the line's number is the last argument of the format.
template <class... Arguments> bool warn(const char *format, const Arguments &...arguments) {
    uif_warning(warning_type::warning, format, arguments..., get_line_num());
    return false;
}

// The first two words of a line say what it is.
struct first_words {
    std::wstring line;
    wchar_t *rest = line.data();
    const wchar_t *const first = next_token(&rest), *const second = next_token(&rest);

    explicit first_words(const wchar_t *text) : line(text) {}
    first_words(const first_words &) = delete;
    bool end_macro() const { return is_word(first, "End") && is_word(second, "Macro"); }
};

void skip_to_end(uif_text_file *file) {
    while (const wchar_t *const line = file->next_line())
        if (first_words(line).end_macro()) return;
    warn("End of file found at line %0d, before end of macro.");
}

void set_help_text(uif_component *macro, const wchar_t *text) {
    if (!text) {
        warn("Help text missing for macro: %0s, on line: %0d", macro->name);
        return;
    }
    rlsmem(macro->help_text);
    macro->help_text = kovuif_get_after_bar(text);
    const uif_attr both_sides = attr(attribute::help_text, macro->help_text);
    if (kovuif_get_vbar_pref() == whole_text) kovuif_attribute_add(macro, &both_sides, 1);
}

void set_shortcut(uif_component *macro, const wchar_t *keys) {
    if (keys)
        load_key_sequence(macro, keys);
    else
        warn("Shortcut key missing for macro: %0s, on line: %0d", macro->name);
}

// "Save; Close; ! as the user would do it". The last semicolon may be missing.
bool add_operations(uif_component *macro, wchar_t *rest) {
    rest[std::wcscspn(rest, L"!")] = L'\0';
    while (!blankstr(rest)) {
        rest = uif_ws_skip_whitespace(rest);
        wchar_t *const semicolon = std::wcschr(rest, L';');
        if (semicolon == rest) {
            uif_warning(warning_type::warning, "Semi-colon found at start of line.");
            return false;
        }
        if (semicolon) *semicolon = L' ';
        const wchar_t *const name = next_token(&rest);
        if (!name) return false;
        macro_data_of(macro)->operations.push_back({to_narrow(name)});
        if (semicolon || blankstr(rest)) continue;
        uif_warning(warning_type::warning, "Semi-colon missing after command name %0ws.", name);
        return false;
    }
    return true;
}

bool read_body_line(uif_component *macro, wchar_t *line) {
    const first_words words(line);
    if (is_word(words.first, "HelpText"))
        set_help_text(macro, words.second);
    else if (is_word(words.first, "ShortCut"))
        set_shortcut(macro, words.second);
    else
        return add_operations(macro, line);
    return true;
}

// Reads up to the line "End Macro". False when the macro is incomplete.
bool read_body(uif_text_file *file, uif_component *macro) {
    while (wchar_t *const line = file->next_line()) {
        if (first_words(line).end_macro())
            return !macro_data_of(macro)->operations.empty() ||
                   warn("No commands defined for macro: %0s, at line: %0d.", macro->name);
        if (read_body_line(macro, line)) continue;
        warn("Bad definition for macro: %0s, stopped at line %0d.", macro->name);
        skip_to_end(file);
        return false;
    }
    uif_warning(warning_type::warning, "End of file found at line %0d, before end of macro: %0s.", get_line_num(),
                macro->name);
    return false;
}

bool read_macro(uif_text_file *file, const wchar_t *first_line) {
    const first_words words(first_line);
    if (!is_word(words.first, "Macro")) return warn("Start of macro definition expected at line: %0d.");
    if (!words.second) {
        warn("Macro name missing, on line: %0d");
        skip_to_end(file);
        return false;
    }
    const std::string name = to_narrow(words.second);
    uif_component *const macro = _uif_new_macro(name.c_str());
    if (!macro) {
        warn("Invalid macro name: %0s, on line: %0d.", name.c_str());
        skip_to_end(file);
        return false;
    }
    RecordComponentLineNum(macro, get_line_num());
    return read_body(file, macro);
}

} // namespace

int kovuif_get_macros(const char *name, const char *extension) {
    uif_text_file file(to_wide(name).c_str(), extension, "Failed to find macros file: %ws%s .",
                       "Parsing macros file: %0ws.");
    if (!file) return 0;
    int defined = 0;
    while (const wchar_t *const line = file.next_line())
        defined += read_macro(&file, line);
    if (!defined) uif_warning(warning_type::warning, "No macros defined from file: %0ws", file.path());
    return defined > 0;
}

int _uif_load_macros_file() {
    const char *const application = uif_application_name();
    return (application && kovuif_get_macros(application, ".mac")) || kovuif_get_macros("macros", ".res");
}
