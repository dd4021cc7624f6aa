// The pages of the edited volume: their list, the fields of the current one, and what can be done with it.
#include "base/text_conversions.h"
#include "browser/documents/line_fields.h"
#include "browser/documents/paths.h"
#include "browser/editor/editor_window.h"
#include "browser/text/text_case.h"

#include <algorithm>
#include <optional>
#include <unistd.h>

constexpr int largest_offset = 1000;

// --- the fields of a page ---

static edit_page *current_page() {
    return edited.volume && edited.page >= 0 ? &edited.volume->pages[edited.page] : nullptr;
}

static std::string first_word(const char *field, std::string edit_page::*in_file) {
    const edit_page *page = current_page();
    const std::wstring text = to_wide(text_of_field(field, page ? page->*in_file : "").c_str());
    std::wstring_view rest = text;
    return to_narrow(std::wstring(take_word(rest)).c_str());
}

static std::string page_id() {
    const std::string id = first_word("page_id", &edit_page::id);
    return id.empty() ? edit_page().id : id;
}

static std::string page_file() {
    return first_word("page_filename", &edit_page::file);
}

static std::optional<edit_page> page_from_fields() {
    edit_page page;
    page.id = page_id();
    page.file = page_file();
    page.offset = corrected_field("page_offset", 0, largest_offset, 0, 0);
    if (!page.file.empty()) return page;
    volume_error(message::no_image_name);
    return {};
}

static void show_fields(const edit_page &page) {
    set_field(editor_window, "page_id", readable_name(page.id));
    set_field(editor_window, "page_filename", readable_name(page.file));
    uif_set_value(editor_window, "page_offset", page.offset);
}

static std::string page_file_path() {
    const std::string name = page_file();
    return name.empty() ? "" : edited_location() + name;
}

static std::string find_page_file() {
    return find_file_in_dir(edited_location(), page_file());
}

static bool is_page_image_name(const std::string &path) {
    return path.size() > 4 && is_same_name(std::string_view(path).substr(path.size() - 4), ".img");
}

static std::ptrdiff_t count_pages_with(const std::string &image) {
    return std::ranges::count_if(edited.volume->pages,
                                 [&](const edit_page &page) { return is_same_name(page.file, image); });
}

static bool is_image_in_use() {
    return count_pages_with(page_file()) > 0;
}

// --- the list ---

void page_list_refresh() {
    const std::vector<edit_page> &pages = edited.volume->pages;
    std::vector<std::wstring> numbers, labels;
    for (std::size_t page = 0; page < pages.size(); page++) {
        numbers.push_back(std::to_wstring(page));
        labels.push_back(readable_name(pages[page].id));
    }
    std::vector<const wchar_t *> items, item_labels;
    for (std::size_t page = 0; page < pages.size(); page++) {
        items.push_back(numbers[page].c_str());
        item_labels.push_back(labels[page].c_str());
    }
    uif_attr own_labels = attr(attribute::item_labels, item_labels.data());
    uif_list_set_entries(editor_window, "pages", static_cast<int>(items.size()), items.data(), &own_labels, 1);

    if (const edit_page *page = current_page()) {
        wchar_t *selected = numbers[edited.page].data();
        uif_list_set_selections(editor_window, "pages", &selected, 1);
        show_fields(*page);
    } else {
        show_fields({.id = "", .file = ""});
    }
}

static int selected_page() {
    const std::span<const int> selected = selected_items(editor_window, "pages");
    return selected.size() == 1 ? selected[0] : -1;
}

static void take_selection() {
    edited.page = selected_page();
    const edit_page *page = current_page();
    show_fields(page ? *page : edit_page{.id = "", .file = ""});
}

// --- changes of the page that was current before another one is selected ---

bool is_page_image_changed() {
    return current_page() && page_file() != current_page()->file;
}

bool is_page_changed() {
    const edit_page *page = current_page();
    return is_page_image_changed() ||
           (page && (page_id() != page->id || field_number(editor_window, "page_offset", 0) != page->offset));
}

bool take_page_changes() {
    edit_page *page = current_page();
    const std::string file = page_file_path();
    int problem = 0;
    if (!is_page_image_name(file))
        problem = message::image_name;
    else if (find_page_file().empty())
        problem = message::no_image;
    else if (page && !is_same_name(page_file(), page->file) && is_image_in_use())
        problem = message::image_in_use;

    const std::optional<edit_page> changed = problem ? std::nullopt : page_from_fields();
    if (problem) volume_error(problem);
    if (page && changed) *page = *changed;
    return changed.has_value();
}

