#include "base/wide_strings.h"
#include "base/formatter.h"
#include "base/string_twins.h"
#include "base/text_codec.h"

#include <cstring>
#include <cwchar>
#include <string>

wchar_t *wcnvrt_to_upper(const wchar_t *src, wchar_t *dst) {
    copy_folded(src, dst, uppercase);
    return dst;
}

wchar_t *wcnvrt_to_lower(const wchar_t *src, wchar_t *dst) {
    copy_folded(src, dst, lowercase);
    return dst;
}

int wu_strcmp(const wchar_t *a, const wchar_t *b) {
    return compare_folded(a, b);
}

int wu_strncmp(const wchar_t *a, const wchar_t *b, int n) {
    return compare_folded(a, b, n);
}

namespace {

int same_case(int ch) {
    return ch;
}

// Decodes s on the way, so that a text of any length is compared whole.
int compare_with_narrow(const wchar_t *ws, const char *s, int n, int (*fold)(int)) {
    for (; n > 0; n--, ws++) {
        wchar_t decoded = 0;
        s += codec_decode(s, &decoded);
        const wchar_t left = fold(*ws), right = fold(decoded);
        if (left != right) return character_difference(left, right);
        if (!left) return 0;
    }
    return 0;
}

} // namespace

int wu_strcmp_s(const wchar_t *ws, const char *s) {
    return compare_with_narrow(ws, s, INT_MAX, uppercase);
}

int wstrcmp_s(const wchar_t *ws, const char *s) {
    return compare_with_narrow(ws, s, INT_MAX, same_case);
}

int wstrncmp_s(const wchar_t *ws, const char *s, int n) {
    return compare_with_narrow(ws, s, n, same_case);
}

wchar_t *wstrcat_s(wide_destination wdst, const char *s) {
    strtows(behind_text(wdst), s);
    return wdst.text;
}

int blankstr(const wchar_t *ws) {
    return !ws || ws[std::wcsspn(ws, L" \t")] == 0;
}

wchar_t *extract_string(wchar_t *ws) {
    return strip_white_space(ws);
}

wchar_t *remove_trailing_whitespace(wchar_t *ws) {
    wchar_t *end = ws + std::wcslen(ws);
    while (end > ws && std::wcschr(L" \t\n", end[-1]))
        end--;
    *end = 0;
    return ws;
}

void wstrip_cr(wchar_t *ws) {
    if (wchar_t *newline = std::wcsrchr(ws, L'\n')) *newline = 0;
}

int is_quote(wchar_t ch) {
    return ch == '"' || ch == '\'';
}

wchar_t *strip_quotes(const wchar_t *ws, wide_destination out) {
    if (!*ws) return out.text;
    std::wstring_view text(ws);
    if (is_quote(text.front())) text.remove_prefix(1);
    const std::size_t last = text.find_last_not_of(L" \t");
    if (last != text.npos && is_quote(text[last])) text = text.substr(0, last);
    return copy_into(out, text);
}

int searchwstr(const wchar_t *ws, const wchar_t *sub) {
    return index_of(ws, sub);
}

int kov_index(const wchar_t *ws, const wchar_t *sub) {
    if (!*sub) return -1;
    const int index = index_of(ws, sub);
    return index < 0 ? -2 : index;
}

int ws_index(const wchar_t *ws, const wchar_t *sub) {
    const std::wstring_view sought(sub);
    for (std::wstring_view rest(ws); !rest.empty(); rest.remove_prefix(1))
        if (rest.substr(0, sought.size()) == sought.substr(0, rest.size())) return 1;
    return 0;
}

namespace {

// The result is built aside, because out may be ws itself. Returns the place of the first replacement.
wchar_t *replace_tokens(wide_destination out, std::wstring_view rest, std::wstring_view token, const wchar_t *repl,
                        int most) {
    std::wstring text;
    std::size_t first = rest.npos;
    for (; most > 0 && !token.empty(); most--) {
        const std::size_t index = rest.find(token);
        if (index == rest.npos) break;
        text += rest.substr(0, index);
        first = std::min(first, text.size());
        text += repl;
        rest.remove_prefix(index + token.size());
    }
    text += rest;
    copy_into(out, text);
    return first < out.room ? out.text + first : nullptr;
}

} // namespace

