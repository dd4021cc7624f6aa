// The type of a menu on the screen: how it is framed, and where it stands among the others.
#pragma once

namespace menu_type {
// What a menu is, in the lowest four bits. Other numbers have no frame.
constexpr unsigned base = 0x0f;
constexpr unsigned main = 0;
constexpr unsigned auxiliary = 1;  // hangs directly below the menu before it
constexpr unsigned first_part = 2; // several menus in one frame
constexpr unsigned further_part = 3;
constexpr unsigned header = 4; // its items head the columns of the others

// Attributes. Each is a bit that counts only together with the one that says it was given.
constexpr unsigned banner = 0x10, banner_given = 0x20; // the frame shows the title
constexpr unsigned horizontal = 0x40, horizontal_given = 0x80;

constexpr unsigned titled = 0x100; // each part shows a title of its own
} // namespace menu_type

int is_auxiliary_menu_type(unsigned type);
int is_compound_menu_type(unsigned type);
int is_first_compound_menu_type(unsigned type);
int is_horizontal_menu_type(unsigned type);
int is_top_menu_type(unsigned type); // stands in a row along the top of the screen
int is_titled_menu_type(unsigned type);
int is_titled_compound_menu_type(unsigned type);

unsigned horiz_to_vert_menu_type(unsigned type);
unsigned menu_type_def_attr(unsigned type);
unsigned fill_menu_type_def_attr(unsigned type); // with the attributes that nobody gave
