// The index of a list of entities: where the clump of each entity stands.
#pragma once

struct disp_list;

void release_dl_index_table(disp_list *list);
