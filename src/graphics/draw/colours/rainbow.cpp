/*
 * Gives values a place on a ramp of the colour map and fills that ramp with the colours of the
 * rainbow. define_pseudo_ramp finds the slot that holds the rainbow's mark, and from it the first
 * index and the room; get_color_value then turns a value into an index, by relations if there are
 * some, else by the scale. Ramp, scale, relations and custom colours are state shared by all
 * callers. A value needs a defined ramp: set_color_relations sees to that itself, set_color_scale
 * doesn't.
 */
#include "graphics/draw/colours/rainbow.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "graphics/draw/colours/colour_arrays.h"
#include "graphics/draw/colours/slots.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/view_calls.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>
#include <memory>
#include <utility>
#include <vector>

namespace {

constexpr int refused = 100;

// While first and available are -1, no ramp has been looked up. With first 16, room for 64 and 10
// desired, count is 10 and last is 25; with no number desired they are 64 and 79.
struct {
    int id = -1;        // of its slot
    int first = -1;     // index of the colour map
    int available = -1; // how many colours there is room for
    int desired = -1;   // below 1: all of them

    int count() const { return count_in(available); }
    int count_in(int room) const { return desired < 1 ? room : std::min(desired, room); }
    int last() const { return first < 0 ? -1 : first + count() - 1; }
} ramp;

struct {
    double maximum = -no_color_distance, minimum = no_color_distance;
} scale;
std::vector<color_relation> relations; // by value; empty while the scale counts

using rgb_color = std::array<double, 3>;
using rainbow = std::vector<rgb_color>;
const rainbow standard_rainbow = {{0, 0, 1}, {0, 1, 1}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}, {1, 0, 1}};
rainbow custom; // empty: the standard one is in use
// A stack of former values of custom. An empty entry stands for the standard rainbow, which is
// thus kept and brought back like any other.
std::vector<rainbow> kept;

constexpr struct {
    const char *name;
    rgb_color rgb;
} named_colors[] = {
    {"BLACK", {0, 0, 0}},  {"BLUE", {0, 0, 1}}, {"CYAN", {0, 1, 1}},    {"GREEN", {0, 1, 0}},
    {"YELLOW", {1, 1, 0}}, {"RED", {1, 0, 0}},  {"MAGENTA", {1, 0, 1}}, {"WHITE", {1, 1, 1}},
};

// Lets the application register the rainbow among the colours of the viewport.
void ask_application() {
    int *const word = bound::gen_shade_get_transform(nullptr);
    if (!word) return;
    // The word stays 1 until the function ends, whichever way it is left; the destructor then puts
    // the former value back.
    struct raised_word {
        int *word, before;
        ~raised_word() { *word = before; }
    } const raised{word, std::exchange(*word, 1)};
    std::intptr_t object = 0;
    get_current_view_and_object(nullptr, &object);
    bound::create_color_display(object, 1, 0);
}

// A slot number remembered from earlier may by now be out of range, unused or given to another
// colour, so all three are checked.
bool shows_rainbow(int id) {
    const color_info *const info = get_shading_color_info();
    return id >= 0 && id < color_mgr_color_number() && info->slots[id].uses > 0 &&
           is_rainbow_color(&info->slots[id].shown);
}

// Adds the rainbow to the shading colours of the viewport.
int add_to_viewport() {
    color_info *const info = get_shading_color_info();
    color *colors = nullptr;
    get_viewport_colors(&colors, info);
    // The count before appending is also the index of the new colour, from which its slot is read
    // once the viewport has taken the list. A negative count is raised to 0 to keep that index
    // valid.
    const int others = std::max(xar_count_func(&colors), 0);
    xar_alloc_or_append(&colors, 1, 5, get_rainbow_color());
    const bool is_added = set_viewport_colors(colors, info);
    const int id = is_added ? colors[others].color_id : color_mgr_register_color(get_rainbow_color(), info);
    if (is_added && get_software_shading()) create_bitmap_color_info(colors, others + 1);
    xar_free(&colors);
    return id;
}

// Makes a rainbow of the colour that is nearest to it in the viewport. The default colour always stays.
int take_slot(int nearest) {
    color_info *const info = get_shading_color_info();
    if (nearest <= 0 || nearest >= color_mgr_color_number()) return add_to_viewport();
    kov_color *const slot = &info->slots[nearest];
    info->assign(slot, nearest, get_rainbow_color());
    increase_color_ref_count(slot);
    return nearest;
}

// Tries the means that disturb least first: a slot that matches already, one that the application
// makes when asked, the slot used before, and last take_slot, which may overwrite another colour.
// A distance of 0 is an exact match.
int find_slot() {
    double distance;
    int id = find_rgb_color_id(get_rainbow_color(), get_shading_color_info(), &distance);
    if (distance == 0) return id;
    ask_application();
    id = find_rgb_color_id(get_rainbow_color(), get_shading_color_info(), &distance);
    if (distance == 0) return id;
    return shows_rainbow(ramp.id) ? ramp.id : take_slot(id);
}

