// Client windows are used at random, and compared with a plain model: which one is on top, and which has the keyboard.
#include "uif/screen/windows/used_application.h"

#include "uif/component_life.h"
#include "uif/uif.h"
#include "uif/xp/windows/icon.h"
#include "uif/xp/windows/window_stack.h"
#include "uif/xp_windows.h"

#include <algorithm>
#include <iterator>
#include <random>
#include <set>

namespace {

// Each name is the window, its entity and its resource file at once.
constexpr const char *names[] = {"text", "note", "button", "list", "lines", "bare"};
constexpr int steps = 150;

// What the toolkit should show. The icons are among the windows in the stack, where they keep
// their place. The current window is the one that should have the keyboard, and is empty only when
// no window is open.
struct {
    std::vector<std::string> stack; // the topmost last
    std::set<std::string> icons;
    std::string current;

    bool is_open(const std::string &name) const { return std::ranges::count(stack, name) > 0; }
    void remove(const std::string &name) { std::erase(stack, name); }
    // Also serves to open a window, since removing a name that is not in the stack does nothing.
    void raise(const std::string &name) {
        remove(name);
        stack.push_back(name);
        current = name;
    }
} model;

// Gives null for a window that is not open. The actions look only for open ones.
xp_client *find(const std::string &name) {
    const auto &stack = xp_main_client_area()->stack;
    const auto found = std::ranges::find(stack, name, &xp_client::name);
    return found == stack.end() ? nullptr : *found;
}

// --- what may happen to a window ---

void open(const std::string &name) {
    uif_application_window(name.c_str(), name.c_str());
    uif_process_create_list();
    model.raise(name);
}

void close(const std::string &name) {
    uif_remove_window(name.c_str());
    uif_process_destroy_list();
    model.remove(name);
    model.icons.erase(name);
    // The name has left the stack by now, so its back is the window that comes next. Closing
    // another window than the current one leaves the keyboard where it was.
    if (model.current == name) model.current = model.stack.empty() ? "" : model.stack.back();
}

void minimise_or_restore(const std::string &name) {
    // erase tells whether the window was an icon. If so, it is restored and comes to the top;
    // otherwise it becomes an icon, which keeps its place in the stack but gets the keyboard.
    if (model.icons.erase(name)) {
        XpClientDeIconify(find(name));
        model.raise(name);
    } else {
        XpClientIconify(find(name));
        model.icons.insert(name);
        model.current = name;
    }
}

void raise(const std::string &name) {
    XpWmRaise(find(name));
    model.raise(name);
}

void maximise(const std::string &name) {
    // Icons are left alone, in the toolkit and in the model.
    if (model.icons.contains(name)) return;
    XpClientMaximize(find(name));
    raise(name);
}

void give_usual_size(const std::string &name) {
    if (model.icons.contains(name)) return;
    XpClientRestore(find(name));
    raise(name);
}

// Puts the current window at the bottom and gives the keyboard to the new top: with "a b c" and c
// current, the result is "c a b" and b. A single window stays current.
void go_to_next(const std::string &) {
    XpWmLower(find(model.current));
    model.remove(model.current);
    model.stack.insert(model.stack.begin(), model.current);
    model.current = model.stack.back();
}

void move_out_of_view(const std::string &name) {
    xp_client *client = find(name);
    // Changes only the place, so the model stays as it is.
    if (client->state == window_state::normal && name != model.current) xp_place(client->frame, 2000, 20, 300, 80);
}

void cascade(const std::string &) {
    XpWmCascadeClients();
    // The last window in the stack that is no icon gets the keyboard. If all are icons, the
    // current one stays.
    for (const std::string &name : model.stack)
        if (!model.icons.contains(name)) model.current = name;
}

// Tiling must change neither the order nor the keyboard, so the model is not touched.
void tile(const std::string &) {
    XpWmTileClients();
}

constexpr struct {
    const char *name;
    void (*run)(const std::string &window);
} actions[] = {{"close", close},
               {"minimise or restore", minimise_or_restore},
               {"raise", raise},
               {"maximise", maximise},
               {"usual size", give_usual_size},
               {"next", go_to_next},
               {"out of view", move_out_of_view},
               {"cascade", cascade},
               {"tile", tile}};

// --- comparing ---

bool is_in(Widget widget, Widget around) {
    // Goes up through the parents; a null widget is in nothing.
    while (widget && widget != around)
        widget = XtParent(widget);
    return widget != nullptr;
}

std::string focused_window() {
    Widget focus = XmGetFocusWidget(XpGetMainClientArea());
    // An icon has the keyboard outside the client's frame, so the icon's parent is searched
    // instead.
    for (const xp_client *client : xp_main_client_area()->stack)
        if (is_in(focus, xp_client_is_iconified(client) ? XtParent(client->icon) : client->frame)) return client->name;
    return "";
}

std::string shown_stack() {
    std::string text;
    for (const xp_client *client : xp_main_client_area()->stack)
        text += client->name + ' ';
    return text;
}

bool is_as_expected() {
    std::string stack;
    for (const std::string &name : model.stack)
        stack += name + ' ';
    const xp_client *current = xp_main_client_area()->current;
    // The toolkit's own record of the current window and the real focus are compared separately,
    // as one could be right without the other.
    return shown_stack() == stack && (current ? current->name : "") == model.current &&
           focused_window() == model.current;
}

// Checks the result of the step before, then takes the next one, so the main loop runs between an
// action and its check. Returning 1 asks for another call, 0 ends the run.
int take_step(void *) {
    // The fixed seed gives the same steps in each run, so a reported step can be reached again.
    static std::mt19937 dice(1);
    static int step;
    static std::string last;
    if (!is_as_expected()) {
        print("wrong after step " + std::to_string(step) + ", " + last + ": " + shown_stack() +
              "with the keyboard in " + focused_window() + ", not in " + model.current);
        return 0;
    }
    // After 150 actions the next call still checks the last of them before it reports success.
    if (++step > steps) {
        print("always right");
        return 0;
    }
    const std::string name = names[dice() % std::size(names)];
    const auto &action = actions[dice() % std::size(actions)];
    last = (model.is_open(name) ? action.name : "open") + (' ' + name);
    // A window that is not open can only be opened, whatever action was drawn.
    model.is_open(name) ? action.run(name) : open(name);
    return 1;
}

} // namespace

TEST(ClientWindows, HaveTheKeyboardWhereTheUserExpectsIt) {
    used_application demo({{"demo.res", "Main\nbar \"\" MenuBar demobar\n"},
                           {"demobar.res", "MenuBar NoHelp\n"},
                           {"text.res", "Client Title \"A text\"\nname \"\" InputPanel Columns 20\n"},
                           {"note.res", "Client Title \"A note\"\nwords \"Words\" Message\n"},
                           {"button.res", "Client Title \"A button\"\ngo \"Go\" PushButton\n"},
                           {"list.res", "Client Title \"A list\"\nfruits \"\" List Items \"apple\" \"pear\"\n"},
                           {"lines.res", "Client Title \"Some lines\"\narea \"\" TextArea Rows 4\n"},
                           {"bare.res", "Client Title \"A line\"\nline \"\" Separator\n"}},
                          [] { uif_add_timeout(take_step, nullptr, 1, 0); });
    // After a mistake the application prints what went wrong and stops, so this text never comes.
    demo.expect_output("always right");
}
