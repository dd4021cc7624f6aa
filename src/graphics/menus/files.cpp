/*
 * Reads menu files into menu records and ends the program when a file or its title is missing.
 * load_menu_file opens the file through menu_file, whose destructor closes it, takes or skips the
 * title, and adds items until load_menu_item finds no more. An item is read into one static
 * object, altered in some test runs, and copied when the menu keeps it.
 * create_list_of_builtin_items goes the same way with a record of its own, to get at the keys.
 */
#include "graphics/menus/files.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/language.h"
#include "base/scanner.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/messages/pig_latin.h"
#include "files/search/file_search.h"
#include "files/search/wide_texts.h"
#include "files/vzo/file_io.h"
#include "files/vzo/name_parser.h"
#include "graphics/back_end.h"
#include "graphics/menus/lookup.h"
#include "graphics/menus/removal.h"
#include "graphics/menus/table.h"
#include "graphics/toolkit.h"

#include <cstdlib>
#include <cwctype>

namespace {

constexpr wchar_t menu_directories[] =
    L"CURRENT_DIR,USER_MENU_DIR,APP_LANG_MENU_DIR,APP_MENU_DIR,KOV_LANG_MENU_DIR,KOV_MENU_DIR";

class menu_file {
public:
    explicit menu_file(const char *name) {
        stop_kovclock();
        vzo_parse_to_kov_file(&file, name);
        // Anything but 0 means that the search failed, which ends the program; callers need no
        // test of their own.
        if (search_fopen_own_text(&file, menu_directories, "r", -1)) end_without(" get menu: %ws not found\n", name);
    }
    ~menu_file() {
        if (vzo_file_is_open(&file)) vzo_close(&file);
    }
    // Two copies would both close the same file.
    menu_file(const menu_file &) = delete;

    operator KovFile *() { return &file; }

    // User runs end with exit code 4, others with a crash.
    static void end_without(const char *message, const char *name) {
        kov_printf(message, to_wide(name).c_str());
        if (user_run_mode()) std::exit(4);
        crash();
    }

private:
    KovFile file;
};

bool read_line(KovFile *file, std::wstring *text) {
    wchar_t *line = xar_alloc<wchar_t>(0, 256);
    const bool was_read = !get_vzo_text_file_line(file, &line);
    // Cleared before the result is looked at, so a failed read leaves an empty text.
    // load_menu_item relies on this when the third line is missing.
    text->clear();
    if (was_read)
        for (const wchar_t ch : xar_elements(line))
            text->push_back(ch);
    xar_free(&line);
    return was_read;
}

bool is_translation(const std::wstring &help) {
    return !blankstr(help.c_str()) && !help.starts_with(L'#');
}

std::wstring in_pig_latin(const std::wstring &text, int length) {
    std::wstring altered(4 * text.size() + 16, L'\0'); // each word grows by a few letters
    ws_to_piglatin_ws({altered.data(), altered.size()}, text.c_str(), get_run_mode() == altered_messages);
    // The detour over c_str drops the unused zeros at the end of the buffer; the cut to the
    // field's length comes after that.
    return std::wstring(altered.c_str()).substr(0, length);
}

// Some test runs show which texts of the screen come from menu files, and what their keys are.
void alter_texts(item *record, const wchar_t *key_as_written) {
    switch (get_run_mode()) {
    case altered_messages:
    case pig_latin_messages:
    case more_pig_latin_messages:
        record->help = in_pig_latin(record->help, menu_help_length);
        record->label = in_pig_latin(record->label, menu_key_length);
        break;
    case keys_in_menu_help:
        record->help = (key_as_written + (L" : " + record->help)).substr(0, menu_help_length);
        break;
    }
}

void read_title(menu *record, item *title, KovFile *file) {
    const std::string key = to_narrow(record->title.key.c_str());
    if (!load_menu_item(title, file)) menu_file::end_without(" get menu : %ws : bad title header\n", key.c_str());
}

void take_title(menu *record, int number, menu_load_mode mode, KovFile *file) {
    // Kept aside, because reading the title writes over the record's key.
    const std::wstring expected = record->title.key;
    record->title.menu = number;
    read_title(record, &record->title, file);
    if (is_bad_japanese_server()) record->title.label = expected;
    // A message is all that follows from a difference: the key of the file stays in the record.
    if (mode == create_menu && !is_same_key(record->title.key.c_str(), expected.c_str()))
        kov_printf("W-file overrid menu key_text : from %ws to %ws \n", expected.c_str(), record->title.key.c_str());
}

} // namespace

