/*
 * Collects the full names of the files that fit a name or a pattern. Each exported function makes
 * one search object for its call, sends it through a list, a component or a directory, and hands
 * over the array that it has filled. A list falls apart into components, whose kind decides how
 * they are searched. Matches pass through add, so only files that the caller's test accepts are
 * counted, and with first_only is_done ends the search once there is one.
 */
#include "files/search/search_matches.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/function_registry.h"
#include "base/name_patterns.h"
#include "base/narrow_strings.h"
#include "base/pointer_lists.h"
#include "base/text_conversions.h"
#include "files/by_name/full_names.h"
#include "files/by_name/name_parts.h"
#include "files/search/family_members.h"
#include "files/search/object_library.h"
#include "files/search/path_forms.h"
#include "files/search/search_components.h"
#include "files/search/search_directories.h"
#include "files/search/wide_texts.h"
#include "files/system/io.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/object_types.h"

namespace {

// Whether directories hold the file under just this name, perhaps with a version behind it. Others may be meant in
// another notation or, with a digit at the end, ask for a version.
bool is_plain_name(std::string_view name) {
    const auto is_digit = [](char ch) { return ch >= '0' && ch <= '9'; };
    // "bolt.prt" is plain, while "bolt.prt.3" and "bolt2" end in a digit and are not. The test for
    // an empty name comes first because back() needs a character.
    return !name.empty() && !is_digit(name.back()) && std::ranges::all_of(name, [=](char ch) {
        return is_digit(ch) || (lowercase(ch) >= 'a' && lowercase(ch) <= 'z') || ch == '-' || ch == '.' || ch == '_';
    });
}

// One search: what it is for, and what it has found so far.
class search {
public:
    search(const wchar_t *name, int only_first, const file_test &test = is_any_file)
        : wanted(name), narrow_name(to_narrow(name)), has_plain_name(is_plain_name(narrow_name)),
          first_only(only_first), is_usable(test) {}

    void look_in_list(const wchar_t *list);
    void look_in_component(const wchar_t *name);
    void look_in_directory(const wchar_t *directory);

    int count() const { return xar_count_func(&matches); }

    // The array belongs to the caller from here on; the class has no destructor that would release
    // it.
    wchar_t **take_matches(int *number) {
        *number = count();
        return matches;
    }

private:
    bool is_done() const { return first_only && count() > 0; }
    void add(const wchar_t *path) {
        if (is_usable(path)) add_match(path, &matches);
    }

    void look_in_nested_list(const search_component *component);
    void look_in_array(const wchar_t *name);
    void look_in_baseline();
    void look_in_library(const wchar_t *directory);
    bool is_missing_in(const wchar_t *directory) const;
    void look_for_fitting_names(const wchar_t *directory);
    void look_for_family(const wchar_t *directory);

