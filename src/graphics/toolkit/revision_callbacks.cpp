// Functions that applications register for the notifications of other programs.
#include "base/growable_array.h"
#include "base/text_conversions.h"
#include "graphics/toolkit.h"

#include <algorithm>
#include <cstring>

namespace {

struct Rev_Callbacks {
    char name[64];
    int (*function)(std::intptr_t, std::intptr_t, std::intptr_t);
    std::intptr_t words[3];
};
Rev_Callbacks *callbacks;

} // namespace

void rev_set_callback(const char *name, int (*function)(std::intptr_t, std::intptr_t, std::intptr_t),
                      const std::intptr_t words[3]) {
    Rev_Callbacks *const added = xar_alloc_or_extend(&callbacks, 1, 10);
    cut_text<char>(added->name, name);
    added->function = function;
    std::copy(words, words + 3, added->words);
}

// A function may register further ones, which moves the array.
void handle_notify_CB(const char *name) {
    for (int i = 0; i < static_cast<int>(xar_elements(callbacks).size()); i++) {
        const Rev_Callbacks callback = callbacks[i];
        if (std::strcmp(callback.name, name) == 0)
            callback.function(callback.words[0], callback.words[1], callback.words[2]);
    }
}
