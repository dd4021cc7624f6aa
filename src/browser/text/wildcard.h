// Patterns for the names of files, such as "*.vol" and "plan[0-9].{pcx,tif}".
#pragma once
#include <string_view>

// Case counts only inside brackets and for the character that follows a star. An empty pattern matches every name.
bool wildcard_match(std::string_view name, std::string_view pattern);
