/*
 * Finds application messages by key and hands them to the msg_ functions to be printed, formatted
 * or asked. A lookup that names a message file loads this file when the key is missing and then
 * looks once more. The sprint and getstring calls work in a larger buffer of their own first, so
 * that a text too long for the caller is cut or asked for again.
 */
#include "graphics/text/messages/application_calls.h"

#include "base/text_conversions.h"
#include "files/messages/keyed_catalogue.h"
#include "files/messages/keyed_format.h"
#include "graphics/tools.h"

#include <cwchar>
#include <iterator>

const char *kovmsg_find(const char *file, const char *key) {
    if (const char *const text = msg_find(key)) return text;
    // The file is loaded with this setting at 1; the former value is put back for whoever relies
    // on it.
    const int before = get_msg_kov_user();
    set_msg_kov_user(1);
    msg_addfile(to_wide(file).c_str(), 0);
    set_msg_kov_user(before);
    return msg_find(key);
}

int kovmsg_print_(const char *file, const char *key, format_args args) {
    if (kovmsg_find(file, key)) return msg_put_(key, args);
    return msg_put("message not found in file", to_wide(key).c_str(), file);
}

int kovmsg_sprint_(kovmsg_buffer &out, const char *key, format_args args) {
    *out = 0;
    const wchar_t *const text = msg_find_ws(to_wide(key).c_str(), 0);
    if (!text) return kovmsg_status::no_such_message;
    wchar_t formatted[162];
    if (msg_fmt_(formatted, std::size(formatted), text, args) != 0) return kovmsg_status::bad_format;
    if (store_text<wchar_t>(out, formatted)) return kovmsg_status::done;
    cut_text<wchar_t>(out, formatted);
    return kovmsg_status::cut;
}

int kovmsg_getstring_(wchar_t *out, int length, const char *key, format_args args) {
    wchar_t typed[128];
    int answer = msg_get_(msg_word, typed, 128, 1, key, args);
    // The length counts the 0 at the end: with 10, nine characters pass and ten are asked for
    // again. An answer other than 0 ends the loop and leaves the caller's buffer as it was.
    while (answer == 0 && std::wcslen(typed) >= static_cast<std::size_t>(length))
        answer = msg_get(msg_word, typed, 128, "Line too long, please re-enter:");
    if (answer == 0) std::wcscpy(out, typed);
    return answer;
}

void kovmsg_clear() {
    erprompt();
}

int kov_show_file(const wchar_t *name) {
    if (!name || !*name) return 0;
    typefile(name);
    return 1;
}
