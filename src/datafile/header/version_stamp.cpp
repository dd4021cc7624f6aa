/*
 * Reads, writes, compares and changes versions in a plain record that the caller owns. Text is
 * split from the right: the last point parts the minor number from the major part, and the last
 * "!" in that part sets the name off from its number. A name whose first character is zero means
 * that there is none, and writing, display and comparison all branch on that.
 */
#include "datafile/header/version_stamp.h"

#include "base/formatter.h"
#include "base/scanner.h"
#include "base/text_codec.h"

#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <string>

// Texts

int parse_major_vers(vers_stamp *stamp, const char *text) {
    std::string major = text;
    // The mark becomes a blank because %ws reads up to white space: "release!3" is scanned as
    // "release 3" and fills both fields. Both must be read, so "release!" fails.
    if (const std::size_t mark = major.rfind('!'); mark != major.npos) {
        major[mark] = ' ';
        return kov_sscanf(major.c_str(), "%ws %d", stamp->major_name, &stamp->major_value) == 2;
    }
    // Clears a name from earlier use, since a number alone sets none. The number is tried first,
    // so "3" becomes a value; "release" becomes a name and leaves major_value as it was.
    stamp->major_name[0] = L'\0';
    return kov_sscanf(text, "%d", &stamp->major_value) == 1 || kov_sscanf(text, "%ws", stamp->major_name) == 1;
}

int parse_minor_vers(int *minor_value, const char *text) {
    return kov_sscanf(text, "%d", minor_value) == 1;
}

int parse_vers_stamp_str(const char *text, vers_stamp *stamp) {
    const char *point = std::strrchr(text, '.');
    return point && parse_major_vers(stamp, std::string(text, point).c_str()) &&
           parse_minor_vers(&stamp->minor_value, point + 1);
}

char *write_major_vers(const vers_stamp *stamp, narrow_destination text) {
    if (*stamp->major_name) return kov_sprintf(text, "%ws!%d", stamp->major_name, stamp->major_value);
    return kov_sprintf(text, "%d", stamp->major_value);
}

char *write_minor_vers(int minor_value, narrow_destination text) {
    return kov_sprintf(text, "%d", minor_value);
}

char *write_vers_stamp_str(narrow_destination text, const vers_stamp *stamp) {
    // A name of up to 31 characters may take codec_most_bytes for each; the 16 more cover "!", the
    // 11 characters of the lowest int and the terminator.
    char major[codec_most_bytes * 32 + 16], minor[16];
    return kov_sprintf(text, "%s.%s", write_major_vers(stamp, major), write_minor_vers(stamp->minor_value, minor));
}

wchar_t *write_vers_stamp_info(wide_destination text, const vers_stamp *stamp) {
    // The minor number is formatted here, not through stamp_min_ver_usr_name: the major part may
    // already be text from itowstr, which the next call would replace.
    kov_wsprintf(text, "%ws.%d", stamp_maj_ver_usr_name(stamp), stamp->minor_value);
    return text.text;
}

// Parts

int stamp_maj_ver_val(const vers_stamp *stamp) {
    return stamp->major_value;
}
int stamp_min_ver_val(const vers_stamp *stamp) {
    return stamp->minor_value;
}
const wchar_t *stamp_maj_ver_name(const vers_stamp *stamp) {
    return stamp->major_name;
}
const wchar_t *stamp_min_ver_name(const vers_stamp *stamp) {
    return itowstr(stamp->minor_value);
}
const wchar_t *stamp_maj_ver_usr_name(const vers_stamp *stamp) {
    return *stamp->major_name ? stamp->major_name : itowstr(stamp->major_value);
}
const wchar_t *stamp_min_ver_usr_name(const vers_stamp *stamp) {
    return stamp_min_ver_name(stamp);
}

void set_stamp_maj_val(vers_stamp *stamp, int value) {
    stamp->major_value = value;
}
void set_stamp_min_val(vers_stamp *stamp, int value) {
    stamp->minor_value = value;
}
void set_stamp_maj_name(vers_stamp *stamp, const wchar_t *name) {
    constexpr std::size_t room = sizeof stamp->major_name / sizeof(wchar_t);
    // wcsncpy adds no terminator when the name fills its count, hence the line below it.
    std::wcsncpy(stamp->major_name, name, room - 1);
    stamp->major_name[room - 1] = L'\0';
}
void set_stamp_maj_name_s(vers_stamp *stamp, const char *name) {
    strtows(stamp->major_name, name);
}

// Whole stamps

void nullify_vers_stamp(vers_stamp *stamp) {
    *stamp = {};
}
void copy_vers_stamp(vers_stamp *destination, const vers_stamp *source) {
    *destination = *source;
}
void increase_vers_stamp(vers_stamp *stamp) {
    stamp->minor_value++;
}

// Subtracting the values themselves could overflow; for 2 and 5 this gives 0 - 1 = -1.
static int order_of(int first, int second) {
    return (first > second) - (first < second);
}

int compare_vers_stamp(const vers_stamp *first, const vers_stamp *second) {
    // Two unnamed stamps don't count as having the same name, so their major numbers decide first.
    // "release!3.7" against "release!5.2" gives 1, since 7 > 2; under different names, 3 against 5
    // gives -1.
    const bool is_same_name = *first->major_name && std::wcscmp(first->major_name, second->major_name) == 0;
    const int major = is_same_name ? 0 : order_of(first->major_value, second->major_value);
    return major ? major : order_of(first->minor_value, second->minor_value);
}

int is_null_vers_stamp(const vers_stamp *stamp) {
    return stamp->major_value == 0 && stamp->minor_value == 0 && !*stamp->major_name;
}
int is_negative_vers_stamp(const vers_stamp *stamp) {
    return stamp->major_value < 0;
}
int is_positive_vers_stamp(const vers_stamp *stamp) {
    return stamp->major_value > 0;
}
void vers_stamp_negative(vers_stamp *stamp) {
    stamp->major_value = -std::abs(stamp->major_value);
}
void vers_stamp_positive(vers_stamp *stamp) {
    stamp->major_value = std::abs(stamp->major_value);
}
