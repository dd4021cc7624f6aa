#include "files/records/kov_file.h"

#include <iterator>

const char *vzo_error_to_string(int code) {
    static const char *const names[] = {
        "VZO_E_NO_ERROR", "VZO_E_ERROR",     "VZO_E_NOT_FOUND", "VZO_E_CANT_OPEN",   "VZO_E_INVALID_NAME",
        "VZO_E_QUIT",     "VZO_E_NO_SPACE",  "VZO_E_NO_ACCESS", "VZO_E_NOT_ALLOWED", "VZO_E_INVALID_INPUT",
        "VZO_E_INACTIVE", "VZO_E_NOT_VALID", "VZO_E_EXIST",     "VZO_E_CANT_WRITE",  "VZO_E_ROOT_DIR",
    };
    return code >= 0 && code < static_cast<int>(std::size(names)) ? names[code] : nullptr;
}
