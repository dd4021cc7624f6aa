/*
 * Keeps three indexes from name to component, in which upper and lower case count as the same
 * letter, and one record of the last error that they all share. Components enter through
 * DbAddComponent and are looked up by name until DbDeleteComponent takes the entry out. The
 * indexes hold plain pointers, so removing an entry does not free the component. Lookups and
 * additions here report failure by their result and leave the error record alone; callers set it
 * through kovuif_datab_set_error, and it stays until the next call overwrites it.
 */
#include "base/formatter.h"
#include "base/narrow_strings.h"
#include "uif/components.h"
#include "uif/text_files.h"
#include "uif/warning.h"

#include <array>
#include <string>
#include <string_view>
#include <unordered_map>

namespace {

// The is_transparent marks here and in same_name let find take a string_view without building a
// std::string first.
struct name_hash {
    using is_transparent = void;
    std::size_t operator()(std::string_view name) const {
        std::size_t hash = 14695981039346656037u;
        // Letters are folded before they are mixed in because names that same_name calls equal
        // must have equal hashes, or find would look in the wrong bucket.
        for (const char letter : name)
            hash = (hash ^ static_cast<unsigned char>(uppercase(letter))) * 1099511628211u;
        return hash;
    }
};

struct same_name {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const {
        return a.size() == b.size() && upper_strncmp(a.data(), b.data(), static_cast<int>(a.size())) == 0;
    }
};

using name_index = std::unordered_map<std::string, uif_component *, name_hash, same_name>;

// Components outlive the end of main, so the databases do too.
name_index *database(int number) {
    static auto *const databases = new std::array<name_index, 3>;
    // Numbers outside 0 to 2 give null, which the Db functions turn into "not found" or 0.
    return number >= 0 && number < 3 ? &(*databases)[number] : nullptr;
}

struct {
    int code = db_error::none;
    int argument = -1;
} last_error;

// The error code is the index here, so the order of the texts must follow the values of db_error.
constexpr const char *error_texts[] = {
    "No error.",
    "Top-level already exists.",
    "Non-unique entity name.",
    "Resource name not unique.",
    "Named resource not found.",
    "Illegal resource type.",
    "Unexpected null pointer.",
    "Attempt to update component list.",
    "Circular reference.",
    "Unexpected instance.",
    "Warning: Component %s@%s cannot contain component %s@%s.",
    "Warning: Component %s@%s cannot contain other components (%s@%s).",
};

} // namespace

uif_component *DbFindComponent(int db, const char *name) {
    const name_index *const names = database(db);
    if (!names || !name) return nullptr;
    const auto found = names->find(std::string_view(name));
    return found == names->end() ? nullptr : found->second;
}

// The index is keyed by the component's own name, so a search by window_name has to walk all
// instances.
uif_component *find_window_by_trail_name(const char *name) {
    for (const auto &[own_name, window] : *database(component_db::instances))
        if (window->window_name && same_name()(window->window_name, name)) return window;
    return nullptr;
}

int DbAddComponent(int db, uif_component *component) {
    name_index *const names = database(db);
    if (!names) return 0;
    if (!component) {
        uif_warning(warning_type::warning, "%s%s", "Database: Request to add NULL component ", "received (ignored)");
        return 0;
    }
    if (!component->name || !*component->name) {
        uif_warning(warning_type::warning, "Database: Component name is NULL/zero length");
        return 0;
    }
    // try_emplace leaves an existing entry untouched, so the first component keeps the name: after
    // "Main", adding "MAIN" warns and answers 0.
    if (names->try_emplace(component->name, component).second) return 1;
    uif_warning(warning_type::warning, "Database: Component name <%s> has already been used", component->name);
    return 0;
}

int DbDeleteComponent(int db, const char *name) {
    name_index *const names = database(db);
    if (!names || !name) return 0;
    const auto found = names->find(std::string_view(name));
    if (found == names->end()) return 0;
    names->erase(found);
    return 1;
}

void ShowTrees() {
    for (int db = 0; db < 3; db++) {
        const name_index &names = *database(db);
        // Walks the buckets themselves, empty ones included, to show how evenly the names are
        // spread.
        for (std::size_t bucket = 0; bucket < names.bucket_count(); bucket++) {
            kov_fprintf(stderr, "\tShowTrees(): database(%d,%d)\n", db, bucket);
            int items = 0;
            for (auto entry = names.begin(bucket); entry != names.end(bucket); ++entry) {
                const uif_component *const component = entry->second;
                kov_fprintf(stderr, "\t\titem[%d], name <%s>, [%d] children\n", items++, component->name,
                            children_of(component).size());
            }
            kov_fprintf(stderr, "\tShowTrees(): %d items\n", items);
        }
    }
}

int kovuif_datab_set_error(int code, int argument) {
    last_error.argument = argument;
    return last_error.code = code;
}

// Either pointer may be null when the caller does not want that part. Reading does not clear the
// error.
int kovuif_resource_error_arg(int *argument, const char **message) {
    if (argument) *argument = last_error.argument;
    if (message) *message = error_texts[last_error.code];
    return last_error.code;
}

// The text comes from the last recorded error; the code given is just handed back, so a caller can
// report and return in one statement.
int uif_res_db_err(int code) {
    const char *text;
    kovuif_resource_error_arg(nullptr, &text);
    uif_warning(warning_type::warning, "Database reports error on line %d : %s.", get_line_num(), text);
    return code;
}
