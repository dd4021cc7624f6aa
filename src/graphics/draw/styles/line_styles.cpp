/*
 * Keeps the line styles in a fixed table of slots, and apart from it a list of pairs that leads
 * from the reference ids callers use to those slots. kov_load_std_linestyles has to run first: it
 * empties both and fills in the standard styles. Later styles are built as a copy, checked, and
 * handed to load_linestyle, which computes their segments and frees what the slot held before.
 * Lookups by name search the table up to highest_slot, while lookups by id go through the pairs.
 */
#include "graphics/draw/styles/line_styles.h"

#include "base/memory_blocks.h"
#include "base/text_conversions.h"
#include "graphics/draw/context.h"
#include "graphics/draw/styles/dashing.h"
#include "graphics/draw_context.h"
#include "graphics/messages.h"
#include "graphics/window_calls.h"
#include "graphics/windows.h"

#include <algorithm>
#include <cmath>
#include <cwchar>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace {

constexpr int standard_styles = 11;
// A dash must be longer than this, and two pattern lengths that differ by no more count as equal.
constexpr double least_dash = 1e-9;

// A reference occurs in one pair at most, but a slot may have several: the solid line answers to 0
// and to user_solid_line.
struct reference_pair {
    int slot, reference;
};

linestyle table[line_style_slots]; // a style without a name is a free slot
std::wstring file_names[line_style_slots];
std::vector<reference_pair> references;
// The last slot that searches look at, itself included. It never falls below first_free_slot, so
// the standard styles are always covered.
int highest_slot = first_free_slot;

struct standard_style {
    const wchar_t *name;
    std::vector<double> dashes;
    double offset = 0, end_offset = 0;
    int adaptive_mask = 0;
};

// The position of an entry becomes both its slot and its reference id, so the order matters.
// Offsets are distances within the pattern: in CTRLFONT_S_L 1.9 is the middle of the first dash of
// 3.8, and 19.0 = 3.8 + 3.8 + 11.4 is the end of the third part.
const standard_style standards[standard_styles] = {
    {L"SOLIDFONT", {}},
    {L"DOTFONT", {1.0, 3.0}},
    {L"CTRLFONT", {3.8, 3.8, 11.4, 3.8}},
    {L"PHANTOMFONT", {10.0, 3.0, 1.0, 2.0, 1.0, 3.0}},
    {L"DASHFONT", {11.4, 11.4}},
    {L"CTRLFONT_S_L", {3.8, 3.8, 11.4, 3.8}, 1.9, 19.0, 4},
    {L"CTRLFONT_L_L", {3.8, 3.8, 11.4, 3.8}, 7.6, 19.0, 4},
    {L"CTRLFONT_S_S", {3.8, 3.8, 11.4, 3.8}, 1.9, 1.9, 4},
    {L"DASHFONT_S_S", {11.4, 11.4}, 5.7, 5.7, -1},
    {L"PHANTOMFONT_S_S", {10.0, 3.0, 1.0, 2.0, 1.0, 3.0}, 5.0, 5.0, -1},
    {L"CTRLFONT_MID_L", {11.4, 3.8, 3.8, 3.8}, 5.7, 5.7, -1},
};

bool is_same_name(const wchar_t *a, const wchar_t *b) {
    return ::wcscasecmp(a, b) == 0;
}

// Makes a block that relmem can release, as free_style will do. Without dashes it is null.
double *copy_dashes(const double *dashes, int count) {
    if (count <= 0) return nullptr;
    double *const copy = getmem_records<double>(count);
    std::copy_n(dashes, count, copy);
    return copy;
}

// Clearing the record empties its name, and that is what makes the slot free again.
void free_style(linestyle &style) {
    relmem(&style.dashes);
    relmem(&style.segments);
    style = {};
}

void load_standard_style(int slot) {
    const standard_style &standard = standards[slot];
    linestyle style = {};
    std::wcscpy(style.name, standard.name);
    style.dash_count = static_cast<int>(standard.dashes.size());
    // The table frees the dashes it holds, so it must get a copy and not the vector's own storage.
    style.dashes = copy_dashes(standard.dashes.data(), style.dash_count);
    style.definition = style.dash_count ? on_off_dashes : solid_line;
    style.cap_style = 1;
    style.join_style = 2;
    style.fill_rule = 1;
    style.dash_offset = standard.offset;
    style.dash_end_offset = standard.end_offset;
    style.adaptive_mask = standard.adaptive_mask;
    load_linestyle(&style, slot);
    // Finds the style by its name, so it must come after the style is in the table.
    assign_line_style_ref_id(standard.name, slot);
}