    const std::wstring wanted;
    // Declared before has_plain_name, which the constructor computes from it: members are
    // initialized in the order of their declaration.
    const std::string narrow_name;
    const bool has_plain_name;
    const int first_only;
    const file_test is_usable;
    wchar_t **matches = nullptr;
    std::vector<const search_component *> searched_lists; // lists may hold each other
};

void search::look_in_list(const wchar_t *list) {
    for (const std::wstring &component : search_list_components(list)) {
        look_in_component(component.c_str());
        if (is_done()) return;
    }
}

void search::look_in_component(const wchar_t *name) {
    const search_component *component = get_search_component(name, 0);
    if (!component) return;
    // The index that the first match of this component will get, for the trace below. With 2
    // matches before and 5 after, matches[2] is printed.
    const int before = count();
    switch (component->kind) {
    case search_current_directory:
        kov_search_get_path(name); // notes where it is now
        [[fallthrough]];
    case search_directory:
        look_in_directory(component->text);
        look_for_family(component->text);
        break;
    case search_nothing:
        break;
    case search_nested_list:
        look_in_nested_list(component);
        break;
    case search_path_array:
        look_in_array(name);
        break;
    case search_project_baseline:
        look_in_baseline();
        break;
    case search_object_library:
        look_in_library(component->text);
        break;
    default:
        kov_printf("kov_search_component_matches: bad component flag.\n");
    }
    if (count() == before || get_run_mode() != trace_searches) return;
    kov_printf("kov_search_component_matches:\n");
    kov_printf("  FOUND %ws\n  IN %ws\n", matches[before], name);
}

void search::look_in_nested_list(const search_component *component) {
    // A list is noted before it is entered and never taken off again, so lists that hold each
    // other can't recurse forever, and one that is reached twice is searched once.
    if (!component->extra || std::ranges::count(searched_lists, component)) return;
    searched_lists.push_back(component);
    look_in_list(static_cast<const wchar_t *>(component->extra));
}

void search::look_in_array(const wchar_t *name) {
    wide_path *directories;
    get_search_array(name, &directories);
    for (const wide_path &entry : xar_elements(directories)) {
        // The usual entries are absolute. Should one have gone, nothing will be found in it.
        wide_path directory;
        if (*entry == L'/')
            store_text<wchar_t>(directory, entry);
        else if (!kov_get_full_directory_spec(entry, directory))
            continue;
        look_in_directory(directory);
        look_for_family(directory);
        // look_in_list asks only after a whole component, so an array has to stop by itself
        // between its directories.
        if (is_done()) return;
    }
}

void search::look_in_baseline() {
    wide_path path = L"";
    const bool is_found = kov_call_as<baseline_finder>("proj_search_baseline")(wanted.c_str(), &path);
    if (is_found) add(path);
}

void search::look_in_library(const wchar_t *directory) {
    KovFile library, file;
    int is_found;
    char path[vzo_name_room];
    // parse_directory answers true on success, the vzo functions 0. The first failure ends the
    // chain, and nothing is added. The library is asked for the name in lower case.
    if (parse_directory(directory, &library) &&
        parse_to_vzo(&file, to_narrow(lower_case(wanted).c_str()).c_str()) == 0 &&
        vzo_search_obj_library_match(&library, &file, &is_found) == 0 && vzo_get_full_name(&file, path) == 0)
        add(to_wide(path).c_str());
}

// Most directories of a list don't hold the file, and their names tell it before a full name is put together and taken
// apart again.
bool search::is_missing_in(const wchar_t *directory) const {
    if (!has_plain_name) return false;
    const auto names = read_names_in(to_narrow(directory), directory_trust::as_set);
    // Without a listing the answer is false, and look_in_directory finds out the long way. True
    // needs a listing that has no version of the name.
    return names && !names->highest_version(narrow_name, false);
}

void search::look_in_directory(const wchar_t *directory) {
    if (kov_is_glob_pattern(wanted.c_str())) return look_for_fitting_names(directory);
    if (is_missing_in(directory)) return;
    wide_path path, found;
    // The name is completed to a path, find_version turns this into the name of one version, and
    // is_regular keeps out directories and the like. With versions 1 and 3 on disk, "bolt.prt"
    // adds only version 3.
    if (kov_cat_full_path_name(nullptr, nullptr, directory, wanted.c_str(), 0, path) && find_version(path, found) &&
        is_regular(to_narrow(found).c_str()))
        add(found);
}

void search::look_for_fitting_names(const wchar_t *directory) {
    const std::wstring upper = upper_case(wanted);
    const auto names = names_in_directory(directory);
    if (!names) return;
    for (const std::string_view entry : names->all()) {
        const std::wstring name = to_wide(entry.data());
        // The pattern is tried as given and in capitals, so "bolt*" takes BOLT.PRT too, while
        // "BOLT*" gets no second try in small letters.
        if (!kov_glob_match(wanted.c_str(), name.c_str(), 0) && !kov_glob_match(upper.c_str(), name.c_str(), 0))
            continue;
        wide_path path;
        if (kov_cat_full_path_name(nullptr, nullptr, directory, name.c_str(), 0, path)) add(path);
        if (is_done()) return;
    }
}

void search::look_for_family(const wchar_t *directory) {
    const wchar_t *name, *extension;
    // A file of its own comes before a family member: with first_only, this step is left out once
    // look_in_directory has found something.
    if (!kov_is_bound("find_file_fam_name") || is_done() ||
        generic_parse_filename(wanted.c_str(), nullptr, nullptr, &name, &extension, nullptr) != 0 || !name ||
        !extension)
        return;
    const int type = ext_to_type(extension);
    if (type != part_type && type != assembly_type) return;

    const std::wstring member = name, ending = extension; // the hook may parse names as well
    wide_path family = L"", path;
    const std::intptr_t status =
        kov_call_as<family_finder>("find_file_fam_name")(directory, member.c_str(), &family, type);
    // The hook has two ways to say no: a status other than 0, or a family left empty as it was set
    // above.
    if (status != 0 || !*family) return;
    // This search is for the file of the family, say "bolts.prt" for the member "bolt_m6.prt". It
    // accepts any file; the caller's test sees only the member's path, which goes to add below.
    search file((family + (L"." + ending)).c_str(), true);
    file.look_in_directory(directory);
    if (file.count() > 0 && name_family_member(file.matches[0], member.c_str(), family, path)) add(path);
    // Nobody takes these matches over, so they are released here, after matches[0] has been used.
    xar_pblock_free(&file.matches);
}

} // namespace

wchar_t **kov_search_find_matches(const wchar_t *list, const wchar_t *name, int *count, int first_only) {
    search files(name, first_only);
    files.look_in_list(list);
    return files.take_matches(count);
}

wchar_t **kov_search_component_matches(const wchar_t *component, const wchar_t *name, int *count, int first_only) {
    search files(name, first_only);
    files.look_in_component(component);
    return files.take_matches(count);
}

wchar_t **kov_search_dir_matches(const wchar_t *directory, const wchar_t *name, int *count, int first_only) {
    search files(name, first_only);
    files.look_in_directory(directory);
    return files.take_matches(count);
}

wchar_t **find_usable_matches(const wchar_t *list, const wchar_t *name, const file_test &is_usable) {
    search files(name, true, is_usable);
    files.look_in_list(list);
    int count;
    return files.take_matches(&count);
}
