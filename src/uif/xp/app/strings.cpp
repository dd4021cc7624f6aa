#include "uif/xp/app/strings.h"

#include "base/text_codec.h"
#include "base/text_conversions.h"
#include "uif/texts.h"
#include "uif/warning.h"

#include <cstring>
#include <cwchar>

namespace {
constexpr int longest_item = 1023;

// Motif shows nothing behind a byte that is part of no character, so Latin-1 texts get their letters here.
std::string narrow(std::wstring_view text) {
    std::wstring whole(text);
    restore_letters(whole.data());
    std::string bytes(whole.size() * codec_most_bytes + 1, '\0');
    wstostr({bytes.data(), bytes.size()}, whole.c_str());
    bytes.resize(std::strlen(bytes.c_str()));
    return bytes;
}

xp_string compound(std::wstring_view text) {
    return xp_string(XmStringCreateLtoR(narrow(text).data(), const_cast<char *>(XmFONTLIST_DEFAULT_TAG)));
}
} // namespace

std::string xp_narrow(const wchar_t *text) {
    return text ? narrow(text) : std::string();
}
std::string xp_name(const wchar_t *text) {
    return text ? to_narrow(text) : std::string();
}

xp_string wstrtoXpString(const wchar_t *text) {
    return compound(text ? text : L"");
}
xp_string wstrtoXpStringLen(const wchar_t *text, int n) {
    return compound({text, static_cast<std::size_t>(n)});
}

std::wstring xp_wide(const char *text) {
    std::wstring wide(std::strlen(text), L'\0');
    strtows({wide.data(), wide.size() + 1}, text);
    wide.resize(std::wcslen(wide.c_str()));
    return wide;
}

wchar_t *XpStringtowstr(XmString string) {
    char *text = nullptr;
    XmStringGetLtoR(string, const_cast<char *>(XmFONTLIST_DEFAULT_TAG), &text);
    wchar_t *wide = uif_alloc_copy_wstr(text ? xp_wide(text).c_str() : L"");
    XtFree(text);
    return wide;
}

void xp_set_string(Widget widget, const char *resource, const wchar_t *text) {
    xp_set(widget, {{resource, wstrtoXpString(text).get()}});
}

xp_string_list::~xp_string_list() {
    for (XmString string : strings)
        XmStringFree(string);
}

static xp_string item(const wchar_t *text, int index) {
    if (text && std::wcslen(text) <= longest_item) return wstrtoXpString(text);
    uif_warning(warning_type::warning, "BAD string %0d in string list found whilst translating strings.", index);
    return wstrtoXpString(L"");
}

xp_string_list wstrListToXpStrList(const wchar_t *const *texts, int n) {
    std::vector<XmString> strings;
    for (int i = 0; i < n; i++)
        strings.push_back(item(texts[i], i).release());
    return xp_string_list(std::move(strings));
}

xp_string_list wstrListToXpStrList(const std::vector<std::wstring> &texts) {
    std::vector<const wchar_t *> pointers;
    for (const std::wstring &text : texts)
        pointers.push_back(text.c_str());
    return wstrListToXpStrList(pointers.data(), static_cast<int>(pointers.size()));
}
