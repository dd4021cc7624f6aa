/*
 * Turns a type and a name into the full name of an object's file. For a family member the file of
 * its generic is looked for, and the result is made from that path and the two parts of the name.
 * Two hooks take part in the lookup: one comes before every directory, the other between the
 * current directory and the object search list. For formats, the shared switch of the format
 * directories is on during the call and is put back afterwards.
 */
#include "files/search/model_search.h"

#include "base/function_registry.h"
#include "base/text_conversions.h"
#include "files/by_name/name_parts.h"
#include "files/search/family_members.h"
#include "files/search/file_search.h"
#include "files/search/object_search_list.h"
#include "files/search/search_components.h"
#include "files/search/wide_texts.h"
#include "files/vzo/object_types.h"

namespace {

constexpr int section_type = 11, format_type = 33;

// ".prt"; empty for an unknown type.
std::wstring extension_of(int type) {
    const std::wstring extension = object_extension(type);
    return extension.empty() ? extension : L"." + lower_case(extension);
}

// Formats are searched for in their own directories as well.
class format_search {
public:
    explicit format_search(int type) {
        if (type == format_type) set_format_search(1);
    }
    format_search(const format_search &) = delete;
    format_search &operator=(const format_search &) = delete;
    ~format_search() { set_format_search(usual); }

private:
    // Initialised before the constructor's body runs, so it holds the switch as it was before the
    // call, and each return of get_full_path_for_model restores that.
    const int usual = get_format_search();
};

bool ask_hook(const char *hook, int type, const wchar_t *name, wide_path *path, int *flag) {
    *flag = 0;
    const bool is_found = kov_call_as<model_finder>(hook)(type, name, path, flag);
    // A hook may have written the flag before it gave up; only one that finds the object hands its
    // flag on.
    if (!is_found) *flag = 0;
    return is_found;
}

bool find_model(int type, const wchar_t *name, wide_path *path, int *flag) {
    const std::wstring extension = extension_of(type);
    return ask_hook("search_remote_obj_n_pom_list", type, name, path, flag) ||
           (!extension.empty() && kov_perform_search(name, extension.c_str(), "CURRENT_DIR", *path)) ||
           ask_hook("vrdlinks_search", type, name, path, flag) || perform_search(type, name, *path);
}

} // namespace

int perform_search(int type, const wchar_t *name, wide_destination result) {
    const std::wstring extension = extension_of(type);
    if (extension.empty()) return 0;
    if (kov_perform_search(name, extension.c_str(), object_search_list(), result)) return 1;
    // With the section type the same test fails, so this goes one step deeper at most.
    return type == format_type && perform_search(section_type, name, result); // sections also serve as formats
}

int get_full_path_for_model(int type, const wchar_t *name, wide_destination result, int *flag) {
    const format_search formats(type);
    wide_path generic = L"", path = L"";
    const bool has_families = type == part_type || type == assembly_type;
    if (has_families && (get_gen_name(name, generic) != 0 || !*generic)) return 0;
    // "bolt<screw>" has the generic "screw" and is a member, so "screw" is looked for; a plain
    // "screw" is its own generic.
    const bool is_member = has_families && std::wcscmp(generic, name) != 0;

    int hook_flag = 0;
    const bool is_found = find_model(type, is_member ? generic : name, &path, &hook_flag);
    if (flag) *flag = hook_flag;
    if (!is_found || !is_member) return is_found && store_text(result, path);
    const wchar_t *member, *family;
    generic_parse_filename(name, nullptr, &member, &family, nullptr, nullptr);
    return name_family_member(path, member, family, result);
}
