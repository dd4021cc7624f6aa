/*
 * Loads message files into one table and looks up texts by their key. msg_init empties the
 * catalogue and reads the index, whose lines go through msg_addfile to the reader for text files
 * or the one for compiled files. Both keep the file's text in a deque, and the table points into
 * it. Look-ups come in through msg_find_ws, which may alter the text in some run modes; msg_find
 * is its narrow form. The counts gathered while loading serve only dumphash.
 */
#include "files/messages/keyed_catalogue.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/language.h"
#include "base/text_conversions.h"
#include "base/text_lines.h"
#include "files/by_name/name_parts.h"
#include "files/by_name/own_files.h"
#include "files/by_name/text_file_paths.h"
#include "files/messages/catalogue_files.h"
#include "files/messages/compiled_keyed_file.h"
#include "files/messages/compiled_slots.h"
#include "files/messages/keyed_table.h"
#include "files/messages/pig_latin.h"
#include "files/search/file_search.h"
#include "files/vzo/directory_listing.h"

#include <algorithm>
#include <deque>
#include <vector>

namespace {

constexpr const char *text_directories = "CURRENT_DIR,USER_TEXT_DIR,CUSTOM_LOCALE_FONT_DIR,KOV_LANG_TEXT_DIR,"
                                         "KOV_TEXT_DIR,MACHINE_LANG_TEXT_DIR";
constexpr const char *compiled_directories =
    "CURRENT_DIR,CUSTOM_LOCALE_FONT_DIR,MACHINE_LANG_TEXT_DIR,MACHINE_TEXT_DIR";

keyed_table messages;
keyed_counts counts;
// A deque doesn't move its strings when one is added, so pointers into them stay valid. In a
// vector, short strings would take their characters along to a new place.
std::deque<std::string> files; // what the table's keys and texts lie in
// The files that were loaded completely. msg_addfile doesn't load a name twice.
std::vector<std::wstring> file_names;
bool is_loaded;
int stops_at_duplicates;

// Reports

template <class... Arguments> void log_error(const char *fmt, const Arguments &...args) {
    if (const char *text = kov_sprintf(nullptr, fmt, args...)) msg_append_error(to_wide(text).c_str());
}

struct file_place {
    int line;
    const wchar_t *file;
};

void report_missing_text(const char *key, const file_place &place) {
    kov_printf("Missing message, after key string on line %d in file %ws\n  %s\n", place.line, place.file, key);
    log_error("\nMissing Message (after key string): on line %d in file %ws\n", place.line, place.file);
}

// With stops_at_duplicates set the program stops in every run mode; otherwise a duplicate is only
// reported outside run mode 0.
void report_duplicate(const char *key, const file_place &place) {
    if (stops_at_duplicates) {
        kov_printf("Duplicate message in file %ws\n  %s\n", place.file, key);
        crash();
    } else if (get_run_mode() != 0) {
        kov_printf("Duplicate message: '%s'\n", key);
        log_error("\nDuplicate Message: on line %d in file %ws\n  %s\n", place.line, place.file, key);
    }
}

void report_unknown_key(const wchar_t *key) {
    kov_printf("Message not found : %ws\nPlease include the previous message in some file.\n", key);
    log_error("\nMessage Not Found:\n  %ws\n", key);
    // The error file is closed before the program may stop.
    close_error_file();
    if (is_unattended_run()) crash();
}

// Text files

// Takes a text apart where it stands.
class line_reader {
public:
    explicit line_reader(std::string *text) {
        // The pointers are taken only after plain_lines has had the text. From then on the string
        // must neither change nor move, as the lines lie in it.
        plain_lines(*text);
        place = text->data();
        end = place + text->size();
    }

