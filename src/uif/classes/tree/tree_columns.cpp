#include "base/growable_array.h"
#include "uif/attribute_values.h"
#include "uif/classes/tree/tree_model.h"
#include "uif/tree_calls.h"
#include "uif/warning.h"
#include "uif/xp_tree.h"

#include <algorithm>
#include <span>
#include <utility>

uifTreeColumn *_uif_tree_col_find(uifTreeData *tree, std::string_view name) {
    if (name == tree->default_column.name) return &tree->default_column;
    const auto found = std::ranges::find_if(tree->columns, [&](const auto &column) { return column->name == name; });
    return found == tree->columns.end() ? nullptr : found->get();
}

// The width of all that shows; what changes it, changes what is drawn.
static void columns_changed(uifTreeData *tree) {
    tree->attributes.extent = 0;
    for (const auto &column : tree->columns)
        if (column->is_visible) tree->attributes.extent += column->width * tree->graph->char_width;
    tree->rows_changed = true;
}

static int modify_column(uifTreeData *tree, uifTreeColumn *column, const uif_attr *attributes, int n) {
    int result = 1;
    for (const uif_attr &given : std::span(attributes, n)) {
        const int number = attr_value<int>(given);
        switch (given.id) {
        case attribute::visible:
            column->is_visible = number && column != &tree->default_column;
            break;
        case tree_attribute::title: {
            const auto title = attr_value<const wchar_t *>(given);
            column->title = title ? title : L"";
            break;
        }
        case tree_attribute::column_width:
            if (number >= 1) {
                column->width = number;
            } else {
                uif_warning(warning_type::error, "modify_tree_col: Bad width (%d)", number);
                result = 0;
            }
            break;
        case tree_attribute::justification:
            if (number >= justification::left && number <= justification::right) {
                column->justification = number;
            } else {
                uif_warning(warning_type::error, "modify_tree_col: Unsupported justification option %d\n", number);
                result = 0;
            }
            break;
        default:
            uif_warning(warning_type::error, "modify_tree_col: Unsupported attribute %%x%x\n", given.id);
        }
    }
    columns_changed(tree);
    return result;
}

int _uif_tree_col_create(uifTreeData *tree, const char *name, const uif_attr *attributes, int n) {
    uifTreeColumn *column = _uif_tree_col_find(tree, name);
    if (column == &tree->default_column) {
        uif_warning(warning_type::message, "_uif_tree_col_create: Modifying default TreeColumn");
    } else if (column) {
        uif_warning(warning_type::error, "_uif_tree_col_create: Column <%s> already exists", name);
        return 0;
    } else {
        column = tree->columns.emplace_back(std::make_unique<uifTreeColumn>(tree->default_column)).get();
        column->name = name;
        column->title.clear();
        column->is_visible = true;
    }
    return modify_column(tree, column, attributes, n);
}

static uifTreeColumn *find_column(uifTreeData *tree, const char *call, const char *name) {
    uifTreeColumn *const column = _uif_tree_col_find(tree, name);
    if (!column) uif_warning(warning_type::warning, "%s: Colunm <%s> not found", call, name);
    return column;
}

int _uif_tree_col_modify(uifTreeData *tree, const char *name, const uif_attr *attributes, int n) {
    uifTreeColumn *const column = find_column(tree, "_uif_tree_col_modify", name);
    return column ? modify_column(tree, column, attributes, n) : 0;
}

int _uif_tree_col_inquire(uifTreeData *tree, const char *name, const uif_attr *attributes, int n) {
    const uifTreeColumn *const column = find_column(tree, "_uif_tree_col_inquire", name);
    if (!column) return 0;
    for (const uif_attr &asked : std::span(attributes, n)) {
        switch (asked.id) {
        case attribute::visible:
            attr_answer<int>(asked, column->is_visible);
            break;
        case tree_attribute::title:
            attr_answer<const wchar_t *>(asked, column->title.empty() ? nullptr : column->title.c_str());
            break;
        case tree_attribute::column_width:
            attr_answer<int>(asked, column->width);
            break;
        case tree_attribute::justification:
            attr_answer<int>(asked, column->justification);
            break;
        default:
            uif_warning(warning_type::error, "_uif_tree_col_inquire: Unsupported attribute %%x%x\n", asked.id);
        }
    }
    return 1;
}

int _uif_tree_col_delete(uifTreeData *tree, const char *name) {
    const uifTreeColumn *const column = find_column(tree, "_uif_tree_col_delete", name);
    if (!column || column == &tree->default_column) return 0;
    for (uifGraphNode *node : tree->graph->nodes)
        if (node->tree_data)
            std::erase_if(node->tree_data->texts, [&](const uifTreeNode::text &text) { return text.column == column; });
    std::erase_if(tree->columns, [&](const auto &known) { return known.get() == column; });
    columns_changed(tree);
    return 1;
}

int _uif_tree_col_order(uifTreeData *tree, const char *const *names) {
    std::vector<const uifTreeColumn *> wanted;
    bool is_known = true;
    for (; names && *names; names++) {
        const uifTreeColumn *const column = _uif_tree_col_find(tree, *names);
        if (!column) uif_warning(warning_type::error, "_uif_tree_col_order: Column name <%s> not found", *names);
        is_known = is_known && column;
        wanted.push_back(column);
    }
    if (wanted.size() > tree->columns.size() + 1) {
        uif_warning(warning_type::error, "More columns in order array than in database");
        return 0;
    }
    if (!is_known) return 0;
    const auto place = [&](const auto &column) { return std::ranges::find(wanted, column.get()) - wanted.begin(); };
    std::ranges::stable_sort(tree->columns, {}, place);
    tree->rows_changed = true;
    return 1;
}

// The first attribute of each is its name. The values belong to the component's attribute.
void process_treecol_creation(uifTreeData *tree, uif_attr *const *definitions) {
    if (!tree->has_attributes) {
        uif_warning(warning_type::warning, "No attribute window: TreeColumn creation ignored");
        return;
    }
    for (const uif_attr *definition : xar_elements(definitions)) {
        const std::span<const uif_attr> attributes = xar_elements(definition);
        if (!attributes.empty())
            _uif_tree_col_create(tree, attr_value<const char *>(attributes[0]), attributes.data() + 1,
                                 static_cast<int>(attributes.size()) - 1);
    }
}

// --- the texts of nodes ---

void _uif_tree_attr_string_set(uifTreeData *tree, uifGraphNode *node, const uifTreeColumn *column,
                               const wchar_t *text) {
    if (!node->tree_data) node->tree_data = tree->node_records.take();
    std::vector<uifTreeNode::text> &texts = node->tree_data->texts;
    auto entry = std::ranges::find(texts, column, &uifTreeNode::text::column);
    if (entry == texts.end()) entry = texts.insert(entry, {column, L""});
    entry->text = text ? text : L"";
    if (tree->graph->is_deferred()) {
        tree->rows_changed = true;
    } else if (node->is_visible) {
        XpTreeEraseAttributes(node);
        XpTreeDrawAttributes(node);
    }
}

const std::wstring &_uif_tree_attr_string_get_by_col(const uifGraphNode *node, const uifTreeColumn *column) {
    static const std::wstring none;
    if (!node->tree_data) return none;
    const auto entry = std::ranges::find(node->tree_data->texts, column, &uifTreeNode::text::column);
    return entry == node->tree_data->texts.end() ? none : entry->text;
}
