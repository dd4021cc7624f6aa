/*
 * Lists objects by asking the application through the functions in bound, which may be null;
 * without them a folder just stays empty. Both scans go through the folder's filters type by type,
 * keep the names that fit its pattern, sort them all together and answer the folder's key as
 * title. The pick then runs the menu over such a list and has the application fill in a selection
 * for each marked link.
 */
#include "graphics/menus/selection/object_folders.h"

#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "base/name_patterns.h"
#include "files/search/wide_texts.h"
#include "files/vzo/object_types.h"
#include "graphics/commands.h"
#include "graphics/named_functions.h"

#include <algorithm>

namespace {

constexpr std::size_t longest_object_name = 39;

// Case doesn't count, and one fitting mask is enough: "bolt.prt" passes "*.asm,*.prt". No masks at
// all let everything through.
bool matches(const std::wstring &name, const std::wstring &masks) {
    const std::wstring text = upper_case(name);
    const auto fits = [&](const std::wstring &mask) { return kov_glob_match(mask.c_str(), text.c_str(), 0) != 0; };
    return masks.empty() || std::ranges::any_of(split_text(upper_case(masks), L','), fits);
}

// The pattern is tried on the whole name before it is cut for the menu, so a long name doesn't
// lose its extension too early.
void add_object(const file_folder &folder, const std::wstring &name, std::vector<list_entry> *entries) {
    if (matches(name, folder.pattern)) entries->push_back({name.substr(0, longest_object_name), {}, {}});
}

// Only models can be hidden from the user.
bool is_visible(int type, std::intptr_t list, int id) {
    constexpr int assembly = 1, part = 2, shows_hidden_models = 1126;
    if (type != part && type != assembly) return true;
    const std::intptr_t model = bound::get_name_list_ptr(list, id);
    // An id without a model is never shown. In run mode 1126 the second test is skipped, and
    // hidden models appear too.
    return model && (get_run_mode() == shows_hidden_models || !bound::is_model_invis_to_user(model));
}

// The session scan calls these without testing them again, so a new call there needs its pointer
// tested as well.
bool can_list_session() {
    return bound::get_list_name_by_type && bound::first_in_name_list && bound::next_in_name_list &&
           bound::get_name_list_sub_class_type && bound::get_name_list_name;
}

} // namespace

std::wstring scan_inmem_folder(file_folder &folder, std::vector<list_entry> *entries) {
    if (!can_list_session()) return folder.key;
    for (const object_filter &wanted : folder.filters) {
        const std::intptr_t list = bound::get_list_name_by_type(wanted.type, nullptr);
        // The application has no list for this type; the other types still get their turn.
        if (list == -1) continue;
        for (int id = bound::first_in_name_list(list); id != -1; id = bound::next_in_name_list(list, id)) {
            const wchar_t *const name = bound::get_name_list_name(list, id);
            if (!name || !*name || !is_visible(wanted.type, list, id)) continue;
            // The session knows names without extensions. The one of the type is added so that
            // masks such as "*.prt" can fit.
            if (passes_filter(bound::get_name_list_sub_class_type(list, id), wanted))
                add_object(folder, std::wstring(name) + L"." + object_extension(wanted.type), entries);
        }
    }
    std::ranges::sort(*entries, {}, &list_entry::key);
    return folder.key;
}

std::wstring scan_linkline_folder(file_folder &folder, std::vector<list_entry> *entries) {
    if (!bound::get_list_name_by_type || !bound::get_ll_obj_names_by_type) return folder.key;
    for (const object_filter &wanted : folder.filters) {
        if (bound::get_list_name_by_type(wanted.type, nullptr) == -1) continue;
        wchar_t(*names)[256] = nullptr;
        // The array must exist before the call, which gets its address and so may move it when it
        // grows.
        xar_alloc_or_resize(&names, 0, 5);
        const bool has_failed = bound::get_ll_obj_names_by_type(wanted.type, &names);
        for (const wchar_t *name : xar_elements(names))
            if (!has_failed) add_object(folder, name, entries);
        xar_free(&names);
        // After a failure none of this type's names are taken and no further type is asked, but
        // what earlier types gave is still sorted and shown. The array is freed before leaving.
        if (has_failed) break;
    }
    std::ranges::sort(*entries, {}, &list_entry::key);
    return folder.key;
}

int pick_from_linkline_folder(file_folder &folder, const char *menu, std::vector<file_selection> *chosen) {
    multiple_pick pick = list_of(folder, menu, *chosen);
    const int answer = menu_pick_mult(&pick);
    if (answer == pick_answer::quit || answer == no_exit_value) return pick_answer::quit;
    // The limit counts earlier selections too: with most 3 and two already chosen, only the first
    // marked entry is taken.
    for (std::size_t i = 0; i < pick.entries.size() && static_cast<int>(chosen->size()) < folder.most; i++) {
        if (!pick.marks[i] || !bound::set_sel_ll_obj_file_path) continue;
        file_selection selection{};
        // One link that the application can't resolve ends the whole selection.
        if (bound::set_sel_ll_obj_file_path(pick.entries[i].key.c_str(), &selection)) return pick_answer::quit;
        chosen->push_back(selection);
    }
    // Marks are collected before the user moves to another folder, so they aren't lost by it.
    return answer == pick_answer::other_folder ? answer : static_cast<int>(chosen->size());
}
