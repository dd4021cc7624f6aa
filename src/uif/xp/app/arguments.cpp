#include "uif/xp/app/arguments.h"

#include "uif/xp_drawing.h"

xp_arguments::xp_arguments(std::initializer_list<xp_resource> list) {
    for (const xp_resource &resource : list)
        add(resource);
}

xp_arguments &xp_arguments::add(xp_resource resource) {
    resources.push_back({const_cast<char *>(resource.name), resource.word});
    return *this;
}

xp_arguments &xp_arguments::add_string(const char *resource, xp_string string) {
    add(resource, string.get());
    strings.push_back(std::move(string));
    return *this;
}

xp_arguments &xp_arguments::add_string(const char *resource, const wchar_t *text) {
    return add_string(resource, wstrtoXpString(text));
}

xp_arguments &xp_arguments::add_text(const char *resource, const wchar_t *text) {
    texts.push_back(std::make_unique<std::string>(xp_narrow(text)));
    return add(resource, texts.back()->data());
}

xp_arguments &xp_arguments::add_items(const wchar_t *const *items, int n) {
    string_lists.push_back(wstrListToXpStrList(items, n));
    return add(XmNitems, string_lists.back().data()).add(XmNitemCount, n);
}

xp_arguments &xp_arguments::add_font(const char *resource, int font, uif_attr *attributes, int n) {
    if (XmFontList fonts = XpExtractFontList(font, attributes, n)) add(resource, fonts);
    return *this;
}

xp_arguments &xp_arguments::add_loaded_font() {
    if (XmFontList fonts = xp_loaded_font()) add(XmNfontList, fonts);
    return *this;
}

xp_arguments &xp_arguments::add_colors(int foreground, int background) {
    int pixel;
    if (XpGetColor(foreground, &pixel)) add(XmNforeground, pixel);
    if (XpGetColor(background, &pixel)) add(XmNbackground, pixel);
    return *this;
}

xp_arguments &xp_arguments::add_window_colors(const uif_component *component) {
    return add_colors(component->foreground, component->background);
}

xp_arguments &xp_arguments::add_input_colors(const uif_component *component) {
    return add_colors(component->input_foreground, component->input_background);
}

xp_arguments &xp_arguments::add_offsets(int pixels) {
    for (const char *side : {XmNleftOffset, XmNtopOffset, XmNrightOffset, XmNbottomOffset})
        add(side, pixels);
    return *this;
}

Widget xp_arguments::create(Widget (*function)(Widget, String, ArgList, Cardinal), Widget parent, const char *name) {
    return function(parent, const_cast<char *>(name), list(), count());
}

void xp_arguments::set(Widget widget) {
    if (count()) XtSetValues(widget, list(), count());
}
