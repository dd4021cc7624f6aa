// Shows every component class at work: the menus open a window for each, and the message area tells what a component
// reports. The resource files beside this one describe the windows.
#include "base/formatter.h"
#include "files/messages/message_paths.h"
#include "files/search/installation.h"
#include "support/leaks.h"
#include "uif/components.h"
#include "uif/table_calls.h"
#include "uif/uif.h"
#include "uif/xp_drawing.h"

#include <chrono>
#include <cstdlib>
#include <string>
#include <thread>

constexpr char application[] = "gallery";

static void show_message(const wchar_t *text) {
    uif_set_value(application, application, text);
}

static std::wstring panel_text(const uif_component *panel, const void *value) {
    wchar_t text[512];
    switch (class_data_of<PanelData>(panel)->data_type) {
    case panel_type::integer:
        kov_wsprintf(text, "%d", *static_cast<const int *>(value));
        return text;
    case panel_type::real:
        kov_wsprintf(text, "%g", *static_cast<const double *>(value));
        return text;
    }
    return static_cast<const wchar_t *>(value);
}

static std::wstring list_text(const list_selection &selection) {
    std::wstring text;
    for (int i = 0; i < selection.count; i++)
        text += (i ? L", " : L"") + std::wstring(selection.names[i]);
    return text;
}

static std::wstring event_text(const uif_gwindow_cb_data &event) {
    wchar_t text[128];
    kov_wsprintf(text, "event %d at %d, %d", event.kind, static_cast<int>(event.x), static_cast<int>(event.y));
    return text;
}

static std::wstring cell_text(const uif_callback_info &info) {
    if (info.reason != reason::edit && info.reason != reason::begin_edit)
        return std::to_wstring(static_cast<const table_cells *>(info.call_data)->size()) + L" selected";
    const auto [row, column] = *static_cast<const cell_place *>(info.call_data);
    return L"row " + std::to_wstring(row + 1) + L", column " + std::to_wstring(column + 1);
}

// What the component says besides the reason.
static std::wstring detail_of(const uif_callback_info &info) {
    const void *data = info.call_data;
    if (!data) return L"";
    switch (info.component->class_id) {
    case component_class::toggle_button:
    case component_class::check_button:
    case component_class::radio_button:
        return *static_cast<const int *>(data) ? L"on" : L"off";
    case component_class::option_button: {
        const wchar_t *name = static_cast<const option_choice *>(data)->name; // null for none
        return name ? name : L"";
    }
    case component_class::list:
        return list_text(*static_cast<const list_selection *>(data));
    case component_class::graph:
    case component_class::tree:
        return std::to_wstring(static_cast<const graph_selection *>(data)->count) + L" selected";
    case component_class::input_table:
        return cell_text(info);
    case component_class::scrollbar:
        return std::to_wstring(static_cast<const ScrollbarData *>(data)->value);
    case component_class::graphics:
        return event_text(*static_cast<const uif_gwindow_cb_data *>(data));
    case component_class::input_panel:
    case component_class::prompt:
        return info.reason == reason::input ? panel_text(info.component, data) : L"";
    }
    return L"";
}

static int reports = 1;

static uif_word report(uif_word, uif_word, uif_callback_info *info) {
    if (!reports) return 0;
    wchar_t text[1024];
    kov_wsprintf(text, "%s@%s: reason %d  %ws", info->component->name, info->component->top_window->name, info->reason,
                 detail_of(*info).c_str());
    show_message(text);
    return 0;
}

// Lets a component and everything in it report whatever it can.
static void watch(uif_component *component) {
    for (int reason : {reason::activate, reason::select, reason::option_pick, reason::input, reason::radio_change,
                       reason::edit, reason::begin_edit})
        if (uif_is_valid_callback_type(component->class_id, reason)) uif_id_add_callback(component, reason, report);
    if (component->class_id == component_class::graphics)
        uif_id_add_input_callback(component, report, 0, 0, graphics_kind::button_press | graphics_kind::key_press);
    for (uif_component *child : children_of(component))
        watch(child);
}

