// Messages and questions of applications that are built on the toolkit. Their message files are loaded when a key is
// looked for in vain.
#pragma once
#include "graphics/messages.h"

const char *kovmsg_find(const char *file, const char *key); // null when the file lacks it, too

int kovmsg_print_(const char *file, const char *key, format_args args);
template <class... Arguments> int kovmsg_print(const char *file, const char *key, const Arguments &...args) {
    return kovmsg_print_(file, key, {message_arg(args)...});
}

// A message of at most 80 characters.
namespace kovmsg_status {
constexpr int done = 0, no_such_message = -4, cut = -5, bad_format = -7;
}
using kovmsg_buffer = wchar_t[81];
int kovmsg_sprint_(kovmsg_buffer &out, const char *key, format_args args);
template <class... Arguments> int kovmsg_sprint(kovmsg_buffer &out, const char *key, const Arguments &...args) {
    return kovmsg_sprint_(out, key, {message_arg(args)...});
}

// Questions answer as msg_get does; those without a prompt only read. Texts have less than length characters: a longer
// one is asked for again, a longer password is cut.
int kovmsg_getstring_(wchar_t *out, int length, const char *key, format_args args);
inline int kovmsg_getstring(wchar_t *out, int length) {
    return kovmsg_getstring_(out, length, nullptr, {});
}
template <class... Arguments>
int kovmsg_getstring_prompt(wchar_t *out, int length, const char *key, const Arguments &...args) {
    return kovmsg_getstring_(out, length, key, {message_arg(args)...});
}

inline int kovmsg_getpasswd(wchar_t *out, int length) {
    return msg_get_no_echo(msg_word, out, length, nullptr);
}
template <class... Arguments>
int kovmsg_getpasswd_prompt(wchar_t *out, int length, const char *key, const Arguments &...args) {
    return msg_get_no_echo(msg_word, out, length, key, args...);
}

inline int kovmsg_getint(int *out, const msg_bounds &range) {
    return msg_get(msg_integer, out, range, nullptr);
}
template <class... Arguments>
int kovmsg_getint_prompt(int *out, const msg_bounds &range, const char *key, const Arguments &...args) {
    return msg_get(msg_integer, out, range, key, args...);
}

inline int kovmsg_getdouble(double *out, const msg_bounds &range) {
    return msg_get(msg_real, out, range, nullptr);
}
template <class... Arguments>
int kovmsg_getdouble_prompt(double *out, const msg_bounds &range, const char *key, const Arguments &...args) {
    return msg_get(msg_real, out, range, key, args...);
}

void kovmsg_clear();                    // wipes the question
int kov_show_file(const wchar_t *name); // in a window of its own; 0 without a name

// The bell has two switches: the flag is the user's, this one the program's.
void bell_unset();
void bell_enable();
void bell_disable();
