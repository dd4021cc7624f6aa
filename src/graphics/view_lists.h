// The display lists of a view. kov_dl_create calls the program's display function and records what it draws, unless
// there is a valid list already; kov_dl_display shows one list, kov_dl_appl_display all lists with an id. An
// application chooses the id, and an owner for each list. Without a view, that of the current window's current viewport
// is meant: to show something in several windows, record it in each of them.
//
// Calls answer 0, or one of the answers below.
//
// The sources stand in displaylist/.
#pragma once
#include "graphics/views.h"
#include "graphics/windows.h"

struct disp_list; // how a list is stored: displaylist/tokens.h
struct dl_token;

namespace dl_answer {
constexpr int no_such_list = 4;
constexpr int lists_are_off = 9; // get_use_display_list_flag
constexpr int not_valid = 99;
constexpr int not_complete = 100;
constexpr int is_there = 105;         // a valid list
constexpr int nobody_shares_it = 202; // so it may be released
} // namespace dl_answer

namespace dl_id {           // those of applications are 1 to 44
constexpr int viewport = 1; // what the viewport itself has recorded
constexpr int item_class = 15;
constexpr int highlighted = 38; // entities, each in a clump
constexpr int last = 44;
} // namespace dl_id

namespace dl_kind {
constexpr int from_all_sides = 5; // stays valid when the view turns; what plain drawings take
constexpr int of_its_view = 7;    // valid only under a view that is similar to the one it was recorded under
} // namespace dl_kind

constexpr std::intptr_t any_owner = -1;

// Callbacks of lists. An answer other than 0 is handed on.
namespace dl_event_type {
constexpr int record = 0;  // the list is out of date
constexpr int display = 3; // an answer keeps it from being displayed
constexpr int displayed = 4;
constexpr int count = 8;
} // namespace dl_event_type
struct dl_event {
    int type; // 0 for events that an application generates
    int id;   // as it was asked for: -1 for all lists
    std::intptr_t owner, value;
};
using dl_callback = int (*)(const dl_event *event, std::intptr_t, std::intptr_t user_data);
struct dl_callback_node {
    dl_callback function;
    std::intptr_t user_data;
    dl_callback_node *next;
};

struct kov_dl {
    std::intptr_t owner; // 0 for the toolkit's own lists
    int kind;            // a dl_kind, or any other
    disp_list *list;
    int id;
    int attribute_0; // 2 or 3
    int renders;     // 1: the window's rendering is started for it
    int is_hidden;   // from the calls for applications
    int attribute_2;
    dl_callback_node *callbacks[dl_event_type::count];
};

// The function that draws a list, with its arguments.
struct dl_display_call {
    std::intptr_t (*function)(std::intptr_t user_data, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t,
                              std::intptr_t);
    std::intptr_t user_data, arguments[5];
};

// --- finding and adding; view_lists.cpp ---
// The first one, called with null, begins to visit all lists of an id: each call with any_owner then answers the next
// one, until there is none.
kov_dl *kov_dl_locate(kov_dl *const *lists, int id, std::intptr_t owner, int *index);
kov_dl *kov_dl_add(int id, int kind, std::intptr_t owner, const disp_list *header, view *shown);
int kov_dl_is_valid_appl(int id);

// --- recording and playing; view_lists.cpp ---
// Creating answers what the display function has, 0 when nothing had to be recorded. Applications call kov_dl_create;
// kov_dl_recreate is for run mode 5262 alone, and records into the disp_list that is there.
std::intptr_t kov_dl_create(const double *matrix, view *shown, int id, int kind, std::intptr_t owner,
                            const dl_display_call *call);
std::intptr_t kov_dl_recreate(const double *matrix, view *shown, int id, int kind, std::intptr_t owner,
                              const dl_display_call *call);
disp_list *kov_dl_create_display_list(disp_list *list, int kind, int id, const double *matrix,
                                      const dl_display_call *call, std::intptr_t *answer);
int kov_dl_display(int id, std::intptr_t owner, view *shown, const double *matrix);
int kov_dl_erase(int id, std::intptr_t owner, view *shown, const double *matrix);
int kov_dl_copy(int id, std::intptr_t owner, view *shown, int new_id, std::intptr_t new_owner, view *new_view,
                const double *matrix);

// Puts a list into the one that is recorded: it is played there, as it is at that time.
int kov_dl_attatch_disp_list(int id, std::intptr_t owner, view *shown, const double *matrix);
int kov_dl_attach_complex_dls(int count, const int *ids, const std::intptr_t *owners, view *shown,
                              const matrix4 *matrices); // null matrices for the identity

