// Callbacks of tests: each notes the text that it was set with.
//
//     uif_set_callback("commands", "Save", note, "save");
#pragma once
#include "uif/callbacks.h"

#include <string>
#include <vector>

inline std::vector<std::string> called;

inline uif_word note(uif_word text, uif_word, uif_callback_info *) {
    called.push_back(word_as<const char *>(text));
    return 0;
}
