// All component classes, with their operations and the reasons for which they call callbacks.
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/commands.h"
#include "uif/menus.h"
#include "uif/vocabulary.h"
#include "uif/xp_classes.h"

#include <vector>

// Operations of classes that are one widget of the widget layer.
static uif_class_ops widget_made_by(uif_create_operation *create,
                                    uif_attribute_operation *modify = Xp_standard_modify) {
    // The order is create, modify, inquire, manage, unmanage, destroy, in this and all the tables
    // below. Only creating, and for some classes modifying, differs between these classes; the
    // rest is shared.
    return {create, modify, Xp_standard_inquire, Xp_standard_manage, Xp_standard_unmanage, Xp_standard_destroy};
}

// For Message, Error and Warning, which differ only in how they are created. Unlike other single
// widgets they need the dialog forms of modify, manage and unmanage.
static uif_class_ops message_made_by(uif_create_operation *create) {
    return {create, XpModifyDialog, Xp_standard_inquire, XpDialogManage, XpDialogUnmanage, Xp_standard_destroy};
}

// Serves PushButton and PopupDefer alike. The two rows differ in their reasons: PopupDefer has
// none, so a change here reaches both classes but a new reason only one.
static const uif_class_ops button = {_uifButtonCreate, _uifButtonModify,   _uifButtonInquire,
                                     _uifButtonManage, _uifButtonUnmanage, _uifButtonDestroy};
static const uif_class_ops check = {_uifCheckCreate, _uifCheckModify,   _uifCheckInquire,
                                    _uifCheckManage, _uifCheckUnmanage, _uifCheckDestroy};
static const uif_class_ops radio = {_uifRadioCreate, _uifRadioModify,   _uifRadioInquire,
                                    _uifRadioManage, _uifRadioUnmanage, _uifRadioDestroy};
static const uif_class_ops cascade = {_uifCascadeCreate, _uifCascadeModify,   _uifCascadeInquire,
                                      _uifCascadeManage, _uifCascadeUnmanage, _uifCascadeDestroy};
static const uif_class_ops option_button = {_uifOptionButtonCreate, _uifOptionButtonModify,   _uifOptionButtonInquire,
                                            _uifOptionButtonManage, _uifOptionButtonUnmanage, _uifOptionButtonDestroy};
// Shared by InputPanel, DisplayPanel and Prompt, so a change to a panel operation has to hold for
// all three classes.
static const uif_class_ops panel = {_uifPanelCreate, _uifPanelModify,   _uifPanelInquire,
                                    _uifPanelManage, _uifPanelUnmanage, _uifPanelDestroy};
// Showing and hiding need nothing special here, but the area has its own destroy operation to go
// with its own create.
static const uif_class_ops text_area = {XpCreateTextArea,   XpTextAreaModify,     XpTextAreaInquire,
                                        Xp_standard_manage, Xp_standard_unmanage, XpTextAreaDestroy};
static const uif_class_ops list = {_uifListCreate, _uifListModify,   _uifListInquire,
                                   _uifListManage, _uifListUnmanage, _uifListDestroy};
static const uif_class_ops menu = {_uifMenuPaneCreate, _uifMenuPaneModify,   _uifMenuPaneInquire,
                                   _uifMenuPaneManage, _uifMenuPaneUnmanage, _uifMenuPaneDestroy};
static const uif_class_ops menu_bar = {_uifMenuBarCreate, _uifMenuBarModify,   _uifMenuBarInquire,
                                       _uifMenuBarManage, _uifMenuBarUnmanage, _uifMenuBarDestroy};
// Only create and destroy exist. Whoever calls the operations of a class must therefore expect
// null for the other four.
static const uif_class_ops command = {_uifCommandCreateOld, nullptr, nullptr, nullptr, nullptr, _uifCommandDestroyOld};
static const uif_class_ops tool_bar = {_uifToolbarCreate, _uifToolbarModify,   _uifToolbarInquire,
                                       _uifToolbarManage, _uifToolbarUnmanage, _uifToolbarDestroy};
// The null stands in the place of unmanage: a layout can be managed, but has no operation that
// hides it.
static const uif_class_ops layout = {XpCreateForm, Xp_standard_modify, Xp_standard_inquire, Xp_standard_manage,
                                     nullptr,      Xp_standard_destroy};
// Like the text area, it takes only manage and unmanage from the standard set.
static const uif_class_ops scrollbar = {_uifScrollbarCreate, _uifScrollbarModify,  _uifScrollbarInquire,
                                        Xp_standard_manage,  Xp_standard_unmanage, _uifScrollbarDestroy};
static const uif_class_ops popup = {_uifPopupCreate, _uifPopupModify,   _uifPopupInquire,
                                    _uifPopupManage, _uifPopupUnmanage, _uifPopupDestroy};
static const uif_class_ops client = {_uif_create_client, _uif_modify_client,   _uif_inquire_client,
                                     _uif_manage_client, _uif_unmanage_client, _uif_destroy_client};
// Serves both Graphics and Pixmap. Of the two, only Graphics also has the graphics_event reason.
static const uif_class_ops drawing_area = {_uifGWindowCreate, _uifGWindowModify,   _uifGWindowInquire,
                                           _uifGWindowManage, _uifGWindowUnmanage, _uifGWindowDestroy};
static const uif_class_ops gauge = {_uifGaugeCreate, _uifGaugeModify,   _uifGaugeInquire,
                                    _uifGaugeManage, _uifGaugeUnManage, _uifGaugeDestroy};
