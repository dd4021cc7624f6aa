// Line styles in files of their own, named after the style with the extension "lsl".
#pragma once
#include "graphics/line_styles.h"

// The record of such a file. Its enumerated values are words.
struct Linestyle {
    wchar_t line_style_name[32];
    wchar_t line_definition[32];
    wchar_t cap_style[32];
    wchar_t join_style[32];
    double dash_offset;
    int len_of_dash_list;
    double *dash_list; // null without dashes
    wchar_t fill_style[32];
    wchar_t fill_rule[32];
    wchar_t apply_scale[32];
    int adaptive_mask;
    double dash_end_offset;
};

// Loads a style by its name, from the current directory, then from the given one, or from that of the installation.
// Null when it can't be loaded, with a message; else the name of the style.
const wchar_t *kov_load_linestyle(const wchar_t *directory, const wchar_t *name);

// Writes a style as the next version of its file; null and "" for the current directory and the style's own name. 0, or
// 4 for an unknown style.
int kov_store_line_style(int reference, const wchar_t *directory, const wchar_t *file_name);

// 0, or -333 when there is no such file. Whoever reads a record frees its dashes.
int ugc_load_line_style(const wchar_t *path, Linestyle *record);
void ugc_store_line_style(const Linestyle *record, const wchar_t *path);

// 0, else what is wrong with a record: 28 no name, 105 a name that is known, 52 no line definition, 92 a negative
// offset, 3 a dash without length, 99 all else.
int build_linestyle_info(const Linestyle *record, linestyle *style);
int kovgr_get_line_style_def(int reference, Linestyle *record); // 0 for an unknown one; the dashes stay the style's
