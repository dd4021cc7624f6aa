/*
 * Keeps the named places of the search in one hash table and gives out their directories. Setters
 * and getters go through get_search_component, which makes the table at need. A component of the
 * path array kind points through its extra to a path_array, whose count tells its state: -1 before
 * it is begun or after a release, else the number of entries. Text for such an array is split
 * where needed, and the directories that exist are appended.
 */
#include "files/search/search_components.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/hash_table.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/directories.h"
#include "files/search/path_forms.h"
#include "files/search/wide_texts.h"

// The table

namespace {

// The table holds pointers: it moves its items when it grows, and everybody keeps the texts of components.
hash_table *components;

constexpr int name_room = 32;

void trace_setting(const wchar_t *name, const wchar_t *text, bool is_set) {
    if (get_run_mode() != trace_searches) return;
    kov_printf("kov_search_component_set:\n");
    kov_printf(is_set ? "  %ws set to %ws\n" : "  %ws NOT set to %ws\n", name, text);
}

} // namespace

void kov_search_initialize() {
    if (!components)
        components = hash_initialize(sizeof(search_component *), 256, hash_wide_key, nullptr, name_room, 0);
}

search_component *get_search_component(const wchar_t *name, int create) {
    kov_search_initialize();
    void *item = hash_access_item(components, name, hash_wide_key, 0, create ? hash_find_or_create : hash_find);
    if (!item) return nullptr;
    auto &component = *static_cast<search_component **>(item);
    // A null pointer marks a slot that was only just added.
    if (!component) component = getmem_records<search_component>();
    return component;
}

search_component *kov_search_cmplx_component_set(const wchar_t *name, const wchar_t *text, int kind, void *extra) {
    search_component *component = get_search_component(name, 1);
    if (!text) text = L"";
    // Comes before the test for null, so that a failed setting is traced as well.
    trace_setting(name, text, component);
    if (!component) return nullptr;
    store_text<wchar_t>(component->text, text);
    component->kind = kind;
    // The former extra is replaced and not released, because it belongs to whoever set it.
    component->extra = extra;
    return component;
}

search_component *kov_search_component_set(const wchar_t *name, const wchar_t *text) {
    // This makes any component a plain directory again. A special kind, such as that of an object
    // library, has to be set after the text.
    return kov_search_cmplx_component_set(name, text, search_directory, nullptr);
}

const wchar_t *kov_search_get_path(const wchar_t *name) {
    search_component *component = get_search_component(name, 0);
    if (!component) return nullptr;
    // Fetched at each request, so a change of the working directory shows without setting the
    // component again.
    if (component->kind == search_current_directory) dir_get(component->text);
    return *component->text ? component->text : nullptr;
}

std::vector<std::wstring> search_list_components(const wchar_t *list) {
    return split_text(list, L',');
}

// Path arrays

namespace {

path_array *array_of(const search_component *component) {
    return component && component->kind == search_path_array ? static_cast<path_array *>(component->extra) : nullptr;
}

path_array *make_array(const wchar_t *name) {
    auto *array = getmem_records<path_array>();
    array->count = -1;
    kov_search_cmplx_component_set(name, L"", search_path_array, array);
    return array;
}

void begin_array(wide_path **directories, int *count) {
    if (*count != -1) return;
    *directories = xar_alloc<wide_path>(0, 20);
    *count = 0;
}

// False when there is no room. What is no directory needs none.
bool add_directory(const wchar_t *directory, wide_path **directories, int *count) {
    wide_path path;
    if (!kov_get_full_directory_spec(directory, path)) return true;
    if (xar_is_full(directories)) return false;
    xar_append(directories, 1, &path);
    ++*count;
    return true;
}

} // namespace

bool add_path_to_array(const wchar_t *text, wide_path **directories, int *count) {
    begin_array(directories, count);
    if (blankstr(text)) return true;
    // The whole text comes first: a directory whose name holds a blank or a comma is not taken
    // apart.
    if (kov_get_full_directory_spec(text, nullptr)) return add_directory(text, directories, count);
    wchar_t separator = L'\0';
    // The last mark that occurs wins, so ';' outranks ',' and ',' outranks the blank: "/a b;/c"
    // gives "/a b" and "/c".
    for (const wchar_t mark : {L' ', L',', L';'})
        if (std::wcschr(text, mark)) separator = mark;
    // Once false it stays false, but the later pieces are still tried, because add_directory
    // stands before the &&.
    bool has_room = true;
    for (std::wstring &piece : split_text(text, separator))
        if (const wchar_t *directory = extract_string(piece.data()); *directory)
            has_room = add_directory(directory, directories, count) && has_room;
    return has_room;
}

const wchar_t *kov_search_init_srch_array(const wchar_t *name, const narrow_path *directories) {
    if (!directories) return name;
    path_array *array = make_array(name);
    // Begun even when the list is empty, so that the count is 0 and not -1.
    begin_array(&array->directories, &array->count);
    // Each is one directory, whatever its name holds: a part of it would lead to a neighbour.
    for (; **directories; directories++)
        add_directory(to_wide(*directories).c_str(), &array->directories, &array->count);
    return name;
}

const wchar_t *add_to_search_path_array(const wchar_t *name, const wchar_t *directories) {
    // Only a component that is already a path array takes directories; the name comes back in
    // either case.
    if (path_array *array = array_of(get_search_component(name, 0)))
        add_path_to_array(directories, &array->directories, &array->count);
    return name;
}

int get_search_array(const wchar_t *name, wide_path **directories) {
    const search_component *component = get_search_component(name, 0);
    const path_array *array = array_of(component);
    *directories = array ? array->directories : nullptr;
    // This can be -1 too, for an array that has been released.
    if (array) return array->count;
    return !component ? -4 : component->kind != search_path_array ? -3 : -2;
}

bool is_search_array_path(const wchar_t *name, const wchar_t *path) {
    wide_path *directories;
    get_search_array(name, &directories);
    // Directories added here end with '/', so "/usr/lib/" doesn't take in "/usr/library/x".
    for (const wide_path &directory : xar_elements(directories))
        if (std::wstring_view(path).starts_with(directory)) return true;
    return false;
}

int put_search_array(const wchar_t *name, path_array *array) {
    search_component *component = get_search_component(name, 0);
    if (!component || component->kind != search_path_array) return 0;
    // A null array is accepted, and get_search_array then answers -2.
    component->extra = array;
    return 1;
}

int free_search_array(const wchar_t *name) {
    const search_component *component = get_search_component(name, 0);
    if (!component || component->kind != search_path_array) return 0;
    if (path_array *array = array_of(component)) {
        xar_free(&array->directories);
        // The record itself stays with the component, and -1 lets begin_array start afresh.
        array->count = -1;
    }
    return 1;
}
