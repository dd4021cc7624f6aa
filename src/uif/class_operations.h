// The component classes that are more than one widget of the widget layer: their operations for the class table, what
// the widget layer reports to them, and what the core asks of a component that it has at hand. Applications name
// components by window and name, and include uif/calls.h.
#pragma once
#include "uif/class_data.h"
#include "uif/graphics_event.h"

// The types of uif_class_ops. Operations answer 1 when done and 0 when refused, which they report themselves.
using uif_create_operation = Widget(Widget parent, const char *name, uif_component *, uif_attr *, int n);
using uif_attribute_operation = int(uif_component *, Widget, uif_attr *, int n);
using uif_widget_operation = int(Widget, uif_component *);

// --- operations; each class has a file of its own in classes/, such as classes/simple/list_class.cpp ---

// PushButton and PopupDefer
uif_create_operation _uifButtonCreate;
uif_attribute_operation _uifButtonModify, _uifButtonInquire;
uif_widget_operation _uifButtonManage, _uifButtonUnmanage, _uifButtonDestroy;

uif_create_operation _uifCheckCreate;
uif_attribute_operation _uifCheckModify, _uifCheckInquire;
uif_widget_operation _uifCheckManage, _uifCheckUnmanage, _uifCheckDestroy;

uif_create_operation _uifRadioCreate;
uif_attribute_operation _uifRadioModify, _uifRadioInquire;
uif_widget_operation _uifRadioManage, _uifRadioUnmanage, _uifRadioDestroy;

uif_create_operation _uifOptionButtonCreate;
uif_attribute_operation _uifOptionButtonModify, _uifOptionButtonInquire;
uif_widget_operation _uifOptionButtonManage, _uifOptionButtonUnmanage, _uifOptionButtonDestroy;

// InputPanel, DisplayPanel and Prompt
uif_create_operation _uifPanelCreate;
uif_attribute_operation _uifPanelModify, _uifPanelInquire;
uif_widget_operation _uifPanelManage, _uifPanelUnmanage, _uifPanelDestroy;

// InputTable, in classes/table/input_table_class.cpp; _uifTableModify fills table_modify.cpp beside it
uif_create_operation _uifTableCreate;
uif_attribute_operation _uifTableModify, _uifTableInquire;
uif_widget_operation _uifTableManage, _uifTableUnmanage, _uifTableDestroy;

uif_create_operation _uifListCreate;
uif_attribute_operation _uifListModify, _uifListInquire;
uif_widget_operation _uifListManage, _uifListUnmanage, _uifListDestroy;

uif_create_operation _uifToolbarCreate;
uif_attribute_operation _uifToolbarModify, _uifToolbarInquire;
uif_widget_operation _uifToolbarManage, _uifToolbarUnmanage, _uifToolbarDestroy;

// Scroll bars are managed and unmanaged as any widget is.
uif_create_operation _uifScrollbarCreate;
uif_attribute_operation _uifScrollbarModify, _uifScrollbarInquire;
uif_widget_operation _uifScrollbarDestroy;

uif_create_operation _uifPopupCreate;
uif_attribute_operation _uifPopupModify, _uifPopupInquire;
uif_widget_operation _uifPopupManage, _uifPopupUnmanage, _uifPopupDestroy;

// Graphics and Pixmap
uif_create_operation _uifGWindowCreate;
uif_attribute_operation _uifGWindowModify, _uifGWindowInquire;
uif_widget_operation _uifGWindowManage, _uifGWindowUnmanage, _uifGWindowDestroy;

uif_create_operation _uifGaugeCreate;
uif_attribute_operation _uifGaugeModify, _uifGaugeInquire;
uif_widget_operation _uifGaugeManage, _uifGaugeUnManage, _uifGaugeDestroy;

uif_create_operation _uifTreeCreate;
uif_attribute_operation _uifTreeModify, _uifTreeInquire;
uif_widget_operation _uifTreeManage, _uifTreeUnManage, _uifTreeDestroy;

uif_create_operation _uifGraphCreate;
uif_attribute_operation _uifGraphModify, _uifGraphInquire;
uif_widget_operation _uifGraphManage, _uifGraphUnManage, _uifGraphDestroy;

// --- resources/class_table.cpp ---

void init_classes(); // registers all classes with their operations and callback reasons

// --- reports of the widget layer; in the same files as the operations ---