    // The next line without its newline; null at the end.
    char *next() {
        // A newline at the very end begins no further line: "a\nb\n" has two lines, and "a\n\nb"
        // has three.
        if (place == end) return nullptr;
        char *line = place;
        // The last line may lack its newline. It then ends at the string's own terminator.
        place = static_cast<char *>(std::memchr(line, '\n', end - line));
        if (place)
            *place++ = '\0';
        else
            place = end;
        number++;
        return line;
    }
    int number = 0; // of the last line

private:
    char *place, *end;
};

// Comments separate entries as well.
bool is_separator(const char *line) {
    // Only a "#" in the first column makes a comment; behind blanks it belongs to an entry.
    if (*line == '#') return true;
    while (*line == ' ' || (*line >= '\t' && *line <= '\r'))
        line++;
    return !*line;
}

// An entry is a key, its text and, unless a separator follows, a translation.
void load_text_file(std::string &&file, const wchar_t *name) {
    constexpr int usual_entry = 80; // bytes
    // A file of 8000 bytes announces 100 entries.
    messages.expect(file.size() / usual_entry);
    // The file is stored before it is taken apart, since the table keeps pointers to the lines.
    line_reader lines(&files.emplace_back(std::move(file)));
    while (const char *key = lines.next()) {
        if (is_separator(key)) continue;
        const file_place place{lines.number, name};
        const char *message = lines.next();
        // The separator found in place of the text is used up, and reading goes on with the line
        // behind it.
        if (!message || is_separator(message)) {
            report_missing_text(key, place);
            continue;
        }
        // The third line is read even when no translation is wanted, as it would otherwise be
        // taken for the next key. If it is a separator, it has done its work by ending the entry.
        const char *translation = lines.next();
        if (translation && !is_separator(translation) && translate_msg()) message = translation;
        if (!messages.insert(key, message)) report_duplicate(key, place);
    }
    // Counts comments and empty lines too, as number goes up with each line read.
    counts.text_lines += static_cast<std::size_t>(lines.number);
}

bool load_compiled_file(const std::string &file, const wchar_t *name) {
    compiled_messages compiled;
    // Nothing has been stored at this point, so a damaged file leaves the table and the counts as
    // they were.
    if (!read_compiled_messages(file, &compiled)) {
        kov_printf("Damaged message file %ws\n", name);
        return false;
    }
    // The address is taken from the string in the deque, because moving a short string gives its
    // characters a new address.
    const char *texts = files.emplace_back(std::move(compiled.texts)).data();
    for (const auto &[key, text] : compiled.messages)
        if (!messages.insert(texts + key, texts + text)) report_duplicate(texts + key, {0, name});
    // A key and its text count as two strings: 10 messages add 20.
    counts.compiled_strings += 2 * compiled.messages.size();
    counts.compiled_slots += compiled.slots;
    return true;
}

// Finding files

std::FILE *open_message_file(const wchar_t *name, const wchar_t *extension, const char *directories, int *status) {
    wchar_t path[256];
    std::FILE *stream = nullptr;
    *status = msg_file_not_found;
    const auto open_file = [&](const wchar_t *found) {
        stream = fopen_own(found, "r");
        *status = stream ? msg_file_loaded : msg_file_unreadable;
        return stream != nullptr;
    };
    search_usable_file(name, extension, directories, path, open_file);
    return stream;
}

std::string read_and_close(std::FILE *stream) {
    std::string text = read_whole_file(stream);
    std::fclose(stream);
    return text;
}

bool load_index(const wchar_t *name) {
    int status;
    std::FILE *stream = open_message_file(name, L".ndx", text_directories, &status);
    if (!stream) return false;
    // The index may go when this function returns, because msg_addfile copies the names it keeps.
    std::string index = read_and_close(stream);
    line_reader lines(&index);
    while (const char *file = lines.next())
        if (!is_separator(file) && msg_addfile(to_wide(file).c_str(), 0) == msg_file_not_found)
            kov_printf("Message file %s not found.\n", file);
    return true;
}

const wchar_t *altered_in_tests(const wchar_t *text) {
    const int mode = get_run_mode();
    if (mode != altered_messages && mode != pig_latin_messages && mode != more_pig_latin_messages) return text;
    // The altered text lies in one buffer, which the next altered look-up overwrites. In other run
    // modes the caller gets the table's own text.
    static wchar_t altered[1024];
    ws_to_piglatin_ws(altered, text, mode == altered_messages);
    return altered;
}

} // namespace

