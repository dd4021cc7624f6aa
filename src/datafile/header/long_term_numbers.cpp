#include "datafile/header/long_term_numbers.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/system_info.h"
#include "datafile/header/data_types.h"

#include <array>
#include <utility>

namespace {

struct numbers {
    int out = 0, in = 0; // 0: none
    int increment = 0;
};

constexpr int integrated_project = 39, last_type = 52;

std::array<numbers, last_type + 1> make_table() {
    std::array<numbers, last_type + 1> table;
    table.fill({360, 360});
    table[0] = table[ugc_any_type] = table[ugc_without_header] = {};
    table[ugc_any_linked_type] = {1, 1};
    table[integrated_project] = {260, 260};
    return table;
}

std::array<numbers, last_type + 1> table = make_table();

numbers &row_of(int data_type) {
    if (!has_long_term_comp_num(data_type)) crash();
    return table[static_cast<std::size_t>(data_type)];
}

} // namespace

bool has_long_term_comp_num(int data_type) {
    return data_type > 0 && data_type <= last_type && table[static_cast<std::size_t>(data_type)].out > 0;
}

int get_long_term_comp_num_in(int data_type) {
    return row_of(data_type).in;
}

int get_long_term_comp_num_out(int data_type) {
    const numbers &row = row_of(data_type);
    return row.out + row.increment;
}

void dbg_check_long_term_incs() {
    for (int type = 0; type <= last_type; type++)
        if (table[static_cast<std::size_t>(type)].increment != 0)
            dbg_err_crash("dbg_check_long_term_incs()", "long term increment not reset for data type %d", type);
}

// A release gives the numbers out, so no file may raise its own: what is left of a change is to see that it fits.
int ugc_add_long_term_vers_incs(int data_type, const long_term_increment *increments, int count, void *argument) {
    constexpr const char name[] = "ugc_add_long_term_vers_incs";
    dbg_check_long_term_incs();
    numbers &row = row_of(data_type);
    for (const long_term_increment *change = increments; change < increments + count; change++) {
        if (!change->condition) continue;
        if (change->condition(argument) && change->trail_version > 0 && trl_vers_is_less(change->trail_version))
            dbg_err_crash(name, "trying to bump the long-term-version for an old trail");
        if (change->threshold < row.out || change->increment <= 0) continue;
        if (!user_run_mode()) kov_printf("%s increment %d is too large!\n", name, change->increment);
        crash();
    }
    return std::exchange(row.increment, 0);
}

int ugc_clear_long_term_vers_incs(int data_type, int value) {
    row_of(data_type).increment = value;
    dbg_check_long_term_incs();
    return value;
}
