// Motif's compound strings and the framework's wide ones.
#pragma once
#include "uif/xp/app/motif.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

struct xp_string_free {
    void operator()(XmString string) const { XmStringFree(string); }
};
using xp_string = std::unique_ptr<std::remove_pointer_t<XmString>, xp_string_free>;

// Line breaks stay line breaks; a null text is an empty one.
xp_string wstrtoXpString(const wchar_t *text);
xp_string wstrtoXpStringLen(const wchar_t *text, int n);

wchar_t *XpStringtowstr(XmString string); // a new block

// Plain texts of widgets are in the locale's encoding.
std::string xp_narrow(const wchar_t *text); // empty for null
std::string xp_name(const wchar_t *text);   // the same for names, which keep their bytes
std::wstring xp_wide(const char *text);

// Sets a text that the widget wants as compound string, such as XmNlabelString.
void xp_set_string(Widget widget, const char *resource, const wchar_t *text);

// Strings as Motif wants several of them, such as XmNitems.
class xp_string_list {
public:
    explicit xp_string_list(std::vector<XmString> owned) : strings(std::move(owned)) {}
    xp_string_list(xp_string_list &&) = default;
    ~xp_string_list();
    XmString *data() { return strings.data(); }
    int size() const { return static_cast<int>(strings.size()); }

private:
    std::vector<XmString> strings;
};

// A text that is missing or too long is reported and becomes an empty item.
xp_string_list wstrListToXpStrList(const wchar_t *const *texts, int n);
xp_string_list wstrListToXpStrList(const std::vector<std::wstring> &texts);
