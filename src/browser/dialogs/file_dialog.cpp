#include "browser/dialogs/file_dialog.h"

#include "base/text_conversions.h"
#include "browser/documents/paths.h"
#include "browser/text/wildcard.h"
#include "browser/windows/window.h"

#include <algorithm>
#include <filesystem>

static constexpr char dialog[] = "load_bookmark_window";

static struct {
    std::string directory;
    directory_contents contents;
    std::string filter = "*.bmk";
    file_taker done = nullptr;
} chosen;

bool list_directory(const std::string &directory, directory_contents &contents) {
    std::error_code error;
    std::filesystem::directory_iterator entries(directory, error);
    if (error) return false;
    contents = {};
    for (; entries != std::filesystem::directory_iterator(); entries.increment(error)) {
        if (error) break;
        std::error_code unknown;
        const auto status = entries->status(unknown);
        if (unknown || !std::filesystem::exists(status)) continue;
        const bool is_directory = std::filesystem::is_directory(status);
        (is_directory ? contents.directories : contents.files).push_back(entries->path().filename());
    }
    std::ranges::sort(contents.directories);
    std::ranges::sort(contents.files);
    contents.directories.insert(contents.directories.begin(), "..");
    return true;
}

static std::vector<std::wstring> wide_names(const std::vector<std::string> &names) {
    std::vector<std::wstring> wide;
    for (const std::string &name : names)
        wide.push_back(to_wide(name.c_str()));
    return wide;
}

static void fill_files() {
    std::vector<std::string> names;
    for (const std::string &name : chosen.contents.files)
        if (wildcard_match(name, chosen.filter)) names.push_back(name);
    set_list(dialog, "fil", wide_names(names));
}

// What can't be opened leaves the dialog as it is.
static void open_directory(const std::string &directory) {
    std::error_code error;
    const std::string path = std::filesystem::canonical(directory, error);
    if (error || !list_directory(path, chosen.contents))
        return show_error(message::directory_unreadable, to_wide(directory.c_str()).c_str());
    chosen.directory = path;
    set_list(dialog, "dir", wide_names(chosen.contents.directories));
    fill_files();
    set_field(dialog, "sel", to_wide(dir_append_file(path, "").c_str()));
}

static std::string selected_name(const char *list) {
    wchar_t **items = nullptr;
    return uif_list_get_selected_items(dialog, list, &items) == 1 ? to_narrow(items[0]) : "";
}

static void pick_directory() {
    const std::string name = selected_name("dir");
    if (!name.empty()) open_directory(dir_append_file(chosen.directory, name));
}

static void pick_file() {
    const std::string name = selected_name("fil");
    if (!name.empty()) set_field(dialog, "sel", to_wide(dir_append_file(chosen.directory, name).c_str()));
}

static void apply_filter() {
    chosen.filter = to_narrow(field_text(dialog, "filt").c_str());
    fill_files();
}

// A name without a directory is one of the directory that shows.
static std::string selected_path() {
    const std::string path = to_narrow(field_text(dialog, "sel").c_str());
    return path.empty() || path[0] == '/' ? path : dir_append_file(chosen.directory, path);
}

static void accept() {
    const std::string path = selected_path();
    std::error_code error;
    if (std::filesystem::is_directory(path, error))
        open_directory(path);
    else
        chosen.done(true, path);
}

static void cancel() {
    chosen.done(false, selected_path());
}

void lmx_file_select(const std::string &start, const std::string &filter, file_taker done) {
    static constexpr binding bindings[] = {
        {"dir", calls<pick_directory>, reason::select},
        {"fil", calls<pick_file>, reason::select},
        {"fil", calls<pick_file, accept>},
        {"filt", calls<apply_filter>},
        {"apply", calls<apply_filter>},
        {"sel", calls<accept>},
        {"ok", calls<accept>},
        {"cancel", calls<cancel>},
    };
    chosen.done = done;
    const auto is_standard = [](const std::string &pattern) { return pattern == "*.bmk" || pattern == "*.vol"; };
    if (is_standard(chosen.filter) || is_standard(filter)) chosen.filter = filter;

    show_dialog(dialog, "lmxldbmk", bindings);
    uif_set_selection_policy(dialog, "fil", selection_policy::single);
    set_field(dialog, "filt", to_wide(chosen.filter.c_str()));
    open_directory(".");
    if (start.empty()) return;
    set_field(dialog, "sel", to_wide(start.c_str()));
    accept();
}
