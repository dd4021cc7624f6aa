#include "graphics/toolkit/windows/titles.h"

#include "base/formatter.h"
#include "base/text_conversions.h"
#include "files/messages/keyed_catalogue.h"
#include "files/messages/keyed_format.h"
#include "files/search/wide_texts.h"
#include "graphics/back_end.h"
#include "graphics/menus.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/windows/record_access.h"

#include <cwchar>
#include <string>

namespace {

constexpr wchar_t current_mark[] = L"**********";

// What the user reads: stars or blanks around the text.
std::wstring decorate(const std::wstring &text) {
    const std::size_t mark = text.find(current_mark);
    if (mark == std::wstring::npos) return L" " + text + L" ";
    const std::wstring marked = text.substr(std::wcslen(current_mark));
    return L"*" + marked.substr(0, marked.find(current_mark)) + L"*";
}

std::wstring word_for_type(int type) {
    return is_bad_japanese_server() ? to_wide(type_ascii_string(type)) : kovmenu_type_string(type, 0);
}

void retitle(graph_window *window) {
    wchar_t title[title_room];
    form_window_name(title, window->occupant_type, window->occupant_name, window);
    kov_put_title(window, title);
}

} // namespace

void form_window_name(wchar_t *out, int type, const wchar_t *name, window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    std::wstring title = std::wstring(drawing->title) + L" ";
    if (type >= 1) {
        const wchar_t *const known_as = get_user_vis_win_name(drawing);
        title += word_for_type(type) + L": " + upper_case(known_as ? known_as : name);
    }
    wchar_t revision[title_room] = L"";
    if (bound::get_zev_revision(type, name, revision)) title += std::wstring(L" Revision: ") + revision;
    if (drawing == get_current_window_address()) title = current_mark + title + current_mark;
    std::wcsncpy(out, title.c_str(), title_room - 1);
    out[title_room - 1] = 0;
}

void kov_put_title(window_ref *window, const wchar_t *title) {
    graph_window *const drawing = drawing_window(window);
    if (!drawing || !title || !*title) return;
    std::wstring text = title;
    if (msg_find_ws(title, 0)) {
        wchar_t message[title_room];
        smsg_put_buffer({message, title_room}, title_room, to_narrow(title).c_str());
        text = message;
    }
    const std::wstring decorated = decorate(text);
    if (!get_graphics_type()) return;
    if (bound::toolkit_window_title_func && drawing->frame)
        bound::toolkit_window_title_func(drawing->frame, decorated.c_str());
    else
        drawing->functions.put_title(drawing, text.c_str(), decorated.c_str());
}

kov_window *kov_mark_current_window(kov_window *previous, graph_window *previous_drawing, window_ref *entered) {
    graph_window *const drawing = drawing_window(entered);
    kov_window *const bundle = kov_window_from_drawing_window(entered);
    if (!bundle || (bundle == previous && drawing == previous_drawing)) return previous;
    const auto is_marked = [](kov_window *window) {
        return window && (is_graphics_window(window) || window == get_message_window_ptr());
    };
    if (is_graphics_window(previous) && is_marked(bundle) && is_window_valid(previous_drawing))
        retitle(previous_drawing);
    if (is_graphics_window(bundle) && is_marked(previous)) retitle(drawing);
    return previous;
}
