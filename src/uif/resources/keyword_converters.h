// Attributes whose values are words of a small set. Converters answer the word's number; a word that they don't know is
// a warning, and they take the usual one.
#pragma once
#include "base/wide_strings.h"
#include "uif/class_data.h"

#include <span>

struct uif_keyword {
    const char *word;
    int code;
};

// 0 when it is none of them.
inline int find_keyword(std::span<const uif_keyword> keywords, const wchar_t *word) {
    for (const uif_keyword &keyword : keywords)
        if (wu_strcmp_s(word, keyword.word) == 0) return keyword.code;
    return 0;
}

inline constexpr uif_keyword justifications[] = {
    {"left", justification::left},
    {"right", justification::right},
    {"center", justification::center},
    {"centre", justification::center},
};

int uif_ws_to_orientation(const wchar_t *word);
int uif_ws_to_sel_type(const wchar_t *word);
int uif_ws_to_inp_type(const wchar_t *word);
int _uif_ws_to_justify(const wchar_t *word);
int uif_ws_to_link_style(const wchar_t *word);
int uif_ws_to_node_style(const wchar_t *word);
int uif_ws_to_node_place(const wchar_t *word);
int uif_ws_to_child_order(const wchar_t *word);
int uif_ws_to_root_pos(const wchar_t *word);
int uif_ws_to_sel_policy(const wchar_t *word);
int uif_ws_to_indent_style(const wchar_t *word);
int uif_ws_to_vsb_pos(const wchar_t *word);
