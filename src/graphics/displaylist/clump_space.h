// Where clumps stand in the memory of their list, and how they are chained. Clumps that are removed leave free space,
// which the next ones of a similar size take.
#pragma once
#include "graphics/displaylist/clump_index.h"

// Begins to record a clump into a list of its own, which becomes the current one; and puts it into the list of
// entities. A clump that is recorded for an entry that has one already takes its place. The second answers 0 without
// memory.
void dl_start_clump(graph_window *window, disp_list *list, dl_clump_ref *entry, const std::intptr_t (&keys)[4]);
int dl_end_clump(disp_list *list);

// A clump that is removed leaves its entry free. The list is empty afterwards when it was the last one.
disp_list *dl_delete_clump(disp_list *list, dl_clump_ref *entry);

// Changes what stands at the head of a clump. The first of each kind counts. The first call answers the width, or 0.
float update_clump_attributes_(disp_list *list, dl_clump_ref *entry, int color, int text_color, int line_style,
                               double line_width);
int set_clump_override_attributes_(int value, dl_clump_ref *entry, int color);
int get_clump_override(const dl_clump_ref *entry);
int dl_clump_valid(const dl_clump_ref *entry); // of a clump without items and head

int clump_in_displist(const disp_list *list, const dl_token *clump);

// Lists that are stored are plain chains. The first two make one of the clumps, and clumps again; the last one finds
// the clumps in the lists of a view that has been read.
void kov_dl_link_segments(disp_list *list);
void kov_dl_unlink_segments(disp_list *list);
void reconstruct_editable_dls(view *shown);

// Reports what is wrong with the clumps, in one run mode only. Answers the list.
disp_list *check_clump_list_links(disp_list *list, const dl_token *clump);
