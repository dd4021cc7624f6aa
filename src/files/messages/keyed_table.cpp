#include "files/messages/keyed_table.h"

#include "base/narrow_strings.h"
#include "files/os/text_conversions.h"

#include <algorithm>
#include <array>

namespace {

// What each byte of a key counts for: letters and digits, in either case, and whatever is not ASCII.
constexpr unsigned char nothing = 0, special = 1;
constexpr auto values = [] {
    std::array<unsigned char, 256> table{};
    for (int ch = 0; ch < 256; ch++) {
        const int folded = lowercase(ch);
        const bool counts = ch >= 0x80 || (folded >= 'a' && folded <= 'z') || (ch >= '0' && ch <= '9');
        table[ch] = counts ? folded : nothing;
    }
    table['%'] = table['\0'] = special;
    return table;
}();

unsigned char value_of(char ch) {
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

// Equal keys have the same hash. The last step spreads it over all 32 bits, of which the upper ones choose the slot.
std::uint32_t hash_of(const char *key) {
    std::uint32_t hash = 0;
    while (true) {
        const unsigned char value = value_of(*key);
        if (value == special) {
            if (!*key) return hash * 0x9E3779B9;
            key = skip_argument_number(key);
            continue;
        }
        hash = value == nothing ? hash : 33 * hash + value;
        key++;
    }
}

} // namespace

keyed_table::slot *keyed_table::find_slot(const char *key, std::uint32_t hash) {
    std::size_t place = first_slot(hash);
    while (slots[place].key && !(slots[place].hash == hash && is_same_key(slots[place].key, key)))
        if (++place == slots.size()) place = 0;
    return &slots[place];
}

void keyed_table::grow() {
    std::vector<slot> old(std::max<std::size_t>(2 * slots.size(), 1024));
    old.swap(slots);
    for (const slot &moved : old) {
        if (!moved.key) continue;
        std::size_t place = first_slot(moved.hash);
        while (slots[place].key)
            if (++place == slots.size()) place = 0;
        slots[place] = moved;
    }
}

bool keyed_table::insert(const char *key, const char *text) {
    if (2 * used >= slots.size()) grow();
    const std::uint32_t hash = hash_of(key);
    slot *place = find_slot(key, hash);
    if (place->key) return false;
    *place = {key, text, hash};
    used++;
    return true;
}

const wchar_t *keyed_table::find(const char *key) {
    const slot *found = slots.empty() ? nullptr : find_slot(key, hash_of(key));
    if (!found || !found->key) return nullptr;
    const auto [wide, is_new] = wide_texts.try_emplace(found->text);
    if (is_new) wide->second = to_wide(found->text);
    return wide->second.c_str();
}
