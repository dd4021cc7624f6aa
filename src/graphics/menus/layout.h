// Where menus stand on the screen: in columns beside the windows, or along the top (top_rows.h).
//
// All lengths are in world units, of which the screen is 33 wide and 28 high. y grows upwards, and a menu stands where
// the lower left corner of its frame is. The back end says how large its rows are.
#pragma once
#include "graphics/menus.h"
#include "graphics/menus/command_path.h"

constexpr int most_mapped_rows = 22;  // of one menu, as back ends have room for
constexpr double lowest_frame = 0.25; // where the bottom of a frame may be
constexpr int current_column = -1;    // in the place of a column

struct screen_point {
    double x, y;
};

// Whole pixels, so that gaps are alike everywhere.
enum class to_pixel { down = -1, nearest, up };
double round_x_to_int_pixel(double length, to_pixel rounding);
double round_y_to_int_pixel(double length, to_pixel rounding);

// The frame around some rows of as many menus.
struct menu_frame_size {
    double width, height, item_width, rows_height;
};
menu_frame_size calc_menu_frame_size(unsigned type, int rows, int menus);
double comp_menu_separator_height(); // between the menus in one frame

// Columns are numbered from 0 on. The items of a header menu head one each; without it there are three.
int get_menu_column_num();
int get_current_menu_column(); // of the next menu
int num_main_menus_in_column(int column);
int setup_menu_column_info(); // when the first menu has moved; 0 while other menus stand above the header menu
screen_point new_menu_left_upper_corner(int column, unsigned type);

// How far a menu stands from the one before that it covers; 0 and false when each stands below the other.
bool menus_cascading(int column, screen_point *offset);

enum cascading_direction { no_cascading, cascades_left, cascades_right };
int get_user_menu_cascading();
int get_forced_cascading_dir(); // for menus that cascade only because the screen is full

int is_in_screen(double x, double y); // every point is, without graphics

// Puts a menu with a slot on the screen, and draws it. Without graphics it waits for kovmenu_map_all_unmapped. Answers
// 0, or what the device said when it refused.
struct menu_to_map {
    int menu, slot, column;
    unsigned type;
    const wchar_t *title;
    int rows;
    int total_items, total_menus; // in its frame
};
int map_menu(const menu_to_map &shown);

// The part of it that all kinds of menus share: where everything lies is known.
struct row_outline {
    double x = 0, y = 0, width = 0, height = 0; // from the lower left corner of the rows
};
struct menu_place {
    menu_frame frame;
    double width, height; // of its rows
    double lowest_row;    // above the bottom of the frame
    std::vector<row_outline> rows;
};
int put_on_device(const menu_to_map &shown, const menu_place &place);
int kovmenu_map_all_unmapped(int value); // answers its argument

// Asks where the user has moved a menu: 0 when the device doesn't know.
int update_menu_frame_pos(int slot);