// Texts found earlier become invalid here, as the strings they lie in are released.
int msg_init(const wchar_t *index_name) {
    // The directory cache is on only while the listed files are looked for; the former setting
    // returns before errors are dealt with.
    const int old_cache = vzo_set_dir_cache(1);
    // The table is emptied before the strings that its keys and texts point into.
    messages = {};
    counts = {};
    files.clear();
    file_names.clear();
    is_loaded = true;
    const bool has_index = load_index(index_name);
    vzo_set_dir_cache(old_cache);
    if (!has_index) {
        kov_printf("Cannot initialize message system.\n");
        crash();
    } else if (errors_in_file()) {
        kov_printf("Errors are in the file: msgerror.txt\n");
        crash();
    }
    return has_index;
}

// With count_pass set, the file is only opened and closed: neither the table nor the list of names
// changes, and a known name is looked for again. The status then only says whether the file can be
// opened.
int msg_addfile(const wchar_t *name, int count_pass) {
    if (!count_pass && std::ranges::find(file_names, name) != file_names.end()) return msg_file_known;
    const wchar_t *extension;
    parse_filename(name, nullptr, nullptr, &extension, nullptr);
    // The comparison is exact, so only the extension "cmp" in small letters leads to the compiled
    // reader and its directories.
    const bool is_compiled = extension && std::wcscmp(extension, L"cmp") == 0;
    int status;
    std::FILE *stream =
        open_message_file(name, nullptr, is_compiled ? compiled_directories : text_directories, &status);
    if (!stream) return status;
    if (count_pass) {
        std::fclose(stream);
        return status;
    }
    std::string file = read_and_close(stream);
    if (!is_compiled)
        load_text_file(std::move(file), name);
    else if (!load_compiled_file(file, name))
        return msg_file_unreadable;
    // Noted only after success, so a file that failed can be tried again.
    file_names.emplace_back(name);
    return msg_file_loaded;
}

// Needs an earlier msg_init; files added by msg_addfile alone don't make the catalogue count as
// loaded.
const wchar_t *msg_find_ws(const wchar_t *key, int report) {
    if (!is_loaded) {
        crash();
        return nullptr;
    }
    if (const wchar_t *text = messages.find(to_narrow(key).c_str())) return altered_in_tests(text);
    // In run mode 0 an unknown key is not reported, whatever report says.
    if (report && get_run_mode() != 0) report_unknown_key(key);
    return nullptr;
}

const char *msg_find(const char *key) {
    // Holds the narrow copy that is returned, so the next successful call replaces it.
    static std::string text;
    const wchar_t *found = msg_find_ws(to_wide(key).c_str(), 0);
    if (!found) return nullptr;
    text = to_narrow(found);
    return text.c_str();
}

int set_msg_kov_user(int flag) {
    return stops_at_duplicates = flag;
}
int get_msg_kov_user() {
    return stops_at_duplicates;
}

// Rebuilds the table from the messages at hand on every call. The size is returned even when the
// file can't be opened.
int dumphash() {
    const std::vector<compiled_slot> slots = compiled_slots_of(messages.all(), counts);
    const int size = static_cast<int>(slots.size());
    std::FILE *out = fopen_own(L"hshtbl.dat", "w");
    if (!out) return size;
    kov_fprintf(out, "Hash table size:  %d\n", size);
    // No slot can follow this value, so the first filled one is never taken for the neighbour of
    // another.
    int last = size;
    for (int i = 0; i < size; i++) {
        const auto [message, hash] = slots[i];
        if (!message) continue;
        const int wanted = static_cast<int>(hash % slots.size());
        kov_fprintf(out, "Hash Table Entry: %d  Hash (%d)\n", i, wanted);
        // Messages move on slot by slot, so one that wanted slot 5 and stands in 6 was displaced
        // by a collision if 5 is filled.
        if (i != wanted && i == last + 1)
            kov_fprintf(out, "  **BANG** Collision resolution\n");
        else if (i != wanted)
            kov_fprintf(out, "  **OOPS!!** hash = (%d), not due to collision resolution\n", wanted);
        kov_fprintf(out, "  Ref: %s\n  For: %s\n", message->key, message->text);
        last = i;
    }
    kov_fprintf(out, "Total number of entries: %d\n", static_cast<int>(messages.all().size()));
    std::fclose(out);
    return size;
}