// Names that are too long to be kept whole may agree, so a new style is known by its slot.
int assign_slot(int slot, int reference) {
    if (references.size() >= line_style_slots) return 65;
    bool is_known = false;
    // A known reference is pointed to the new slot instead of getting a second pair, as the lookup
    // would stop at the first.
    for (reference_pair &pair : references) {
        if (pair.reference != reference) continue;
        pair.slot = slot;
        is_known = true;
    }
    if (!is_known) references.push_back({slot, reference});
    return 0;
}

double sum_of_dashes(const linestyle &style) {
    double sum = 0;
    for (const double dash : std::span(style.dashes, style.dash_count))
        sum += dash;
    return sum;
}

// Offsets grow along with the dashes, so they stay at the same place in the pattern. A factor of 2
// turns the dashes 3.8, 3.8, 11.4, 3.8 with offset 1.9 into 7.6, 7.6, 22.8, 7.6 with offset 3.8.
// The segments depend on both and are computed anew.
void scale(linestyle &style, double factor) {
    style.dash_offset *= factor;
    style.dash_end_offset *= factor;
    for (double &dash : std::span(style.dashes, style.dash_count))
        dash *= factor;
    compute_linestyle_seg_info(&style);
    invalidate_line_style();
}

template <class T> void take(T &field, const T *change) {
    if (change) field = *change;
}

// What is wrong with a style whose dashes stand in the changes, if they are given there.
bool is_sound(const linestyle &style, const double *given) {
    if (style.definition < solid_line || style.definition > alternating_dashes) return false;
    // NaN fails both comparisons and is refused like a negative offset.
    if (!(style.dash_offset >= 0 && style.dash_end_offset >= 0)) return false;
    if (style.dash_count < 0 || style.dash_count > most_dashes) return false;
    // Definition and count have to change together: turning a dashed style into a solid line also
    // takes a count of 0.
    if ((style.dash_count > 0) != (style.definition != solid_line)) return false;
    if (given && style.dash_count == 0) return false;
    if (style.apply_scale != 0 && style.apply_scale != 1) return false;
    // Given dashes will replace the style's own, so they are the ones to check.
    const double *const dashes = given ? given : style.dashes;
    return style.dash_count == 0 ||
           (dashes && std::all_of(dashes, dashes + style.dash_count, [](double dash) { return dash > least_dash; }));
}

} // namespace

int kov_load_std_linestyles() {
    references.clear();
    std::ranges::fill(file_names, L"");
    for (linestyle &style : table)
        free_style(style);
    highest_slot = first_free_slot;
    for (int slot = 0; slot < standard_styles; ++slot)
        load_standard_style(slot);
    // A second id for slot 0. As the pair with reference 0 was added earlier, get_ref_id still
    // answers 0 for this slot.
    assign_line_style_ref_id(standards[SOLIDFONT].name, user_solid_line);
    return 4;
}

// Works on a copy, so the caller's record gets neither the id nor the segments. After the call its
// dashes belong to the slot and must not be freed by the caller.
void load_linestyle(linestyle *style, int slot) {
    linestyle installed = *style;
    installed.id = slot;
    // A style copied from the table still points to the segments of its origin. Keeping that
    // pointer would leave two slots with one block, or a slot with a block that is freed below.
    installed.segments = nullptr;
    compute_linestyle_seg_info(&installed);
    linestyle previous = std::exchange(table[slot], installed);
    // When a slot is loaded again with the very dashes it holds, they must survive the release of
    // the old style.
    if (previous.dashes == installed.dashes) previous.dashes = nullptr;
    free_style(previous);
    invalidate_line_style();
}

const linestyle *get_linestyle_in_slot(int slot) {
    return &table[slot];
}

// The slot is not reserved: until load_linestyle puts a named style there, the next call returns
// the same one. highest_slot rises already here, so that searches will reach the new style; a slot
// that stays empty is skipped by them.
int get_next_linestyle_table_slot() {
    for (int slot = first_free_slot; slot < line_style_slots; ++slot) {
        if (table[slot].name[0]) continue;
        highest_slot = std::max(highest_slot, slot);
        return slot;
    }
    return -1;
}

int linestyle_is_loaded(const wchar_t *name, int *slot) {
    for (int i = 0; i <= highest_slot; ++i) {
        if (!table[i].name[0] || !is_same_name(table[i].name, name)) continue;
        if (slot) *slot = i;
        return 1;
    }
    return 0;
}

int linestyle_is_predefined(const wchar_t *name, int *slot) {
    int found;
    if (!linestyle_is_loaded(name, &found) || found >= first_free_slot) return 0;
    if (slot) *slot = found;
    return 1;
}