static uif_word follow_scrollbar(uif_word, uif_word, uif_callback_info *info) {
    uif_gauge_set_position("scrolls", "level", static_cast<ScrollbarData *>(info->call_data)->value);
    return 0;
}

static int gauge_percent;

static uif_word fill_gauges(uif_word, uif_word, uif_callback_info *) {
    gauge_percent = gauge_percent % 100 + 10;
    uif_gauge_set_position("gauges", "flat", gauge_percent);
    uif_gauge_set_position("gauges", "upright", gauge_percent);
    return 0;
}

static void start_gauges() {
    gauge_percent = 0;
    uif_set_callback("gauges", "more", fill_gauges);
}

// A fan of lines in all colours, drawn off the screen and copied.
static uif_word draw(uif_word, uif_word, uif_callback_info *) {
    constexpr int colors[][3] = {{100, 0, 0}, {0, 70, 0}, {0, 0, 100}, {100, 100, 100}};
    const int color_count = uif_pixmap_set_colors(std::size(colors), colors);
    int width, height;
    uif_pixmap_get_sizes("areas", "area", &width, &height);
    const Pixmap picture = uif_create_pixmap(width, height);
    uif_pixmap_clear_window(picture);
    for (int x = 0; x < width; x += 8) {
        uif_pixmap_set_color(x / 8 % (color_count - 1));
        uif_pixmap_draw_line(picture, 0, 0, x, height);
    }
    uif_pixmap_copy_area(picture, 0, 0, width, height, uif_pixmap_get_window_ptr("areas", "area"), 0, 0);
    uif_destroy_pixmap(picture);
    return 0;
}

static int node_count; // of all that the graph has had

// Each node is the child of one before it.
static uif_word add_node(uif_word, uif_word, uif_callback_info *) {
    const int count = ++node_count;
    const std::string name = "node " + std::to_string(count), parent = "node " + std::to_string(count / 3);
    uif_graph_node_add("graphs", "graph", name.c_str(), nullptr, count % 3 ? nullptr : "city");
    if (count >= 3) uif_graph_link_add("graphs", "graph", nullptr, nullptr, parent.c_str(), name.c_str());
    return 0;
}

static uif_word delete_current_node(uif_word, uif_word, uif_callback_info *) {
    const char *name = nullptr;
    const uif_attr current = attr(graph_attribute::current_node, &name);
    uif_graph_inquire("graphs", "graph", &current, 1);
    if (name) uif_graph_node_delete("graphs", "graph", std::string(name).c_str());
    return 0;
}

static void fill_graph() {
    constexpr int first_nodes = 30;
    node_count = 0;
    uif_attr suspended = attr(graph_attribute::suspended, 1);
    uif_graph_modify("graphs", "graph", &suspended, 1);
    for (int i = 0; i < first_nodes; i++)
        add_node(0, 0, nullptr);
    suspended.value = 0;
    uif_graph_modify("graphs", "graph", &suspended, 1);
    uif_set_callback("graphs", "more", add_node);
    uif_set_callback("graphs", "less", delete_current_node);
}

static uif_word expand_current_node(uif_word expand, uif_word, uif_callback_info *) {
    const char *name = nullptr;
    const uif_attr current = attr(tree_attribute::current_node, &name);
    uif_tree_inquire("trees", "tree", &current, 1);
    if (!name) return 0;
    const std::string node = name;
    return expand ? uif_tree_node_expand("trees", "tree", node.c_str())
                  : uif_tree_node_collapse("trees", "tree", node.c_str());
}

