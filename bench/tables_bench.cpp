// Large tables: what they cost to fill and to read, and whether scrolling them depends on how large they are.
#include "screen_application.h"
#include "uif/components.h"
#include "uif/table_calls.h"

#include <Xm/ScrollBar.h>

namespace {

constexpr int rows = 100'000, small_rows = 100, columns = 10;

// Made at the first call and kept, as the tables are given these addresses. They are collected
// only when all texts exist: while the vector grows, its strings move, and short ones hold their
// characters inside themselves. Text 25 is "3.6", row 25 / 10 + 1 and column 25 % 10 + 1.
const std::vector<const wchar_t *> &cells() {
    static std::vector<std::wstring> texts;
    static std::vector<const wchar_t *> addresses;
    if (!texts.empty()) return addresses;
    for (int i = 0; i < rows * columns; i++)
        texts.push_back(std::to_wstring(i / columns + 1) + L'.' + std::to_wstring(i % columns + 1));
    for (const std::wstring &text : texts)
        addresses.push_back(text.c_str());
    return addresses;
}

// Every benchmark here that needs a window calls this first; all but the first call find the table
// and return. The application is static, so it lives until the program ends. Both windows come
// from the same description and differ in their rows alone: the small one shows the first 100 of
// the large one's.
void open_tables() {
    if (uif_get_component_of_entity("large", "table", component_db::instances)) return;
    constexpr char table[] = "Popup OkButton\n"
                             "table \"\" InputTable ActualColumns 10 NoAutoSize DefaultCell 9, 1 VisibleRows 20\n";
    static const running_application application({{"large", table}, {"small", table}});
    for (const char *name : {"large", "small"}) {
        uif_popup_window(name, name);
        uif_process_create_list();
        uif_table_set_rows(name, "table", name[0] == 'l' ? rows : small_rows, cells().data());
        work_off_events();
    }
}

// Fails when a text is missing.
void expect_all(benchmark::State &state, std::size_t characters) {
    // Counted once, then compared with the sum of what was read back.
    static const std::size_t all = [] {
        std::size_t count = 0;
        for (const wchar_t *text : cells())
            count += wcslen(text);
        return count;
    }();
    if (characters != all) state.SkipWithError("Texts are missing");
}

void fill_and_read(benchmark::State &state) {
    open_tables();
    timed_by_the_clock(state, [&] {
        // Empties the table, so that each run fills it from nothing and not over the rows of the
        // run before.
        uif_table_set_items("large", "table", 0, nullptr);
        uif_table_set_rows("large", "table", rows, cells().data());
        std::size_t characters = 0;
        for (int row = 0; row < rows; row++) {
            for (int column = 0; column < columns; column++) {
                // An empty text to start with, so that wcslen has something to read even if the
                // query sets nothing.
                const wchar_t *text = L"";
                uif_table_query_value("large", "table", row, column, &text);
                characters += wcslen(text);
            }
        }
        expect_all(state, characters);
    });
}

void fill_and_read_vectors(benchmark::State &state) {
    std::vector<std::vector<std::wstring>> table;
    timed_by_the_clock(state, [&] {
        table.clear();
        const wchar_t *const *next = cells().data();
        // Each row is built from ten successive pointers, and every text is copied into a string
        // of its own.
        for (int row = 0; row < rows; row++, next += columns)
            table.emplace_back(next, next + columns);
        std::size_t characters = 0;
        for (const std::vector<std::wstring> &row : table)
            for (const std::wstring &text : row)
                characters += wcslen(text.c_str());
        expect_all(state, characters);
    });
}

// Hidden windows have nothing to draw.
void raise_window_of(Widget part) {
    // Only the shell is a window of the screen itself, so it is the one to raise above the others.
    while (!XtIsShell(part))
        part = XtParent(part);
    XRaiseWindow(XtDisplay(part), XtWindow(part));
    work_off_events();
}

// A page down, and at the end back to the top.
void scroll(benchmark::State &state, const char *window) {
    open_tables();
    const uif_component *const table = uif_get_component_of_entity(window, "table", component_db::instances);
    Widget bar = XtNameToWidget(table->gdata->widget, "*Tvsb");
    raise_window_of(bar);
    timed_by_the_clock(state, [&] {
        int value, slider, step, page;
        XmScrollBarGetValues(bar, &value, &slider, &step, &page);
        // The slider takes up part of the range, so the highest value is the maximum less its
        // length. With a maximum of 100, a slider of 20 and a page of 19, the values run 0, 19,
        // 38, 57, 76, 80 and then 0 again. The final True has the bar call its callbacks, through
        // which the table learns of the move.
        const int last = xp_get<int>(bar, XmNmaximum) - slider;
        XmScrollBarSetValues(bar, value == last ? 0 : std::min(value + page, last), slider, step, page, True);
        work_off_events();
    });
}
void scroll_large(benchmark::State &state) {
    scroll(state, "large");
}
void scroll_small(benchmark::State &state) {
    scroll(state, "small");
}

// Nothing reads this array; it is there because initialising it registers the comparisons.
[[maybe_unused]] const int registered[] = {
    compare_processes("fill a table of 100,000 rows and read it", fill_and_read, "std::vector", fill_and_read_vectors,
                      3),
    compare_processes("scroll it by a page", scroll_large, "100 rows", scroll_small, 1.2),
};

} // namespace