linestyle *get_linestyle_structure(int reference) {
    int slot;
    get_physical_id(reference, &slot);
    return slot < 0 ? nullptr : &table[slot];
}

// The name lies in the table itself, so it changes with the slot.
const wchar_t *get_line_style_name(int reference) {
    const linestyle *const style = get_linestyle_structure(reference);
    return style ? style->name : nullptr;
}

int is_system_defined_line_font(int reference) {
    return reference >= 0 && reference < standard_styles;
}
// Counts from first_free_slot: 20 gives 0 and 25 gives 5. Standard styles have no such number and
// give -1.
int get_font_user_id(int reference) {
    return is_system_defined_line_font(reference) ? -1 : reference - first_free_slot;
}

// Returns the reference unchanged, known or not. Whether it is known shows in the slot, which is
// -1 if not.
int get_physical_id(int reference, int *slot) {
    const auto found = std::ranges::find(references, reference, &reference_pair::reference);
    *slot = found == references.end() ? -1 : found->slot;
    return reference;
}

// Leaves the reference untouched when the slot has none, which is why callers set it to -1
// beforehand.
int get_ref_id(int slot, int *reference) {
    const auto found = std::ranges::find(references, slot, &reference_pair::slot);
    if (found == references.end()) return 0;
    *reference = found->reference;
    return 1;
}

int assign_line_style_ref_id(const wchar_t *name, int reference) {
    int slot;
    return linestyle_is_loaded(name, &slot) ? assign_slot(slot, reference) : 4;
}

// -1 stands for an unknown name, and also for a loaded style that has no reference id yet.
int linestyle_ref_id_from_name(const wchar_t *name) {
    int slot, reference = -1;
    if (linestyle_is_loaded(name, &slot)) get_ref_id(slot, &reference);
    return reference;
}

int clear_all_ref_ids() {
    // The pairs of the standard styles were added first, so cutting the list to 11 keeps them. The
    // pair for user_solid_line was the twelfth and goes as well; the last line adds it again.
    if (references.size() > standard_styles) references.resize(standard_styles);
    for (int slot = first_free_slot; slot <= highest_slot; ++slot) {
        free_style(table[slot]);
        file_names[slot].clear();
    }
    highest_slot = first_free_slot;
    return assign_line_style_ref_id(standards[SOLIDFONT].name, user_solid_line);
}

// Both lists live in static vectors and hold until the next call. A style without a reference id
// is listed with -1. The names have one entry more than the ids, the closing null.
void inquire_loaded_linestyles(const wchar_t *const **names, const int **ids) {
    static std::vector<const wchar_t *> loaded_names;
    static std::vector<int> loaded_ids;
    if (!names || !ids) return;
    loaded_names.clear();
    loaded_ids.clear();
    for (int slot = 0; slot <= highest_slot; ++slot) {
        if (!table[slot].name[0]) continue;
        int reference = -1;
        get_ref_id(slot, &reference);
        loaded_names.push_back(table[slot].name);
        loaded_ids.push_back(reference);
    }
    loaded_names.push_back(nullptr);
    *names = loaded_names.data();
    *ids = loaded_ids.data();
}

void set_linestyle_file_name(int slot, const wchar_t *name) {
    file_names[slot] = name;
}
int is_linestyle_file_loaded(const wchar_t *name, int *slot) {
    const auto found =
        std::ranges::find_if(file_names, [=](const std::wstring &file) { return is_same_name(file.c_str(), name); });
    // Slots not loaded from a file have an empty file name, so an empty name would match one of
    // them and is refused.
    if (!*name || found == std::end(file_names)) return 0;
    if (slot) *slot = static_cast<int>(found - file_names);
    return 1;
}

// Copies the pointers, not what they point to: dashes and segments still belong to the source and
// must not be freed through the copy.
void copy_linestyle_info(const linestyle *from, linestyle *to) {
    *to = *from;
}

const wchar_t *line_definition_text(int definition) {
    // Indexed by the definition, so the texts must keep the order of its values.
    constexpr const wchar_t *texts[] = {L"SOLID LINE", L"ON/OFF DASHES", L"ALTERNATING DASHES"};
    return definition >= solid_line && definition <= alternating_dashes ? texts[definition] : nullptr;
}

