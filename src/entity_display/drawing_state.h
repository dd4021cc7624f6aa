// Between the display info of entities and the drawing context: how an entity wants to look, and what is current.
#pragma once
#include "geometry/entity.h"

// How entities are displayed: flags that go down to every display function.
namespace display_flags {
constexpr int normal = 8;
constexpr int erase = 0x10;
constexpr int background = 0x40;    // inverted
constexpr int keep_state = 0x40000; // whatever the entity's display info says
} // namespace display_flags

// All of the info, where unset means the usual: colour 2 and a solid line.
void set_cur_disp_info(const gen_info *info);
void get_cur_disp_info(gen_info *info);
inline void set_cur_gen_info(const gen_info *info) {
    set_cur_disp_info(info);
}
inline void get_cur_gen_info(gen_info *info) {
    get_cur_disp_info(info);
}
void reset_disp_info(gen_info *before); // to the usual; null: nobody wants to know what it was

// What an entity sets; what it leaves unset stays. Nothing for entities without display info.
void set_ent_disp_style(const entity *e);
void set_ent_disp_font(const entity *e);
void set_ent_disp_width(const entity *e);
void set_disp_color(int color); // unless it is -1, as the next one
void set_disp_font(int font);
void set_style_params(int key, int with_color, int with_font); // as a row of the style map looks (entity_style.h)

int erasing();
int highlighting(); // 1 in any other colour than those of entities

// Draw modes as display flags: normal, erase, background. Setting answers the one before.
int get_d_mode();
int set_d_mode(int flag);

// Before an entity of this type is drawn with these flags; -1 for no type.
void setup_graphics_from_geninfo(const gen_info *info, enttype type, int flags);
