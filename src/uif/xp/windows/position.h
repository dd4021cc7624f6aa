// Where windows go on the screen, and how large the application's is: attributes say it in percent of the screen.
#pragma once
#include "uif/types.h"

#include <optional>
#include <string>

// The attribute Position, a sign and a percentage for each direction, as Xt writes a place; nothing when it is none.
std::optional<std::string> xp_position_of_text(const wchar_t *text, int screen_width, int screen_height);

// Stores the place of this attribute in the position; reports one that is none, and leaves the position as it was.
void xp_read_position(const uif_attr &attribute, int screen_width, int screen_height, std::string *position);

// Size and place of the application's window, as Xt writes them.
std::string xp_shell_geometry(const uif_attr *attributes, int n, int screen_width, int screen_height);
