// What the widget layer adds to Xt and Motif: resources read and set by their types, and the places where Motif 2.3
// wants to be asked in its own way. Every source file here includes it.
#pragma once
#include "uif/xp_types.h"

#include <Xm/Xm.h>

#include <initializer_list>
#include <type_traits>

// A resource and its value, which may be a number, an enumerator, a pointer or a function.
struct xp_resource {
    template <class T> xp_resource(const char *resource, T value) : name(resource) {
        if constexpr (std::is_pointer_v<T>)
            word = reinterpret_cast<XtArgVal>(value);
        else
            word = static_cast<XtArgVal>(value);
    }
    const char *name;
    XtArgVal word;
};

void xp_set(Widget widget, std::initializer_list<xp_resource> resources);

// T has to be the resource's own type (Dimension, Position, Boolean, unsigned char, Pixel, ...): Xt writes as many
// bytes as that has.
template <class T> T xp_get(Widget widget, const char *resource) {
    T value{};
    Arg arg;
    XtSetArg(arg, const_cast<char *>(resource), &value);
    XtGetValues(widget, &arg, 1);
    return value;
}

// The record or component that a widget carries in XmNuserData; null for a null widget.
template <class T> T *xp_user_data(Widget widget) {
    return widget ? static_cast<T *>(xp_get<void *>(widget, XmNuserData)) : nullptr;
}

// Gives a record to a widget, which carries it in XmNuserData and takes it along when it is gone. Callbacks that still
// run after XtDestroyWidget find it there.
template <class T> void xp_keep_record(Widget widget, T *record) {
    const auto free_record = [](Widget, XtPointer record, XtPointer) { delete static_cast<T *>(record); };
    XtAddCallback(widget, XmNdestroyCallback, free_record, record);
    xp_set(widget, {{XmNuserData, record}});
}

bool xp_is_going(Widget widget); // has it been destroyed, though its callbacks still run

// A translation table, which is parsed when its text is met for the first time.
XtTranslations xp_translations(const char *text);

// The table that keeps the middle button from starting a drag.
inline constexpr char xp_no_drag[] = "<Btn2Down>: DummyDrag()";

// Calls the function when the window manager asks to close the window of a shell.
void xp_add_close_callback(Widget shell, XtCallbackProc function, void *data);

// Gives the title and the icon name of a shell to the window managers and task bars of today, which read them in UTF-8;
// Xt knows only the older properties. To be called when the window is there, and whenever its title has changed.
void xp_publish_names(Widget shell);

// Puts a child of a form at a place, free at the right and at the bottom, and gives it a size. Motif drops a size that
// comes together with offsets.
void xp_place(Widget child, int x, int y, int width, int height);

// Runs an action of Motif's menus, such as "MenuShellPopdownOne", with a key press of its own: Motif ignores an event
// that its menus have seen before.
void xp_run_menu_action(Widget widget, const char *action);

// Closes whatever is open from a menu bar, and gives the mouse and the keyboard back. An open menu keeps both.
void xp_close_menu(Widget menu_bar);

// Are clicks at these two times a double click on a button, a frame or an icon?
bool xp_is_double_click(Time first, Time second);
bool xp_is_still(int dx, int dy); // the hand that clicks shakes a little

// The colours that Motif gives to a widget with a background; pressed is that of a button which is pressed.
struct xp_shades {
    Pixel foreground, top_shadow, bottom_shadow, pressed;
};
xp_shades xp_shades_of(Widget widget, Pixel background);
