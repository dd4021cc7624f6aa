#undef uif_main_loop // main.cpp calls it by the name of the main loop below

#include "browser/screen/questions.h"
#include "support/leaks.h"

#include "base/text_conversions.h"
#include "uif/application.h"
#include "uif/calls.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/xp/app/widget_calls.h"
#include "uif/xp_app.h"

#include <X11/StringDefs.h>
#include <Xm/List.h>
#include <Xm/MessageB.h>

#include <array>
#include <cstdlib>
#include <sstream>
#include <string>
#include <sys/socket.h>

static std::string place_of(Widget widget, XRectangle part) {
    XWindowAttributes window;
    if (!widget || !XtIsRealized(widget)) return "";
    XGetWindowAttributes(XtDisplay(widget), XtWindow(widget), &window);
    if (window.map_state != IsViewable) return "";
    Position x, y;
    XtTranslateCoords(widget, part.x, part.y, &x, &y);
    std::ostringstream place;
    place << x << ' ' << y << ' ' << part.width << ' ' << part.height;
    return place.str();
}

static Widget acting_widget(const uif_component *component) {
    if (!component || !component->gdata) return nullptr;
    return component->gdata->focus_widget ? component->gdata->focus_widget : component->gdata->widget;
}

static std::string place_of_component(uif_component *component, int) {
    Widget widget = acting_widget(component);
    Dimension width = 0, height = 0;
    if (widget) XtVaGetValues(widget, XtNwidth, &width, XtNheight, &height, nullptr);
    return place_of(widget, {0, 0, width, height});
}

static std::string place_of_window(uif_component *component, int) {
    const uif_component *const window = component->top_window;
    Widget widget = window->gdata ? window->gdata->widget : nullptr, shell = widget;
    while (shell && !XtIsShell(shell))
        shell = XtParent(shell);
    if (!shell || !XtIsRealized(widget)) return "";
    const bool is_inside_main_window = shell == XpGetShellId() && window->class_id != component_class::main;
    Display *const display = XtDisplay(widget);
    const Window shown = is_inside_main_window ? XtWindow(widget) : Xp_get_outer_window(display, XtWindow(shell));
    XWindowAttributes size;
    if (!XGetWindowAttributes(display, shown, &size) || size.map_state != IsViewable) return "";
    int x, y;
    Window child;
    XTranslateCoordinates(display, shown, size.root, 0, 0, &x, &y, &child);
    std::ostringstream place;
    place << x << ' ' << y << ' ' << size.width << ' ' << size.height;
    return place.str();
}

static std::string place_of_item(uif_component *component, int item) {
    Widget list = acting_widget(component);
    Position x, y;
    Dimension width, height;
    if (!list || !XmListPosToBounds(list, item + 1, &x, &y, &width, &height)) return "";
    return place_of(list, {x, y, width, height});
}

static std::string narrow_text(XmString string) {
    char *const text = static_cast<char *>(
        XmStringUnparse(string, nullptr, XmCHARSET_TEXT, XmMULTIBYTE_TEXT, nullptr, 0, XmOUTPUT_ALL));
    const std::string copy = text ? text : "";
    XtFree(text);
    return copy;
}

static std::string message_of(Widget box) {
    XmString message;
    XtVaGetValues(box, XmNmessageString, &message, nullptr);
    const std::string text = narrow_text(message);
    XmStringFree(message);
    return text;
}

static std::string text_of(uif_component *component, int) {
    if (Widget widget = component->gdata ? component->gdata->widget : nullptr; widget && XmIsMessageBox(widget))
        return message_of(widget);
    const char *const window = component->top_window->name;
    if (uif_get_input_type(window, component->name) == panel_type::integer) {
        int number = 0;
        return uif_input_panel_id_get_value(component, &number) == 1 ? std::to_string(number) : "";
    }
    const wchar_t *text = nullptr;
    const bool has_value =
        uif_input_panel_id_get_value(component, &text) == 1 ||
        (component->class_id == component_class::text_area && uif_query_value(window, component->name, &text) == 1);
    if (!has_value) text = inquire_attribute<const wchar_t *>(component, attribute::label);
    return text ? to_narrow(text) : "";
}

static std::string items_of(uif_component *component, int) {
    const bool is_main_window = component->class_id == component_class::main;
    Widget list = is_main_window ? XtNameToWidget(XpGetShellId(), "*messages") : acting_widget(component);
    XmString *strings = nullptr;
    int count = 0;
    if (list) XtVaGetValues(list, XmNitems, &strings, XmNitemCount, &count, nullptr);
    std::string items;
    for (int item = 0; item < count; item++)
        items += (item ? "\n" : "") + narrow_text(strings[item]);
    return items;
}

static std::string activity_of(uif_component *component, int) {
    return uif_is_active(component->top_window->name, component->name) ? "yes" : "no";
}

static constexpr struct {
    const char *verb;
    std::string (*answer)(uif_component *, int);
} questions[] = {
    {"place", place_of_component}, {"window", place_of_window}, {"item", place_of_item}, {"text", text_of},
    {"items", items_of},           {"active", activity_of},
};

static std::string answer(const std::string &question) {
    std::istringstream words(question);
    std::string verb, window, name;
    int number = 0;
    words >> verb >> window >> name >> number;
    uif_component *component = uif_get_component_of_entity(window.c_str(), name.c_str(), component_db::instances);
    for (const auto &known : questions)
        if (component && known.verb == verb) return known.answer(component, number);
    return "";
}

static void answer_question(XtPointer, int *socket, XtInputId *input) {
    if (XPending(XpGetDisplay())) return; // comes again after these events
    std::array<char, 256> question;
    const ssize_t length = recv(*socket, question.data(), question.size(), 0);
    if (length <= 0) return XtRemoveInput(*input); // the test is over
    const std::string text = answer({question.data(), static_cast<std::size_t>(length)}) + '\n';
    send(*socket, text.data(), text.size(), MSG_NOSIGNAL);
}

[[noreturn]] void main_loop_with_questions() {
    std::atexit(__lsan_do_leak_check);
    if (const char *socket = std::getenv(questions_variable))
        XtAppAddInput(XpgetAppContext(), std::atoi(socket), reinterpret_cast<XtPointer>(XtInputReadMask),
                      answer_question, nullptr);
    uif_main_loop();
}