static void fill_tree() {
    uif_tree_node_add("trees", "tree", "house", L"House", nullptr);
    for (const char *floor : {"Cellar", "Ground floor", "First floor", "Attic"}) {
        uif_tree_node_add("trees", "tree", floor, nullptr, "house");
        uif_tree_set_node_display_attr("trees", "tree", floor, L"floor", "kind");
        for (int room = 1; room <= 9; room++) {
            const std::string name = std::string(floor) + " " + std::to_string(room);
            uif_tree_node_add("trees", "tree", name.c_str(), nullptr, floor);
            uif_tree_set_node_display_attr("trees", "tree", name.c_str(), L"room", "kind");
            uif_tree_set_node_display_attr("trees", "tree", name.c_str(), std::to_wstring(8 + 3 * room).c_str(),
                                           "size");
        }
    }
    uif_tree_node_expand("trees", "tree", "house");
    uif_tree_node_expand("trees", "tree", "Ground floor");
    uif_set_callback("trees", "open", expand_current_node, 1);
    uif_set_callback("trees", "close", expand_current_node, 0);
}

constexpr const wchar_t *new_part[] = {L"new part", L"0", L"1", L"steel"};

static uif_word add_part(uif_word, uif_word, uif_callback_info *) {
    int row, column;
    uif_table_get_current_cell("tables", "table", &row, &column);
    return uif_table_insert_rows("tables", "table", row, 1, new_part);
}

static uif_word delete_part(uif_word, uif_word, uif_callback_info *) {
    int row, column;
    uif_table_get_current_cell("tables", "table", &row, &column);
    return row < 0 ? 0 : uif_table_delete_rows("tables", "table", row, 1);
}

static void fill_table() {
    constexpr const wchar_t *parts[] = {
        L"Bolt M8", L"120",   L"1",        L"steel", L"Bolt M10", L"80",    L"1",     L"steel", L"Washer 8", L"400",
        L"1",       L"brass", L"Lock nut", L"0",     L"0",        L"steel", L"Cover", L"2",     L"1",        L"alu",
        L"Seal",    L"16",    L"0",        L"brass", L"Handle",   L"4",     L"1",     L"alu",
    };
    uif_table_set_rows("tables", "table", std::size(parts) / std::size(new_part), parts);
    uif_set_callback("tables", "more", add_part);
    uif_set_callback("tables", "less", delete_part);
}

static void fill_large_table() {
    constexpr int rows = 100'000, columns = 10;
    std::vector<std::wstring> texts;
    std::vector<const wchar_t *> cells;
    for (int i = 0; i < rows * columns; i++)
        texts.push_back(std::to_wstring(i / columns + 1) + L'.' + std::to_wstring(i % columns + 1));
    for (const std::wstring &text : texts)
        cells.push_back(text.c_str());
    uif_table_set_rows("rows", "table", rows, cells);
}

static uif_word close_window(uif_word, uif_word, uif_callback_info *info) {
    return uif_remove_window(info->component->top_window->name);
}

static uif_word open_window(const char *name) {
    if (uif_is_component(name, name)) return uif_raise_window(name);
    if (uif_application_window(name, name)) return 0;
    watch(uif_get_component_of_entity(name, name, component_db::instances));
    uif_set_callback(name, "cancel", close_window); // the user closes the window by its frame
    const std::string window = name;
    if (window == "scrolls") uif_set_callback("scrolls", "flat", follow_scrollbar);
    if (window == "graphs") fill_graph();
    if (window == "trees") fill_tree();
    if (window == "tables") fill_table();
    if (window == "rows") fill_large_table();
    if (window == "gauges") start_gauges();
    const uif_attr when_exposed = attr(attribute::event_mask, graphics_kind::expose);
    if (window == "areas") uif_set_callback("areas", "area", draw, 0, 0, &when_exposed, 1);
    return 0;
}

// Entries of the menus have the names of the windows that they open.
static uif_word open_named_window(uif_word, uif_word, uif_callback_info *info) {
    return open_window(info->component->name);
}

static uif_word show_tools(uif_word, uif_word, uif_callback_info *info) {
    if (*static_cast<int *>(info->call_data))
        uif_add_toolbar("galtools", "galtools");
    else
        uif_remove_toolbar("galtools");
    return 0;
}

constexpr int plain_text = 5; // the message of the catalogue that is its argument

