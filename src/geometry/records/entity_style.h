// The looks of entities: how their display info is encoded, the styles that stand for a font and a colour, and which of
// two lines is drawn on top. What moves display info to and from the display stands in entity_display/.
#pragma once
#include "geometry/entity.h"

constexpr int default_entity_color = 2, default_entity_font = 0;

// Fonts and colours of display info are encoded, so that 0 means unset: a colour and a font up to 19 are one more than
// they stand for, font 20 is -1, font 21 is -2, and so on.
constexpr int info_font(const gen_info &info, int unset = default_entity_font) {
    return info.font < 0 ? 19 - info.font : info.font ? info.font - 1 : unset;
}
constexpr int info_color(const gen_info &info, int unset = default_entity_color) {
    return info.color > 0 ? info.color - 1 : unset;
}

// Return the info. A colour or a font of -1 unsets it.
gen_info *set_gen_info_color(gen_info *info, int color);
gen_info *set_gen_info_font(gen_info *info, int font);
gen_info *set_gen_info_width(gen_info *info, double width);
gen_info *set_gen_info_disp_mode(gen_info *info, int mode);

// Return the value before. An entity without display info (entity_has_style) keeps what it has; the answer is then the
// current colour or font, the width 0 and the mode -1.
int set_entity_color(entity *e, int color);
int set_entity_font(entity *e, int font);
int set_entity_width(entity *e, double width); // whole numbers
int set_entity_disp_mode(entity *e, int mode);
void set_entity_color_check(entity *e, int color); // only while it has no colour

// Always copy the display mode. elements says what else is copied; null is all zeros.
enum disp_info_elements { disp_info_color = 1, disp_info_font = 2, disp_info_width = 4, disp_info_all = 7 };
void copy_ent_disp_info(gen_info *destination, const gen_info *source);
void copy_ent_disp_info_elem(gen_info *destination, const gen_info *source, int elements);
int same_ent_disp_info(const gen_info *a, const gen_info *b);

int get_font_entry_id(int font);

// The map of styles. A colour or a font of -1 is no part of a style. An unknown key means the style 0, "other".
struct line_style_row {
    int key;
    int display_mode;
    int color;
    int font;
    int priority;
};

int get_style_map_count();
int get_style_params(int key, line_style_row *style);            // returns the row
int get_style_params_from_index(int row, line_style_row *style); // 0 when there is no such row, else 1
int get_style_font(int key);
int get_style_color(int key);
void get_style_gen_info(int key, gen_info *info); // with the current line width

// The key of the style that looks like this, and its row, which may be null.
int get_style_from_setting(int font, int color);
void get_style_from_setting_low(int mode, int font, int color, int *key, int *row);

// The style of an entity: 0 without display info. The second call returns the style before, and 1 where it can't be
// set.
constexpr int hidden_style = 2; // of all display modes but 0
int get_entity_style(const entity *e);
int set_entity_style(entity *e, int style);

// Lines with a higher priority are drawn over others.
int get_def_line_priority();
int line_priority(int font, int color, int mode);

struct line_look {
    int font;
    int color;
    double width;
    int order; // among lines that look alike
    int mode;
};

// Which line is drawn first: negative for a, positive for b, 0 when it doesn't matter. Mind: a line of font 5 comes
// after its equals, also after itself, so this is no order to sort by.
int line_priority_compare(const line_look &a, const line_look &b);
