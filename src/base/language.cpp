#include "base/language.h"

#include "base/diagnostics.h"
#include "base/host_services.h"
#include "base/japanese_codes.h"
#include "base/narrow_strings.h"
#include "base/plain_output.h"
#include "base/text_codec.h"

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <langinfo.h>
#include <utility>

namespace {

struct language_name {
    const char *name;
    int id;
};

// The first row of an id has the name that search paths use.
constexpr language_name lang_table[] = {
    {"usascii", language_usascii}, {"C", language_usascii},       {"japanese", language_japanese},
    {"french", language_french},   {"german", language_german},   {"russian", language_russian},
    {"ru", language_russian},      {"italian", language_italian}, {"usascii", language_other},
    {"ja", language_japanese},     {"fr", language_french},       {"de", language_german},
    {"it", language_italian},
};

int current_language = -1;
bool is_language_set;
int propagates = 1;
int shows_translated_menus = 1, shows_translated_help = 1, shows_translated_messages = 1;

const language_name *row_of(int id) {
    const auto row = std::ranges::find(lang_table, id, &language_name::id);
    return row == std::end(lang_table) ? nullptr : row;
}

// Files and PostScript need the decimal point, whatever the locale writes.
void use_locale(const char *name) {
    std::setlocale(LC_ALL, name); // changes nothing when it isn't installed
    std::setlocale(LC_NUMERIC, "C");
}

// Some systems have locales of these names, from before UTF-8. Whoever says LANG=german means the language.
bool is_language_only(const char *locale) {
    const int id = lang_id_by_name(locale);
    return id == language_french || id == language_german || id == language_italian;
}

void warn_of_default_language() {
    char name[64];
    kov_cnvrt_to_upper(lang_name_by_id(current_language), name);
    plain_printf("\nWARNING:  LANG environment is not set.  Using default (%s).\n\n", name);
}

} // namespace

int get_language() {
    if (!is_language_set) {
        const bool is_chosen = std::strcmp(std::setlocale(LC_CTYPE, nullptr), "C") != 0; // by the program itself
        set_local(0);
        if (!is_chosen || current_language == language_other) take_locale_of_user();
    }
    return current_language;
}

int set_language(int id) {
    is_language_set = true;
    set_japanese_for_wchar_conv(id == language_japanese);
    codec_refresh();
    return std::exchange(current_language, id);
}

int set_local(int a) {
    set_language(language_usascii);
    const char *wanted = std::getenv("LANG");
    if (!wanted) {
        if (get_run_mode() != 0) warn_of_default_language();
        return a;
    }
    const int id = lang_id_by_name(wanted);
    if (id == language_russian) use_locale("ru");
    if (id == language_japanese) use_locale("japanese");
    if (id < 0) use_locale(wanted);
    set_language(id < 0 ? language_other : id);
    return a;
}

void take_locale_of_user() {
    use_locale("");
    const char *const letters = std::setlocale(LC_CTYPE, "");
    const bool is_never_utf8 = get_language() == language_japanese || get_language() == language_russian;
    if (!is_never_utf8 && (!letters || is_language_only(letters))) std::setlocale(LC_CTYPE, "C.UTF-8");
    codec_refresh();
}

int reset_language(int a) {
    static char entry[] = "LANG=usascii"; // stays in the environment
    kov_putenv(entry);
    return set_local(a);
}

bool language_is_unicode() {
    const int language = get_language();
    return language != language_japanese && language != language_russian &&
           std::strcmp(nl_langinfo(CODESET), "UTF-8") == 0;
}

int lang_id_by_name(const char *name) {
    if (!name) return -1;
    const auto row = std::ranges::find_if(lang_table, [&](const auto &known) { return !u_strcmp(known.name, name); });
    return row == std::end(lang_table) ? -1 : row->id;
}

const char *lang_name_by_id(int id) {
    const language_name *row = row_of(id);
    return row ? row->name : "";
}

int is_valid_language(int id) {
    return row_of(id) != nullptr;
}

int set_lang_propagate(int flag) {
    return propagates = flag;
}
int get_lang_propagate() {
    return propagates;
}

int set_translate_menu(int flag) {
    return shows_translated_menus = flag;
}
int set_translate_help(int flag) {
    return shows_translated_help = flag;
}
int set_translate_msg(int flag) {
    return shows_translated_messages = flag;
}
int translate_menu() {
    return shows_translated_menus;
}
int translate_help() {
    return shows_translated_help;
}
int translate_msg() {
    return shows_translated_messages;
}
