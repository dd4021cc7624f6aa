// Stands in for whoever brings the calls of graphics/displaylist/clump_index.h.
#include "graphics/displaylist/clump_index.h"

[[gnu::weak]] void release_dl_index_table(disp_list *) {}
