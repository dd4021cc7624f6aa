// Large contents that an application changes one by one, without a word about it, against one change of all.
#include "screen_application.h"
#include "uif/calls.h"
#include "uif/components.h"
#include "uif/tree_calls.h"

#include <Xm/List.h>

#include <stdexcept>

namespace {

constexpr int before = 50'000, added = 10'000;

// The window is opened by whichever benchmark runs first and stays for the others. The component's
// existence serves as the sign that this has been done, and the static application lives until the
// program ends.
void open_windows() {
    if (uif_get_component_of_entity("contents", "tree", component_db::instances)) return;
    constexpr char window[] = "Popup OkButton\nlist \"\" List VisibleItems 10\ntree \"\" Tree\n";
    static const running_application application(std::map<std::string, std::string>{{"contents", window}});
    uif_popup_window("contents", "contents");
    uif_process_create_list();
    work_off_events();
}

// --- a list ---

const std::vector<const wchar_t *> &items() {
    static std::vector<std::wstring> texts;
    static std::vector<const wchar_t *> addresses;
    // Fills up to 60,000 texts at the first call and adds nothing later. The addresses are taken
    // in a second loop, after the last push_back: a growing vector moves its strings, and short
    // ones hold their characters within themselves, so earlier pointers would dangle.
    for (int k = static_cast<int>(texts.size()); k < before + added; k++)
        texts.push_back(L"item " + std::to_wstring(k));
    if (addresses.empty())
        for (const std::wstring &text : texts)
            addresses.push_back(text.c_str());
    return addresses;
}

// Fills the list anew each time, which isn't measured.
template <class Add> void add_to_list(benchmark::State &state, Add add) {
    open_windows();
    const uif_component *const list = uif_get_component_of_entity("contents", "list", component_db::instances);
    for (auto _ : state) {
        uif_list_set_entries("contents", "list", before, items().data(), nullptr, 0);
        // Events left over from filling the list are handled before the clock starts.
        work_off_events();
        const auto start = std::chrono::steady_clock::now();
        add();
        // Belongs to the measured time, so that work put off by the additions until events are
        // handled is counted as well.
        work_off_events();
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        // Asks the Motif list itself, not the framework, whether it has 60,000 items. A side that
        // lost some would otherwise look fast.
        if (xp_get<int>(XtNameToWidget(list->gdata->widget, "*list"), XmNitemCount) != before + added)
            state.SkipWithError("Items are missing");
    }
}

void add_items(benchmark::State &state) {
    add_to_list(state, [] {
        for (int k = before; k < before + added; k++)
            uif_list_append_entries("contents", "list", 1, &items()[k], nullptr, 0);
    });
}
void add_all_items(benchmark::State &state) {
    // The addresses lie one after another, so a pointer to entry 50,000 stands for the 10,000 that
    // follow.
    add_to_list(state, [] { uif_list_append_entries("contents", "list", added, &items()[before], nullptr, 0); });
}

// --- a tree ---

void suspend_tree(bool on) {
    const uif_attr suspended = attr(tree_attribute::suspended, on);
    uif_tree_modify("contents", "tree", &suspended, 1);
}

// The number is the node's name, so it must be new in the tree. A refused node ends the benchmark
// with an exception, as a smaller tree would falsify the time.
void add_node(int number, const char *parent) {
    const std::string name = std::to_string(number);
    if (uif_tree_node_add("contents", "tree", name.c_str(), nullptr, parent, nullptr, nullptr, 0) != 0)
        throw std::runtime_error("not added");
}

template <class Add> void add_to_tree(benchmark::State &state, Add add) {
    open_windows();
    for (auto _ : state) {
        // Each iteration uses the same names again, so the old root goes first. The result isn't
        // checked, since the first time no node 0 has been added yet.
        uif_tree_node_delete("contents", "tree", "0");
        suspend_tree(true);
        add_node(0, nullptr);
        // With the root that makes 50,000 nodes, 49,999 of them its children. The tree is
        // suspended meanwhile, as this part isn't timed.
        for (int k = 1; k < before; k++)
            add_node(k, "0");
        suspend_tree(false);
        uif_tree_node_expand("contents", "tree", "0", 0);
        work_off_events();
        const auto start = std::chrono::steady_clock::now();
        add();
        work_off_events();
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}

// Same nodes as in add_all_nodes, but the tree isn't suspended, so it meets each addition singly.
void add_nodes(benchmark::State &state) {
    add_to_tree(state, [] {
        for (int k = before; k < before + added; k++)
            add_node(k, "0");
    });
}
void add_all_nodes(benchmark::State &state) {
    add_to_tree(state, [] {
        suspend_tree(true);
        for (int k = before; k < before + added; k++)
            add_node(k, "0");
        // Ending the suspension is inside the timed part, so whatever the tree has put off is paid
        // for here or in the work_off_events that follows.
        suspend_tree(false);
    });
}

// compare_processes is used for its manual time: the functions above set the time of each
// iteration by the clock, which takes in waiting as well as computing.
[[maybe_unused]] const int registered[] = {
    compare_processes("10,000 single items for a list of 50,000", add_items, "one addition", add_all_items, 3),
    compare_processes("10,000 single nodes for a tree of 50,000", add_nodes, "suspended", add_all_nodes, 3),
};

} // namespace
