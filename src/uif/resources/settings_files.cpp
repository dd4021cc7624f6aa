// The system file has sections of translations, of defaults for component classes, and of system parameters; the
// defaults file holds nothing but defaults.
#include "uif/resources/settings_files.h"

#include "base/memory_blocks.h"
#include "base/text_codec.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/channel/help_link.h"
#include "files/messages/bilingual_text.h"
#include "files/search/path_forms.h"
#include "uif/application.h"
#include "uif/attributes.h"
#include "uif/resources/defaults_database.h"
#include "uif/resources/word_order.h"
#include "uif/resources/words.h"
#include "uif/text_files.h"
#include "uif/texts.h"
#include "uif/vocabulary.h"
#include "uif/warning.h"

#include <optional>

namespace {

template <class... Arguments> bool warn(const char *format, const Arguments &...arguments) {
    uif_warning(warning_type::warning, format, arguments...);
    // The result is false on every call; _uifQueryParam returns it as 0.
    return false;
}

// System parameters

std::optional<std::wstring> read_directory(const wchar_t *word) {
    wchar_t directory[1024];
    if (!kov_get_full_directory_spec(word, directory)) return {};
    return directory;
}

// Takes effect at once by setting the application's name, and refuses no word.
std::optional<std::wstring> read_help_application(const wchar_t *word) {
    kov_set_help_application_name(to_narrow(word).c_str());
    return word;
}

// Each entry joins a parameter's name with its reader and the last value accepted. The values live
// as long as the program, and _uifQueryParam hands out pointers into them.
struct {
    const char *name;
    std::optional<std::wstring> (*read)(const wchar_t *word); // nothing when the value is refused
    std::optional<std::wstring> value;
} parameters[] = {
    {"trail_dir", read_directory, {}},
    {"help_application_name", read_help_application, {}},
};

void read_parameter_line(wchar_t *line) {
    // Kept for the warning, since next_token works on the line itself.
    const std::wstring whole_line = line;
    const wchar_t *const name = next_token(&line);
    if (!name) return;
    for (auto &parameter : parameters) {
        if (wu_strcmp_s(name, parameter.name) != 0) continue;
        const wchar_t *const word = next_token(&line);
        // A missing word is treated like a refused one: there is a warning, and an earlier value
        // stays.
        if (const auto value = word ? parameter.read(word) : std::nullopt)
            parameter.value = value;
        else
            warn("Failed to parse system parameter from line \"%ws\"", whole_line.c_str());
        return;
    }
    warn("Unrecognised system parameter on line %d: %ws", get_line_num(), name);
}

// Translations: a text and its translation, or both in one with a bar between them.

struct block_release {
    void operator()(wchar_t *text) const { rlsmem(text); }
};
using owned_text = std::unique_ptr<wchar_t, block_release>;

void read_translation_line(wchar_t *line) {
    restore_letters(line);
    const wchar_t *text = next_token(&line), *translation = next_token(&line);
    if (!text) {
        warn("Bad start token on translation line in defaults file on line %0d.", get_line_num());
        return;
    }
    // These own the two halves of a barred text until uif_add_xlation has been called. Two
    // separate words lie in the line and need no release, so both stay empty then.
    owned_text first_side, second_side;
    if (!translation) {
        // "Open|Ouvrir" is split into the text "Open" and the translation "Ouvrir". A single word
        // without a bar has no translation, which is reported below.
        first_side.reset(kov_get_after_bar_low(text, before_bar));
        second_side.reset(kov_get_after_bar_low(text, only_after_bar));
        text = first_side.get();
        translation = second_side.get();
    }
    if (!translation)
        warn("Bad translation string on line %0d. in defaults file", get_line_num());
    else if (!uif_add_xlation(text, translation))
        warn("Failed to add translation on line %0d to translation table.", get_line_num());
}

// Defaults

bool can_have_default(int id) {
    // The tests for fonts and colors depend on the order of the ids: a new id placed between the
    // two ends of a range can have a default too.
    return (id >= attribute::default_font && id <= attribute::user_font) ||
           (id >= attribute::default_color && id <= attribute::window_color) || id == attribute::cell_navigate ||
           id == attribute::accel_enabled || id == attribute::accel_disabled || id == attribute::conflict_accel ||
           id == attribute::max_length;
}

// "PushButton.X.sun": the word, and what it holds for.
struct qualified_word {
    wchar_t *word, *window_system = nullptr, *vendor = nullptr;

