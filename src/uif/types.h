// The records that all parts of the framework share. One record, uif_component, is a template that was read from a
// resource file (an entity), a live window, and everything inside either. What a component is set to stands in its
// attributes; what it looks like on the screen belongs to the widget layer, behind the operations of its class.
//
// This header needs no X header: a Widget is the same type as there, and is never looked into here.
#pragma once
#include "uif/ids.h"

#include <cstdint>

using Widget = struct _WidgetRec *;

using uif_word = std::intptr_t; // an int, a pointer or a function, as the id or the caller says

// What calls for applications answer, unless their header says otherwise. uif_warning has told why they refuse.
constexpr int uif_done = 0, uif_refused = 4;

struct uif_attr {
    int id;
    uif_word value;
    int extra; // 2 marks an attribute that is out of use
};

struct uif_component;

// An inquiry hands over attributes whose values are the addresses of the caller's variables; ids.h names their types
// where they are not pointers.
struct uif_class_ops {
    Widget (*create)(Widget parent, const char *name, uif_component *, uif_attr *, int n);
    int (*modify)(uif_component *, Widget, uif_attr *, int n);
    int (*inquire)(uif_component *, Widget, uif_attr *, int n);
    int (*manage)(Widget, uif_component *);
    int (*unmanage)(Widget, uif_component *);
    int (*destroy)(Widget, uif_component *);
};

// What a live component has on the screen.
struct uif_gdata {
    Widget widget;       // null until the component is created
    uif_class_ops ops;   // any of them may be null: then there is nothing to do
    Widget focus_widget; // takes the keyboard focus; null where the component can't have it
};

struct uif_callback_info {
    uif_component *component;
    int reason;
    void *call_data;
};

using uif_callback_fn = uif_word (*)(uif_word data1, uif_word data2, uif_callback_info *);

struct uif_callback_rec {
    int reason;
    uif_callback_fn function;
    uif_word data1, data2;
    uif_callback_rec *next;
    int owner;      // 1: an application may replace it
    int event_mask; // of graphics input
};

// Growable arrays (base/growable_array.h) hold the attributes and the children. Names are equal without regard to case.
struct uif_component {
    char *name;
    int class_id;
    uif_attr *resources;
    uif_component **children;
    uif_gdata *gdata; // null in entities
    char *entity_reference;
    uif_component *parent;
    uif_component *top_window; // of a live component: the root of its tree
    uif_callback_rec *callbacks;
    int sensitive;
    int visibility; // 0 no widget is made, 1 shown, 2 default area
    void *class_data;
    wchar_t *help_text;
    char *window_name; // stands in trails for the name
    uif_component *default_cr_button;
    uif_component *focus_component;
    int visible; // may the user act on it; not the same as visibility
    int uif_defined;
    int value_is_file;
    int label_is_file;
    uif_component *indirect_target; // the command or macro that a button stands for
    int declared_class;
    int foreground, background, input_foreground, input_background; // colour ids, -1 for none
    char *trail_alias;
};
