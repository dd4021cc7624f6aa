#include "browser/dialogs/bookmark_dialogs.h"

#include "base/diagnostics.h"
#include "base/text_conversions.h"
#include "browser/bookmarks/bookmarks.h"
#include "browser/dialogs/file_dialog.h"
#include "browser/dialogs/rubber_band.h"
#include "browser/dialogs/select_volume.h"
#include "browser/dialogs/writable_file.h"
#include "browser/documents/paths.h"
#include "browser/documents/products.h"
#include "browser/documents/volume.h"
#include "browser/documents/volume_list.h"
#include "browser/text/text_case.h"
#include "browser/view/canvas.h"
#include "browser/view/document_window.h"
#include "browser/view/help_volume.h"
#include "browser/windows/window.h"

#include <algorithm>
#include <cstdio>

static constexpr char list_dialog[] = "bookmarks_window";
static constexpr char form[] = "new_bookmark_window";
static constexpr char save_dialog[] = "save_bookmarks_window";
static constexpr char question_dialog[] = "bookmark_error";

constexpr std::size_t longest_title = 80;

// The bookmark in the form.
static struct {
    int index = -1; // in the list; -1 for none
    bookmark record;
    std::wstring shown_in; // the title of the volume in which its rectangle is marked
    int y = 0;             // where the view stands that shows it
} edited;

// --- the rectangle on the page ---

static bool has_rectangle(const hit_entry &area) {
    return area.w > 0 && area.h > 0;
}

static void paint_rectangle(int on) {
    const hit_entry &area = edited.record.entry;
    if (edited.shown_in != get_volume_title() || edited.index < 0 || !has_rectangle(area)) return;
    page_hilite(on, area.x, area.y, area.w, area.h);
}

static void mark_rectangle() {
    edited.shown_in = get_volume_title();
    set_mark_layer(mark_layer::bookmark, paint_rectangle);
}

static void take_rectangle(int x, int y, int width, int height) {
    if (!is_volume_current()) return;
    bookmark &record = edited.record;
    canvas_to_page_coord(x, y, &record.entry.x, &record.entry.y);
    record.entry.w = width;
    record.entry.h = height;
    record.volume_title = get_volume_title(); // which may be another one since the form was opened
    record.language = get_volume_language();
    record.product = get_volume_product();
    mark_rectangle();
    page_redraw();
}

// --- the form ---

static void close_form() {
    erase_marks(mark_layer::bookmark);
    edited.index = -1;
    stop_rubber_band();
    lmx_bookmarks();
}

static void form_ok() {
    const std::wstring title = field_text(form, "bookm_name").substr(0, longest_title);
    if (title.empty()) return show_error(message::bookmark_title);
    edited.record.entry.text = title;
    edited.record.text = field_text(form, "bookm_text");
    bookmark_mod(edited.index, edited.record);
    close_form();
}

static void form_delete() {
    bookmark_del(edited.index);
    close_form();
}

static void show_form() {
    static constexpr binding bindings[] = {{"ok", calls<form_ok>},
                                           {"bookm_name", calls<form_ok>},
                                           {"apply", calls<form_delete>},
                                           {"cancel", calls<close_form>}};
    show_dialog(form, "lmxnwbmk", bindings);
    set_field(form, "bookm_name", edited.record.entry.text);
    set_field(form, "bookm_text", edited.record.text);
    start_rubber_band(take_rectangle);
}

// --- going to a bookmark ---

static void show_bookmark() {
    start_volume_display(edited.y, -1, -1);
    paint_rectangle(1);
}

// The rectangle in the middle. Without one, y is the top of the view in which the bookmark was made.
static int view_around(const hit_entry &area) {
    constexpr int room_above = 50;
    const int height = get_canvas_height();
    if (!has_rectangle(area)) return std::max(0, area.y);
    return std::max(0, height > area.h ? area.y - (height - area.h) / 2 : area.y - room_above);
}

static void go_to_bookmark() {
    const bookmark &target = edited.record;
    if (get_run_mode() && !is_same_name(target.product, get_current_product()))
        std::printf("Bookmark - Changing product from %s to %s\n", get_current_product().c_str(),
                    target.product.c_str());
    product_visit visit(target.product);
    const int volume = get_vols_num(target.volume_title);
    if (volume >= 0 && !is_same_name(get_vols_lang(volume), target.language)) {
        if (get_run_mode())
            std::printf("Bookmark - Cannot display title %s in lang %s\n",
                        to_narrow(target.volume_title.c_str()).c_str(), target.language.c_str());
        return show_error(message::bookmark_language, to_wide(target.language.c_str()).c_str());
    }
    if (!load_listed_volume(volume)) return;
    visit.keep();
    open_document_window(
        get_volume_title(),
        [] {
            edited.y = view_around(edited.record.entry);
            mark_rectangle();
            show_bookmark();
        },
        is_help_volume(get_volume_file_name()));
    show_form();
}

