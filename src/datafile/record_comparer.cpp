#include "datafile/record_comparer.h"

#include "datafile/data_file.h"
#include "datafile/data_file_settings.h"
#include "datafile/history_lines.h"
#include "datafile/record_walk.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <cwchar>
#include <limits>

namespace {

constexpr int different = 1, only_second = -1;

// The hooks of the descriptors get this handle. Its compact flag tells them what they see.
enum { sees_descriptor = -1, sees_first = 1, sees_second = 2 };
ugc_file comparison;

class record_comparison final : record_walk<2> {
public:
    record_comparison(bool looks_into_records, bool takes_first_only)
        : record_walk("ugc_diff"), deep(looks_into_records), first_only(takes_first_only) {}

    int compare(dd_entry *descriptor, void *first, void *second) {
        walk(descriptor, {first, second}, {}, 0);
        return result;
    }

private:
    // Answers false, for passing over what is under way.
    bool end(int difference) {
        result = difference;
        is_over = difference != 0;
        return false;
    }

    bool enter(dd_entry *&descriptor, const records &here, const records &parents, int level, bool is_next) override {
        if (here[0] == here[1] || level > ugc_deepest_level) return false;
        if (!here[0]) return end(is_next ? different : only_second);
        if (!here[1]) return end(different);
        if (descriptor->flags & (dd_end | dd_not_compared)) return false;
        if (descriptor->flags & dd_selected) {
            if (!descriptor->select_hook) return false;
            dd_entry *chosen = descriptor->select_hook(here[0], parents[0]);
            if (chosen != descriptor->select_hook(here[1], parents[1])) return end(different);
            if (!chosen) return false;
            descriptor = resolved_entry(chosen);
        }
        if (get_run_mode() == trace_comparisons) kov_printf("ugc_diff %d %s\n", level, descriptor->name);
        comparison.compact = sees_descriptor;
        ugc_initialize(descriptor, &comparison, 0, 1);
        end(ugc_diff_value(descriptor, here[0], here[1]));
        return !is_over;
    }

    void call_hook(dd_record_hook *hook, const records &here, dd_entry *descriptor, int level) override {
        comparison.compact = sees_first;
        hook(here[0], descriptor, &comparison, level);
        comparison.compact = sees_second;
        hook(here[1], descriptor, &comparison, level);
    }

    bool begin_field(dd_entry *descriptor, int index, const records &here, int level,
                     field_dimensions *extent) override {
        dd_entry *field = resolved_entry(&descriptor->sub_table[index]);
        if (field->flags & (dd_skipped | dd_not_compared)) return false;
        if (get_run_mode() == trace_comparisons) kov_printf("%d ugc_diff ->%s\n", index, field->name);
        const bool has_first = is_wanted(field, here[0]);
        if (has_first != is_wanted(field, here[1])) return end(different);
        if (!has_first) return false;
        *extent = field_extent(descriptor, field, here[0]);
        const field_dimensions other = field_extent(descriptor, field, here[1]);
        for (int i = 0; i < extent->rank; i++)
            if (const int difference = extent->lengths[i] - other.lengths[i]) return end(difference);
        if (extent->count() == 0 || field->flags & dd_end) return false;
        if (!first_only || level > 1 || is_written_in_rows(field, *extent)) return true;
        if (extent->rank) *extent = {1, {1}};
        return !continues_list(descriptor, field);
    }

    void visit_rows(dd_entry *field, const records &here, const field_dimensions &extent, int level) override {
        const field_elements first(field, here[0]), second(field, here[1]);
        const std::ptrdiff_t count = extent.count();
        for (std::ptrdiff_t number = 0; number < count && !is_over; number++)
            visit_value(field, {first[number], second[number]}, level);
    }

    void visit_value(dd_entry *field, const records &values, int) override {
        end(ugc_diff_value(field, values[0], values[1]));
    }

    void visit_record(dd_entry *field, const records &here, const records &parents, int level) override {
        if (deep) walk(field, here, parents, level);
    }

    void meet_null(dd_entry *, const records &pointers, int) override {
        if (pointers[1]) end(different);
    }

    const bool deep, first_only;
    int result = 0;
};

// Floats that only differ by what their texts lose are equal. What is no number comes behind all numbers.
int compare_floats(double first, double second) {
    if (first == second || (std::isnan(first) && std::isnan(second))) return 0;
    if (!std::isfinite(first) || !std::isfinite(second)) return first > second || std::isnan(first) ? 10 : -10;
    const double tolerance = std::fabs(first) * 1e-15 + std::fabs(second) * 1e-15 + 2e-30, difference = first - second;
    return difference > tolerance ? 10 : difference < -tolerance ? -10 : 0;
}

int compare_integers(std::int64_t first, std::int64_t second) {
    using limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<std::int64_t>(first - second, limits::min(), limits::max()));
}

template <class Value> const Value &value_at(const void *address) {
    return *static_cast<const Value *>(address);
}

// Without a string, an empty one.
template <class Character> const Character *string_at(const dd_entry *field, const void *address) {
    static constexpr Character empty[1] = {};
    if (!(field->flags & dd_pointer)) return static_cast<const Character *>(address);
    const Character *string = value_at<const Character *>(address);
    return string ? string : empty;
}

} // namespace

int ugc_diff_value(const dd_entry *field, const void *first, const void *second) {
    if (first == second) return 0;
    switch (kind_of(field)) {
    case dd_integer:
    case dd_integer_9:
    case dd_integer_11:
        return compare_integers(value_at<std::int32_t>(first), value_at<std::int32_t>(second));
    case dd_short:
        return value_at<std::int16_t>(first) - value_at<std::int16_t>(second);
    case dd_unsigned_short:
        return value_at<std::uint16_t>(first) - value_at<std::uint16_t>(second);
    case dd_byte:
        return value_at<std::uint8_t>(first) - value_at<std::uint8_t>(second);
    case dd_character:
        return value_at<signed char>(first) - value_at<signed char>(second);
    case dd_double:
        return compare_floats(value_at<double>(first), value_at<double>(second));
    case dd_float:
        return compare_floats(value_at<float>(first), value_at<float>(second));
    case dd_string:
        return std::strcmp(string_at<char>(field, first), string_at<char>(field, second));
    case dd_wide_string:
        return std::wcscmp(string_at<wchar_t>(field, first), string_at<wchar_t>(field, second));
    default:
        return 0;
    }
}

int ugc_diffstruct(dd_entry *descriptor, void *first, void *second, int deep, int first_only) {
    const int version = get_ver_num();
    set_ver_num(get_linestyle_ver());
    comparison.data_version = get_linestyle_ver();
    const int result = record_comparison(deep, first_only).compare(descriptor, first, second);
    set_ver_num(version);
    return result;
}