static void keep_changes() {
    take_page_changes();
    edited.page = selected_page();
    page_list_refresh();
}

static void selection_changed() {
    if (is_page_changed())
        volume_warning(message::keep_changes, calls<keep_changes>, calls<take_selection>);
    else
        take_selection();
}

// --- inserting, appending, deleting ---

static void add_page_at(int position) {
    const std::optional<edit_page> page = page_from_fields();
    if (!page) return;
    edited.volume->pages.insert(edited.volume->pages.begin() + position, *page);
    edited.page = position;
    page_list_refresh();
}

static void insert_page() {
    add_page_at(std::max(0, edited.page));
}

static void append_page() {
    add_page_at(static_cast<int>(edited.volume->pages.size()));
}

// What follows when the page image has been made.
static void (*pending)() = nullptr;

static void choose_source() {
    choose_image_source(page_file_path(), pending);
}

static void make_missing_image(int question, void (*then_do)()) {
    pending = then_do;
    volume_warning(question, calls<choose_source>);
}

static void add_with_image(void (*add)()) {
    if (!page_from_fields()) return;
    if (!is_page_image_name(page_file_path())) return volume_error(message::image_name);
    if (is_image_in_use()) return volume_error(message::image_in_use);
    if (find_page_file().empty()) return make_missing_image(message::make_missing_image, add);
    add();
}

static void insert_pressed() {
    add_with_image(insert_page);
}

static void append_pressed() {
    add_with_image(append_page);
}

static void delete_page() {
    std::vector<edit_page> &pages = edited.volume->pages;
    if (!current_page()) return;
    pages.erase(pages.begin() + edited.page);
    edited.page = std::min(edited.page, static_cast<int>(pages.size()) - 1);
    page_list_refresh();
}

static constexpr char delete_dialog[] = "lmx_warning_del";

// Of the current page, whatever the fields say. Empty when there is none, or when another page shows it too.
static std::string find_own_image() {
    const edit_page *page = current_page();
    const bool is_own = page && is_page_image_name(page->file) && count_pages_with(page->file) == 1;
    return is_own ? find_file_in_dir(edited_location(), page->file) : "";
}

static void delete_page_and_image() {
    if (uif_toggle_get_state(delete_dialog, "delete_file") == 1) unlink(find_own_image().c_str());
    delete_page();
}

static void delete_pressed() {
    static constexpr binding bindings[] = {{"ok", calls<delete_page_and_image>}};
    if (!current_page()) return;
    if (find_own_image().empty()) return volume_warning(message::delete_page, calls<delete_page>);
    show_popup(delete_dialog, "lmxdelpg", bindings);
    uif_message_put(delete_dialog, "text", nullptr, 0, message::delete_page);
    uif_window_title(delete_dialog, message::title_warning);
}

// --- looking at a page, making its image ---

static void show_page() {
    const int left = corrected_field("page_offset", 0, largest_offset, 0, 0);
    page_preview_open(find_page_file(), left, field_text(editor_window, "page_filename"));
}

static void show_pressed() {
    const std::string path = page_file_path();
    if (path.empty()) return volume_error(message::no_file_name);
    if (!is_page_image_name(path)) return volume_error(message::image_name);
    if (find_page_file().empty()) return make_missing_image(message::make_missing_image, show_page);
    show_page();
}

static void convert_pressed() {
    const std::string path = page_file_path();
    if (path.empty()) return volume_error(message::no_new_image_name);
    if (!is_page_image_name(path)) return volume_error(message::new_image_name);
    if (is_image_in_use()) return volume_error(message::image_in_use);
    if (!find_page_file().empty()) return volume_error(message::image_exists);
    make_missing_image(message::make_image, nullptr);
}

void bind_page_components() {
    static constexpr binding bindings[] = {
        {"page_insert", calls<insert_pressed>},
        {"page_add", calls<append_pressed>},
        {"page_delete", calls<delete_pressed>},
        {"page_show", calls<show_pressed>},
        {"page_convert", calls<convert_pressed>},
        {"pages", calls<show_pressed>, reason::activate},
        {"pages", calls<selection_changed>, reason::select},
    };
    bind_components(editor_window, bindings);
    uif_set_selection_policy(editor_window, "pages", selection_policy::browse); // a click never takes the choice away
}
