#include "datafile/header/data_types.h"

#include <algorithm>
#include <cstring>
#include <iterator>

namespace {

// Where several rows share a code or an object type, the first one stands for it.
constexpr ugc_data_type data_types[] = {
    {"PART", 1, 2},
    {"ASSEMBLY", 2, 1},
    {"SECTION", 3, 16},
    {"DRAWING", 4, 4},
    {"LAYOUT", 5, 19},
    {"PROJECT", 6, 20},
    {"NEUTRAL", 7, -2},
    {"GROUP", 8, 27},
    {"DWGFORM", 9, 33},
    {"MFG_ASSEM", 10, 37},
    {"USER_SYMBOL", 11, -2},
    {"ECO", 12, -2},
    {"TOOL", 13, 47},
    {"MACHINE", 14, 48},
    {"LINESTYLE", 15, -2},
    {"XHATCH_STYLE", 18, -2},
    {"TOKEN", 16, -2},
    {"REPORT", 17, 98},
    {"GRAPH_REPORT", 19, 105},
    {"LIGHT", 20, -2},
    {"MARKUP", 22, 116},
    {"BASELINE", 21, -2},
    {"DIAGRAM", 23, 121},
    {"DRAFT", 24, 122},
    {"CADAM_DWG", 25, -2},
    {"INTERCH_DOMAIN", 26, 124},
    {"RAYREP", 27, -2},
    {"DRAW_TABLE", 28, 128},
    {"DRFT_TABLE", 28, 162},
    {"ECR", 30, -2},
    {"WORK_FLOW", 31, -2},
    {"SUB", 32, -2},
    {"PROJ_SCHEDULE", 33, -2},
    {"RELEASEFORM", 34, -2},
    {"FEM_POST_PROC", 36, -2},
    {"PDGS_PART", 37, -2},
    {"SAVE_WIN", 38, -2},
    {"INTEGR_PROJ", 39, 303},
    {"KOVR_FEAS", 40, -2},
    {"FEM_MESH", 41, -2},
    {"BACKUP_LOG", 42, -2},
    {"FEM_GEOM_ASSOC", 43, -2},
    {"SNAPSHOT", 44, 341},
    {"SAVE_SEARCH", 45, -2},
    {"SINFO", 46, -2},
    {"MVC_DEFINITION", 47, -2},
    {"MFG_TOOL_PATH", 49, 374},
    {"INST_PART", 50, 10017},
    {"INST_ASSEMBLY", 51, 10016},
    {"SIMPL_REP_ACCEL", 52, 309},
    {"LINKLINE", 53, -2},
};

constexpr const char *sub_classes[sub_class_count] = {
    "",        "BULK",    "INTRCH",      "SUBST_INTCHG", "FUNC_INTCHG", "REGEN_BACKUP",
    "REG_MFG", "SMT_MFG", "HARNESS_MFG", "MOLD",         "CAST",        "DIEFACE",
};

constexpr int no_object = -2;

template <class Matches> const ugc_data_type *first_row(Matches matches) {
    const auto row = std::find_if(std::begin(data_types), std::end(data_types), matches);
    return row == std::end(data_types) ? nullptr : row;
}

const ugc_data_type *row_of_code(int code) {
    return first_row([=](const ugc_data_type &row) { return row.code == code; });
}
const ugc_data_type *row_of_object(int type) {
    return first_row([=](const ugc_data_type &row) { return row.object_type == type && type != no_object; });
}
const ugc_data_type *row_of_text(const char *text) {
    return first_row(
        [=](const ugc_data_type &row) { return std::strncmp(text, row.name, std::strlen(row.name)) == 0; });
}

} // namespace

const char *find_dname(int code) {
    const ugc_data_type *row = row_of_code(code);
    return row ? row->name : nullptr;
}

int find_dtype(const char *text) {
    const ugc_data_type *row = row_of_text(text);
    return row ? row->code : 0;
}

const char *find_b_obj_name(int object_type) {
    const ugc_data_type *row = row_of_object(object_type);
    return row ? row->name : nullptr;
}

int find_b_obj_type(const char *text) {
    const ugc_data_type *row = row_of_text(text);
    return row ? row->object_type : -3;
}

int find_ugc_type_from_db_type(int object_type) {
    const ugc_data_type *row = row_of_object(object_type);
    return row ? row->code : -1;
}

const char *find_sub_class_name(int index) {
    return index >= 0 && index < sub_class_count ? sub_classes[index] : "";
}

int find_sub_class(const char *name) {
    if (!name || !*name) return -1;
    const auto is_name = [=](const char *sub_class) { return std::strcmp(sub_class, name) == 0; };
    const auto found = std::find_if(std::begin(sub_classes), std::end(sub_classes), is_name);
    return found == std::end(sub_classes) ? -1 : static_cast<int>(found - sub_classes);
}

bool has_instance_path(int data_type) {
    return data_type == ugc_part || data_type == ugc_assembly || data_type == ugc_instance_part ||
           data_type == ugc_instance_assembly;
}
