/*
 * Keeps the state of the menus on the screen in a fixed array of slots, together with the top slot
 * and the current slot and row. Callers set the top slot themselves, and storing a menu in a slot
 * doesn't raise it. Most reads and writes go through in_slot, which checks the number, while
 * searches run down from the top slot.
 */
#include "graphics/menus/active_menus.h"

#include "graphics/commands.h"
#include "graphics/menus/menu_types.h"

#include <array>

namespace {

struct active_menu {
    int menu = -1;
    unsigned type = 0;
    int rows = 0;
    int highlighted_row = -1;
    double position[2] = {0, 0}; // of the lower left corner of its frame
    double offset = 0;
};

std::array<active_menu, most_active_menus> slots;
int top_slot = -1;
menu_row current{-1, -1};

// A slot that there is not takes what it is given, and keeps nothing.
active_menu &in_slot(int slot) {
    static active_menu nowhere;
    if (slot >= 0 && slot < most_active_menus) return slots[slot];
    // Reset on each call, so nothing carries over: after set_menu_number(30, 5),
    // index_of_active_menu(30) is still -1.
    return nowhere = {};
}

} // namespace

int number_active_menus() {
    return top_slot;
}

// Stores the number as it is, and it must stay below most_active_menus because the search indexes
// the slots directly. Slots above a lowered top keep their contents.
int update_number_active_menus(int slot) {
    return top_slot = slot;
}

int index_of_active_menu(int slot) {
    return in_slot(slot).menu;
}

void set_menu_number(int slot, int menu) {
    in_slot(slot).menu = menu;
}

// Empty slots hold -1, so without the first test a negative number would match one of them. The
// highest slot wins if a menu is in several.
int find_active_of_menu_num(int menu) {
    if (menu < 0) return -1;
    for (int slot = top_slot; slot >= 0; slot--)
        if (slots[slot].menu == menu) return slot;
    return -1;
}

unsigned get_qel_menu_type(int slot) {
    return in_slot(slot).type;
}

void set_qel_menu_type(int slot, unsigned type) {
    in_slot(slot).type = type;
}

int get_menu_items(int slot) {
    return in_slot(slot).rows;
}

void set_menu_items(int slot, int rows) {
    in_slot(slot).rows = rows;
}

void initialize_menu_items() {
    for (active_menu &active : slots)
        active.rows = 0;
}

void set_highlite(int slot, int row) {
    in_slot(slot).highlighted_row = row;
}

void initialize_highlite() {
    for (active_menu &active : slots)
        active.highlighted_row = -1;
}

double get_menu_position(int slot, int axis) {
    return in_slot(slot).position[axis != 0];
}

void set_menu_position(int slot, int axis, double value) {
    in_slot(slot).position[axis != 0] = value;
}

void initialize_menu_position(double value) {
    for (active_menu &active : slots)
        active.position[0] = active.position[1] = value;
}

double get_qel_menu_offset(int slot) {
    return in_slot(slot).offset;
}

void set_qel_menu_offset(int slot, double offset) {
    in_slot(slot).offset = offset;
}

// The reference follows later changes; copy it to remember a position.
const menu_row &get_current_menu() {
    return current;
}

int get_current_menu_item() {
    return current.row;
}

int get_current_menu_num() {
    return current.slot;
}

int set_current_menu_item(int row) {
    return current.row = row;
}

int set_current_menu_num(int slot) {
    return current.slot = slot;
}