int kov_dl_pause_record(int id, std::intptr_t owner, view *shown);
int kov_dl_stop_record(int id, std::intptr_t owner, view *shown);
int kov_dl_resume_record(int id, std::intptr_t owner, view *shown);
int kov_dl_is_recording(int id, std::intptr_t owner, view *shown);
int kov_dl_is_idle(int id, std::intptr_t owner, view *shown);
int kov_dl_get_status(int id, std::intptr_t owner, view *shown); // -1 for no list, is_there or not_valid
int kov_dl_is_valid(int id, std::intptr_t owner, view *shown, const double *matrix);

// --- invalidating and deleting; view_lists.cpp ---
// Those for a whole application take every list of the id.
int kov_dl_invalidate(int id, std::intptr_t owner, view *shown);
int kov_dl_invalidate_appl(int id, view *shown);
int kov_dl_appl_delete(int id, view *shown);
int kov_dl_delete(int id, std::intptr_t owner, view *shown);
int kov_dl_release_saved_dl(int id, std::intptr_t owner, view *shown);
int kov_dl_release_saved_vprt_dl(view *shown);
int kov_dl_set_lock(int id, std::intptr_t owner, view *shown, int value);
int kov_dl_redefine(int id, std::intptr_t owner, view *shown, int new_id, std::intptr_t new_owner);

// Lists that are stored with their view.
disp_list *kov_dl_get_saved_dl_head(int id, std::intptr_t owner, view *shown);
void kov_dl_define_saved_vprt_dl(const disp_list *header, view *shown);

// --- for applications; list_events.cpp ---

int kov_dl_appl_display(int id, view *shown, const double *matrix);
int display_application_window(window_ref *window, view *shown, int id, const double *matrix);
int display_window(window_ref *window, view *shown, const double *matrix); // the lists of all its applications
int kov_dl_set_attrib(int id, std::intptr_t owner, int type, int value);
int kov_dl_set_callback(int id, std::intptr_t owner, int event, dl_callback function, std::intptr_t user_data);
int kov_dl_remove_callback(int id, std::intptr_t owner, int event, dl_callback function);
int kov_dl_generate_event(int id, int event, std::intptr_t value); // id -1: all lists
struct dl_search_call {
    int (*function)(view *shown, int id, std::intptr_t owner, std::intptr_t, std::intptr_t, std::intptr_t,
                    std::intptr_t, std::intptr_t, std::intptr_t);
    std::intptr_t words[6];
};
int kov_dl_search(view *shown, const dl_search_call *call); // to the first answer that isn't 0

// --- which lists go with others; dependencies.cpp ---
// Which lists go with the one of a row: flags are bits of dl_dependency.
namespace dl_dependency {
constexpr int displayed_after = 1;
constexpr int invalidated_with = 2;
constexpr int displayed_instead = 4;
} // namespace dl_dependency
int kov_dl_define_dependency(int row, int id, int flags);
int kov_dl_remove_dependency(int row, int id, int flags);
int kov_dl_inquire_dependencies(int row, int id); // the flags
int kov_dl_invalidate_dependencies(int row, kov_dl *const *lists);
int kov_dl_delete_dependencies(int row, kov_dl *const *lists);
int kov_dl_display_dependencies(int row, view *shown, int flags); // 1, or 0 when nothing was displayed instead

// --- what a list holds; view_lists.cpp ---
// All that is drawn by a list, with the lists that are played inside it.
int kov_dl_calculate_outline(int id, std::intptr_t owner, view *shown, outline out); // widens it
struct dl_token_row {
    int kind; // -1 for any
    void (*function)(dl_token *token, void *user_data);
    void *user_data;
};
disp_list *process_dl_tokens(disp_list *list, int recurse, int row_count, const dl_token_row *rows);

// --- lists that several windows show; shared_lists.cpp ---
// The mark of a list is the number of the view that owns it.
int kov_dl_reassign_owner(graph_window *window, view *shown, int id, std::intptr_t owner); // 0 when there is a new one
int kov_dl_shared(int id, std::intptr_t owner, std::intptr_t mark, graph_window *window, view **out, int *index);

// --- versions and sorting; view_lists.cpp ---

int get_disp_list_version_(const disp_list *list); // its generation, -1 for null
int set_context_recording(int sorted);             // of new lists; answers the value before
