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
    std::vector<std::string> listed; // of its files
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

static void show_names(const char *list, const std::vector<std::string> &names) {
    std::vector<std::wstring> items;
    std::ranges::transform(names, std::back_inserter(items), readable_name);
    set_list(dialog, list, items);
}

static void fill_files() {
    chosen.listed.clear();
    for (const std::string &name : chosen.contents.files)
        if (wildcard_match(name, chosen.filter)) chosen.listed.push_back(name);
    show_names("fil", chosen.listed);
}

// What can't be opened leaves the dialog as it is.
static void open_directory(const std::string &directory) {
    std::error_code error;
    const std::string path = std::filesystem::canonical(directory, error);
    if (error || !list_directory(path, chosen.contents))
        return show_error(message::directory_unreadable, to_wide(directory.c_str()).c_str());
    chosen.directory = path;
    show_names("dir", chosen.contents.directories);
    fill_files();
    set_field(dialog, "sel", readable_name(dir_append_file(path, "")));
}

// Empty when nothing is selected.
static std::string selected_path(const char *list, const std::vector<std::string> &names) {
    const std::span<const int> selected = selected_items(dialog, list);
    const bool is_one = selected.size() == 1 && selected[0] < std::ssize(names);
    return is_one ? dir_append_file(chosen.directory, names[selected[0]]) : "";
}

static void pick_directory() {
    const std::string path = selected_path("dir", chosen.contents.directories);
    if (!path.empty()) open_directory(path);
}

static void pick_file() {
    const std::string path = selected_path("fil", chosen.listed);
    if (!path.empty()) set_field(dialog, "sel", readable_name(path));
}

static void apply_filter() {
    chosen.filter = to_narrow(field_text(dialog, "filt").c_str());
    fill_files();
}

// A name without a directory is one of the directory that shows. What is there keeps its name, however it reads.
static std::string written_path() {
    std::wstring name = field_text(dialog, "sel");
    const std::wstring directory = readable_name(dir_append_file(chosen.directory, ""));
    if (name.starts_with(directory))
        name.erase(0, directory.size());
    else if (name.empty() || name[0] == L'/')
        return to_narrow(name.c_str());
    const auto file = std::ranges::find(chosen.contents.files, name, readable_name);
    return dir_append_file(chosen.directory, file == chosen.contents.files.end() ? to_narrow(name.c_str()) : *file);
}

static void take(const std::string &path) {
    std::error_code error;
    if (std::filesystem::is_directory(path, error))
        open_directory(path);
    else
        chosen.done(true, path);
}

static void accept() {
    take(written_path());
}

static void cancel() {
    chosen.done(false, written_path());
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
    set_field(dialog, "sel", readable_name(start));
    take(start);
}
