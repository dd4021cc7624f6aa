// All component classes with their operations, which belong to the widget layer, the menus and the class library.
//
// What a new class needs, for example Gauge:
//   ids.h                                             its number, and those of its attributes
//   resources/vocabulary_table.cpp                    the words of the attributes in resource files
//   class_data.h                                      what a component of the class is set to
//   class_operations.h, classes/simple/gauge_class.cpp  what it does with its attributes
//   xp_controls.h, xp/widgets/gauge.cpp               its widget
//   tests/uif/core/null_widgets.cpp                   one without a screen
//   the table below                                   its name, its operations, and the reasons of its callbacks
//   tests/uif/gallery                                 a window that shows it
//
// Some places ask for the class, where a new one may have to join in:
//   trail/encoders.cpp, trail/decoders.cpp            what trails say of it; without a row its callbacks are warned of
//   components/focus.cpp                              whether it can have the keyboard focus
//   components/component_display.cpp                  whether the Return key in it presses a button of its popup
//   components/contents.cpp                           how it is emptied when its popup opens again
//   classes/calls/component_calls.cpp                 uif_set_value and uif_query_value
//   classes/calls/manage_text.cpp                     uif_manage_text
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/commands.h"
#include "uif/menus.h"
#include "uif/vocabulary.h"
#include "uif/xp_classes.h"
#include "uif/xp_menus.h"

