/*
 * Turns the operations and scroll steps of trails into their words and back, by the place of each
 * word in a table.
 */
#include "uif/trail/trail_event.h"

#include <algorithm>
#include <iterator>

// The order has to be that of the enum, because the index is the operation. The assertion checks
// the number of names, not their order.
static constexpr std::string_view operation_names[] = {"focus",    "pick",     "CR",     "select",   "modify", "option",
                                                       "on",       "off",      "notify", "edit",     "input",  "ext",
                                                       "shortcut", "navigate", "scroll", "beginedit"};
static_assert(std::size(operation_names) == trail_operation::count);

static constexpr const char *scroll_steps[] = {nullptr, "increment", "decrement", "pagedown", "pageup",
                                               "top",   "bottom",    "drag",      "drag-end"};

const char *uif_trl_operation_name(int operation) {
    return operation >= 0 && operation < trail_operation::count ? operation_names[operation].data() : nullptr;
}

// The first name that begins with the word wins, so "s" is select, though shortcut and scroll
// begin with it too. An empty word would fit everything and is kept out.
int find_trail_operation(std::string_view word) {
    for (int operation = 0; operation < trail_operation::count; operation++)
        if (!word.empty() && operation_names[operation].starts_with(word)) return operation;
    return -1;
}

const char *scroll_step_name(int reason) {
    return reason > 0 && reason < static_cast<int>(std::size(scroll_steps)) ? scroll_steps[reason] : nullptr;
}

int find_scroll_step(std::wstring_view name) {
    for (int step = 1; scroll_step_name(step); step++)
        if (std::ranges::equal(name, std::string_view(scroll_steps[step]))) return step;
    return 0;
}
