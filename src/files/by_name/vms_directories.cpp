#include "files/by_name/vms_directories.h"

#include "base/narrow_strings.h"
#include "base/text_conversions.h"

#include <algorithm>

namespace {

// "disk:[.a.b]", or "disk:[.a]b.DIR": the levels are "a.b".
struct vms_directory {
    std::string device, levels;
    bool has_brackets = false, is_relative = false;

    explicit vms_directory(std::string_view text) {
        const std::size_t close = text.rfind(']'), open = text.rfind('[', close);
        has_brackets = close != text.npos && open != text.npos;
        std::string_view inside = text, file;
        if (has_brackets) {
            device = text.substr(0, open);
            inside = text.substr(open + 1, close - open - 1);
            file = text.substr(close + 1);
            is_relative = inside.starts_with('.');
        }
        levels = has_brackets ? inside : without_type(inside);
        if (const std::string_view last = without_type(file); last.size() < file.size())
            (levels += '.') += last; // the file of a directory stands for the directory
        convert_to_lower(levels.c_str(), levels.data());
        levels.erase(0, levels.find_first_not_of(". "));
        levels.erase(levels.find_last_not_of(". ") + 1);
    }

    std::string in_brackets() const { return device + (is_relative ? "[." : "[") + levels + "]"; }

private:
    static std::string_view without_type(std::string_view file) {
        return file.substr(0, file.size() - (file.ends_with(".DIR") || file.ends_with(".dir") ? 4 : 0));
    }
};

} // namespace

int normalise_dir(narrow_destination result, const char *directory) {
    if (!directory) return -1;
    const vms_directory parsed(directory);
    return store_text(result, parsed.levels) ? static_cast<int>(parsed.levels.size()) : 0;
}

int vax_head_from_dir(const char *directory, narrow_destination result) {
    store_text(result, "");
    vms_directory parent(directory ? directory : "");
    if (!parent.has_brackets) return 0;
    if (std::ranges::count(parent.levels, '.') < 2) return 1;
    parent.levels.erase(parent.levels.rfind('.'));
    const std::size_t last = parent.levels.rfind('.');
    const std::string file = parent.levels.substr(last + 1) + ".DIR";
    parent.levels.erase(last);
    return store_text(result, parent.in_brackets() + file);
}

int vax_join_dirs(const char *first, const char *second, narrow_destination result) {
    vms_directory joined(first);
    const vms_directory below(second ? second : "");
    if (!joined.levels.empty() && !below.levels.empty()) joined.levels += '.';
    joined.levels += below.levels;
    return store_text(result, joined.in_brackets());
}

int vax_give_relative_path(const char *base, const char *directory, narrow_destination result) {
    const std::string above = vms_directory(base).levels, levels = vms_directory(directory).levels;
    if (levels == above) return store_text(result, "");
    if (!above.empty() && !levels.starts_with(above + ".")) return 0;
    return store_text(result, "[." + levels.substr(above.empty() ? 0 : above.size() + 1) + "]");
}

int vax_cat_path(const char *directory, const char *name, narrow_destination result) {
    const std::string text = directory ? directory : "";
    const vms_directory parsed(text);
    return store_text(result, (parsed.has_brackets ? parsed.in_brackets() : text) + name);
}

int convert_unix_dir_to_vms(narrow_destination result, const char *directory) {
    std::string text = directory;
    std::ranges::replace(text, '/', '.');
    vms_directory converted(text);
    converted.is_relative = *directory != '/';
    return store_text(result, text.empty() ? "" : converted.in_brackets());
}
