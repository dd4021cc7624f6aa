// The index of a list of entities: where the clump of each entity stands. Entries stay where they are, since
// applications hold their addresses, until the list is released.
#pragma once
#include "graphics/displaylist/tokens.h"

struct dl_clump_ref {
    dl_token *start, *last; // null while the entry is free
    disp_list *scratch;     // gets the items while the clump is recorded
};

// Keys of -1 match any.
dl_clump_ref *create_clump_index_entry(disp_list *list); // it becomes the current clump
dl_clump_ref *get_current_clump_ptr();
dl_clump_ref *set_current_clump_ptr(dl_clump_ref *entry); // answers the one before
void release_dl_index_table(disp_list *list);
dl_clump_ref *get_clump_index_address(disp_list *list, std::intptr_t k1, std::intptr_t k2, std::intptr_t k3,
                                      std::intptr_t k4);

// The next clump with these keys behind an entry, the first for null.
dl_clump_ref *dl_get_next_address(disp_list *list, const dl_clump_ref *previous, std::intptr_t k1, std::intptr_t k2,
                                  std::intptr_t k3, std::intptr_t k4);