static uif_word tell(uif_word type, uif_word, uif_callback_info *) {
    uif_standard_dialog("told", type);
    uif_window_title("told", plain_text, L"A standard dialog");
    uif_message_put("told", "text", nullptr, 0, plain_text, L"This is what it says.");
    return 0;
}

static uif_word ask(uif_word type, uif_word, uif_callback_info *) {
    if (type == panel_type::integer)
        uif_standard_prompt("asked", nullptr, 0, type, 42);
    else
        uif_standard_prompt("asked", nullptr, 0, type, L"nothing yet");
    uif_set_callback("asked", "Value", report);
    return 0;
}

static uif_word work(uif_word, uif_word, uif_callback_info *) {
    uif_attr with_gauge[] = {attr(attribute::show_gauge, 1)};
    uif_working_dialog("work", with_gauge, 1);
    int percent = 0;
    while (percent < 100 && uif_check_working("work", L"Counting", percent)) {
        std::this_thread::sleep_for(std::chrono::milliseconds(30)); // long enough to be stopped
        percent++;
    }
    uif_remove_working("work");
    show_message((L"Counted to " + std::to_wstring(percent)).c_str());
    return 0;
}

static uif_word leave(uif_word, uif_word, uif_callback_info *) {
    std::exit(0);
}

// The area keeps the last messages, so blank ones push out the rest.
static uif_word clear_messages(uif_word, uif_word, uif_callback_info *) {
    constexpr int kept_messages = 100;
    std::wstring blanks;
    for (int i = 0; i < kept_messages; i++)
        blanks += L" \n";
    show_message(blanks.c_str());
    return 0;
}

static uif_word switch_reports(uif_word, uif_word, uif_callback_info *) {
    reports = !reports;
    return 0;
}

static uif_word are_reports_on(uif_word, uif_word, uif_callback_info *) {
    return reports;
}

static uif_word open_for_command(uif_word name, uif_word, uif_callback_info *) {
    return open_window(word_as<const char *>(name));
}

static void set_commands() {
    uif_set_callback("commands", "Clear", clear_messages);
    const uif_attr state = attr(attribute::query_state, are_reports_on);
    uif_set_callback("commands", "Reports", switch_reports, 0, 0, &state, 1);
    uif_set_callback("commands", "ShowLists", open_for_command, "lists");
    uif_set_callback("commands", "ShowTexts", open_for_command, "texts");
}

static void set_callbacks() {
    for (const char *name : {"pushes", "toggles", "checks", "radios", "options", "popups"})
        uif_set_callback("galbuttn", name, open_named_window);
    for (const char *name : {"panels", "prompts", "texts", "lists", "scrolls", "tables", "rows"})
        uif_set_callback("galinput", name, open_named_window);
    for (const char *name : {"labels", "displays", "gauges", "messages", "areas", "graphs", "trees", "layouts"})
        uif_set_callback("galshow", name, open_named_window);
    uif_set_callback("galshow", "galtools", show_tools);
    uif_set_callback("galask", "message", tell, standard_dialog::message);
    uif_set_callback("galask", "error", tell, standard_dialog::error);
    uif_set_callback("galask", "warning", tell, standard_dialog::warning);
    uif_set_callback("galask", "whole", ask, panel_type::integer);
    uif_set_callback("galask", "text", ask, panel_type::string);
    uif_set_callback("galask", "working", work);
    uif_set_callback("galfile", "exit", leave);
}

// The environment may say where the framework's files are, and the gallery's own.
static void start_system() {
    setenv("GALLERY_DIRECTORY", SOURCE_DIRECTORY "/share", 0);
    setenv("GALLERY_RES_DIRECTORY", SOURCE_DIRECTORY "/tests/uif/gallery", 0);
    Initialize_Core_system();
    Initialize_Toolkit_File_Man(application, nullptr);
    Initialize_Utility_Msg_sys();
}

int main(int argc, char **argv) {
    std::atexit(__lsan_do_leak_check);
    start_system();
    if (uif_initialize(&argc, argv, application, "Gallery", 1)) return 2;
    set_callbacks();
    set_commands();
    uif_main_loop();
}
