/*
 * Questions about a type are answered from the number passed in. Its lowest four bits are compared
 * as a whole, so the kinds exclude each other, while the attributes above them are tested as bits
 * and combine freely. An attribute that nobody gave reads as off until fill_menu_type_def_attr has
 * put in its default.
 */
#include "graphics/menus/menu_types.h"

#include "graphics/menus.h"

namespace {

unsigned base_of(unsigned type) {
    return type & menu_type::base;
}

// An attribute and its given bit must both be set: 0x40 alone is not horizontal, 0xc0 is.
bool has_all(unsigned type, unsigned bits) {
    return (type & bits) == bits;
}

} // namespace

int is_auxiliary_menu_type(unsigned type) {
    return base_of(type) == menu_type::auxiliary || base_of(type) == menu_type::further_part;
}

int is_compound_menu_type(unsigned type) {
    return base_of(type) == menu_type::first_part || base_of(type) == menu_type::further_part;
}

int is_first_compound_menu_type(unsigned type) {
    return base_of(type) == menu_type::first_part;
}

int is_header_menu_type(unsigned type) {
    return base_of(type) == menu_type::header;
}

int is_horizontal_menu_type(unsigned type) {
    return has_all(type, menu_type::horizontal | menu_type::horizontal_given);
}

int is_top_menu_type(unsigned type) {
    return is_header_menu_type(type) || is_horizontal_menu_type(type);
}

// Relies on the order of the kinds: 0, 1, 2 and 4 have a frame, 3 lies in that of the first part.
int is_frame_menu_type(unsigned type) {
    return base_of(type) <= menu_type::header && base_of(type) != menu_type::further_part;
}

int is_banner_menu_type(unsigned type) {
    return has_all(type, menu_type::banner | menu_type::banner_given);
}

int menu_requires_background(unsigned type) {
    return is_first_compound_menu_type(type) || is_header_menu_type(type) ||
           (is_frame_menu_type(type) && is_horizontal_menu_type(type));
}

int is_titled_menu_type(unsigned type) {
    return has_all(type, menu_type::titled);
}

int is_titled_compound_menu_type(unsigned type) {
    return is_compound_menu_type(type) && is_titled_menu_type(type);
}

// The given bit stays: 0xc0 becomes 0x80, which is expressly vertical.
unsigned horiz_to_vert_menu_type(unsigned type) {
    return type & ~menu_type::horizontal;
}

unsigned menu_type_def_attr(unsigned type) {
    const unsigned given = menu_type::banner_given | menu_type::horizontal_given;
    return is_auxiliary_menu_type(type) ? given : given | menu_type::banner;
}

// Type 0 becomes 0xb0, with a banner, and 1 becomes 0xa1, without. A given 0x20 without 0x10 keeps
// the banner off.
unsigned fill_menu_type_def_attr(unsigned type) {
    const unsigned defaults = menu_type_def_attr(type);
    if (!(type & menu_type::banner_given)) type |= defaults & (menu_type::banner | menu_type::banner_given);
    if (!(type & menu_type::horizontal_given)) type |= defaults & (menu_type::horizontal | menu_type::horizontal_given);
    return type;
}