    // Cuts the text in place, so all three pointers lie in the line. "PushButton.X.sun" gives the
    // word "PushButton", the window system "X" and the vendor "sun"; parts that are missing stay
    // null.
    explicit qualified_word(wchar_t *text) : word(text) {
        window_system = cut(word);
        if (window_system) vendor = cut(window_system);
        // Ends the vendor at a further dot: of "A.B.C.D" the vendor is "C", and "D" is dropped.
        if (vendor) cut(vendor);
    }

private:
    static wchar_t *cut(wchar_t *text) {
        wchar_t *const dot = std::wcschr(text, L'.');
        if (!dot) return nullptr;
        *dot = L'\0';
        return dot + 1;
    }
};

// A quoted text, or all that is left of the line.
wchar_t *value_text(wchar_t *rest) {
    rest = uif_ws_skip_whitespace(rest);
    // Unquoted, a value may contain blanks: everything up to the end of the line belongs to it.
    return *rest == L'"' ? uif_get_token(&rest) : rest;
}

void read_default_line(wchar_t *line) {
    wchar_t *const first = next_token(&line);
    if (!first) {
        warn("Line %d of the system file is not a valid defaults specifier line.", get_line_num());
        return;
    }
    const qualified_word subject(first);
    int class_id = kovuif_comp_class_from_ws(subject.word);
    // If the first word is no class, it is itself the attribute's name, and the default holds for
    // all classes. Otherwise the name is the next word.
    const wchar_t *const name = class_id < 0 ? subject.word : next_token(&line);
    if (class_id < 0) class_id = all_classes;

    int type = value_type::flag;
    // A missing name gets the id -1 and is reported like an unknown one.
    const int id = name ? kovuif_res_type_from_ws(name, &type) : -1;
    if (!can_have_default(id)) {
        warn("Invalid resource type %ws on line %d of defaults file.", name ? name : L"", get_line_num());
        return;
    }
    uif_attr attribute{id, 0, 0};
    if (type != value_type::flag) {
        wchar_t *const text = value_text(line);
        // A value that cannot be converted, or that comes out as 0, sets no default, and nothing
        // is reported here.
        if (!text || !uif_cvt_ws_to_arg_val(text, id, type, &attribute.value) || !attribute.value) return;
    }
    // A negative priority means that the default is not taken; the converted value is then freed,
    // since the database did not get it.
    const int priority = uifSetDfltPriority(subject.window_system, subject.vendor);
    if (priority >= 0)
        uifAddDfltToDatabase(class_id, attribute, priority);
    else
        free_resource_item(&attribute);
}

// Sections of the system file

struct section {
    // The addresses of these two strings identify a directive: find_directive returns them, and
    // its callers compare pointers, not text.
    const char *begin, *end;
    void (*read_line)(wchar_t *line);
};
constexpr section sections[] = {
    {"%translations", "%endtranslations", read_translation_line},
    {"%default_values", "%end_default_values", read_default_line},
    {"%system_values", "%end_system_values", read_parameter_line},
};

// The directive that the line begins with, as it stands in the table; null for none. Words behind it are reported.
const char *find_directive(const wchar_t *line) {
    line += std::wcsspn(line, L" \t");
    // A view, not a cut: the line stays whole for the section's reader and for warnings.
    const std::wstring_view word(line, std::wcscspn(line, L" \t"));
    const char *directive = nullptr;
    for (const section &known : sections) {
        if (compare_words(word, known.begin) == 0) directive = known.begin;
        if (compare_words(word, known.end) == 0) directive = known.end;
    }
    // Further words are only reported; the directive still counts.
    if (directive && !blankstr(line + word.size()))
        warn("Defaults file has token(s) following the %s keyword on line %d.", directive, get_line_num());
    return directive;
}

// Reads up to the section's own end or the end of the file. Any other directive is reported and
// passed over, so a new section cannot begin inside this one.
void read_section(uif_text_file *file, const section &current) {
    while (wchar_t *const line = file->next_line()) {
        const char *const directive = find_directive(line);
        if (directive == current.end) return;
        if (!directive)
            current.read_line(line);
        else if (current.read_line == read_parameter_line)
            warn("Unexpected %% directive found on line %d in middle of values section of system file: %ws",
                 get_line_num(), line);
        else
            warn("Unexpected %% directive found on line %d in middle of values section of system file.",
                 get_line_num());
    }
}

} // namespace