// With a ramp from 16 to 79 and the relations 0 at 0.0 and 10 at 5.0, the value 2.5 lies halfway
// and gives 21. Values beyond the relations get the colour of the nearer end.
float color_by_relations(float value) {
    const auto index_of = [](const color_relation &relation) {
        return static_cast<float>(ramp.first + relation.color);
    };
    if (value <= relations.front().value) return index_of(relations.front());
    if (value >= relations.back().value) return index_of(relations.back());
    // This is the first relation above the value, so from.value <= value < to.value, and the
    // divisor below isn't 0 even where relations share a value.
    const auto next = std::ranges::upper_bound(relations, value, {}, &color_relation::value);
    if (next == relations.begin() || next == relations.end()) { // no number
        kov_printf("get_color_value: value does not match intervals\n");
        if (!user_run_mode()) crash();
        return index_of(relations.front());
    }
    const color_relation &from = next[-1], &to = next[0];
    const auto way = static_cast<float>((value - from.value) / (to.value - from.value));
    return std::min(index_of(from) + (to.color - from.color) * way, static_cast<float>(ramp.last()));
}

float color_by_scale(float value) {
    const int last = ramp.last();
    if (value > scale.maximum) return static_cast<float>(last);
    // Written as a negation so that a value that is no number, for which each comparison fails,
    // ends up here at the start of the ramp.
    if (!(value >= scale.minimum)) return static_cast<float>(ramp.first);
    // If both ends are equal, a value that gets this far equals them too, and the range of 1 turns
    // 0 / 0 into the first index. In the usual case, with a ramp from 16 to 25 and a scale from 0
    // to 100, the value 50 gives 20.5.
    const double range = scale.maximum == scale.minimum ? 1 : scale.maximum - scale.minimum;
    const double index = ramp.first + (last - ramp.first) * (value - scale.minimum) / range;
    return static_cast<float>(std::min<double>(index, last));
}

// Null for a word that is no name, or too short to be one.
const rgb_color *find_named_color(const std::string &word) {
    // Only as many letters as the word has are compared, so "BLU" is enough for BLUE. Two letters
    // such as "BL" would fit both BLACK and BLUE.
    if (word.size() <= 2) return nullptr;
    for (const auto &[name, rgb] : named_colors)
        if (upper_strncmp(word.c_str(), name, static_cast<int>(word.size())) == 0) return &rgb;
    return nullptr;
}

// Takes the next name off the list.
std::string next_name(std::string &names, const char *separators) {
    // Both searches answer npos when they find nothing, and min turns that into the length. A list
    // that is used up therefore gives an empty name, which ends the caller's loop.
    names.erase(0, std::min(names.find_first_not_of(separators), names.size()));
    const std::size_t end = std::min(names.find_first_of(separators), names.size());
    const std::string name = names.substr(0, end);
    names.erase(0, end + 1);
    return name;
}

} // namespace

const color *get_rainbow_color() {
    static constexpr color mark = {1000, 0, 1, 0.9, 0.9, 0.8, 0.5, 0, 0, 90};
    return &mark;
}
int is_rainbow_color(const color *which) {
    return is_same_color(which, get_rainbow_color());
}
int is_rainbow_rgb(const color *which) {
    return is_rainbow_color(which);
}

int define_pseudo_ramp(int value) {
    ramp.id = find_slot();
    int last = ramp.first = 1; // without a slot
    // Under software shading the bitmap's range is asked for first, and the colour map's serves if
    // there is none. A range from 16 to 79 is room for 64 colours.
    if (!get_software_shading() || !get_bitmap_intensity_range(ramp.id, &ramp.first, &last, nullptr))
        get_intensity_range(ramp.id, &ramp.first, &last);
    ramp.available = last - ramp.first + 1;
    return value;
}

int get_pseudo_ramp_id() {
    if (ramp.id == -1) define_pseudo_ramp(0);
    return ramp.id;
}

int set_desired_num_rainbow_cols(int count) {
    // Until a ramp has been looked up, any number is just noted. Afterwards one above the room is
    // refused, and the former number stays.
    if (ramp.available != -1 && count > ramp.available) return -1;
    ramp.desired = count;
    if (ramp.available == -1) return 0;
    define_pseudo_ramp(0);
    // The colours spread over the new number of entries.
    if (shows_rainbow(ramp.id)) set_kov_color_ramp(&get_shading_color_info()->slots[ramp.id], ramp.id);
    return 0;
}

// Looks nothing up: all three are -1 until a ramp has been defined.
void get_rainbow_color_info(int *first, int *last, int *count) {
    if (first) *first = ramp.first;
    if (last) *last = ramp.last();
    if (count) *count = ramp.count();
}

void get_rainbow_real_color(int *first, int *last, int *count) {
    define_pseudo_ramp(0);
    // Asks the colour map even under software shading, where ramp.first may come from the bitmap.
    // The number of colours is the one already worked out for the ramp.
    int start = -1, end;
    get_intensity_range(ramp.id, &start, &end);
    if (first) *first = start;
    if (last) *last = start + ramp.count() - 1;
    if (count) *count = ramp.count();
}

