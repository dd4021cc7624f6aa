#include "browser/documents/installed_files.h"

#include "base/language.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "browser/documents/paths.h"
#include "browser/documents/products.h"
#include "browser/documents/search_directories.h"
#include "browser/text/text_case.h"
#include "files/by_name/own_files.h"
#include "files/search/installation.h"
#include "files/system/system_info.h"

#include <cstdlib>
#include <vector>

const char *lmx_platform_name_by_id(int id) {
    static constexpr struct {
        int id;
        const char *name;
    } platforms[] = {
        {5, "APOLLO"}, {7, "DEC"},       {8, "HP300"}, {20, "HP700"},   {14, "IBM"},
        {16, "DG"},    {19, "SUN4_SOL"}, {23, "SGI"},  {26, "ALPHVMS"}, {24, "ALPHUNIX"},
    };
    for (const auto &platform : platforms)
        if (platform.id == id) return platform.name;
    return "";
}

// The languages in whose directories the program looks: its own, then the first one.
static std::vector<std::string> installed_languages() {
    std::vector<std::string> names = {lang_name_by_id(language_usascii)};
    if (get_language() != language_usascii) names.insert(names.begin(), lang_name_by_id(get_language()));
    return names;
}

// Looks in the current directory, then in these directories of the installation.
static std::FILE *open_installed_file(const std::string &name, const std::vector<std::string> &directories,
                                      wide_destination path) {
    std::FILE *stream = nullptr;
    const auto open_file = [&](const std::string &found) {
        if (!found.empty()) stream = fopen_own(to_wide(found.c_str()).c_str(), "r");
        if (stream) store_wide(path, found.c_str());
        return stream != nullptr;
    };
    if (open_file(find_file_in_dir(".", name))) return stream;
    const std::string installation = to_narrow(system_dir());
    for (const std::string &directory : directories)
        if (open_file(locate_file(installation, directory, name))) break;
    return stream;
}

static constexpr std::size_t most_path = 256; // what the callers' buffers hold

std::FILE *lmx_resource_search(const wchar_t *name, const wchar_t *extension, wchar_t *path, const char *, int,
                               wchar_t *) {
    std::vector<std::string> directories;
    for (const std::string &language : installed_languages())
        directories.push_back("text/" + language + "/resource");
    return open_installed_file(to_narrow(name) + to_narrow(extension), directories, {path, most_path});
}

std::FILE *lmx_message_search(const wchar_t *name, wchar_t *path) {
    const std::string platform = lmx_platform_name_by_id(get_platform());
    std::vector<std::string> directories;
    for (const std::string &language : installed_languages()) {
        const std::string messages = "text/" + language + "/messages";
        directories.push_back(platform + "/" + messages);
        directories.push_back(messages);
    }
    directories.push_back("text");
    return open_installed_file(to_narrow(name), directories, {path, most_path});
}

std::string get_fullhelp_dir() {
    const char *installation = std::getenv("KOV_DIRECTORY");
    if (!installation) return "";
    const std::string language = get_cur_lang();
    for (const std::string &below : {"FULLHELP/" + language, "fullhelp/" + in_lower_case(language)}) {
        std::string directory = dir_append_file(installation, below);
        if (kov_is_directory(directory.c_str())) return directory;
    }
    return "";
}

std::string get_fullhelp_list_file() {
    const std::string name = "hlpfiles.txt";
    if (doc_fexists_(name)) return name;
    const std::string directory = get_fullhelp_dir();
    if (directory.empty()) return "";
    const std::string path = dir_append_file(directory, name);
    return doc_fexists_(path) ? path : "";
}

std::string get_reference_list_file() {
    return doc_find_path("reflist.txt");
}
