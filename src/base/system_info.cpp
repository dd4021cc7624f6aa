#include "base/system_info.h"

#include <cstdio>
#include <string>

namespace {

struct platform_row {
    int id;
    const char *name;
};

constexpr platform_row platform_table[] = {
    {1, "vax"},
    {2, ""},
    {3, "sun386"},
    {4, "nec"},
    {21, "nec_risc"},
    {5, "apollo"},
    {6, "sgi_elf1"},
    {7, "decstation"},
    {8, "hp300"},
    {9, "ibm_ps2"},
    {10, "ibm_rt"},
    {11, "tek"},
    {20, "hp700"},
    {12, "hp800"},
    {13, "mitsubishi"},
    {14, "ibm_rs6000"},
    {15, ""},
    {16, "dg"},
    {17, "i486"},
    {18, "sun3"},
    {platform_sun4_solaris, "sun4_solaris"},
    {22, "mips_risc"},
    {23, "sgi_elf2"},
    {25, "m88k"},
    {26, "alpha_vms"},
    {24, "alpha_unix"},
    {27, "alpha_nt"},
    {29, "i486_nt"},
    {28, "r4000_nt"},
    {30, "hitachi"},
    {32, "power_nt"},
};

// The markers before the texts let tools find them in the program file.
constexpr int marker_length = 9;
[[gnu::used]] const char datecode_text[] = "$#797307#9548";
[[gnu::used]] const char version_text[] = "$#797308#Version G-01-15";
constexpr int version_word_length = 8; // "Version "

struct {
    int id, stamp_id;
    std::string title;
} product;

int input_mode;
int trail_version;
nlo_hook installed_nlo_hook;
dcm_hook installed_dcm_hook;
int view_only_order_check;

} // namespace

int get_platform() {
    return platform_sun4_solaris;
}

const char *platform_name_by_id(int id) {
    for (const platform_row &row : platform_table)
        if (row.id == id) return row.name;
    return "";
}

const char *kov_get_datecode() {
    return datecode_text + marker_length;
}
const char *get_version_only_() {
    return version_text + marker_length + version_word_length;
}
const char *get_version_namenum_() {
    return version_text + marker_length;
}
const char *get_internal_version() {
    return get_version_only_();
}

int set_appl_info(int id, int stamp_id, const char *title) {
    product.id = id;
    product.stamp_id = stamp_id;
    product.title = title ? title : "";
    return id;
}
int product_id() {
    return product.id;
}
int product_stamp_id() {
    return product.stamp_id;
}
const char *product_title() {
    return product.title.c_str();
}

int set_input_mode(int mode) {
    return input_mode = mode;
}
int get_input_mode() {
    return input_mode;
}

int trl_set_input_version(int version) {
    return trail_version = version;
}
int trl_input_version() {
    return trail_version;
}
int trl_vers_is_less(int version) {
    return trail_version != 0 && trail_version < version;
}
int vers_ge_lt(int low, int high, int version) {
    return low <= version && version < high;
}
int trl_vers_ge_lt(int low, int high) {
    return vers_ge_lt(low, high, trail_version);
}

nlo_hook set_nlo_hook(nlo_hook function) {
    return installed_nlo_hook = function;
}
nlo_hook get_nlo_hook() {
    return installed_nlo_hook;
}
int call_nlo_hook(int, int a) {
    return installed_nlo_hook ? installed_nlo_hook(1, a) : 1;
}
dcm_hook set_dcm_hook(dcm_hook function) {
    return installed_dcm_hook = function;
}
dcm_hook get_dcm_hook() {
    return installed_dcm_hook;
}
int call_dcm_hook() {
    return installed_dcm_hook ? installed_dcm_hook(1) : 1;
}

int set_view_only_mode() {
    return 0;
}
int get_view_only_mode() {
    return 0;
}
int set_view_only_order_check(int value) {
    return view_only_order_check = value;
}

int qel_breakpoint(int value) {
    return value;
}
