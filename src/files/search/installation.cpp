#include "files/search/installation.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/search/path_forms.h"
#include "files/search/search_components.h"
#include "files/system/system_info.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/path_arithmetic.h"

#include <cstdlib>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace {

constexpr const wchar_t *application_name = L"APPLICATION_NAME", *system_directory = L"SYSTEM_DIRECTORY";
constexpr const char *default_application = "KOV";
constexpr int bad_request = 100, not_on_path = 4;

[[noreturn]] void end_without_installation() {
    std::fputs("system directory not found, (check configuration)\n", stderr);
    std::exit(4);
}

const char *installation_from_environment() {
    return std::getenv(get_system_variable_name());
}

void trace_start(const char *function) {
    if (get_run_mode() == trace_start_up) kov_printf("%s\n", function);
}

} // namespace

int set_application_name(const char *name) {
    kov_search_component_set(application_name, to_wide(name).c_str());
    if (const char *directory = installation_from_environment()) set_system_dir(directory);
    return 1;
}

void set_system_dir(const char *directory) {
    kov_search_component_set(system_directory, to_wide(directory).c_str());
}

const wchar_t *get_application_name_ws() {
    if (!kov_search_get_path(application_name)) set_application_name(default_application);
    return kov_search_get_path(application_name);
}

const char *get_application_name() {
    static std::string name;
    return (name = to_narrow(get_application_name_ws())).c_str();
}

const char *get_system_variable_name() {
    wide_path name;
    wcnvrt_to_upper(get_application_name_ws(), name);
    return kov_sprintf(nullptr, "%ws_DIRECTORY", name);
}

const wchar_t *system_dir() {
    if (!kov_search_get_path(system_directory)) set_application_name(default_application);
    const wchar_t *directory = kov_search_get_path(system_directory);
    if (!directory) end_without_installation();
    return directory;
}

bool lies_in(std::FILE *file, const wchar_t *directory) {
    namespace fs = std::filesystem;
    std::error_code error;
    const fs::path top = directory ? fs::canonical(to_narrow(directory), error) : fs::path();
    const fs::path path = fs::read_symlink("/proc/self/fd/" + std::to_string(fileno(file)), error);
    return !top.empty() && path.native().starts_with(top.native() + "/");
}

bool may_start_programs(std::FILE *file) {
    const int fd = fileno(file);
    if (fd < 0) return true; // a text in memory is the program's own
    struct stat status;
    return fstat(fd, &status) == 0 &&
           (status.st_uid == geteuid() || status.st_uid == 0 || lies_in(file, kov_search_get_path(system_directory)));
}

static std::wstring read_home_directory() {
    const char *home = std::getenv("HOME");
    wide_path directory;
    return home && get_general_path_format(to_wide(home).c_str(), directory) ? directory : L"";
}

const wchar_t *home_dir() {
    static const std::wstring home = read_home_directory();
    return home.c_str();
}

int Initialize_Core_system() {
    trace_start("Initialize_Core_system");
    return 1;
}

int Initialize_Toolkit_File_Man(const char *name, const char *directory) {
    trace_start("Initialize_Toolkit_File_Man");
    if (name) {
        set_application_name(name);
        if (!directory) directory = installation_from_environment();
        if (!directory) end_without_installation();
    }
    if (directory) set_system_dir(directory);
    kov_search_cmplx_component_set(L"CURRENT_DIR", L"", search_current_directory, nullptr);
    return 1;
}

// Programs

// A directory of the same name is no program.
static bool is_program(const KovFile *file) {
    char name[vzo_name_room];
    return vzo_is_local(file) == 1 && vzo_get_file_name(file, vzo_os_parts, name) == 0 && get_file_stat(name) == 2;
}

static bool parse_command(const char *command, KovFile *program) {
    if (vzo_parse_to_kov_file(program, command) != 0) return false;
    return program->obj_type != vzo_directory || parse_to_vzo(program, command) == 0;
}

static bool find_on_path(std::string_view directories, KovFile *program) {
    while (true) {
        const std::size_t end = directories.find(':');
        const std::string directory = end == 0 ? "./" : std::string(directories.substr(0, end)) + "/";
        if (vzo_put_path(program, directory.c_str()) == 0 && is_program(program)) return true;
        if (end == directories.npos) return false;
        directories.remove_prefix(end + 1);
    }
}

int kov_which(const char *command, narrow_destination result) {
    const char *directories = std::getenv("PATH");
    KovFile program;
    if (!directories || !command || !*command || !parse_command(command, &program)) return bad_request;
    if (!is_program(&program) && !find_on_path(directories, &program)) return not_on_path;
    return vzo_get_full_name(&program, result) == 0 ? 0 : bad_request;
}

int kov_resolve_symbolic_links(const char *path, narrow_destination result) {
    namespace fs = std::filesystem;
    constexpr int most_links = 40;
    if (!path || !result.text) return bad_request;
    fs::path name = path;
    std::error_code error;
    for (int links = 0; fs::is_symlink(name, error); links++) {
        const fs::path link = fs::read_symlink(name, error);
        if (error || links == most_links) return bad_request;
        const fs::path target = "." / name.parent_path() / link; // an absolute link replaces what stands before it
        name = fs::canonical(target.parent_path(), error) / target.filename();
        if (error) return bad_request;
    }
    return store_text(result, name.native()) ? 0 : bad_request;
}

int find_kov_directory_from_command(const char *command, narrow_destination result) {
    char program[vzo_name_room], target[vzo_name_room];
    KovFile file;
    const bool is_found = kov_which(command, program) == 0 && kov_resolve_symbolic_links(program, target) == 0 &&
                          parse_to_vzo(&file, target) == 0 && vzo_make_parent(&file, &file) == 0 &&
                          vzo_make_parent(&file, &file) == 0 && vzo_get_full_name(&file, result) == 0;
    return is_found ? 0 : bad_request;
}
