// Push buttons, check buttons and radio buttons. The first two may stand for a command, whose short-cut they show.
#include "base/wide_strings.h"
#include "uif/attribute_values.h"
#include "uif/class_operations.h"
#include "uif/commands.h"
#include "uif/xp_classes.h"
#include "uif/xp_controls.h"
#include "uif/xp_menus.h"

#include <algorithm>
#include <span>

// A short-cut from the command comes first. The component's own accelerator is looked up only when
// the command gives none, and with neither the button is left untouched.
static void show_shortcut(const uif_component *component, Widget button) {
    if (const uif_shortcut *of_command = _uif_get_shortcut(component))
        XpSetAccelaratorText(button, of_command->text);
    else if (const uif_shortcut *own = _uif_get_accelerator(component))
        XpSetAccelarator(button, own->key, own->shift, own->control, own->alt);
}

// Only the presence of set_on counts. Its value is never read, so set_on with 0 switches the
// button on as well. The state is set through XpBtnModify on the finished widget, so this has to
// follow its creation.
static void switch_on_if_asked(uif_component *component, Widget toggle, std::span<uif_attr> attributes) {
    if (std::ranges::find(attributes, attribute::set_on, &uif_attr::id) == attributes.end()) return;
    uif_attr on = attr(attribute::toggle_state, 1);
    XpBtnModify(component, toggle, &on, 1);
}

// Shared by push and check buttons. The command is set up before the widget is managed, and again
// at each later manage, not just at the first.
static int manage_button(Widget widget, uif_component *component) {
    if (_uif_button_references_command(component)) _uif_setup_command_button(component);
    return Xp_standard_manage(widget, component);
}

Widget _uifButtonCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    // This has to come first, as the lines below read the component: its help text in the loop and
    // its short-cut at the end.
    if (_uif_button_is_indirect(component)) _uif_pre_create_indirect_button(component);
    Pixmap pixmap = 0;
    for (const uif_attr &given : std::span(attributes, n)) {
        // With several images the last one counts, even if it cannot be loaded: the pixmap is then
        // 0 again, and the button is made without a picture.
        if (given.id == attribute::image) pixmap = _uif_get_button_pixmap(parent, attr_value<wchar_t *>(given));
        // A help text that the component already has stays, so of several in the list the first is
        // kept.
        if (given.id == attribute::help_text && !component->help_text)
            component->help_text = mknewwstr(attr_value<wchar_t *>(given));
    }
    // The whole list is passed on, image and help text included. The pixmap goes beside it because
    // the list holds just its name.
    const Widget button = XpCreateButton(parent, name, component, attributes, n, pixmap);
    if (button) show_shortcut(component, button);
    return button;
}

int _uifButtonModify(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    return XpBtnModify(component, widget, attributes, n);
}

int _uifButtonInquire(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    return Xp_standard_inquire(component, widget, attributes, n);
}

int _uifButtonManage(Widget widget, uif_component *component) {
    return manage_button(widget, component);
}

int _uifButtonUnmanage(Widget widget, uif_component *component) {
    return Xp_standard_unmanage(widget, component);
}

int _uifButtonDestroy(Widget widget, uif_component *) {
    XpDestroyButton(widget);
    return 1;
}

Widget _uifCheckCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    if (_uif_button_is_indirect(component)) _uif_pre_create_indirect_button(component);
    // Unlike push buttons, check buttons get no pixmap here, and an image or help text in the list
    // is simply passed on.
    const Widget button = XpCreateCheckButton(parent, name, component, attributes, n);
    if (!button) return nullptr;
    show_shortcut(component, button);
    // Done last, since it modifies the widget that was just made.
    switch_on_if_asked(component, button, std::span(attributes, n));
    return button;
}

int _uifCheckModify(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    return XpBtnModify(component, widget, attributes, n);
}

int _uifCheckInquire(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    return Xp_standard_inquire(component, widget, attributes, n);
}

int _uifCheckManage(Widget widget, uif_component *component) {
    return manage_button(widget, component);
}

int _uifCheckUnmanage(Widget widget, uif_component *component) {
    return Xp_standard_unmanage(widget, component);
}

int _uifCheckDestroy(Widget widget, uif_component *component) {
    // The result of the standard destroy is dropped, so callers get 1 in any case.
    Xp_standard_destroy(widget, component);
    return 1;
}

// Radio buttons don't stand for commands, so there is no indirect set-up and no short-cut here,
// and managing one goes straight to the standard routine.
Widget _uifRadioCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    const Widget button = XpCreateRadioButton(parent, name, component, attributes, n);
    if (button) switch_on_if_asked(component, button, std::span(attributes, n));
    return button;
}

int _uifRadioModify(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    return XpBtnModify(component, widget, attributes, n);
}

int _uifRadioInquire(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    return Xp_standard_inquire(component, widget, attributes, n);
}

int _uifRadioManage(Widget widget, uif_component *component) {
    return Xp_standard_manage(widget, component);
}

int _uifRadioUnmanage(Widget widget, uif_component *component) {
    return Xp_standard_unmanage(widget, component);
}

int _uifRadioDestroy(Widget widget, uif_component *component) {
    Xp_standard_destroy(widget, component);
    return 1;
}
