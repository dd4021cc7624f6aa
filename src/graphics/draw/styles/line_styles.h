// The table of line styles: what making, changing and storing them needs beside graphics/line_styles.h.
//
// Slots 0 to 10 hold the standard styles, those from 20 on the others. The dashes of a style belong to its slot.
#pragma once
#include "graphics/line_styles.h"

constexpr int line_style_slots = 256, first_free_slot = 20;

// Takes over the record, with its dashes.
void load_linestyle(linestyle *style, int slot);
const linestyle *get_linestyle_in_slot(int slot);
int get_next_linestyle_table_slot();                     // -1 when all are taken
int linestyle_is_loaded(const wchar_t *name, int *slot); // names without regard to case; the slot may be null
int linestyle_is_predefined(const wchar_t *name, int *slot);
const wchar_t *get_line_style_name(int reference); // null for an unknown one
int is_system_defined_line_font(int reference);
int get_font_user_id(int reference);

// Reference ids. 0, else 4 for an unknown name and 65 when there are too many.
int assign_line_style_ref_id(const wchar_t *name, int reference);
int linestyle_ref_id_from_name(const wchar_t *name);
int clear_all_ref_ids(); // drops all but the standard styles
void inquire_loaded_linestyles(const wchar_t *const **names, const int **references); // names end with null

// From which files styles were loaded.
void set_linestyle_file_name(int slot, const wchar_t *name);
int is_linestyle_file_loaded(const wchar_t *name, int *slot);

// A style in the words of its file. The dashes belong to the style.
struct line_style_info {
    const wchar_t *name, *definition, *cap_style, *join_style, *fill_style, *fill_rule, *apply_scale;
    double dash_offset, dash_end_offset, length;
    int dash_count, adaptive_mask;
    const double *dashes;
};
int get_line_style_info(int reference, line_style_info *info); // 0 for an unknown one
const wchar_t *line_definition_text(int definition);           // null for an unknown one

// What is to change in a style; null keeps it. The new id is the answer; or that of a style which has the name
// already; or 20, for a solid line, when something is wrong.
struct line_style_changes {
    const int *definition = nullptr;
    const double *dash_offset = nullptr;
    const int *dash_count = nullptr;
    const double *dashes = nullptr;
    const int *apply_scale = nullptr;
    const int *adaptive_mask = nullptr;
    const double *dash_end_offset = nullptr;
};
int kov_modify_line_style(int source, int reference, const wchar_t *name, const line_style_changes &changes);
int kov_create_line_style(int reference, const wchar_t *name, int definition, double offset, int count,
                          const double *dashes, int apply_scale, int adaptive_mask, double end_offset);

// The length of the pattern. 0, else 4 for an unknown style and 100 for a length that makes no sense.
int kov_modify_line_style_length(int reference, double length);
int kov_restore_line_style_length(int reference);
int kov_restore_line_style_lengths();

int kovgr_set_line_style(int reference);
