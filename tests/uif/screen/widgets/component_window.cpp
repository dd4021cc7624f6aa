/*
 * Holds both sides of a widget test. In the program under test, component_window opens the
 * application, creates components and registers report for them, which prints name, reason and
 * detail; run then shows the window, prints "ready" and handles events for good. In the test
 * itself, used_window starts such a program on its display, waits for the window and for "ready",
 * sends mouse and keys, and compares all that was printed after "ready".
 */
#include "uif/screen/widgets/component_window.h"

#include "base/growable_array.h"
#include "uif/attributes.h"
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/component_life.h"
#include "uif/graph_calls.h"
#include "uif/xp.h"
#include "uif/xp/app/motif.h"
#include "uif/xp/app/strings.h"

#include <cstdlib>
#include <map>

// The type behind call_data depends on the class of the component, so each cast is right only
// under its own case label. A class without a case is reported without detail, as is any report
// without data.
static std::string detail_of(const uif_callback_info &info) {
    const void *data = info.call_data;
    if (!data) return "";
    switch (info.component->class_id) {
    case component_class::check_button:
    case component_class::radio_button:
        return *static_cast<const int *>(data) ? ": on" : ": off";
    case component_class::option_button:
        return ": " + xp_narrow(static_cast<const option_choice *>(data)->name);
    case component_class::scrollbar:
        return ": " + std::to_string(static_cast<const ScrollbarData *>(data)->value);
    case component_class::input_panel:
        return ": " + xp_narrow(static_cast<const wchar_t *>(data));
    case component_class::graphics: {
        const auto &event = *static_cast<const uif_gwindow_cb_data *>(data);
        return ": " + std::to_string(event.kind) + " " + std::to_string(event.detail) + " " +
               std::to_string(event.state) + (event.key ? " " + std::to_string(event.key) : "");
    }
    case component_class::list: {
        const auto &selection = *static_cast<const list_selection *>(data);
        // With nothing selected the colon stays alone, so the line reads "fruits selected:"; with
        // two items it is ": apple cherry".
        std::string names = ":";
        for (int i = 0; i < selection.count; i++)
            names += " " + xp_narrow(selection.names[i]);
        return names;
    }
    case component_class::graph:
    case component_class::tree: {
        const auto &selection = *static_cast<const graph_selection *>(data);
        std::string names = ":";
        for (int i = 0; i < selection.count; i++)
            names += " " + std::string(selection.names[i]);
        return names;
    }
    }
    return "";
}

// Serves both to register and to print: add registers report just for these reasons, so the lookup
// with at() in report finds its text. With any other reason at() would throw.
static const std::map<int, std::string> reported = {
    {reason::activate, " activated"}, {reason::select, " selected"}, {reason::option_pick, " picked"},
    {reason::modify, " modified"},    {reason::input, " entered"},   {reason::graphics_input, " used"}};

static uif_word report(uif_word, uif_word, uif_callback_info *info) {
    print(info->component->name + reported.at(info->reason) + detail_of(*info));
    return 0;
}

// The component is attached to its parent, or made its own top window, and gets its gdata and
// resources before uif_id_create_comp_low is called for it.
static uif_component *create(const char *name, int class_id, uif_component *parent, Widget around,
                             const std::vector<uif_attr> &attributes) {
    uif_component *component = _uif_new_component(name, class_id, nullptr, parent, parent, 1);
    if (parent)
        _uif_add_children_to_component(parent, &component, 1);
    else
        component->top_window = component;
    component->gdata = uif_gdata_initialise(class_id);
    _uif_merge_resources(attributes.data(), static_cast<int>(attributes.size()), &component->resources);
    uif_id_create_comp_low(component, around);
    return component;
}

void open_application() {
    int count = 1;
    // The name is an array and not a literal because the argument list is of writable strings; it
    // ends with a null pointer like that of main.
    char name[] = "demo", *arguments[] = {name, nullptr};
    if (!XpInitialize(&count, arguments, "demo", "Demo")) std::exit(4);
}

component_window::component_window() {
    // The application has to be open before XpGetShellId can give the shell that the window is
    // created in.
    open_application();
    init_classes();
    window = create("window", component_class::layout, nullptr, XpGetShellId(), {});
    DbAddComponent(component_db::instances, window);
}

constexpr int buttons_and_keys = graphics_kind::button_press | graphics_kind::button_release |
                                 graphics_kind::key_press | graphics_kind::key_release | graphics_kind::drag;

uif_component *component_window::add(const char *name, int class_id, const std::vector<uif_attr> &attributes) {
    uif_component *component = create(name, class_id, window, widget_of(window), attributes);
    uif_id_manage_component(component);
    for (const auto &[reason, text] : reported) {
        // Before "::" only scopes are looked up, so reason::graphics_input is found although the
        // loop variable hides the name reason. This reason has a call of its own, as it takes a
        // mask of events.
        if (reason == reason::graphics_input)
            uif_id_add_input_callback(component, report, 0, 0, buttons_and_keys);
        else if (uif_is_valid_callback_type(class_id, reason))
            uif_id_add_callback(component, reason, report);
    }
    return component;
}

void component_window::show() {
    XtManageChild(widget_of(window));
    XpRealizeTopShell();
}

void component_window::run() {
    show();
    // Must come after show: whatever is printed earlier is cut off by reports, and the user starts
    // only when this line is there.
    print("ready");
    for (;;)
        XpProcessUserEvent();
}

// The strings are not copied, so they have to live as long as the list is used, as literals do.
// The array may move while it grows, hence the address of the pointer is passed. No items give a
// null pointer.
wchar_t **item_list(std::initializer_list<const wchar_t *> items) {
    wchar_t **list = nullptr;
    for (const wchar_t *item : items)
        *xar_alloc_or_extend(&list, 1, 1) = const_cast<wchar_t *>(item);
    return list;
}

// --- the user ---

static std::string reports(const program &shown) {
    const std::string output = shown.output(), ready = "ready\n";
    const std::size_t begin = output.find(ready);
    return begin == std::string::npos ? "nothing" : output.substr(begin + ready.size());
}

// Members are initialised in the order of their declaration: first the display, then the program
// on it, then its window. If "ready" never comes, expect fails later and shows "nothing".
used_window::used_window(int (*work)(), const environment &variables)
    : shown(display.start(work, variables)), window(display.wait_for_window("^Demo$")) {
    becomes_true([&] { return reports(shown) != "nothing"; });
}

void used_window::drag(const std::vector<place> &places) {
    std::vector<std::string> steps;
    for (const auto &[x, y] : places) {
        steps.insert(steps.end(), {"mousemove", "--window", std::to_string(window), std::to_string(x),
                                   std::to_string(y), "sleep", "0.1"});
        // The first place adds seven words, so the button goes down there and only there: the size
        // is 9 after it and grows by 7 with each further place.
        if (steps.size() == 7) steps.insert(steps.end(), {"mousedown", "1"});
    }
    steps.insert(steps.end(), {"mouseup", "1"});
    display.xdotool(steps);
}

// Compares everything since "ready", not just what is new, so a second call in one test has to
// repeat the earlier lines.
void used_window::expect(const std::string &lines) {
    EXPECT_TRUE(becomes_true([&] { return reports(shown) == lines; }, std::chrono::seconds(5)))
        << "got " << reports(shown);
}