void uif_dflts_parse_gen_state(uif_text_file *file) {
    // Handles the lines between sections. At a begin directive read_section takes lines from the
    // same file, so this loop continues behind the section's end.
    while (const wchar_t *const line = file->next_line()) {
        const char *const directive = find_directive(line);
        if (!directive) warn("Ignoring line %d - \"%ws\".", get_line_num(), line);
        for (const section &known : sections) {
            if (directive == known.begin) read_section(file, known);
            if (directive == known.end)
                warn(" %s found on line %d in system file without a preceding %s", known.end, get_line_num(),
                     known.begin);
        }
    }
}

void uif_df_parse_dflt_file_state(uif_text_file *file) {
    // No directives are looked for here; each line goes straight to the reader that the system
    // file uses for its defaults section.
    while (wchar_t *const line = file->next_line())
        read_default_line(line);
}

namespace {

// The first of its possible names under which a file is found gets read.

struct settings_file {
    const char *extension; // of the application's own file
    const wchar_t *usual_name;
    const char *not_found, *found;
    void (*read)(uif_text_file *file);
    std::wstring given_name;
};

settings_file system_file = {
    ".sys", L"system", "Failed to find system file %ws%s .", "Reading system file %ws%s .", uif_dflts_parse_gen_state,
    {}};
settings_file defaults_file = {".def",
                               L"defaults",
                               "Failed to find defaults file %0ws%s .",
                               "Reading defaults file %0ws .",
                               uif_df_parse_dflt_file_state,
                               {}};

bool read_if_found(const settings_file &settings, const std::wstring &name, const char *extension) {
    // An empty name means that none was given, or that the application has none; no file is tried
    // and no message about it appears.
    if (name.empty()) return false;
    uif_text_file file(name.c_str(), extension, settings.not_found, settings.found);
    if (file) settings.read(&file);
    // Tells whether the file was found, not whether its lines were valid. A faulty file therefore
    // still ends the search in read_settings.
    return static_cast<bool>(file);
}

bool read_settings(const settings_file &settings) {
    const char *const application = uif_application_name();
    // The first file found ends the search. For the application "demo" the system file is tried
    // under its given name with ".def", then as "demo" with ".sys", then as "system" with ".def".
    return read_if_found(settings, settings.given_name, ".def") ||
           read_if_found(settings, to_wide(application ? application : ""), settings.extension) ||
           read_if_found(settings, settings.usual_name, ".def");
}

} // namespace

int uif_get_system_settings() {
    return read_settings(system_file);
}
int uif_get_system_defaults() {
    return read_settings(defaults_file);
}

void uif_system_file_set_path(const wchar_t *name) {
    // Must be called before the settings are read to have an effect; it reads nothing itself.
    system_file.given_name = name;
}
void uif_defaults_file_set_path(const wchar_t *name) {
    defaults_file.given_name = name;
}

// A known parameter gives 1 even when it has no value; the pointer is null then. A pointer to a
// value holds only until that parameter is set again. For an unknown name the value is left as it
// was.
int _uifQueryParam(const char *name, const wchar_t **value) {
    for (const auto &parameter : parameters) {
        if (u_strcmp(parameter.name, name) != 0) continue;
        *value = parameter.value ? parameter.value->c_str() : nullptr;
        return 1;
    }
    return warn("Unable to query system parameter \"%s\"", name);
}
