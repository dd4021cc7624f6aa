/*
 * Converts marked file names between the system's form and the portable one; the public functions
 * differ in direction and in who owns the result.
 */
#include "uif/classes/file_texts.h"

#include "base/wide_strings.h"
#include "files/search/path_forms.h"

// Only a mark of exactly 1 converts; otherwise the caller's own pointer comes back, null included.
static const wchar_t *convert(const uif_component *component, const wchar_t *text, int kind, int direction) {
    const int marked = kind == file_text::label ? component->label_is_file : component->value_is_file;
    if (marked != 1 || !text) return text;
    return direction == file_text::to_generic ? sys_filename_to_generic(text) : sys_generic_to_filename(text);
}

// The result is a new copy even when nothing was converted, and null for null.
wchar_t *_uif_convert_file_resource(uif_component *component, const wchar_t *text, int kind, int direction) {
    const wchar_t *converted = convert(component, text, kind, direction);
    return converted ? mknewwstr(converted) : nullptr;
}

static std::wstring or_empty(const wchar_t *text) {
    return text ? text : L"";
}

std::wstring text_to_show(const uif_component *component, const wchar_t *text, int kind) {
    return or_empty(convert(component, text, kind, file_text::to_system));
}

std::wstring value_to_give(const uif_component *component, const wchar_t *text) {
    return or_empty(convert(component, text, file_text::value, file_text::to_generic));
}
