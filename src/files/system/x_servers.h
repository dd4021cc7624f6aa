// Makers of X servers. Fonts, keys and a few rules about events depend on them.
#pragma once

namespace server {
enum : int {
    generic = 0,
    dec = 1,
    hp = 2,
    ibm = 3,
    tek = 4,
    mitsubishi = 5,
    apollo = 6,
    sun = 7,
    nec = 8,
    sgi = 9,
    datageneral = 12,
    age = 13,
    mips = 14,
    hitachi = 16,
};
}
int x_server_type_of(const char *vendor);     // as the server itself names him
const char *x_short_name_of_server(int type); // null for server::generic
