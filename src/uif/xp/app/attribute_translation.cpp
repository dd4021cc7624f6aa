// Turns the attributes of components into resources of their widgets. Colours and fonts are missing here: each class
// knows itself which of them its widget takes.
#include "base/growable_array.h"
#include "uif/attribute_values.h"
#include "uif/components.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/short_cuts.h"

#include <algorithm>

namespace {
struct translation {
    uif_component *component;
    xp_arguments arguments;

    // The texts of a list and their number are two attributes, in either order.
    const wchar_t *const *items = nullptr;
    int item_count = -1;
};

struct rule {
    int id;
    void (*apply)(translation &, const uif_attr &, const rule &);
    const char *resource = nullptr;
    const char *other_resource = nullptr;
};

void number(translation &to, const uif_attr &attribute, const rule &rule) {
    to.arguments.add(rule.resource, attribute.value);
}

void string(translation &to, const uif_attr &attribute, const rule &rule) {
    to.arguments.add_string(rule.resource, attr_value<const wchar_t *>(attribute));
}

void text(translation &to, const uif_attr &attribute, const rule &rule) {
    to.arguments.add_text(rule.resource, attr_value<const wchar_t *>(attribute));
}

void label(translation &to, const uif_attr &attribute, const rule &) {
    char mnemonic = 0;
    to.arguments.add_string(XmNlabelString,
                            XpGetMnemonic(to.component, attr_value<const wchar_t *>(attribute), &mnemonic));
    if (mnemonic) to.arguments.add(XmNmnemonic, mnemonic);
}

void orientation(translation &to, const uif_attr &attribute, const rule &) {
    to.arguments.add(XmNorientation, attribute.value == 1 ? XmVERTICAL : XmHORIZONTAL);
}

void attach_to_form(translation &to, const uif_attr &, const rule &rule) {
    to.arguments.add(rule.resource, XmATTACH_FORM);
}

void attach_at_percent(translation &to, const uif_attr &attribute, const rule &rule) {
    to.arguments.add(rule.resource, XmATTACH_POSITION).add(rule.other_resource, attribute.value);
}

void attach_to_sibling(translation &to, const uif_attr &attribute, const rule &rule) {
    to.arguments.add(rule.resource, XmATTACH_WIDGET);
    uif_gdata *sibling;
    if (uif_gdata_of(to.component, xp_name(attr_value<const wchar_t *>(attribute)).c_str(), &sibling))
        to.arguments.add(rule.other_resource, sibling->widget);
}

void add_items_when_complete(translation &to) {
    if (to.items && to.item_count >= 0) to.arguments.add_items(to.items, to.item_count);
}

void items(translation &to, const uif_attr &attribute, const rule &) {
    to.items = attr_value<const wchar_t *const *>(attribute);
    add_items_when_complete(to);
}

void item_count(translation &to, const uif_attr &attribute, const rule &) {
    to.item_count = attr_value<int>(attribute);
    add_items_when_complete(to);
}

void item_array(translation &to, const uif_attr &attribute, const rule &) {
    const auto texts = xar_elements(attr_value<wchar_t **>(attribute));
    if (!texts.empty()) to.arguments.add_items(texts.data(), static_cast<int>(texts.size()));
}

const rule rules[] = {
    {attribute::label, label},
    {attribute::orientation, orientation},
    {attribute::toggle_state, number, XmNset},
    {attribute::sensitive, number, XmNsensitive},
    {attribute::visible, number, XmNmappedWhenManaged},
    {attribute::title, string, XmNtitle},
    {attribute::icon_title, string, XmNlabelString},
    {attribute::value, text, XmNvalue},
    {attribute::text_editable, number, XmNeditable},
    {attribute::max_length, number, XmNmaxLength},

    {attribute::string_list, items},
    {attribute::string_count, item_count},
    {attribute::items, item_array},
    {attribute::item_list, item_array},
    {attribute::visible_item_count, number, XmNvisibleItemCount},

    {attribute::rows, number, XmNrows},
    {attribute::columns, number, XmNcolumns},
    {attribute::width, number, XmNwidth},
    {attribute::height, number, XmNheight},

    {attribute::place_below, attach_to_sibling, XmNtopAttachment, XmNtopWidget},
    {attribute::place_above, attach_to_sibling, XmNbottomAttachment, XmNbottomWidget},
    {attribute::place_to_right_of, attach_to_sibling, XmNleftAttachment, XmNleftWidget},
    {attribute::place_to_left_of, attach_to_sibling, XmNrightAttachment, XmNrightWidget},
    {attribute::attach_left_to_form, attach_to_form, XmNleftAttachment},
    {attribute::attach_right_to_form, attach_to_form, XmNrightAttachment},
    {attribute::attach_top_to_form, attach_to_form, XmNtopAttachment},
    {attribute::attach_bottom_to_form, attach_to_form, XmNbottomAttachment},
    {attribute::vert_percent_pos_of, attach_at_percent, XmNtopAttachment, XmNtopPosition},
    {attribute::horiz_percent_pos_of, attach_at_percent, XmNleftAttachment, XmNleftPosition},
    {attribute::left_offset, number, XmNleftOffset},
    {attribute::top_offset, number, XmNtopOffset},
    {attribute::right_offset, number, XmNrightOffset},
    {attribute::bottom_offset, number, XmNbottomOffset},
    {attribute::horizontal_spacing, number, XmNhorizontalSpacing},
    {attribute::vertical_spacing, number, XmNverticalSpacing},
};
} // namespace

xp_arguments uif_xlate_attrs_to_args(uif_component *component, const uif_attr *attributes, int n) {
    translation result{component, {}};
    for (int i = 0; i < n; i++) {
        if (attributes[i].extra != 0) continue;
        const auto found = std::ranges::find(rules, attributes[i].id, &rule::id);
        if (found != std::end(rules)) found->apply(result, attributes[i], *found);
    }
    return std::move(result.arguments);
}
