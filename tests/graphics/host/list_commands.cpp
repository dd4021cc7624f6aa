// Display lists: "record_list" runs the lines up to "end" as the display function of a list.
#include "base/formatter.h"
#include "graphics/displaylist/line_buffers.h"
#include "graphics/displaylist/list_lookup.h"
#include "graphics/displaylist/polyline_optimiser.h"
#include "graphics/host/commands.h"
#include "graphics/host/kept_drawings.h"
#include "graphics/listed_tokens.h"
#include "graphics/view_calls.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {

// The pointer starts as null, so that a missing view is noticed here and ends the command instead
// of being used by the callers.
view *current_view() {
    view *shown = nullptr;
    get_current_view_and_object(&shown, nullptr);
    if (!shown) throw host_error("there is no view");
    return shown;
}

// The display function that record hands to kov_dl_create. The first argument is the address of
// the vector of lines there, so it can be used only while record runs.
std::intptr_t run_lines(std::intptr_t lines, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t,
                        std::intptr_t) {
    for (const std::string &line : *reinterpret_cast<const std::vector<std::string> *>(lines))
        run_host_line(line);
    return 1;
}

void record(host_line &words) {
    const int id = words.integer(), kind = words.ended() ? 0 : words.integer();
    std::vector<std::string> lines;
    char *line = nullptr;
    std::size_t room = 0;
    // Reading stops at the end of the input, too. A line is stored without its newline: "move 1
    // 2\n" has length 9, and 8 characters are kept.
    for (ssize_t length; (length = getline(&line, &room, stdin)) > 0 && std::strcmp(line, "end\n") != 0;)
        lines.emplace_back(line, line[length - 1] == '\n' ? length - 1 : length);
    // getline uses one buffer again and again and lets it grow, so it is freed once, after the
    // loop.
    std::free(line);
    const dl_display_call call{
        .function = run_lines, .user_data = reinterpret_cast<std::intptr_t>(&lines), .arguments = {}};
    // The view is asked for only after the lines were read. Without one the command fails, but its
    // lines are used up and don't run as commands of their own.
    view *const shown = current_view();
    if (!kov_dl_create(shown->view_matrix, shown, id, kind, 0, &call)) kov_printf("it is valid\n");
}

// Looks the list up without a view. An unknown number ends the command before the entry is
// touched.
const disp_list *list_of(int id) {
    const kov_dl *const entry = find_list(nullptr, id, 0);
    if (!entry) throw host_error("there is no such list");
    return entry->list;
}

void play(host_line &words) {
    const int id = words.integer();
    // Only the number is captured. The view is looked up at each run, so a redraw uses the one
    // that is current then.
    const auto draw = [id] {
        view *const shown = current_view();
        return kov_dl_display(id, 0, shown, shown->view_matrix);
    };
    // Drawn before it is kept: if there is no view, current_view throws and nothing is left behind
    // for a refresh.
    kov_printf("%d\n", draw());
    keep_drawing(draw);
}

const host_commands lists{
    {"record_list", "ID [KIND], up to a line \"end\"", record},
    {"play", "ID", play},
    {"list_items", "ID", [](host_line &words) { kov_printf("%s", list_tokens(list_of(words.integer())).c_str()); }},
    {"invalidate", "ID",
     [](host_line &words) { kov_printf("%d\n", kov_dl_invalidate(words.integer(), 0, current_view())); }},
    {"copy_list", "ID NEW_ID",
     [](host_line &words) {
         view *const shown = current_view();
         // The old number is taken in a statement of its own, because two reads within one
         // argument list could come in either order.
         const int id = words.integer();
         kov_printf("%d\n", kov_dl_copy(id, 0, shown, words.integer(), 0, shown, shown->view_matrix));
     }},
    {"sort_lists", "ON", [](host_line &words) { set_context_recording(words.integer()); }},
    {"merge_overlaps", "ON", [](host_line &words) { set_overlap_checking(words.integer()); }},
    {"join_lines", "ON", [](host_line &words) { set_optimize_multi_lines(words.integer()); }},
};

} // namespace
