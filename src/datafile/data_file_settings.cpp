#include "datafile/data_file_settings.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "datafile/data_file.h"
#include "files/compress/compressed_files.h"

#include <cstdlib>
#include <cstring>
#include <string>
#include <string_view>
#include <utility>

static int compact_default = 1, floating_default = 1;

int ugc_set_type_default(int compact) {
    return std::exchange(compact_default, compact);
}
int ugc_set_floating_default(int form) {
    return std::exchange(floating_default, form);
}

data_file_form take_default_form() {
    const int run_mode = get_run_mode();
    if (run_mode == decimal_data_files || run_mode == plain_data_files) floating_default = 0;
    if (run_mode == plain_data_files) compact_default = 0;
    return {std::exchange(compact_default, 1), std::exchange(floating_default, 1)};
}

static int current_version;

int set_ver_num(int version) {
    return current_version = version;
}
int get_ver_num() {
    return current_version;
}

static int forces_version;

int set_ugc_force_this_version(int flag) {
    return forces_version = flag;
}
int get_ugc_force_this_version() {
    return forces_version;
}

static constexpr char usual_version_string[] = "Kov/Lumidex data file, written by the documentation system Lumidex";
static_assert(std::string_view(usual_version_string).starts_with(data_file_notice.substr(1))); // behind the "#"
static std::string version_string = usual_version_string;

const char *set_ugc_version_string(const char *text) {
    constexpr std::size_t longest = 255;
    version_string = std::string_view(text).substr(0, longest);
    return version_string.c_str();
}
const char *get_ugc_version_string() {
    return version_string.c_str();
}

static wchar_t instance_path[257] = L"NULL";

void ugc_put_inst_path(const wchar_t *path) {
    cut_text<wchar_t>(instance_path, path);
}
const wchar_t *ugc_get_inst_path() {
    return instance_path;
}
bool has_inst_path() {
    return wstrcmp_s(instance_path, "NULL") != 0;
}

static int instance_flag;

int ugc_get_inst_flag() {
    return instance_flag;
}
void set_inst_flag(int flag) {
    instance_flag = flag;
}

static int writes_tail = 1;

int set_ugc_write_tail(int flag) {
    return std::exchange(writes_tail, flag);
}
int get_ugc_write_tail() {
    return writes_tail;
}

static int storage_error;

int get_top_level_storage_error() {
    return storage_error;
}
int set_top_level_storage_error() {
    return storage_error = 1;
}
int unset_top_level_storage_error() {
    return storage_error = 0;
}

static int loading_link_file;

int get_loading_link_file() {
    return loading_link_file;
}
int set_loading_link_file(int flag) {
    return loading_link_file = flag;
}

// Messages

static bool is_silenced() {
    if (user_run_mode()) return false;
    static const bool is_off = [] {
        const char *setting = std::getenv("UGC_DEBUG");
        return setting && (std::strcmp(setting, "FALSE") == 0 || std::strcmp(setting, "false") == 0);
    }();
    return is_off;
}

int ugc_error(const ugc_file *file, const char *text, const char *second_text) {
    if (is_silenced()) return 0;
    if (!second_text) second_text = "";
    if (file)
        kov_printf("UGC file  %ws(%d):%s %s\n", file->name.c_str(), file->line_counter, text, second_text);
    else
        kov_printf("UGC:%s %s\n", text, second_text);
    return 1;
}
