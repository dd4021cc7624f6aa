#include "files/messages/keyed_table.h"

#include "base/narrow_strings.h"
#include "base/text_conversions.h"

#include <algorithm>
#include <array>
#include <bit>

namespace {

// What each byte of a key counts for: letters and digits, in either case, and whatever is not ASCII. The low 6 bits say
// how far the hash turns for it, so that what counts for nothing needs no branch.
constexpr std::uint16_t nothing = 0, special = 1 << 6;
constexpr auto values = [] {
    std::array<std::uint16_t, 256> table{};
    for (int ch = 0; ch < 256; ch++) {
        const int folded = lowercase(ch);
        const bool counts = ch >= 0x80 || (folded >= 'a' && folded <= 'z') || (ch >= '0' && ch <= '9');
        table[ch] = counts ? folded << 6 | 7 : nothing;
    }
    table['%'] = table['\0'] = special;
    return table;
}();

std::uint16_t value_of(char ch) {
    return values[static_cast<unsigned char>(ch)];
}

// Of a placeholder only its letter counts: "%1s" and "%2s" are the same.
const char *skip_argument_number(const char *percent) {
    return percent + (percent[1] >= '0' && percent[1] <= '9' ? 2 : 1);
}

const char *skip_to_value(const char *key) {
    while (*key && value_of(*key) <= special)
        key = *key == '%' ? skip_argument_number(key) : key + 1;
    return key;
}

bool is_same_key(const char *a, const char *b) {
    while (true) {
        a = skip_to_value(a);
        b = skip_to_value(b);
        if (value_of(*a) != value_of(*b)) return false;
        if (!*a) return true;
        a++;
        b++;
    }
}

// Equal keys have the same hash. The last step lets all letters decide on its upper bits, which choose the slot.
std::uint32_t hash_of(const char *key) {
    std::uint64_t hash = 0;
    while (true) {
        const std::uint16_t value = value_of(*key);
        if (value == special) {
            if (!*key) return hash * 0x9E3779B97F4A7C15 >> 32;
            key = skip_argument_number(key);
            continue;
        }
        hash = std::rotl(hash, value) + value;
        key++;
    }
}

} // namespace

keyed_table::slot *keyed_table::find_slot(const char *key, std::uint32_t hash) {
    std::size_t place = first_slot(hash);
    while (const int n = slots[place].message) {
        if (slots[place].hash == hash && is_same_key(messages[n - 1].key, key)) break;
        if (++place == slots.size()) place = 0;
    }
    return &slots[place];
}

void keyed_table::resize(std::size_t size) {
    std::vector<slot> old(size);
    old.swap(slots);
    for (const slot &moved : old) {
        if (!moved.message) continue;
        std::size_t place = first_slot(moved.hash);
        while (slots[place].message)
            if (++place == slots.size()) place = 0;
        slots[place] = moved;
    }
}

void keyed_table::expect(std::size_t count) {
    const std::size_t wanted = messages.size() + count;
    messages.reserve(wanted);
    if (2 * wanted > slots.size()) resize(2 * wanted);
}

bool keyed_table::insert(const char *key, const char *text) {
    if (2 * messages.size() >= slots.size()) resize(std::max<std::size_t>(2 * slots.size(), 64));
    const std::uint32_t hash = hash_of(key);
    slot *place = find_slot(key, hash);
    messages.push_back({key, text});
    if (place->message) return false;
    *place = {hash, static_cast<int>(messages.size())};
    return true;
}

const wchar_t *keyed_table::find(const char *key) {
    const int n = slots.empty() ? 0 : find_slot(key, hash_of(key))->message;
    if (!n) return nullptr;
    const char *text = messages[n - 1].text;
    const auto [wide, is_new] = wide_texts.try_emplace(text);
    if (is_new) wide->second = to_wide(text);
    return wide->second.c_str();
}
