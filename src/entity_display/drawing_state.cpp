#include "entity_display/drawing_state.h"

#include "geometry/records/entity_style.h"
#include "geometry/records/entity_types.h"
#include "graphics/colours.h"
#include "graphics/display_lists.h"
#include "graphics/draw_context.h"
#include "graphics/line_styles.h"

#include <algorithm>

void set_cur_disp_info(const gen_info *info) {
    kov_set_disp_mode(info->display_mode);
    set_color(info_color(*info));
    set_line_type(info_font(*info));
    kov_set_line_width(std::max(info->width, 0.0));
}

void get_cur_disp_info(gen_info *info) {
    set_gen_info_disp_mode(info, kov_get_disp_mode());
    set_gen_info_color(info, get_color());
    set_gen_info_font(info, get_line_style());
    set_gen_info_width(info, get_line_width());
}

void reset_disp_info(gen_info *before) {
    if (before) get_cur_disp_info(before);
    constexpr gen_info usual{};
    set_cur_disp_info(&usual);
}

void set_ent_disp_style(const entity *e) {
    if (!entity_has_style(e)) return;
    kov_set_disp_mode(std::max(e->gen_info.display_mode, 0));
    set_disp_color(info_color(e->gen_info, -1));
    set_disp_font(info_font(e->gen_info, -1));
    kov_set_line_width(std::max(e->gen_info.width, 0.0));
}
void set_ent_disp_font(const entity *e) {
    if (entity_has_style(e)) set_disp_font(info_font(e->gen_info, -1));
}
void set_ent_disp_width(const entity *e) {
    if (entity_has_style(e)) kov_set_line_width(std::max(e->gen_info.width, 0.0));
}
void set_disp_color(int color) {
    if (color != -1) set_color(color);
}
void set_disp_font(int font) {
    if (font != -1) set_line_type(font);
}

void set_style_params(int key, int with_color, int with_font) {
    line_style_row style;
    get_style_params(key, &style);
    kov_set_disp_mode(style.display_mode);
    if (with_color) set_disp_color(style.color);
    if (with_font) set_disp_font(style.font);
}

int erasing() {
    return get_color() == color_background || get_draw_mode() == draw_modes::erase;
}
int highlighting() {
    const int color = get_color(); // negative until somebody has set one
    return color >= 0 && color != color_letter && color != color_geometry && color != color_section && !erasing();
}

int get_d_mode() {
    switch (get_draw_mode()) {
    case draw_modes::invert:
        return display_flags::background;
    case draw_modes::erase:
        return display_flags::erase;
    default:
        return display_flags::normal;
    }
}

int set_d_mode(int flag) {
    const int before = get_d_mode();
    if (flag == display_flags::normal) draw_mode(draw_modes::copy);
    if (flag == display_flags::erase) draw_mode(draw_modes::erase);
    if (flag == display_flags::background) draw_mode(draw_modes::invert);
    return before;
}

static void use_draw_mode(int mode) {
    if (get_draw_mode() != mode) draw_mode(mode);
}

void setup_graphics_from_geninfo(const gen_info *info, enttype type, int flags) {
    constexpr int color_of_flag = 6;
    const bool seen_from_all_sides = creating_3d_display_list();
    kov_set_line_width(std::max(info->width, 0.0));
    if (flags & display_flags::erase && !seen_from_all_sides) {
        use_draw_mode(draw_modes::erase);
        set_line_type(SOLIDFONT);
        return;
    }
    if (flags & display_flags::background && !seen_from_all_sides) {
        draw_mode(draw_modes::invert);
        return;
    }
    set_disp_font(info_font(*info, -1));
    if (!seen_from_all_sides) use_draw_mode(draw_modes::copy);
    if (type != -1 && type & ent_drawn_in_color_6) {
        set_color(color_of_flag);
        set_text_color(color_of_flag);
        return;
    }
    if (erasing() || highlighting()) return;
    set_disp_color(info_color(*info, -1));
    kov_set_disp_mode(info->display_mode);
}
