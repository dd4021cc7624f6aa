// Which X server this is, told by the name of its vendor.
#pragma once

int xp_server_type_of(const char *vendor);     // one of server
const char *xp_short_name_of_server(int type); // null for server::generic
