// An application registers functions under the names of hooks; the toolkit calls them when an object is stored, drawn
// or displayed. Each hook has a begin and an end slot.
#include "base/formatter.h"
#include "graphics/draw_context.h"
#include "graphics/toolkit.h"

#include <strings.h>

namespace {

// The complete set of hooks: hooks() enters each name, and kovdev_notify reports any other as not
// known. A new hook has to be added here before anybody can register for it.
constexpr const char *hook_names[] = {
    "menu_dbms_save_object",
    "menu_dbms_copy_object",
    "menu_dbms_rename_object",
    "menu_dbms_purge_object",
    "menu_dbms_erase_object",
    "menu_dbms_delete_object",
    "menu_dbms_create_object",
    "menu_dbms_retrieve_object",
    "graphics_object_output",
    "graphics_view_output",
    "graphics_dimension_output",
    "graphics_note_output",
    "graphics_gtol_output",
    "graphics_edge_output",
    "graphics_set_color",
    "graphics_set_line_style",
    "graphics_set_text_attribute",
    "graphics_set_line_width",
    "graphics_line_output",
    "graphics_arc_output",
    "graphics_circ_output",
    "graphics_box_output",
    "graphics_filled_poly_output",
    "graphics_filled_circ_output",
    "graphics_move",
    "graphics_draw",
    "graphics_polyline_output",
    "disp_text",
    "disp_note",
    "disp_dimension",
    "disp_dimension_line",
    "disp_dimension_arc",
    "disp_line_arrow",
    "disp_arc_arrow_in",
    "disp_arc_arrow_out",
    "change_directory",
    "dcm_to_kov_objects",
    "dcm_to_kov_attributes",
    "dcm_from_kov",
    "dcm_call_dcm_program",
    "mfg_oper_cl_file",
    "mfg_feat_cl_file",
    "dbms_save_object_all",
    "dbms_action_failure",
    "change_window",
    "dbms_retrieve_object_all",
    "dbms_erase_object_all",
    "dbms_copy_object_all",
    "dbms_delete_object_all",
    "foreign_input_method",
};

struct entity_hook {
    int type;
    const char *name;
};

// Types of entities with the hook that is called for them. Each name must also stand in
// hook_names, or the registration for its type fails.
constexpr entity_hook entity_hooks[] = {
    {6, "disp_text"},           {40, "disp_note"},       {41, "disp_dimension"},    {42, "disp_dimension_line"},
    {43, "disp_dimension_arc"}, {28, "disp_line_arrow"}, {26, "disp_arc_arrow_in"}, {27, "disp_arc_arrow_out"},
};

// Set in register_for_type alone, once a registration has succeeded, and not cleared again
// afterwards.
bool any_entity_hook; // spares the search while nobody has registered one

// The first call enters all hooks with no function, each in slot 0 for the begin and slot 1 for
// the end: 50 names make 100 entries. The other functions get the table from here, so there is no
// order of calls to keep.
bind_table **hooks() {
    static bind_table *table;
    if (!table)
        for (const char *name : hook_names)
            for (const int slot : {0, 1})
                kov_bind_tool(&table, name, slot, nullptr, 0, 1, nullptr, nullptr);
    return &table;
}

// Only "end", in capitals or not, means slot 1. Null and any other word, "begin" as well as a
// misspelled one, mean slot 0.
int slot_of(const char *slot) {
    return slot && strcasecmp(slot, "end") == 0;
}

int register_for_type(int type, const char *slot, hook_function function) {
    const char *const name = get_kovdev_func_name(type);
    // A type without a hook is refused silently, as kovdev_notify with its message is not reached.
    if (!name || !kovdev_notify(name, slot, function)) return 0;
    any_entity_hook = true;
    return 1;
}

} // namespace

const char *get_kovdev_func_name(int type) {
    for (const entity_hook &hook : entity_hooks)
        if (hook.type == type) return hook.name;
    return nullptr;
}

// Answers 0 with a message for a name that hooks() did not enter; no new hook comes into being.
// The table has one place for each name and slot.
int kovdev_notify(const char *hook, const char *slot, hook_function function) {
    const int is_known = kov_bind_tool(hooks(), hook, slot_of(slot), function, 1, 0, nullptr, nullptr);
    if (!is_known) kov_printf("W : kovdev_notify : function \"%s\" not known\n", hook);
    return is_known;
}

// The short form for the begin slot, since slot_of takes null for the begin.
int kovdev_bind(const char *hook, hook_function function) {
    return kovdev_notify(hook, nullptr, function);
}

hook_function *kovdev_notify_func_ptr(const char *hook, const char *slot) {
    hook_function *found;
    if (!kov_call_tool(hooks(), hook, slot_of(slot), &found))
        kov_printf("W : kovdev_notify_func : attempt to use uknown function \"%s\"\n", hook);
    return found;
}

// Null can mean that there is no slot to look into or that no function is in it.
hook_function kovdev_notify_func(const char *hook, const char *slot) {
    const hook_function *const found = kovdev_notify_func_ptr(hook, slot);
    return found ? *found : nullptr;
}

int kov_on_entity_display(int type, hook_function function) {
    return register_for_type(type, nullptr, function);
}
int kov_on_entity_display_end(int type, hook_function function) {
    return register_for_type(type, "end", function);
}

// begin has to be exactly 1 for the begin slot; 0 and 2 both give the end. The answer tells
// whether *out has an address, not whether a function is stored there, so a caller has to look at
// what *out points to before calling it.
int get_user_display_func(int type, int begin, hook_function **out) {
    const char *const name = any_entity_hook ? get_kovdev_func_name(type) : nullptr;
    *out = name ? kovdev_notify_func_ptr(name, begin == 1 ? nullptr : "end") : nullptr;
    return *out != nullptr;
}

// Just the bit 0x10 decides: 0x30 gives 3 and 0x20 gives 2.
int get_user_drawing_mode(int flags) {
    return flags & 0x10 ? 3 : 2;
}

// The caller keeps the two colours, drawing first and text second, so pairs of save and restore
// can be nested. Nothing but these colours is kept: line styles and widths are not put back.
void save_user_set_param(int colors[2]) {
    colors[0] = get_color();
    colors[1] = get_text_color();
}
void restore_user_set_param(const int colors[2]) {
    set_color(colors[0]);
    set_text_color(colors[1]);
}
