#include "base/narrow_strings.h"
#include "base/formatter.h"
#include "base/string_twins.h"

#include <cctype>
#include <cstring>

const char *kov_cnvrt_to_upper(const char *src, char *dst) {
    return copy_folded(src, dst, uppercase);
}

char *convert_to_lower(const char *src, char *dst) {
    copy_folded(src, dst, lowercase);
    return dst;
}

int u_strcmp(const char *a, const char *b) {
    return compare_folded(a, b);
}

int upper_strncmp(const char *a, const char *b, int n) {
    return compare_folded(a, b, n);
}

int searchstr(const char *s, const char *sub) {
    return index_of(s, sub);
}

int blankpad(char *s, int size) {
    const int length = static_cast<int>(std::strlen(s));
    if (length == 0 || length >= size) return 0;
    std::memset(s + length, ' ', size - 1 - length);
    s[size - 1] = '\0';
    return 1;
}

char *trunc_ctrl_chars(const char *src, char *dst) {
    char *end = dst;
    for (; *src; src++)
        if (is_white_space(*src) || !std::iscntrl(static_cast<unsigned char>(*src))) *end++ = *src;
    *end = '\0';
    return dst;
}

void strip_cr(char *s) {
    s[std::strcspn(s, "\n")] = '\0';
}

char *s_strip(char *s) {
    while (is_white_space(*s))
        s++;
    strip_cr(s);
    return strip_white_space(s);
}

int strcpy_limit(const char *s, int size, char *dst) {
    return copy_if_it_fits(s, size, dst);
}

char *quick_strcat(char **p, const char *s) {
    return append_unterminated(p, s);
}

char *mknewstr(const char *s) {
    return new_copy(s);
}

char *mkstring_(const char *fmt, format_args args) {
    const char *text = kov_vsprintf(nullptr, fmt, args);
    return new_copy(text ? text : "");
}

char *strcatv_(narrow_destination dst, const char *fmt, format_args args) {
    kov_vsprintf(behind_text(dst), fmt, args);
    return dst.text;
}

int is_str_in_str_array(const char *const *array, int n, const char *s, int exact) {
    if (!s) return -1;
    const auto compare = exact ? std::strcmp : u_strcmp;
    return index_in_string_array(array, 0, n, [&](const char *element) { return compare(element, s) == 0; });
}
