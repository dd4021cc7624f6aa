// What component classes keep of each component (its class_data) as far as the core and the widget layer read it, and
// the records that go along with their attributes. A class makes its record when the component gets its widget, and
// frees it with the widget. Texts and arrays belong to the record unless it is said otherwise.
#pragma once
#include "uif/types.h"

struct __XmRenderTableRec;

namespace orientation {
enum : int { vertical = 1, horizontal = 2 };
}

struct GaugeData {
    int position; // 0 to 100
    int rows, columns;
    int orientation;
};

namespace scroll_reason {
enum : int {
    increment = 1,
    decrement = 2,
    page_increment = 3,
    page_decrement = 4,
    to_top = 5,
    to_bottom = 6,
    drag = 7,
    value_changed = 8,
};
}

// Also the call data of a scroll bar's reason::activate.
struct ScrollbarData {
    int value;
    int reason; // 0 but while the callbacks run
    int minimum, maximum;
    int increment, page_increment;
};

struct PopupData {
    int reuse; // a blocking popup with 1 is hidden when it is closed, and shown again when it is asked for
};

namespace panel_type {
enum : int { unset = 0, integer = 1, real = 2, string = 3 };
}

// Of InputPanel, Prompt and DisplayPanel.
struct PanelData {
    int data_type;
    char *output_format; // null for "%d" and "%lf"
    wchar_t *shown_text; // how the value that was last set is shown
    double double_value; // the value that was last set
    int int_value;
};

namespace selection_policy {
enum : int { single = 0, extended = 1, browse = 4 };
}

// Selected items of a list, with their positions from 0; the value of attribute::value and the call data of a list's
// reasons.
struct list_selection {
    int count;
    wchar_t **names; // growable array
    int *positions;  // growable array
};

struct xp_list;

// Label positions are attribute::label_above, label_to_left, label_to_right, label_below and no_label.
struct ListData {
    uif_component *component;
    int count;
    int managed;
    wchar_t **items;  // growable array: what the application works with
    wchar_t **labels; // growable array: what the user sees
    struct xp_list *xp_list;
    int label_position;
    wchar_t *label;
    int visible_items;
    int columns; // 0 for the width of the items
    int selection_policy;
    __XmRenderTableRec **user_font; // font lists of the framework; null for the widget's own
    __XmRenderTableRec **label_font;
};

// What an option menu offers; the option cells of tables use it as well.
struct OptionButtonData {
    int visible_items;
    int columns; // 0 for the width of the options
    int count;
    int selection;    // -1 for none
    int highlighted;  // the row that the keyboard moves while the list is open
    wchar_t **labels; // what the user sees; may be the array of names itself
    wchar_t **names;  // what the application works with
    int *keys;        // the character that finds each option, in lower case; 0 for none
};

// An option that was picked: the call data of reason::option_pick, and what attribute::value sets.
struct option_choice {
    int index;
    wchar_t *name;
};

// The record behind attribute::item_at and attribute::option_label: which item is asked for, and the answer.
struct item_query {
    int selector; // 0
    int index;
    wchar_t *result; // null where there is none
};

// Pairs of ints in growable arrays: changed lines and selections {0, number}, cells {column, row} from 1.
struct number_pair {
    int first, second;
};
