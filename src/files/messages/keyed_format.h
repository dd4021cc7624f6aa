// Messages of the keyed catalogue with their arguments. A text names up to ten arguments by their digits, with options
// between digit and letter: "%1w has %0(4)d items".
//
//     letters    argument, a number by its value or its address
//     d          an integer
//     f e g      a double
//     s w        a string, narrow or wide
//     S W        the same as the key of another message
//
// In a text that begins with "%Q", "%Q" turns on the colour of messages and "%3q" colour 3.
#pragma once
#include "base/text_destination.h"
#include "files/messages/message_arguments.h"

#include <cstdio>

int msg_fmt_(wide_destination out, int size, const wchar_t *text, format_args args);
wchar_t *smsg_put_buffer_(wide_destination out, int size, const char *key, format_args args);
int fmsg_put_(std::FILE *stream, const char *key, format_args args);

// Formats a text; what does not fit size characters is cut. 0, or -1 when a placeholder is malformed or does not fit
// its argument.
template <class... Arguments>
int msg_fmt(wide_destination out, int size, const wchar_t *text, const Arguments &...args) {
    return msg_fmt_(out, size, text, {message_arg(args)...});
}

// Finds a text by its key and formats it; without an entry, the key is the text. Null on failure.
template <class... Arguments>
wchar_t *smsg_put_buffer(wide_destination out, int size, const char *key, const Arguments &...args) {
    return smsg_put_buffer_(out, size, key, {message_arg(args)...});
}
template <class... Arguments> wchar_t *smsg_put(wide_destination out, const char *key, const Arguments &...args) {
    return smsg_put_buffer_(out, 0, key, {message_arg(args)...});
}
template <class... Arguments> int fmsg_put(std::FILE *stream, const char *key, const Arguments &...args) {
    return fmsg_put_(stream, key, {message_arg(args)...});
}