wchar_t *wstrtok_replace(wide_destination out, const wchar_t *ws, const wchar_t *token, const wchar_t *repl) {
    return replace_tokens(out, ws, token, repl, 1);
}

wchar_t *wstrtok_replace_all(wide_destination out, const wchar_t *ws, const wchar_t *token, const wchar_t *repl) {
    return replace_tokens(out, ws, token, repl, INT_MAX);
}

wchar_t *ws_sub_wc(const wchar_t *src, wchar_t *dst, wchar_t from, wchar_t to) {
    if (!src) {
        *dst = 0;
        return nullptr;
    }
    std::replace_copy(src, src + std::wcslen(src) + 1, dst, from, to);
    return dst;
}

char *replace_non_ascii_chars(char *dst, const wchar_t *ws, char ch) {
    char *end = dst;
    for (; *ws; ws++)
        *end++ = *ws > 0 && *ws < 128 ? static_cast<char>(*ws) : ch;
    *end = '\0';
    return dst;
}

int wstrcpy_limit(const wchar_t *ws, int size, wchar_t *wdst) {
    return copy_if_it_fits(ws, size, wdst);
}

int wstrtos_limit(const wchar_t *ws, int size, char *dst) {
    if (size < 1) return 1;
    *dst = '\0';
    int length = 0;
    for (const wchar_t *p = ws; *p; p++) {
        char bytes[codec_most_bytes];
        length += codec_encode(*p, bytes);
        if (length >= size) return 1;
    }
    wstostr(dst, ws);
    return 0;
}

int strtows_limit(const char *s, int size, wchar_t *wdst) {
    if (size < 1) return 1;
    *wdst = 0;
    int length = 0;
    for (const char *p = s; *p; p += codec_length(p))
        if (++length >= size) return 1;
    strtows(wdst, s);
    return 0;
}

int wstrcat_limit(wchar_t *wdst, const wchar_t *ws, int size) {
    const std::size_t room = std::max(size, 0), old_length = std::wcslen(wdst), length = std::wcslen(ws);
    if (old_length + length < room) {
        std::wmemcpy(wdst + old_length, ws, length + 1);
        return 0;
    }
    if (old_length < room) std::wmemcpy(wdst + old_length, ws, room - 1 - old_length);
    if (room > 0) wdst[room - 1] = 0;
    return 1;
}

wchar_t *quick_wstrcat(wchar_t **p, const wchar_t *ws) {
    return append_unterminated(p, ws);
}

wchar_t *mknewwstr(const wchar_t *ws) {
    return new_copy(ws);
}

wchar_t *mkwstring_(const char *fmt, format_args args) {
    const char *text = kov_vsprintf(nullptr, fmt, args);
    if (!text) text = "";
    const std::size_t size = std::strlen(text) + 1;
    return strtows({getmem_records<wchar_t>(size), size}, text);
}

int is_wstring_in_wstring_array(const wchar_t *const *array, int n, const wchar_t *ws, int exact) {
    if (!ws) return -1;
    const auto compare = exact ? std::wcscmp : wu_strcmp;
    return index_in_string_array(array, 0, n, [&](const wchar_t *element) { return compare(element, ws) == 0; });
}

int search_wstring_in_wstring_array(const wchar_t *const *array, int n, int from, const wchar_t *ws, int exact) {
    if (!ws || from < 0 || from > n) return -1;
    const std::wstring_view sought(ws);
    return index_in_string_array(array, from, n, [&](const wchar_t *element) {
        const std::wstring_view text(element);
        if (exact) return text.find(sought) != text.npos;
        const auto same = [](wchar_t a, wchar_t b) { return wuppercase(a) == wuppercase(b); };
        return sought.empty() ||
               std::search(text.begin(), text.end(), sought.begin(), sought.end(), same) != text.end();
    });
}

int compare_wstring_arrays(const wchar_t *const *a, const wchar_t *const *b, int n) {
    for (int k = 0; k < n; k++) {
        const int order = a[k] && b[k] ? std::wcscmp(a[k], b[k]) : !!a[k] - !!b[k];
        if (order != 0) return order;
    }
    return 0;
}
