#include "base/string_lists.h"
#include "base/formatter.h"
#include "base/pointer_lists.h"
#include "base/searching.h"
#include "base/string_twins.h"
#include "base/wide_strings.h"

#include <cstring>
#include <cwchar>

namespace {

constexpr int list_step = 4;

int compare_text(const char *a, const char *b) {
    return std::strcmp(a, b);
}
int compare_text(const wchar_t *a, const wchar_t *b) {
    return std::wcscmp(a, b);
}

template <class Character> using text_order = int (*)(const Character *, const Character *);

template <class Character> Character ***insert(Character ***parr, int index, const Character *text) {
    Character *copy = new_copy(text);
    xar_alloc_or_extend(parr, 0, list_step);
    xar_insert(parr, index == -1 ? xar_count_func(parr) : index, 1, &copy);
    return parr;
}

template <class Character> int search_sorted(Character **arr, const Character *text, int *index) {
    const text_order<Character> compare = compare_text;
    return binary_search_records(xar_count_func(&arr), compare, text, arr, index);
}

template <class Character> int insert_sorted(Character ***parr, const Character *text) {
    int index;
    if (search_sorted(*parr, text, &index)) return 0;
    insert(parr, index, text);
    return 1;
}

template <class Character> int search(Character **arr, const Character *text) {
    return index_in_string_array(arr, 0, xar_count_func(&arr),
                                 [text](const Character *element) { return compare_text(element, text) == 0; });
}

template <class Character> void sort(Character **arr) {
    const text_order<Character> compare = compare_text;
    sort_pointers(xar_count_func(&arr), compare, arr);
}

template <class Character> Character **copy(Character **arr) {
    return xar_ptr_copy(arr, [](const Character *text, Character **) { return new_copy(text); });
}

template <class Character> void print(Character **arr, const char *line_format) {
    if (debug_xar_invalid(&arr)) {
        kov_printf("Bad xarray.\n\n");
        return;
    }
    int index = 0;
    for (const Character *text : xar_elements(arr))
        kov_printf(line_format, index++, text);
}

template <class Character> Character **split_words(const Character *text) {
    Character **words = xar_alloc<Character *>(0, list_step);
    while (*text) {
        const Character *end = text;
        while (*end && !is_white_space(*end))
            end++;
        if (end > text) {
            Character *word = new_copy(std::basic_string_view(text, end));
            xar_append(&words, 1, &word);
        }
        text = *end ? end + 1 : end;
    }
    return words;
}

template <class Character>
int join(Character **arr, int from, const Character *separator, int size, Character *dst, int *last) {
    const int count = xar_count_func(&arr);
    const std::size_t separator_length = text_length(separator);
    std::size_t room = std::max(size, 0);
    Character *end = dst;
    int index = std::max(from, 0);
    for (; index < count; index++) {
        const std::size_t length = text_length(arr[index]) + separator_length;
        if (length >= room) break;
        append_unterminated(&end, const_cast<const Character *>(arr[index]));
        append_unterminated(&end, separator);
        room -= length;
    }
    if (end > dst) end -= separator_length;
    if (size > 0) *end = 0;
    if (last) *last = index - 1;
    return index >= count;
}

} // namespace

char ***xtext_insert(char ***parr, int index, const char *s) {
    return insert(parr, index, s);
}
wchar_t ***xwtext_insert(wchar_t ***parr, int index, const wchar_t *s) {
    return insert(parr, index, s);
}

int xtext_sorted_insert(char ***parr, const char *s) {
    return insert_sorted(parr, s);
}
int xwtext_sorted_insert(wchar_t ***parr, const wchar_t *s) {
    return insert_sorted(parr, s);
}

int xtext_bin_search(char **arr, const char *s, int *index) {
    return search_sorted(arr, s, index);
}
int xwtext_bin_search(wchar_t **arr, const wchar_t *s, int *index) {
    return search_sorted(arr, s, index);
}

int xtext_lin_search(char **arr, const char *s) {
    return search(arr, s);
}
int xwtext_lin_search(wchar_t **arr, const wchar_t *s) {
    return search(arr, s);
}

void xtext_sort(char **arr) {
    sort(arr);
}
void xwtext_sort(wchar_t **arr) {
    sort(arr);
}

char **xtext_copy(char **arr) {
    return copy(arr);
}
wchar_t **xwtext_copy(wchar_t **arr) {
    return copy(arr);
}

void xtext_print(char **arr) {
    print(arr, "%d::%s\n");
}
void xwtext_print(wchar_t **arr) {
    print(arr, "%d::%ws\n");
}

char **xtext_from_string(const char *s) {
    return split_words(s);
}
wchar_t **xwtext_from_string(const wchar_t *s) {
    return split_words(s);
}

int xtext_to_string(char **arr, int from, const char *sep, int size, char *dst, int *last) {
    return join(arr, from, sep, size, dst, last);
}
int xwtext_to_string(wchar_t **arr, int from, const wchar_t *sep, int size, wchar_t *dst, int *last) {
    return join(arr, from, sep, size, dst, last);
}

void xtext_to_xwtext(char **arr, wchar_t ***warr) {
    xar_pblock_reset(warr);
    xar_alloc_or_extend(warr, 0, list_step);
    for (const char *text : xar_elements(arr)) {
        wchar_t *wide = mkwstring("%s", text);
        xar_append(warr, 1, &wide);
    }
}