wchar_t *cleanstr(wchar_t *text) {
    for (; *text; ++text)
        if (*text == L'#') *text = L' ';
    // The loop has moved the pointer, so this is the end of the text and not its start.
    return text;
}

int load_menu_item(item *record, KovFile *file) {
    std::wstring keys, help, translated_help;
    if (!read_line(file, &keys)) return 0;
    if (get_language() == language_japanese) // whose blanks are no separators for the scanner
        for (wchar_t &ch : keys)
            if (std::iswspace(ch)) ch = L' ';

    wchar_t key[menu_key_length + 1] = L"", label[menu_key_length + 1] = L"";
    // An empty line yields no word, and that ends the menu. One word is enough, since the label
    // may be missing; the help line may not.
    if (kov_wsscanf(keys.c_str(), " %ws %ws ", key, label) < 1 || !read_line(file, &help)) return 0;
    // The answer is ignored: at the end of the file the text is empty, and the plain help is used.
    read_line(file, &translated_help);
    // Only after the scan, which splits at blanks: SAVE#ALL must pass it as one word before it
    // becomes SAVE ALL.
    cleanstr(key);
    cleanstr(label);

    // The record is untouched up to here, so a failed read leaves it as it was.
    init_item(record, ordinary_item);
    record->key = upper_case(key);
    record->label = *label && translate_menu() ? label : key;
    record->help = (translate_help() && is_translation(translated_help) ? translated_help : help);
    if (record->help.size() > menu_help_length) record->help.resize(menu_help_length);
    // Comes last, so that it works on the texts that were chosen and shortened.
    alter_texts(record, key);
    return 1;
}

item *load_tmp_item(KovFile *file) {
    static item read;
    return load_menu_item(&read, file) ? &read : nullptr;
}

int load_menu_file(menu *record, int number, menu_load_mode mode, const char *file_name) {
    menu_file file(file_name ? file_name : to_narrow(record->file_name.c_str()).c_str());
    if (mode == expand_menu) {
        // The title lines have to be read to get past them, but an expanded menu keeps the title
        // it has.
        item unused;
        read_title(record, &unused, file);
    } else {
        take_title(record, number, mode, file);
    }
    clear_menu_actions(record);

    bool is_complete = true;
    item_adder items(record);
    while (item *read = load_tmp_item(file)) {
        // Items added earlier in this loop count too, so a key that is repeated within the file is
        // taken once.
        if (items.find(read->key) || !check_removed_item(record, read->key.c_str())) {
            is_complete = false;
            continue;
        }
        read->menu = number;
        // A copy, because the next read writes over the static item.
        items.append(std::make_unique<item>(*read));
    }
    // Internal items come after those of the file, and just for a menu that is being created.
    if (mode == create_menu) make_internal_items(record, number);
    // Omissions are reported to callers that expand a menu; the other modes answer 1 regardless.
    return is_complete || mode != expand_menu;
}

int load_kov_menu_ptr(menu *record, const char *file) {
    return load_menu_file(record, 0, read_menu_items, file);
}

char **create_list_of_builtin_items(const char *file) {
    if (!file) return nullptr;
    menu record;
    load_kov_menu_ptr(&record, file);
    return list_item_keys(record);
}
