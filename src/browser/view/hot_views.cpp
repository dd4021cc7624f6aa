#include "browser/view/hot_views.h"

#include "browser/documents/contents.h"
#include "browser/documents/volume.h"
#include "browser/view/canvas.h"
#include "browser/view/document_window.h"
#include "browser/view/help_volume.h"
#include "browser/windows/window.h"

#include <algorithm>

namespace {
struct hot_view {
    hot_lines &(*lines)();
    int (*pages)(int *first, int *last);
    int no_pages; // the message
    int layer;
    bool keeps_marks; // also after a click beside all lines

    const hit_key_node *group = nullptr; // the selected one
    const hit_item *marked = nullptr;    // its first marked line
};

hot_view contents{volume_contents, get_volume_contents_pages, message::no_contents, mark_layer::contents, true};
hot_view index_view{volume_index, get_volume_index_pages, message::no_index, mark_layer::index, false};
} // namespace

static void forget_selection() {
    for (hot_view *view : {&contents, &index_view})
        view->group = nullptr, view->marked = nullptr;
}
static const volume_reset_hook when_volume_goes(forget_selection);

// Up to the next heading of the same text.
static void paint_group(const hot_view &view, int on) {
    if (!view.marked) return;
    const int page_height = std::max(1, get_volume_height());
    for (const hit_item *item = view.marked; item; item = item->next) {
        const hit_entry &line = *item->entry;
        if (item != view.marked && line.text == view.marked->entry->text) break;
        page_hilite(on, line.x + get_volume_x_offset(line.y / page_height), line.y - line.h, line.w, line.h);
    }
}

static const hit_item *heading_above(const hit_key_node &group, const hit_item *clicked) {
    const hit_item *heading = group.items;
    for (const hit_item *item = group.items; item; item = item->next) {
        if (item->entry->text == group.key->text) heading = item;
        if (item == clicked) break;
    }
    return heading;
}

// Where a click in the selected group leads; a heading leads to its first line.
static const hit_entry *target_of(const hit_key_node &group, const hit_item &clicked) {
    if (clicked.entry->text != group.key->text) return clicked.entry;
    return clicked.next ? clicked.next->entry : nullptr;
}

static void go_to(hot_view &view, const hit_entry &target) {
    const int page = get_volume_page_num(target.text);
    start_volume_display(std::max(0, page * get_volume_height()), -1, -1);
    paint_group(view, 0);
    paint_marks(mark_layer::bookmark, 0);
}

// Of a file that was read in part. Whoever clicks a line of the rest shall hear why it leads nowhere.
static void tell_what_leads_on(const hot_view &view) {
    const hot_lines &lines = view.lines();
    if (lines.is_cut) show_note(message::hot_lines_cut, std::to_wstring(lines.entries.size()).c_str());
}

static void pick(hot_view &view, int x, int y) {
    hide_marks(view.layer);
    hit_key_node *group = nullptr;
    hit_item *clicked = nullptr;
    const hit_entry *target = nullptr;
    bool selects = false;
    if (hash_hit(view.lines().table, x, y, &group, &clicked)) {
        selects = group != view.group;
        if (selects) {
            view.group = group;
            view.marked = heading_above(*group, clicked);
        } else {
            target = target_of(*group, *clicked);
        }
    } else {
        tell_what_leads_on(view);
    }
    if (selects || view.keeps_marks) paint_group(view, 1);
    if (target) go_to(view, *target);
}

// Whichever way the page has come into view. Reads its lines unless they are loaded already. Null where none lead on.
static hot_view *view_of_page(int page) {
    const volume_page_kind kind = get_page_type(get_volume_page_id(page));
    hot_view *const view = kind == contents_page ? &contents : kind == index_page ? &index_view : nullptr;
    int first, last;
    return view && view->pages(&first, &last) ? view : nullptr;
}

static uif_word picked(uif_word, uif_word, uif_callback_info *info) {
    int button = 0, canvas_x = 0, canvas_y = 0, x, y;
    uif_pixmap_get_CB_data(info, &button, nullptr, nullptr, &canvas_x, &canvas_y, nullptr, nullptr);
    const int page_height = get_volume_height();
    if (button == 0 || page_height <= 0) return 0; // the wheel, or no volume any more
    canvas_to_page_coord(canvas_x, canvas_y, &x, &y);
    const int page = y / page_height;
    hot_view *const view = view_of_page(page);
    if (view && !renew_document()) pick(*view, x - get_volume_x_offset(page), y); // else other lines stand there now
    return 0;
}

void take_clicks_on_lines() {
    set_mark_layer(mark_layer::contents, [](int on) { paint_group(contents, on); });
    set_mark_layer(mark_layer::index, [](int on) { paint_group(index_view, on); });
    set_mouse_function(mouse_user::hot_lines, picked, graphics_kind::button_press);
}

template <hot_view &view> static int display() {
    renew_document();
    int first = 0, last = 0;
    if (!view.pages(&first, &last)) {
        show_error(view.no_pages);
        return 0;
    }
    tell_what_leads_on(view);
    const int page_height = get_volume_height();
    start_volume_display(page_height * first, page_height * first, page_height * (last + 1));
    take_clicks_on_lines(); // also from whoever has them now
    erase_marks(mark_layer::bookmark);
    return 1;
}

int display_contents() {
    return display<contents>();
}

int display_index() {
    return display<index_view>();
}