void set_color_scale(double maximum, double minimum) {
    scale = {maximum, minimum};
}
void get_color_scale(double *maximum, double *minimum) {
    *maximum = scale.maximum;
    *minimum = scale.minimum;
}

void set_color_relations(const color_relation *given) {
    relations.clear();
    if (!given) return;
    // Copied, so later changes to the caller's array have no effect here. The sorting below is
    // what lets color_by_relations search by value; relations of equal value keep their order.
    const auto all = xar_elements(given);
    relations.assign(all.begin(), all.end());
    if (relations.size() < 2) {
        kov_printf("set_color_relations: Must have at least two color relations.\n");
        if (!user_run_mode()) crash();
    }
    std::ranges::stable_sort(relations, {}, &color_relation::value);
    // Relations count colours from the start of the ramp, so that start has to be known before a
    // value is looked up.
    get_pseudo_ramp_id();
}

float get_color_value(double value) {
    const auto rounded = static_cast<float>(value);
    return relations.empty() ? color_by_scale(rounded) : color_by_relations(rounded);
}

int create_color_data(void *const *lists, float (*value_of)(const int *key, void *data), void *data) {
    struct record_end {
        float color;
        int key;
    };
    if (!value_of) return 1;
    for (void *list : xar_elements(lists)) {
        int size, count;
        if (!list) continue;
        xar_params(&list, &size, nullptr, &count, nullptr);
        // Counted from 1 because i * size is the end of record i, and the colour and key lie just
        // before it: with records of 24 bytes and an end of 8, the first pair is at byte 16.
        for (int i = 1; i <= count; i++) {
            char *const place = static_cast<char *>(list) + static_cast<std::ptrdiff_t>(i) * size - sizeof(record_end);
            record_end end;
            // Copied out and back, as the place needn't be aligned for the struct.
            std::memcpy(&end, place, sizeof end);
            const int key = end.key;
            end.color = get_color_value(value_of(&key, data));
            std::memcpy(place, &end, sizeof end);
        }
    }
    return 1;
}

void fill_rainbow_ramp(int count, vector *rgb) {
    const rainbow &through = custom.empty() ? standard_rainbow : custom;
    if (count < 1) return;
    std::ranges::copy(through[0], rgb[0]);
    if (count == 1) return;
    const int steps = static_cast<int>(through.size()) - 1;
    for (int k = 1, start = 0; k <= steps; k++) {
        // The entry of colour k, rounded; the last one always falls on count - 1. Six colours over
        // 11 entries land on 0, 2, 4, 6, 8 and 10, and entry 1 becomes the mean of blue and cyan.
        // With fewer entries than colours some ends coincide and the later colour stays: 3 entries
        // show cyan, yellow and magenta. The loop between the ends is then empty, so nothing is
        // divided by 0.
        const int end = (k * (count - 1) + (steps - 1) / 2) / steps;
        for (int i = start + 1; i < end; i++)
            for (int part = 0; part < 3; part++)
                rgb[i][part] = (through[k][part] * (i - start) + through[k - 1][part] * (end - i)) / (end - start);
        std::ranges::copy(through[k], rgb[end]);
        start = end;
    }
}

int get_rainbow_length(int room) {
    return ramp.count_in(room);
}

int def_rainbow_ramp(int start, int count) {
    // May be fewer than the caller has entries for; those beyond are left as they were.
    count = get_rainbow_length(count);
    if (count < 1) return 0;
    const auto colors = std::make_unique<vector[]>(count);
    fill_rainbow_ramp(count, colors.get());
    for (int i = 0; i < count; i++)
        define_colormap_entry(start + i, colors[i]);
    return 0;
}

int set_custom_rainbow(int, const wchar_t *names) {
    // Cleared first, so that each refusal below leaves the standard rainbow in use.
    custom.clear();
    if (!names) return refused;
    rainbow named;
    std::string rest = to_narrow(names);
    const char *separators = "-, ";
    for (std::string name = next_name(rest, separators); !name.empty(); name = next_name(rest, separators)) {
        const rgb_color *const found = find_named_color(name);
        if (!found) return refused;
        named.push_back(*found);
        // From the second name on only a hyphen separates: "red,green-blue" is accepted, while in
        // "red-green,blue" the rest "green,blue" is read as one name and refused.
        separators = "-";
    }
    if (named.size() < 2) return refused;
    custom = std::move(named);
    return 0;
}

int push_custom_rainbow(const wchar_t *names) {
    constexpr std::size_t most_kept = 10;
    if (kept.size() == most_kept) {
        if (!user_run_mode()) kov_printf("push_custom_rainbow() - Stack size of %d exceeded.\n", int{most_kept});
        return refused;
    }
    // Kept even when the new names are then refused, so a push needs its pop unless the stack was
    // full.
    kept.push_back(custom);
    return set_custom_rainbow(0, names);
}

int pop_custom_rainbow() {
    if (kept.empty()) {
        if (!user_run_mode()) kov_printf("pop_custom_rainbow() - Stack is empty.\n");
        return refused;
    }
    // Only the colours to run through change back; the colour map keeps its entries until a ramp
    // is defined again.
    custom = std::move(kept.back());
    kept.pop_back();
    return 0;
}