namespace {

// Each trait is one bit, so a row can join them with |: primitive | opens_entity is 3. The enum is
// unscoped so that the sum converts to the int in class_row.
enum class_trait { no_trait = 0, primitive = 1, opens_entity = 2, own_file = 4 };

// The name goes into the registry as a bare pointer, which the string literals of the table allow.
struct class_row {
    const char *name;
    int id;
    int traits;
    uif_class_ops operations;
    // Places that a row leaves out are 0, so {} stands for a class without callbacks. The longest
    // list, that of InputTable, fills five of the six; a class with more than six reasons needs a
    // larger array.
    int reasons[6]; // the first is the default, 0 ends them
};

// For classes that need only their own way to create a widget and perhaps to modify it: Separator
// gives just the first, Label both. The members go by position, as create, modify, inquire,
// manage, unmanage, destroy, and all the sets below must keep that order.
constexpr uif_class_ops standard(uif_create_operation *create, uif_attribute_operation *modify = Xp_standard_modify) {
    return {create, modify, Xp_standard_inquire, Xp_standard_manage, Xp_standard_unmanage, Xp_standard_destroy};
}

// Differs from standard in how the dialog is modified, shown and hidden. Message, Error and
// Warning use it; Info, Question and Working have rows too, but with XpCreateDummy and the
// standard set.
constexpr uif_class_ops message_dialog(uif_create_operation *create) {
    return {create, XpModifyDialog, Xp_standard_inquire, XpDialogManage, XpDialogUnmanage, Xp_standard_destroy};
}

// Serves PushButton and PopupDefer. Only the first has reasons for callbacks, so the two rows
// differ although their operations are the same.
constexpr uif_class_ops button = {_uifButtonCreate, _uifButtonModify,   _uifButtonInquire,
                                  _uifButtonManage, _uifButtonUnmanage, _uifButtonDestroy};
// Three classes share these: InputPanel and Prompt report reason::input, DisplayPanel has no
// callbacks. A change to the panel operations reaches them all.
constexpr uif_class_ops panel = {_uifPanelCreate, _uifPanelModify,   _uifPanelInquire,
                                 _uifPanelManage, _uifPanelUnmanage, _uifPanelDestroy};
// Serves Graphics and Pixmap. Both report graphics_input, but only Graphics has graphics_event as
// well.
constexpr uif_class_ops drawing_area = {_uifGWindowCreate, _uifGWindowModify,   _uifGWindowInquire,
                                        _uifGWindowManage, _uifGWindowUnmanage, _uifGWindowDestroy};

// Only for CheckButton. ToggleButton creates its widget with XpCreateCheckButton but otherwise
// takes the standard set with XpBtnModify, so a change here doesn't reach it.
constexpr uif_class_ops check = {_uifCheckCreate, _uifCheckModify,   _uifCheckInquire,
                                 _uifCheckManage, _uifCheckUnmanage, _uifCheckDestroy};
constexpr uif_class_ops radio = {_uifRadioCreate, _uifRadioModify,   _uifRadioInquire,
                                 _uifRadioManage, _uifRadioUnmanage, _uifRadioDestroy};
// The row of OptionButton names option_pick before activate, which makes option_pick its default
// reason; the other buttons with callbacks start with activate.
constexpr uif_class_ops option = {_uifOptionButtonCreate, _uifOptionButtonModify,   _uifOptionButtonInquire,
                                  _uifOptionButtonManage, _uifOptionButtonUnmanage, _uifOptionButtonDestroy};
// Has its own modify, inquire and destroy, while showing and hiding are left to the standard
// functions.
constexpr uif_class_ops text_area = {XpCreateTextArea,   XpTextAreaModify,     XpTextAreaInquire,
                                     Xp_standard_manage, Xp_standard_unmanage, XpTextAreaDestroy};
constexpr uif_class_ops list = {_uifListCreate, _uifListModify,   _uifListInquire,
                                _uifListManage, _uifListUnmanage, _uifListDestroy};
// Menus show when the user opens them.
constexpr uif_class_ops menu = {XpCreateMenu,         XpModifyMenu,
                                Xp_standard_inquire,  [](Widget, uif_component *) { return 1; },
                                Xp_standard_unmanage, nullptr};
// The two lambdas drop the component, which the widget functions don't take; without captures they
// convert to plain function pointers. Create and destroy come from menu_bar.cpp, because they also
// look after the class data, the current bar and the widget that the bars share.
constexpr uif_class_ops menu_bar = {_uifMenuBarCreate,
                                    XpModifyMenu,
                                    Xp_standard_inquire,
                                    [](Widget bar, uif_component *) { return XpMenuBarManage(bar); },
                                    [](Widget bar, uif_component *) { return XpMenuBarUnmanage(bar); },
                                    _uifMenuBarDestroy};
// A command can only be created and destroyed. The four operations between are null, so code that
// calls through the set has to test for that.
constexpr uif_class_ops command = {_uifCommandCreateOld, nullptr, nullptr, nullptr, nullptr, _uifCommandDestroyOld};
constexpr uif_class_ops tool_bar = {_uifToolbarCreate, _uifToolbarModify,   _uifToolbarInquire,
                                    _uifToolbarManage, _uifToolbarUnmanage, _uifToolbarDestroy};
// Unmanage is null, so a layout can't be hidden through its own operations, though it is managed
// and destroyed in the standard way.
constexpr uif_class_ops layout = {XpCreateForm, Xp_standard_modify, Xp_standard_inquire, Xp_standard_manage,
                                  nullptr,      Xp_standard_destroy};
// Mixes its own create, modify, inquire and destroy with the standard way to show and hide.
constexpr uif_class_ops scrollbar = {_uifScrollbarCreate, _uifScrollbarModify,  _uifScrollbarInquire,
                                     Xp_standard_manage,  Xp_standard_unmanage, _uifScrollbarDestroy};
// The row has no_trait: a popup is not primitive, refers to no entity and has no file of its own.
// Client is entered in the same way.
constexpr uif_class_ops popup = {_uifPopupCreate, _uifPopupModify,   _uifPopupInquire,
                                 _uifPopupManage, _uifPopupUnmanage, _uifPopupDestroy};
constexpr uif_class_ops client = {_uif_create_client, _uif_modify_client,   _uif_inquire_client,
                                  _uif_manage_client, _uif_unmanage_client, _uif_destroy_client};
constexpr uif_class_ops gauge = {_uifGaugeCreate, _uifGaugeModify,   _uifGaugeInquire,
                                 _uifGaugeManage, _uifGaugeUnManage, _uifGaugeDestroy};

// Used by the row InputTable, which has the most reasons of all. Activate comes first there and is
// thus the default.
constexpr uif_class_ops table = {_uifTableCreate, _uifTableModify,   _uifTableInquire,
                                 _uifTableManage, _uifTableUnmanage, _uifTableDestroy};
constexpr uif_class_ops graph = {_uifGraphCreate, _uifGraphModify,   _uifGraphInquire,
                                 _uifGraphManage, _uifGraphUnManage, _uifGraphDestroy};
constexpr uif_class_ops tree = {_uifTreeCreate, _uifTreeModify,   _uifTreeInquire,
                                _uifTreeManage, _uifTreeUnManage, _uifTreeDestroy};

// The order of the rows has no effect on lookups, since the registry sorts by name. Each number
// should stand here once, because a search by number ends at the first match. Notify has callbacks
// but empty operations, so all six are null for it; Dialog, by contrast, has the standard set
// around XpCreateDummy.
constexpr class_row classes[] = {
    {"Separator", component_class::separator, primitive, standard(XpCreateSeparator), {}},
    {"Sash", component_class::sash, primitive, standard(XpCreateSeparator), {}},
    {"Label", component_class::label, primitive, standard(XpCreateLabel, XpBtnModify), {}},
    {"PushButton", component_class::push_button, primitive, button, {reason::activate, reason::arm, reason::disarm}},
    {"PopupDefer", component_class::popup_defer, primitive, button, {}},
    {"ToggleButton",
     component_class::toggle_button,
     primitive,
     standard(XpCreateCheckButton, XpBtnModify),
     {reason::activate}},
    {"CheckButton", component_class::check_button, primitive, check, {reason::activate}},
    {"RadioButton", component_class::radio_button, primitive, radio, {reason::activate, reason::radio_change}},
    {"CascadeButton",
     component_class::cascade_button,
     primitive | opens_entity,
     standard(XpCreateCascadeButton, XpModifyCascadeButton),
     {reason::activate}},
    {"OptionButton", component_class::option_button, primitive, option, {reason::option_pick, reason::activate}},
    {"PopupButton",
     component_class::popup_button,
     primitive | opens_entity,
     standard(XpCreatePopupButton),
     {reason::activate, reason::arm, reason::disarm}},
    {"InputPanel", component_class::input_panel, primitive, panel, {reason::input}},
    {"DisplayPanel", component_class::display_panel, primitive, panel, {}},
    {"TextArea", component_class::text_area, primitive, text_area, {}},
    {"InputTable",
     component_class::input_table,
     primitive,
     table,
     {reason::activate, reason::select, reason::edit, reason::navigate, reason::begin_edit}},
    {"List", component_class::list, primitive, list, {reason::activate, reason::select}},
    {"Prompt", component_class::prompt, primitive, panel, {reason::input}},
    {"Message", component_class::message, primitive, message_dialog(XpCreateMessageDialog), {}},
    {"Error", component_class::error, primitive, message_dialog(XpCreateErrorDialog), {}},
    {"Info", component_class::info, primitive, standard(XpCreateDummy), {}},
    {"Question", component_class::question, primitive, standard(XpCreateDummy), {}},
    {"Warning", component_class::warning, primitive, message_dialog(XpCreateWarningDialog), {}},
    {"Working", component_class::working, primitive, standard(XpCreateDummy), {}},
    {"Menu", component_class::menu, own_file, menu, {}},
    {"MenuBar", component_class::menu_bar, own_file, menu_bar, {}},
    {"Command", component_class::command, no_trait, command, {}},
    {"ToolBar", component_class::tool_bar, own_file, tool_bar, {}},
    {"Layout", component_class::layout, own_file, layout, {}},
    {"Scrollbar", component_class::scrollbar, primitive, scrollbar, {reason::activate}},
    {"Main", component_class::main, own_file, standard(XpCreateMainWindow, XpModifyMainWindow), {reason::activate}},
    {"Dialog", component_class::dialog, no_trait, standard(XpCreateDummy), {}},
    {"Popup", component_class::popup, no_trait, popup, {reason::activate}},
    {"Client", component_class::client, no_trait, client, {reason::activate}},
    {"Graphics", component_class::graphics, primitive, drawing_area, {reason::graphics_input, reason::graphics_event}},
    {"Pixmap", component_class::pixmap, primitive, drawing_area, {reason::graphics_input}},
    {"Notify", component_class::notify, no_trait, {}, {reason::notify}},
    {"Gauge", component_class::gauge, primitive, gauge, {}},
    {"Tree", component_class::tree, primitive, tree, {reason::activate, reason::select}},
    {"Graph", component_class::graph, primitive, graph, {reason::activate, reason::select}},
};

} // namespace

// Meant to run once, before anything asks for a class. The registry doesn't look for duplicates,
// so a second run would enter every class again.
void init_classes() {
    for (const class_row &row : classes) {
        // Takes the bits apart into the three flags of the registry. CascadeButton has 3 and gives
        // true, true, false; Menu has own_file alone, which is 4, and gives false, false, true.
        kovuif_add_comp_class(row.name, row.id, (row.traits & primitive) != 0, (row.traits & opens_entity) != 0,
                              (row.traits & own_file) != 0, row.operations);
        // Goes through all six places and passes over the zeros. The reasons are added in the
        // order of the row, so the default one comes first, and only after the class itself is
        // registered.
        for (const int reason : row.reasons)
            if (reason) uif_add_class_callback_type(row.id, reason);
    }
}
