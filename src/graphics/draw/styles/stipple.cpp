// Devices with a stipple of 16 bits: the dashes become 2, 4, 8 or 16 units, each of which is repeated by a factor. What
// differs least from the dashes wins.
#include "graphics/line_styles.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <limits>
#include <numeric>
#include <span>
#include <vector>

namespace {

struct unit_list {
    int total;
    std::vector<int> units;
};

// Spreads the dashes over a number of units, at least one for each. What is over or missing goes to the longest first.
bool spread(std::span<const double> dashes, int total, unit_list &list) {
    const double length = std::accumulate(dashes.begin(), dashes.end(), 0.0);
    list = {total, {}};
    for (const double dash : dashes)
        list.units.push_back(std::clamp(static_cast<int>(dash / length * total + 0.5), 1, total));
    std::vector<int> longest_first(dashes.size());
    std::iota(longest_first.begin(), longest_first.end(), 0);
    std::ranges::stable_sort(longest_first, std::greater{}, [=](int i) { return dashes[i]; });
    for (int missing; (missing = total - std::accumulate(list.units.begin(), list.units.end(), 0)) != 0;) {
        bool changed = false;
        for (const int i : longest_first) {
            if (missing == 0) break;
            const int step = missing > 0 ? 1 : -1;
            if (list.units[i] + step < 1) continue;
            list.units[i] += step;
            missing -= step;
            changed = true;
        }
        if (!changed) return false;
    }
    return true;
}

double error_of(std::span<const double> dashes, const unit_list &list, int factor) {
    double sum = 0;
    for (std::size_t i = 0; i < dashes.size(); ++i)
        sum += std::fabs(factor * list.units[i] - dashes[i]) / dashes[i];
    return sum / static_cast<double>(dashes.size());
}

std::uint16_t bits_of(const unit_list &list) {
    std::uint16_t bits = 0;
    int bit = 0;
    while (bit < 16) {
        bool is_drawn = true;
        for (const int units : list.units) {
            for (int i = 0; i < units; ++i, ++bit)
                if (is_drawn) bits = static_cast<std::uint16_t>(bits | 1u << (bit & 15));
            is_drawn = !is_drawn;
        }
    }
    return bits;
}

} // namespace

int find_line_pattern(const linestyle *style, int *bits, int *factor) {
    if (!style) return 24;
    if (style->dash_count > most_dashes || style->dash_offset < 0) return 91;
    const std::span<const double> dashes(style->dashes, style->dash_count);
    if (dashes.empty()) { // solid
        *bits = 0xffff;
        *factor = 1;
        return 0;
    }
    unit_list best;
    double least_error = std::numeric_limits<double>::max();
    *factor = 1;
    const auto shortest = std::ranges::min_element(dashes) - dashes.begin();
    for (const int total : {2, 4, 8, 16}) {
        unit_list list;
        if (total < style->dash_count || !spread(dashes, total, list)) continue;
        const double quotient = dashes[shortest] / list.units[shortest];
        const int low = static_cast<int>(std::floor(std::clamp(quotient, 1.0, 255.0)));
        for (const int candidate : {low, quotient > 1 && quotient < 255 ? low + 1 : low}) {
            const double error = error_of(dashes, list, candidate);
            if (!(error < least_error)) continue;
            least_error = error;
            best = list;
            *factor = candidate;
        }
    }
    const double length = std::accumulate(dashes.begin(), dashes.end(), 0.0);
    const int shift = static_cast<int>(std::fmod(style->dash_offset / length, 1) * best.total);
    *bits = std::rotr(bits_of(best), shift);
    return 0;
}