// All operations are null. InputTable, Notify, Tree and Graph use it, and are still registered
// with their names and reasons, so callbacks can be attached to them.
static const uif_class_ops none = {}; // there is nothing to show

namespace {
// The rows below fill this by position, so a field added or moved here means changing each row.
struct class_row {
    int id;
    const char *name;
    // In the rows these are the three numbers after the name: CascadeButton with 1, 0 as its last
    // two has a ref entity and no entity file, Menu with 0, 1 the reverse.
    int is_primitive, has_ref_entity, has_entity_file; // see vocabulary.h
    uif_class_ops operations;
    // Empty for a class that calls no callbacks, such as Label.
    std::vector<int> reasons; // the first is the default
};
} // namespace

// Registers each class and then its reasons. The rows are gone when this returns, but the names
// are string literals and stay valid.
void init_classes() {
    // Separator and Sash are both made as separators, hence one set for two rows.
    const uif_class_ops separator = widget_made_by(XpCreateSeparator);
    // Info, Question, Working and Dialog get a dummy in place of a widget of their own, with the
    // standard operations on it.
    const uif_class_ops no_widget = widget_made_by(XpCreateDummy);
    namespace id = component_class;
    // A new class needs a row here, and its id must differ from the others, because reasons are
    // attached by id.
    const class_row classes[] = {
        // clang-format off
        {id::separator, "Separator", 1, 0, 0, separator, {}},
        {id::sash, "Sash", 1, 0, 0, separator, {}},
        {id::label, "Label", 1, 0, 0, widget_made_by(XpCreateLabel, XpBtnModify), {}},
        {id::push_button, "PushButton", 1, 0, 0, button, {reason::activate, reason::arm, reason::disarm}},
        {id::popup_defer, "PopupDefer", 1, 0, 0, button, {}},
        {id::toggle_button, "ToggleButton", 1, 0, 0, widget_made_by(XpCreateCheckButton, XpBtnModify), {reason::activate}},
        {id::check_button, "CheckButton", 1, 0, 0, check, {reason::activate}},
        {id::radio_button, "RadioButton", 1, 0, 0, radio, {reason::activate, reason::radio_change}},
        {id::cascade_button, "CascadeButton", 1, 1, 0, cascade, {reason::activate}},
        {id::option_button, "OptionButton", 1, 0, 0, option_button, {reason::option_pick, reason::activate}},
        {id::popup_button, "PopupButton", 1, 1, 0, widget_made_by(XpCreatePopupButton), {reason::activate, reason::arm, reason::disarm}},
        {id::input_panel, "InputPanel", 1, 0, 0, panel, {reason::input}},
        {id::display_panel, "DisplayPanel", 1, 0, 0, panel, {}},
        {id::text_area, "TextArea", 1, 0, 0, text_area, {}},
        {id::input_table, "InputTable", 1, 0, 0, none, {reason::activate, reason::select, reason::edit, reason::navigate, reason::begin_edit}},
        {id::list, "List", 1, 0, 0, list, {reason::activate, reason::select}},
        {id::prompt, "Prompt", 1, 0, 0, panel, {reason::input}},
        {id::message, "Message", 1, 0, 0, message_made_by(XpCreateMessageDialog), {}},
        {id::error, "Error", 1, 0, 0, message_made_by(XpCreateErrorDialog), {}},
        {id::info, "Info", 1, 0, 0, no_widget, {}},
        {id::question, "Question", 1, 0, 0, no_widget, {}},
        {id::warning, "Warning", 1, 0, 0, message_made_by(XpCreateWarningDialog), {}},
        {id::working, "Working", 1, 0, 0, no_widget, {}},
        {id::menu, "Menu", 0, 0, 1, menu, {}},
        {id::menu_bar, "MenuBar", 0, 0, 1, menu_bar, {}},
        {id::command, "Command", 0, 0, 0, command, {}},
        {id::tool_bar, "ToolBar", 0, 0, 1, tool_bar, {}},
        {id::layout, "Layout", 0, 0, 1, layout, {}},
        {id::scrollbar, "Scrollbar", 1, 0, 0, scrollbar, {reason::activate}},
        {id::main, "Main", 0, 0, 1, widget_made_by(XpCreateMainWindow, XpModifyMainWindow), {reason::activate}},
        {id::dialog, "Dialog", 0, 0, 0, no_widget, {}},
        {id::popup, "Popup", 0, 0, 0, popup, {reason::activate}},
        {id::client, "Client", 0, 0, 0, client, {reason::activate}},
        {id::graphics, "Graphics", 1, 0, 0, drawing_area, {reason::graphics_input, reason::graphics_event}},
        {id::pixmap, "Pixmap", 1, 0, 0, drawing_area, {reason::graphics_input}},
        {id::notify, "Notify", 0, 0, 0, none, {reason::notify}},
        {id::gauge, "Gauge", 1, 0, 0, gauge, {}},
        {id::tree, "Tree", 1, 0, 0, none, {reason::activate, reason::select}},
        {id::graph, "Graph", 1, 0, 0, none, {reason::activate, reason::select}},
        // clang-format on
    };
    for (const class_row &row : classes) {
        // Comes before the reasons, which are added to a class by its id and so need the class to
        // be there.
        kovuif_add_comp_class(row.name, row.id, row.is_primitive, row.has_ref_entity, row.has_entity_file,
                              row.operations);
        // Keeps the order of the row, as the first reason is the default: OptionButton gets
        // option_pick before activate, so option_pick is its default. An empty list adds nothing.
        for (int reason : row.reasons)
            uif_add_class_callback_type(row.id, reason);
    }
}
