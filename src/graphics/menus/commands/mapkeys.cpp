// Keys and words that stand for sequences of commands.
#include "base/scanner.h"
#include "files/search/wide_texts.h"
#include "graphics/commands.h"
#include "graphics/menus/commands/key_sequences.h"
#include "graphics/messages.h"

#include <cwchar>
#include <unordered_map>

namespace {

// No bound sequence is longer than what the command stack takes, so none is cut when it is pushed.
constexpr std::size_t longest_key = 31, longest_sequence = 255;

std::unordered_map<std::wstring, std::wstring> sequences;

} // namespace

// "$f5" becomes "$F5" and then the single key 280 + 5 = 285. Numbers from 0 to 20 are accepted;
// other names with a "$" give an empty text.
std::wstring mapkey_from_name(const std::wstring &name) {
    const std::wstring key = upper_case(name);
    if (!key.starts_with(L'$')) return keys_of_text(key);
    int number;
    if (!key.starts_with(L"$F") || kov_wsscanf(key.c_str() + 2, "%d", &number) != 1) return {};
    if (number < 0 || number > last_function_key - first_function_key) return {};
    return std::wstring(1, static_cast<wchar_t>(first_function_key + number));
}

// The pointer leads into the table and holds until the key is bound anew.
const wchar_t *find_mapkey(const std::wstring &key) {
    const auto found = sequences.find(key);
    return found == sequences.end() ? nullptr : found->second.c_str();
}

// A second binding of a key replaces the first. 99 means too long, -1 a name that is no key.
int map_cmds_to_keys(const wchar_t *commands, const wchar_t *key) {
    if (std::wcslen(key) > longest_key || std::wcslen(commands) > longest_sequence) return 99;
    const std::wstring bound = mapkey_from_name(key);
    if (bound.empty()) return -1;
    sequences[bound] = commands;
    return 0;
}
