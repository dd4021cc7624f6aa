// The resources with which a widget is made or changed: a component's attributes, translated, and what its class adds.
//
//     xp_arguments arguments = uif_xlate_attrs_to_args(component, attributes, n);
//     arguments.add_font(XmNfontList, attribute::user_font, attributes, n).add_input_colors(component);
//     Widget button = arguments.create(XmCreatePushButton, parent, name);
//
// Texts and lists that are made for the resources live as long as the arguments do; the widget takes copies.
#pragma once
#include "uif/xp/app/strings.h"

#include <string>

class xp_arguments {
public:
    xp_arguments() = default;
    xp_arguments(std::initializer_list<xp_resource> resources);

    xp_arguments &add(xp_resource resource);
    template <class T> xp_arguments &add(const char *resource, T value) { return add(xp_resource(resource, value)); }
    xp_arguments &add_string(const char *resource, const wchar_t *text); // as a compound string
    xp_arguments &add_string(const char *resource, xp_string string);
    xp_arguments &add_text(const char *resource, const wchar_t *text); // in the locale's encoding
    xp_arguments &add_items(const wchar_t *const *texts, int n);       // XmNitems and XmNitemCount

    // Each only where the attributes or the component set it; else the widget keeps its own.
    xp_arguments &add_font(const char *resource, int font, uif_attr *attributes, int n);
    xp_arguments &add_loaded_font(); // for widgets without text, which would load one more
    xp_arguments &add_window_colors(const uif_component *component);
    xp_arguments &add_input_colors(const uif_component *component);
    xp_arguments &add_colors(int foreground, int background); // colours of the framework

    xp_arguments &add_offsets(int pixels); // from all four sides of the form

    Arg *list() { return resources.data(); }
    Cardinal count() const { return static_cast<Cardinal>(resources.size()); }

    Widget create(Widget (*function)(Widget, String, ArgList, Cardinal), Widget parent, const char *name);
    void set(Widget widget);

private:
    std::vector<Arg> resources;
    std::vector<xp_string> strings;
    std::vector<xp_string_list> string_lists;
    std::vector<std::unique_ptr<std::string>> texts;
};

// --- attribute_translation.cpp ---

// Attributes that are marked as out of use, and those that no widget knows, add nothing.
xp_arguments uif_xlate_attrs_to_args(uif_component *component, const uif_attr *attributes, int n);
