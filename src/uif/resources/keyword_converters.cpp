#include "uif/resources/keyword_converters.h"

#include "uif/warning.h"

namespace {

// The format of the warning gets the word.
int code_of(std::span<const uif_keyword> keywords, const wchar_t *word, const char *unknown, int usual) {
    if (const int code = find_keyword(keywords, word)) return code;
    uif_warning(warning_type::warning, unknown, word);
    return usual;
}

constexpr uif_keyword orientations[] = {{"Vertical", 1}, {"Horizontal", 2}};
constexpr uif_keyword selection_types[] = {{"Cell", 1}, {"Row", 2}, {"Column", 3}};
constexpr uif_keyword data_types[] = {{"integer", 1}, {"float", 2}, {"string", 3}};
constexpr uif_keyword link_styles[] = {{"None", 1}, {"Default", 2}, {"Line", 2}, {"Box", 3}, {"LineAndArrow", 4}};
constexpr uif_keyword node_styles[] = {{"TextAndIcon", 1}, {"TextOnly", 2}, {"Icononly", 3}};
constexpr uif_keyword node_placements[] = {{"TopLeftAcross", 1},     {"TopLeftDown", 2},      {"TopRightAcross", 3},
                                           {"TopRightDown", 4},      {"BottomLeftAcross", 5}, {"BottomLeftUp", 6},
                                           {"BottomRightAcross", 7}, {"BottomRightUp", 8}};
constexpr uif_keyword child_orders[] = {{"Alphabetical", 1}, {"AtoZ", 1},          {"InsertAtEnd", 2},
                                        {"None", 2},         {"InsertAtStart", 3}, {"ASCII", 4}};
constexpr uif_keyword root_positions[] = {{"TopLeft", 1}, {"MiddleLeft", 2}, {"MiddleTop", 3}};
constexpr uif_keyword selection_policies[] = {{"Multiple", 1}, {"Single", 2}, {"None", 3}};
constexpr uif_keyword indent_styles[] = {{"Overlapped", 1}, {"Spaced", 2}};
constexpr uif_keyword scroll_bar_positions[] = {{"Left", 1}, {"Right", 2}, {"Centre", 3}};

} // namespace

int uif_ws_to_orientation(const wchar_t *word) {
    return code_of(orientations, word, "UIF : invalid orientation parameter \"%0ws\". (Assuming Horizontal)", 2);
}

int uif_ws_to_sel_type(const wchar_t *word) {
    return code_of(selection_types, word, "UIF : invalid selection type parameter \"%0ws\". (Assuming Cell)", 1);
}

int uif_ws_to_inp_type(const wchar_t *word) {
    return code_of(data_types, word, "UIF: invalid DataType type parameter \"%ws\". (Assuming String)", 3);
}

int _uif_ws_to_justify(const wchar_t *word) {
    return code_of(justifications, word, "invalid label justification \"%0ws\". (Assuming center)", 102);
}

int uif_ws_to_link_style(const wchar_t *word) {
    return code_of(link_styles, word, "UIF: Invalid link style keyword \"%0ws\". (Assuming None)", 1);
}

int uif_ws_to_node_style(const wchar_t *word) {
    return code_of(node_styles, word, "UIF: Invalid node style keyword \"%0ws\". (Assuming TextOnly)", 2);
}

int uif_ws_to_node_place(const wchar_t *word) {
    return code_of(node_placements, word, "Invalid node placement keyword \"%0ws\". Assuming TopLeftAcross", 1);
}

int uif_ws_to_child_order(const wchar_t *word) {
    return code_of(child_orders, word, "UIF: Invalid child order keyword \"%0ws\". (Assuming Alphabetical)", 1);
}

int uif_ws_to_root_pos(const wchar_t *word) {
    return code_of(root_positions, word, "UIF: Invalid root position keyword \"%0ws\". (Assuming MiddleLeft)", 2);
}

int uif_ws_to_sel_policy(const wchar_t *word) {
    return code_of(selection_policies, word, "Invalid selection policy keyword \"%0ws\". Assuming Multiple", 1);
}

int uif_ws_to_indent_style(const wchar_t *word) {
    return code_of(indent_styles, word, "Invalid indent style keyword \"%0ws\". (Assuming Spaced)", 2);
}

int uif_ws_to_vsb_pos(const wchar_t *word) {
    return code_of(scroll_bar_positions, word, "Invalid vertical scroll bar position\"%0ws\". Assuming Right", 2);
}
