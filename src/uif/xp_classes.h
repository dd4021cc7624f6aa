// The operations of component classes that the widget layer does itself, in the form in which the class table takes
// them (uif_class_ops). Where a class has none of its own, the standard ones serve; they work on any single widget.
#pragma once
#include "uif/xp_types.h"

// --- any widget; xp/app/standard_operations.cpp ---

int Xp_standard_modify(uif_component *component, Widget widget, uif_attr *attributes, int n);
int Xp_standard_inquire(uif_component *component, Widget widget, uif_attr *attributes, int n);
int Xp_standard_manage(Widget widget, uif_component *component = nullptr);
int Xp_standard_unmanage(Widget widget, uif_component *component = nullptr);
int Xp_standard_destroy(Widget widget, uif_component *component = nullptr);

// For classes without a widget: reports that they can't be created, and answers null.
Widget XpCreateDummy(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);

// --- parts of a layout; xp/widgets/layout_parts.cpp ---

Widget XpCreateSeparator(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
Widget XpCreateLabel(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
Widget XpCreateForm(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);

// --- buttons; xp/widgets/buttons.cpp ---

Widget XpCreateCheckButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
int XpBtnModify(uif_component *component, Widget widget, uif_attr *attributes, int n); // of labels and all buttons

Widget XpCreatePopupButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);

// --- text areas; xp/widgets/text_area.cpp ---

Widget XpCreateTextArea(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
int XpTextAreaModify(uif_component *component, Widget form, uif_attr *attributes, int n);
int XpTextAreaInquire(uif_component *component, Widget form, uif_attr *attributes, int n);
int XpTextAreaDestroy(Widget form, uif_component *component = nullptr);

// --- message dialogs; xp/widgets/message_box.cpp ---

Widget XpCreateMessageDialog(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
Widget XpCreateErrorDialog(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
Widget XpCreateWarningDialog(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
int XpModifyDialog(uif_component *component, Widget box, uif_attr *attributes, int n);
int XpDialogManage(Widget box, uif_component *component = nullptr);
int XpDialogUnmanage(Widget box, uif_component *component = nullptr);

// --- the main window; xp/windows/main_window.cpp ---

// The one main window; the parent is the application's shell when there is none.
Widget XpCreateMainWindow(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
int XpModifyMainWindow(uif_component *component, Widget widget, uif_attr *attributes, int n);

// --- client windows; xp/windows/client_component.cpp ---

Widget _uif_create_client(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
int _uif_modify_client(uif_component *component, Widget widget, uif_attr *attributes, int n);
int _uif_inquire_client(uif_component *component, Widget widget, uif_attr *attributes, int n);
int _uif_manage_client(Widget widget, uif_component *component = nullptr);
int _uif_unmanage_client(Widget widget, uif_component *component = nullptr);
int _uif_destroy_client(Widget widget, uif_component *component = nullptr);
