/*
 * Takes one side out of a text that a bar divides. kov_get_after_bar_low works on a copy, which
 * the caller releases: find_bar finds the divider, the other side is cut off, and unquote removes
 * quotes. kov_get_after_bar does this with the side set for the whole process.
 */
#include "files/messages/bilingual_text.h"

#include "base/memory_blocks.h"
#include "base/wide_strings.h"

#include <cwchar>

namespace {

int preferred_side = after_bar;

wchar_t *skip_white_space(wchar_t *text) {
    return text + std::wcsspn(text, L" \t\n\v\f\r");
}

// Makes bars of "\|" and returns the last bar that divides the text, null when there is none.
wchar_t *find_bar(wchar_t *text) {
    wchar_t *bar = nullptr, *out = text;
    while (*text) {
        if (text[0] == L'\\' && text[1] == L'|') {
            text++;
        } else if (text[0] == L'\\' && text[1]) {
            *out++ = *text++;
        } else if (*text == L'|') {
            // A later bar replaces an earlier one: "a|b|c" divides into "a|b" and "c". The
            // position is taken in the shortened text.
            bar = out;
        }
        *out++ = *text++;
    }
    *out = L'\0';
    return bar;
}

// Reduces the text to what stands in single quotes, if it begins with one.
void unquote(wchar_t *text) {
    const wchar_t *quoted = skip_white_space(text);
    if (*quoted != L'\'') return;
    while (*++quoted && *quoted != L'\'') {
        if (quoted[0] == L'\\' && quoted[1] == L'\'') quoted++;
        *text++ = *quoted;
    }
    *text = L'\0';
}

} // namespace

wchar_t *kov_get_after_bar_low(const wchar_t *text, int side) {
    wchar_t *part = mknewwstr(text);
    // The whole text keeps its backslashes and quotes.
    if (!part || side == whole_text) return part;
    wchar_t *bar = find_bar(part);
    if (!bar && side == only_after_bar) {
        rlsmem(part);
        return nullptr;
    }
    if (bar && side == before_bar) *bar = L'\0';
    if (bar && side != before_bar) {
        const wchar_t *translation = skip_white_space(bar + 1);
        // The ranges may overlap, hence wmemmove; the 1 takes the terminator along.
        std::wmemmove(part, translation, std::wcslen(translation) + 1);
    }
    unquote(part);
    return part;
}

wchar_t *kov_get_after_bar(const wchar_t *text) {
    return kov_get_after_bar_low(text, preferred_side);
}

int kov_set_vbar_pref(int side) {
    return preferred_side = side;
}
int kov_get_vbar_pref() {
    return preferred_side;
}