// --- the list ---

// Several bookmarks can have the same title: then the one that is selected in the list.
static int find_chosen(bookmark &record) {
    const std::wstring title = field_text(list_dialog, "selection");
    for (const int position : selected_items(list_dialog, "bookms"))
        if (bookmark_get_data(position, record) && record.entry.text == title) return position;
    return bookmark_get_data_from_title(title, record);
}

static void list_go() {
    edited.index = find_chosen(edited.record);
    if (edited.index < 0) return show_error(message::no_bookmark);
    go_to_bookmark();
}

static void list_new() {
    renew_document(); // a bookmark finds its volume by the title
    if (!is_volume_current()) return show_error(message::bookmark_no_volume);
    edited.index = bookmark_add(get_current_y());
    if (!bookmark_get_data(edited.index, edited.record)) return show_error(message::no_bookmark);
    show_form();
}

static void list_select() {
    wchar_t **items = nullptr;
    if (uif_list_get_selected_items(list_dialog, "bookms", &items) == 1) set_field(list_dialog, "selection", items[0]);
}

void lmx_bookmarks() {
    static constexpr binding bindings[] = {
        {"bookms", calls<list_select>, reason::select},
        {"bookms", calls<list_select, list_go>},
        {"ok", calls<list_go>},
        {"selection", calls<list_go>},
        {"apply", calls<list_new>},
        {"cancel", calls<remove_window>},
    };
    show_dialog(list_dialog, "lmxbkmrk", bindings);
    std::vector<const wchar_t *> titles = bookmark_get_title_list();
    titles.pop_back();
    uif_list_set_entries(list_dialog, "bookms", static_cast<int>(titles.size()), titles.data());
    set_field(list_dialog, "selection", L"");
}

// --- files ---

static uif_word save_ok(uif_word, uif_word, uif_callback_info *) {
    std::string name = to_narrow(field_text(save_dialog, "file_name").c_str());
    if (!name.empty() && get_path_tail(name).find('.') == std::string::npos) name += ".bmk";
    const bool is_name = !name.empty() && name.find(' ') == std::string::npos;
    if (is_name && bookmark_save_file(name)) return 0;
    uif_set_exception(1); // the dialog stays open
    const int problem = is_name ? message_for_writing(name) : message::bookmark_name;
    show_error(problem ? problem : message::bookmarks_unwritable, to_wide(name.c_str()).c_str());
    return 0;
}

void lmx_save_bookmarks_file() {
    static constexpr binding bindings[] = {{"ok", save_ok}};
    bookmark_ask_again(); // unless they are saved now
    if (bookmark_get_title_list().size() == 1) return show_error(message::no_bookmarks);
    show_popup(save_dialog, "lmxsvbmk", bindings);
}

bool asks_to_save_bookmarks() {
    return uif_is_component(question_dialog, question_dialog);
}
void close_bookmark_question() {
    uif_remove_window(question_dialog);
}

void ask_to_save_bookmarks(int question, uif_callback_fn go_on) {
    const binding bindings[] = {
        {"ok", calls<lmx_save_bookmarks_file>}, {"apply", go_on}, {"cancel", calls<bookmark_ask_again>}};
    show_popup(question_dialog, "lmxaskbm", bindings);
    uif_message_put(question_dialog, "text", nullptr, 0, question);
}

static std::string chosen_file;

static void load_chosen_file() {
    const std::size_t before = bookmark_get_title_list().size();
    const bool is_read = bookmark_load_file(chosen_file);
    if (is_read || bookmark_get_title_list().size() != before) lmx_bookmarks(); // also what stood before the damage
    if (!is_read) show_error(message::bookmarks_unreadable, to_wide(chosen_file.c_str()).c_str());
}

// Whoever wanted to save first, and then did not, is asked once more.
static void file_chosen(bool accepted, const std::string &path) {
    chosen_file = path;
    if (!accepted) {
        bookmark_ask_again();
        remove_window();
    } else if (bookmark_changed()) {
        ask_to_save_bookmarks(message::save_on_load, calls<close_bookmark_question, load_chosen_file>);
    } else {
        load_chosen_file();
    }
}

void lmx_load_bookmarks_file() {
    lmx_file_select("", "*.bmk", file_chosen);
    if (bookmark_changed()) ask_to_save_bookmarks(message::save_on_load, calls<close_bookmark_question>);
}
