// The widgets of the stand-in for the widget layer, and what every call of it does with them.
#pragma once
#include "uif/attribute_values.h"

#include <map>
#include <span>
#include <string>
#include <vector>

struct _WidgetRec {
    std::string name;
    uif_component *component;
    Widget parent;
    std::vector<Widget> children;
    bool managed = false;
    std::map<int, std::wstring> texts;
    std::map<int, uif_word> numbers;
};

namespace null_widgets {

void note(const std::string &call, const std::string &of = ""); // for calls_of

// The attributes are kept in the widget.
Widget create(Widget parent, const char *name, uif_component *component, const uif_attr *attributes = nullptr,
              int n = 0);

// These answer 1, also for null.
int modify(Widget widget, const uif_attr *attributes, int n);
int manage(Widget widget);
int unmanage(Widget widget);
int destroy(Widget widget); // with all below it

} // namespace null_widgets