// The words name the one value of cap, join and fill that is supported; another value gives an
// empty word, which build_linestyle_info would refuse. The pointers lead into the style and hold
// as long as its slot is unchanged.
int get_line_style_info(int reference, line_style_info *info) {
    const linestyle *const style = get_linestyle_structure(reference);
    if (!style) return 0;
    *info = {.name = style->name,
             .definition = line_definition_text(style->definition),
             .cap_style = style->cap_style == 1 ? L"CAP BUTT" : L"",
             .join_style = style->join_style == 2 ? L"JOIN ROUND" : L"",
             .fill_style = style->fill_style == 0 ? L"FILLSOLID" : L"",
             .fill_rule = style->fill_rule == 1 ? L"WINDINGRULE" : L"",
             .apply_scale = style->apply_scale ? L"TRUE" : L"FALSE",
             .dash_offset = style->dash_offset,
             .dash_end_offset = style->dash_end_offset,
             .length = style->segments->length,
             .dash_count = style->dash_count,
             .adaptive_mask = style->adaptive_mask,
             .dashes = style->dashes};
    return 1;
}

// Equal ids change a style in place, where the name may be left out; otherwise a new style is made
// from the source and needs a name.
int kov_modify_line_style(int source, int reference, const wchar_t *name, const line_style_changes &changes) {
    const bool in_place = source == reference, has_name = name && *name;
    if (!in_place && !has_name) return user_solid_line;
    const linestyle *const original = get_linestyle_structure(source);
    int owner; // of the name
    // A name is used once. If another style has it, that style's id is returned and no change is
    // made; an in-place change may repeat the style's own name.
    if (has_name && linestyle_is_loaded(name, &owner) && !(in_place && original == &table[owner]))
        return linestyle_ref_id_from_name(name);
    if (!original) return user_solid_line;
    linestyle style = *original;
    take(style.definition, changes.definition);
    take(style.dash_offset, changes.dash_offset);
    take(style.dash_count, changes.dash_count);
    take(style.apply_scale, changes.apply_scale);
    take(style.adaptive_mask, changes.adaptive_mask);
    take(style.dash_end_offset, changes.dash_end_offset);
    if (has_name) {
        std::wcsncpy(style.name, name, std::size(style.name) - 1);
        style.name[std::size(style.name) - 1] = 0;
    }
    // The dashes that stay must be enough for a count that grows.
    const bool lacks_dashes = !changes.dashes && style.dash_count > original->dash_count;
    if (lacks_dashes || !is_sound(style, changes.dashes)) {
        msg_put("invalid line style modify %s", to_narrow(style.name).c_str());
        return user_solid_line;
    }
    const int slot = in_place ? original->id : get_next_linestyle_table_slot();
    if (slot < 0) return user_solid_line;
    // Copied even if the dashes stay the same. In place, load_linestyle frees the old ones; for a
    // new style, two slots would otherwise share one block.
    style.dashes = copy_dashes(changes.dashes ? changes.dashes : original->dashes, style.dash_count);
    if (graph_window *const window = get_current_window_address())
        window->functions.check_line_style_support(window, &style);
    load_linestyle(&style, slot);
    assign_slot(slot, reference);
    return reference;
}

int kov_create_line_style(int reference, const wchar_t *name, int definition, double offset, int count,
                          const double *dashes, int apply_scale, int adaptive_mask, double end_offset) {
    const line_style_changes changes = {&definition,  &offset,        &count,     dashes,
                                        &apply_scale, &adaptive_mask, &end_offset};
    // Gives a value for each change, so apart from null dashes nothing of these is taken over from
    // the solid line that serves as the source.
    return kov_modify_line_style(user_solid_line, reference, name, changes);
}

int kov_modify_line_style_length(int reference, double length) {
    linestyle *const style = get_linestyle_structure(reference);
    if (!style) return 4;
    // The negated comparison catches NaN as well. A solid line has no pattern to stretch, and its
    // length could not serve as a divisor.
    if (!(length > least_dash) || !std::isfinite(length) || style->dash_count == 0) return 100;
    const double current = style->segments->length;
    // A length that is already right is left alone, which spares the dashes needless rounding.
    if (std::fabs(length - current) > least_dash) scale(*style, length / current);
    return 0;
}

int kov_restore_line_style_length(int reference) {
    linestyle *const style = get_linestyle_structure(reference);
    if (!style) return 4;
    if (style->dash_count == 0) return 0;
    const double sum = sum_of_dashes(*style);
    // The sum is the divisor of the factor below.
    if (sum <= least_dash) return 100;
    if (style->initial_length == 0) style->initial_length = sum;
    if (std::fabs(sum - style->initial_length) > least_dash) scale(*style, style->initial_length / sum);
    return 0;
}

int kov_restore_line_style_lengths() {
    // Runs over a copy of the list, so the loop does not depend on the pairs staying as they are.
    // A slot with two references is visited twice; results of the single calls are not passed on.
    for (const reference_pair &pair : std::vector(references))
        kov_restore_line_style_length(pair.reference);
    return 0;
}

int kovgr_set_line_style(int reference) {
    return set_line_type(reference);
}
