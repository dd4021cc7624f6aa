#include "uif/commands/key_sequences.h"

#include "base/memory_blocks.h"
#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "uif/commands.h"
#include "uif/text_files.h"
#include "uif/texts.h"
#include "uif/warning.h"

#include <cstdlib>
#include <string>

namespace {

constexpr int ctrl = 1, shift = 2, alt = 4;

struct {
    const char *name;
    int bit;
} constexpr modifier_keys[] = {{"Ctrl", ctrl}, {"Shift", shift}, {"Alt", alt}};

template <class... Arguments> bool refuse(const char *format, const Arguments &...arguments) {
    uif_warning(warning_type::warning, format, arguments..., get_line_num());
    return false;
}

int modifier_bit(const std::string &name) {
    for (const auto &key : modifier_keys)
        if (u_strcmp(name.c_str(), key.name) == 0) return key.bit;
    return 0;
}

bool add_modifier(const std::string &name, int *modifiers) {
    if (name.empty()) return refuse("Modifier missing, line %0d ignored.");
    const int bit = modifier_bit(name);
    if (!bit) return refuse("Invalid modifier: %0s, line %0d ignored.", name.c_str());
    if (*modifiers & bit) return refuse("Multiply defined modifier, line %0d ignored.");
    *modifiers |= bit;
    return true;
}

bool is_function_key(const std::string &key) {
    const int number = std::atoi(key.c_str() + 1);
    if (number < 1 || number > 12) return refuse("Invalid function key number: %0d, line %0d ignored.", number);
    if (key.size() <= (number < 10 ? 2 : 3)) return true;
    return refuse("Invalid keyboard key: %0s, line %0d ignored.", key.c_str());
}

// Letters and digits are typed into texts, also with Shift; Alt with a letter opens a menu.
bool leaves_typing_alone(int modifiers) {
    if (modifiers == 0) return refuse("No modifier for letter or number, line %0d ignored");
    if (modifiers == alt) return refuse("Alt without Shift for letter or number, line %0d ignored");
    if (modifiers == shift) return refuse("Shift only, with letter or number, line %0d ignored");
    return true;
}

bool is_valid_key(const std::string &key, int modifiers) {
    if (key.empty()) return refuse("Missing keyboard key, line %0d ignored.");
    if ((modifiers & ctrl) && (modifiers & alt)) return refuse("Both Ctrl & Alt: line %0d ignored.");
    if (key[0] == 'F' && key.size() > 1) return is_function_key(key);
    if (u_strcmp(key.c_str(), "Ins") == 0 || u_strcmp(key.c_str(), "Del") == 0) return true;
    const int letter = uppercase(key[0]);
    const bool can_be_typed = (letter >= 'A' && letter <= 'Z') || (letter >= '0' && letter <= '9');
    if (key.size() == 1 && can_be_typed) return leaves_typing_alone(modifiers);
    return refuse("Invalid keyboard key: %0s, line %0d ignored.", key.c_str());
}

std::string upper_case_name(const wchar_t *text) {
    std::string name = to_narrow(text);
    kov_cnvrt_to_upper(name.c_str(), name.data());
    return name;
}

struct key_sequence {
    std::string text;
    char *key = nullptr;
    int with_shift, with_control, with_alt;

    explicit key_sequence(const wchar_t *written) : text(upper_case_name(written)) {
        _uif_parse_key_sequence(text.c_str(), &key, &with_shift, &with_control, &with_alt);
    }
    ~key_sequence() { rlsmem(key); }
    key_sequence(const key_sequence &) = delete;
    key_sequence &operator=(const key_sequence &) = delete;
};

bool load_shortcut_line(wchar_t *line) {
    const wchar_t *const keys = next_token(&line), *const command = next_token(&line);
    if (!keys || !command) return refuse("Too few fields in ShortCut key, line %0d ignored");
    const std::string name = upper_case_name(command);
    uif_component *const component = _uif_get_indirect_by_name(name.c_str());
    if (!component) return refuse("Non-existent command: %0s, line %0d ignored", name.c_str());
    return load_key_sequence(component, keys);
}

} // namespace

int _uif_parse_key_sequence(const char *text, char **key, int *with_shift, int *with_control, int *with_alt) {
    std::string rest = text;
    int modifiers = 0;
    for (std::size_t plus; (plus = rest.find('+')) != std::string::npos; rest.erase(0, plus + 1))
        if (!add_modifier(rest.substr(0, plus), &modifiers)) return 0;
    if (!is_valid_key(rest, modifiers)) return 0;
    *key = copy_of_s(rest.c_str());
    *with_shift = modifiers & shift;
    *with_control = modifiers & ctrl;
    *with_alt = modifiers & alt;
    return 1;
}

bool is_key_sequence(const wchar_t *text) {
    return key_sequence(text).key != nullptr;
}

bool load_key_sequence(uif_component *component, const wchar_t *text) {
    const key_sequence keys(text);
    return keys.key && _uif_load_indirect_shortcut(component, keys.key, keys.with_shift, keys.with_control,
                                                   keys.with_alt, keys.text.c_str());
}

int kovuif_get_shortcut_keys(const char *name) {
    uif_text_file file(to_wide(name).c_str(), ".res", "Failed to find short cut keys definition file: %0ws%s .",
                       "Parsing short cut keys definition file: %0ws.");
    if (!file) return 0;
    int loaded = 0;
    while (wchar_t *const line = file.next_line())
        loaded += load_shortcut_line(line);
    if (!loaded) uif_warning(warning_type::warning, "No ShortCut keys defined from file: %0ws", file.path());
    return loaded > 0;
}
