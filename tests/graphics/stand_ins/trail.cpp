// Stands in for whoever brings the calls of graphics/trail.h for training files.
#include "graphics/trail.h"

[[gnu::weak]] void init_trl_sp_functions() {}
[[gnu::weak]] int trl_stop() {
    return 1;
}
[[gnu::weak]] int get_train_input_graphic_mode() {
    return 0;
}
[[gnu::weak]] int train_set_typefile_params(int, const wchar_t *const *) {
    return 0;
}
