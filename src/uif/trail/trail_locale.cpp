// Texts sort, read and show differently under another locale and language. So a trail says in its first comments under
// which ones it was recorded, and a replay compares them with its own:
//
//     ! LC_TIME = C
//     ! LANG = C (usascii)
#include "base/language.h"
#include "base/text_conversions.h"
#include "uif/trail.h"
#include "uif/trail/reader.h"
#include "uif/trail/writer.h"
#include "uif/warning.h"

#include <algorithm>
#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {

// The lines are written and read back in this order. Another order would make the trails that
// exist fail with a bad category.
constexpr struct {
    int id;
    const char *name;
} categories[] = {
    {LC_COLLATE, "LC_COLLATE"}, {LC_CTYPE, "LC_CTYPE"}, {LC_MONETARY, "LC_MONETARY"},
    {LC_NUMERIC, "LC_NUMERIC"}, {LC_TIME, "LC_TIME"},
};

// With a null pointer setlocale asks and changes nothing. The text is copied because a later call
// may overwrite it.
std::string setting_of(int category) {
    const char *const setting = std::setlocale(category, nullptr);
    return setting ? setting : "<Null>";
}

constexpr char no_variable[] = "<Undefined>", no_name[] = "Unknown";

// A variable that is set but empty counts as missing. The word for it has no blank, so that it
// reads back as one word.
std::string environment_language() {
    const char *const value = std::getenv("LANG");
    return value && *value ? value : no_variable;
}

std::string system_language() {
    const std::string name = lang_name_by_id(get_language());
    return name.empty() ? no_name : name;
}

constexpr int first_version_with_locale = 4;

// Nothing is read from an older trail, whose next lines are already its events. Before the first
// opening the version is -1, which counts as older too.
bool has_locale_lines() {
    int version, number;
    uif_trl_input_versions(&version, &number);
    return version >= first_version_with_locale;
}

// The formats read up to 255 characters a word, which leaves one place for the NUL.
struct recorded_words {
    char mark, first[256], second[256];
};

// Two words of the next line, without the parentheses around them. False, with an error, when they aren't there.
bool read_words(const char *format, const char *complaint, recorded_words *words) {
    std::string line;
    if (!next_line_of_header(&line)) {
        uif_warning(warning_type::error, "Error reading from trail file");
        return false;
    }
    // "! LC_TIME = C" gives '!', "LC_TIME" and "C", and "! LANG = C (usascii)" gives '!', "C" and
    // "(usascii)", so a good line has a count of 3. For an empty line sscanf answers EOF, which
    // the message shows as 0.
    const int count = std::sscanf(line.c_str(), format, &words->mark, words->first, words->second);
    if (count != 3) {
        uif_warning(warning_type::error, complaint, std::max(count, 0));
        return false;
    }
    for (char *const word : {words->first, words->second})
        *std::remove_if(word, word + std::strlen(word), [](char c) { return c == '(' || c == ')'; }) = '\0';
    return true;
}

// Answers false whatever it is given, so that a check can warn and fail in one expression.
template <class... Arguments> bool differs(const char *format, const Arguments &...arguments) {
    uif_warning(warning_type::warning, format, arguments...);
    return false;
}

bool category_matches(const char *name, const std::string &running) {
    recorded_words recorded;
    if (!read_words("%c %255s = %255s", "Bad number of items in locale trail line (%d)", &recorded)) return false;
    if (recorded.mark != '!') return differs("Not comment in locale trail line(1)");
    if (std::strcmp(recorded.first, name) != 0)
        return differs("Bad locale category: expected %s, got %s\n", name, recorded.first);
    return recorded.second == running || differs("Trail file produced under locale %s=%s: running under %s\n", name,
                                                 recorded.second, running.c_str());
}

bool language_matches(const char *complaint, const char *recorded, const std::string &running, const char *missing) {
    return recorded == running || differs(complaint, recorded, running == missing ? "<Not Set>" : running.c_str());
}

} // namespace

void _uif_log_locale_to_trail() {
    for (const auto &[id, name] : categories)
        uif_trl_put_comment(to_wide((std::string(name) + " = " + setting_of(id)).c_str()));
}

// uif_trl_put_comment puts the "! " in front, which comes back as the mark when the line is read.
void _uif_log_lang_to_trail() {
    uif_trl_put_comment(to_wide(("LANG = " + environment_language() + " (" + system_language() + ")").c_str()));
}

int _uif_validate_trail_locale() {
    if (!has_locale_lines()) return 1;
    int matches = 1;
    // Goes on after a mismatch. Each category has a line of its own, and one left unread would be
    // taken for the next category or for the language.
    for (const auto &[id, name] : categories)
        matches &= category_matches(name, setting_of(id));
    return matches;
}

// Reads the line after those of the categories, so _uif_validate_trail_locale has to run first.
int _uif_validate_trail_lang() {
    if (!has_locale_lines()) return 1;
    recorded_words recorded;
    if (!read_words("%c LANG = %255s %255s", "Bad number of items in lang trail line (%d)", &recorded)) return 0;
    if (recorded.mark != '!') return differs("Not comment in locale trail line(2)");
    // A single & evaluates both sides, so that two differences give two warnings.
    return language_matches("Trail produced with LANG=%s, running under %s\n", recorded.first, environment_language(),
                            no_variable) &
           language_matches("Trail produced under tlm language %s, running under %s\n", recorded.second,
                            system_language(), no_name);
}
