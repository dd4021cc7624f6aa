// Messages of the numbered catalogue with their arguments. A text names the arguments by their numbers, so that a
// translation can change their order: "%1ws has %0d items". Between number and letter may stand options, "%0(8.2)f".
//
//     letters          argument
//     d i o u x X c    an integer
//     f e g            a double
//     s ws             a string, narrow or wide
//     t                the tag of a message without placeholders
//     U wU             a generic file name, narrow or wide
//     P                a KovFile by its address, which becomes absolute
//     D F              a path
//
// "%%" is a percent sign, and a backslash begins one of the escapes \\ \n \t \r \f \b \" \/.
#pragma once
#include "base/text_destination.h"
#include "files/messages/message_arguments.h"

// Without a buffer, the result is valid until the next call. Null when there is no such message, or when its text and
// the arguments don't fit each other.
wchar_t *vws_mstg_put(wide_destination buffer, int tag, format_args args);
template <class... Arguments> wchar_t *ws_mstg_put(wide_destination buffer, int tag, const Arguments &...args) {
    return vws_mstg_put(buffer, tag, {message_arg(args)...});
}

// The steps. The first pass returns the number of arguments that the text wants, -1 when it is malformed; with collect
// set, the other two then work on this text.
int msgt_firstpass_fmt(const wchar_t *text, int collect);
int mstg_setup_arg_list(format_args args); // 0 when a wanted argument is missing, or one in between is never used
wchar_t *mstg_secondpass_fmt(const wchar_t *text);

int get_special_char(wchar_t letter, wchar_t *character);              // 1 when the letter makes an escape
int get_default_type(wchar_t letter, int *kind, const char **options); // kind 0 for an unknown letter
