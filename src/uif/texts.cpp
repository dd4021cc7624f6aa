/*
 * Copies texts into blocks of their own, picks the side of a bilingual text that the user sees,
 * looks up translations and checks numbers. The copy functions at the top serve the checks below
 * them. The translations are shared state: uif_add_xlation fills the table and uif_xlate_wstr
 * reads it, so both must form the upper-case key in the same way.
 */
#include "uif/texts.h"

#include "base/growable_array.h"
#include "base/language.h"
#include "base/text_codec.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/messages/bilingual_text.h"
#include "files/search/wide_texts.h"
#include "uif/warning.h"

#include <cmath>
#include <cstdlib>
#include <cwchar>
#include <string>
#include <unordered_map>

namespace {

// By the English text in upper case.
std::unordered_map<std::wstring, std::wstring> translations;

} // namespace

wchar_t *uif_alloc_copy_wstr(const wchar_t *text) {
    return text ? mknewwstr(text) : nullptr;
}

char *copy_of_s(const char *text) {
    return text ? mknewstr(text) : nullptr;
}

wchar_t *copy_of_ws_n(const wchar_t *text, int n) {
    if (!text) return nullptr;
    const std::size_t length = wcsnlen(text, n > 0 ? n : 0);
    // No terminator is written below, so the last record has to come zeroed from getmem_records.
    wchar_t *copy = getmem_records<wchar_t>(length + 1);
    std::wmemcpy(copy, text, length);
    return copy;
}

char *narrow_copy(const wchar_t *text) {
    if (!text) return nullptr;
    // Room for the worst case, in which each character takes codec_most_bytes bytes.
    return wstostr(getmem_records<char>(std::wcslen(text) * codec_most_bytes + 1), text);
}

wchar_t *wide_copy(const char *text) {
    if (!text) return nullptr;
    return strtows(getmem_records<wchar_t>(std::strlen(text) + 1), text);
}

wchar_t **uif_alloc_copy_wlist(const wchar_t *const *texts, int count) {
    if (!texts || count <= 0) return nullptr;
    wchar_t **copies = xar_alloc<wchar_t *>(count, 1);
    for (int i = 0; i < count; i++)
        copies[i] = uif_alloc_copy_wstr(texts[i]);
    return copies;
}

wchar_t *_uif_alloc_check_wstr(const wchar_t *text, int maximum, int newline_allowed) {
    if (!text) {
        uif_warning(warning_type::warning, "Invalid String - NULL string found");
        return mknewwstr(L"");
    }
    const std::size_t line = newline_allowed ? std::wcslen(text) : std::wcscspn(text, L"\n");
    // With maximum 5, "abcd" fits and "abcdef" is cut to "abcd". The length ends at a forbidden
    // newline, so "ab\ncdefg" passes here and is cut below.
    if (maximum >= 1 && line >= static_cast<std::size_t>(maximum)) {
        uif_warning(warning_type::warning, "Invalid String - too long, truncated");
        return copy_of_ws_n(text, maximum - 1);
    }
    // This is the terminator unless the count stopped at a newline.
    if (text[line]) uif_warning(warning_type::warning, "Invalid String - <CR> found in string, truncated");
    return copy_of_ws_n(text, static_cast<int>(line));
}

static wchar_t *side_in_language(const wchar_t *text) {
    const int language = get_language();
    if (language == language_usascii || language == language_other) return kov_get_after_bar(text);
    // A missing translation has to come back as null here, so that the English side can stand in.
    // A blank English side raises no error.
    if (wchar_t *translation = kov_get_after_bar_low(text, only_after_bar)) return translation;
    wchar_t *english = kov_get_after_bar_low(text, before_bar);
    if (!blankstr(english)) uif_warning(warning_type::error, "Translation missing for: %ws", text);
    return english;
}

wchar_t *kovuif_get_after_bar(const wchar_t *text) {
    return text ? restore_letters(side_in_language(text)) : nullptr;
}

int kovuif_set_vbar_pref(int side) {
    return kov_set_vbar_pref(side);
}
int kovuif_get_vbar_pref() {
    return kov_get_vbar_pref();
}

const wchar_t *uif_xlate_wstr(const wchar_t *text) {
    if (!text) return nullptr;
    // Entries are not removed or replaced, so the pointer stays good when others are added.
    const auto found = translations.find(upper_case(text));
    return found == translations.end() ? text : found->second.c_str();
}

int uif_add_xlation(const wchar_t *text, const wchar_t *translation) {
    if (translations.try_emplace(upper_case(text), translation).second) return 1;
    uif_warning(warning_type::warning,
                "String %0ws has two translations in the system file.\n First translation found will be used.", text);
    return 0;
}

// The number's end decides: nothing may follow it.
template <class T, class Convert> static int is_number(const wchar_t *text, T *out, Convert convert) {
    const std::string digits = to_narrow(text);
    char *end;
    const auto number = convert(digits.c_str(), &end);
    *out = static_cast<T>(number);
    // Comparing after the cast finds what T can't hold: where long has 64 bits, 5000000000 becomes
    // 705032704 as an int and is refused.
    return *end == '\0' && *out == number;
}

int watof_chk(const wchar_t *text, double *out) {
    // 1e999 becomes infinity, which equals itself and so passes is_number.
    return is_number(text, out, std::strtod) && std::isfinite(*out);
}

int watoi_chk(const wchar_t *text, int *out) {
    return is_number(text, out, [](const char *digits, char **end) { return std::strtol(digits, end, 10); });
}