// The callbacks that run may destroy the component; whoever reports looks at its own records afterwards only if they
// are sure to be there.
void _uifListSelect_CB(uif_component *list, list_selection *selection);
void _uifListActivate_CB(uif_component *list, list_selection *selection);
void _uifOptionButtonSelectCB(uif_component *button, int index);
void _uifOptionButtonMapCB(uif_component *button); // the list of options is about to show
void _uif_scrollbar_CB(uif_component *scrollbar, int scroll_reason, int value);
void uif_id_InputPanelcallback(uif_component *panel, int reason, wchar_t *text);

uif_component *_uifGWindowInputCB(uif_component *area, int kind, int detail, int key, int x, int y, int state,
                                  XEvent *event);
uif_component *_uifGWindowResizeCB(uif_component *area, int width, int height, XEvent *event);
uif_component *_uifGWindowFocusCB(uif_component *area);
uif_component *_uifGWindowExposeCB(uif_component *area, XEvent *event, Window window);

// An item of a list as it stands in trails, null where there is none. The label is valid until the next call.
void _uif_get_list_item_and_label(uif_component *list, int index, wchar_t **item, wchar_t **label);

// --- items of lists; classes/simple/list_selections.cpp ---

// The next item behind the current one whose label begins with the character, whatever its case, from the start again
// after the last; -1 for none.
int _uifListKeyToIndex(const ListData *list, int current, wchar_t character);
int _uif_set_list_selections(uif_component *list, wchar_t **names, int count); // 0, or 4

// --- options; classes/simple/option_selection.cpp ---

// The same for an option, from the highlighted one on, plus step.
int _uifOptionButtonKeyToIndex(wchar_t character, const OptionButtonData *options, int step);

// --- texts; classes/item_texts.cpp ---

// The first line of a text, valid until the next call. 0 when that is the text itself, 1 for no text (an empty line),
// 2 when it was cut.
int uif_check_1line_ws(const wchar_t *text, const wchar_t **line);

// --- classes/simple/button_pixmaps.cpp ---

// The pixmap of a button's Image, in the widget's colours; 0, with a message, when it can't be read. It stays.
Pixmap _uif_get_button_pixmap(Widget widget, const wchar_t *name);

// --- states; classes/calls/component_calls.cpp ---

int _uif_id_set_active(uif_component *component, int active); // 0 when changed, 2 when it was so already
int _uif_id_toggle_set_state(uif_component *toggle, int on);  // 0; 1 for a state other than 0 and 1
int _uif_id_toggle_get_state(uif_component *toggle);

// --- classes/calls/window_calls.cpp ---

// Closes a window: at once when it is a blocking popup, else when the callbacks are over. 0, or 4 for null.
int _uif_id_remove_window(uif_component *window);

// --- file names; classes/file_texts.cpp ---

// Texts of components that are marked as file names: they are shown as the system writes them, and given back in the
// portable form. Other texts are just copied. The caller owns the result.
namespace file_text {
enum : int { label = 1, value = 2 };          // kind
enum : int { to_system = 0, to_generic = 1 }; // direction
} // namespace file_text
wchar_t *_uif_convert_file_resource(uif_component *component, const wchar_t *text, int kind, int direction);

// --- graphics frames; classes/simple/graphics_frames.cpp ---

// Windows of one drawing area each, which stands for the frame. Except for the first, they answer 0 when the component
// is no frame.
uif_component *_uif_gframe_create(int x, int y, int width, int height, Window *window, int popup);
int _uif_gframe_delete(uif_component *frame);
int _uif_gframe_title(uif_component *frame, const wchar_t *title, int of_icon);
int _uif_gframe_set_callback(uif_component *frame, int reason, uif_callback_fn function, uif_word data1, uif_word data2,
                             int event_mask, int reuse); // -1 leaves reuse as it is
int _uif_gframe_set_eventhandler(uif_component *frame, uif_callback_fn function, uif_word data1, uif_word data2,
                                 const Window *windows, int count);
Window _uif_gframe_top_window(uif_component *frame);
int _uif_gframe_is_event_selected(int event_mask, const uif_gwindow_cb_data *event);
uif_component *_uif_set_cur_graphics_window(uif_component *window);

// Hands an event that no widget took to the graphics frame that asked for those of its window; 0 when none did.
int _uif_gframe_dispatch_event(Window window, XEvent *event);
