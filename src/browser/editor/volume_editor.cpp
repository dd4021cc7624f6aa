#include "browser/editor/volume_editor.h"

#include "base/text_conversions.h"
#include "browser/dialogs/file_dialog.h"
#include "browser/dialogs/writable_file.h"
#include "browser/documents/paths.h"
#include "browser/documents/volume.h"
#include "browser/documents/volume_list.h"
#include "browser/editor/editor_window.h"
#include "browser/view/document_window.h"
#include "files/system/io.h"

#include <filesystem>

edited_volume edited;

constexpr std::size_t fewest_pages = 2;

// --- messages ---

static void show_standard(const char *window, int type, int title, int text, const std::string &file = "") {
    uif_standard_dialog(window, type);
    uif_message_put(window, "text", nullptr, 0, message::text_as_is,
                    dialog_text(text, to_wide(file.c_str()).c_str()).c_str());
    uif_window_title(window, title);
    uif_set_visible(window, "cancel", type == standard_dialog::warning);
}

void volume_error(int text, const std::string &file) {
    show_standard("lmx_volume_error", standard_dialog::error, message::title_error, text, file);
}

void volume_message(int text) {
    show_standard("lmx_volume_message", standard_dialog::message, message::title_information, text);
}

void volume_warning(int text, uif_callback_fn ok, uif_callback_fn cancel) {
    constexpr char window[] = "lmx_volume_warning";
    show_standard(window, standard_dialog::warning, message::title_warning, text);
    uif_set_callback(window, "ok", ok);
    uif_set_callback(window, "cancel", cancel ? cancel : calls<[] {}>);
}

// --- fields ---

std::string text_of_field(const char *field, const std::string &in_file) {
    const std::wstring text = field_text(editor_window, field);
    return text == readable_name(in_file) ? in_file : to_narrow(text.c_str());
}

std::string edited_location() {
    return get_path_directory(edited.path);
}

int corrected_field(const char *field, int smallest, int largest, int below, int above) {
    const int number = field_number(editor_window, field, below);
    if (number >= smallest && number <= largest) return number;
    const int corrected = number < smallest ? below : above;
    uif_set_value(editor_window, field, corrected);
    return corrected;
}

static void show_volume() {
    set_field(editor_window, "volume_filename", readable_name(get_path_tail(edited.path)));
    set_field(editor_window, "volume_location", readable_name(edited_location()));
    set_field(editor_window, "volume_title", readable_name(edited.volume->title));
    uif_set_value(editor_window, "volume_width", edited.volume->width);
    uif_set_value(editor_window, "volume_height", edited.volume->height);
    page_list_refresh();
}

// --- opening ---

int message_for_path(const std::string &path) {
    std::error_code error;
    if (path.empty()) return message::no_file_name;
    return std::filesystem::is_directory(path, error) || get_path_tail(path).empty() ? message::is_directory : 0;
}

std::string find_chosen_file(const std::string &path) {
    return doc_fexists_(path) ? path : find_file_in_dir(get_path_directory(path), get_path_tail(path));
}

// No list would show a volume whose name ends otherwise. What is there already keeps its name.
static std::string with_volume_ending(const std::string &path) {
    return is_volume_name(path) || is_regular(find_chosen_file(path).c_str()) ? path : path + ".vol";
}

// Reads what the person chose. A file that isn't there begins a new volume, when that is allowed. 0 after an error.
static int open_volume(const std::string &chosen, bool may_be_new) {
    if (const int problem = message_for_path(chosen)) {
        volume_error(problem);
        return 0;
    }
    const std::string path = with_volume_ending(chosen), found = find_chosen_file(path);
    const std::string file = found.empty() ? path : found;
    auto volume = std::make_unique<edit_volume>();
    int problem = found.empty() && !may_be_new ? message::no_file : message_for_writing(file);
    if (!problem && !found.empty() && !edit_volume_read(*volume, file)) problem = message::file_unreadable;
    if (problem) {
        volume_error(problem, problem == message::no_file ? chosen : file);
        return 0;
    }
    edited.stored = *volume;
    edited.volume = std::move(volume);
    edited.path = file;
    edited.page = edited.volume->pages.empty() ? -1 : 0;
    return 1;
}

static void show_editor();

static void first_volume_chosen(bool accepted, const std::string &path) {
    if (!accepted)
        remove_window();
    else if (open_volume(path, true))
        show_editor();
}

static void other_volume_chosen(bool accepted, const std::string &path) {
    if (!accepted)
        uif_raise_window(editor_window);
    else if (open_volume(path, false))
        show_editor();
}

static void choose_other_volume() {
    lmx_file_select("", "*.vol", other_volume_chosen);
}

static void open_other_volume() {
    if (has_unsaved_volume())
        volume_warning(message::close_editor, calls<choose_other_volume>);
    else
        choose_other_volume();
}

void lmx_edit_volume() {
    if (edited.volume)
        uif_raise_window(editor_window);
    else
        lmx_file_select("", "*.vol", first_volume_chosen);
}

// --- saving and closing ---

// The volume on the screen follows its file.
static void show_saved_volume(const std::string &path) {
    if (!is_volume_current() || file_cmp(path, get_volume_file_name()) != 0) return;
    std::error_code error;
    if (!std::filesystem::equivalent(path, get_volume_file_name(), error)) return;
    reload_document();
}

static void write_volume() {
    if (!edit_volume_write(edited.path, *edited.volume)) return volume_error(message::file_unwritable, edited.path);
    edited.stored = *edited.volume;
    add_volume_directory(edited_location());
    show_saved_volume(edited.path);
    volume_message(message::volume_saved);
}

static void save_page_too() {
    if (!take_page_changes()) return;
    page_list_refresh();
    write_volume();
}

// Another image in the fields may belong to a page that was to be added.
static void save() {
    edit_volume &volume = *edited.volume;
    volume.title = text_of_field("volume_title", volume.title);
    if (volume.title.find_first_not_of(' ') == volume.title.npos) return volume_error(message::no_volume_title);
    const edit_volume usual;
    volume.width = corrected_field("volume_width", smallest_page_size, largest_page_size, usual.width, usual.width);
    volume.height = corrected_field("volume_height", smallest_page_size, largest_page_size, usual.height, usual.height);
    if (volume.pages.size() < fewest_pages) return volume_error(message::too_few_pages);
    if (!is_page_changed()) return write_volume();
    if (!is_page_image_changed()) return save_page_too();
    volume_warning(message::keep_changes, calls<save_page_too>, calls<page_list_refresh, write_volume>);
}

bool has_unsaved_volume() {
    if (!edited.volume) return false;
    edit_volume shown = *edited.volume;
    shown.title = text_of_field("volume_title", shown.title);
    shown.width = field_number(editor_window, "volume_width", shown.width);
    shown.height = field_number(editor_window, "volume_height", shown.height);
    return shown != edited.stored || is_page_changed();
}

static void (*after_closing)() = nullptr;

static void close_editor() {
    page_preview_close();
    edited = {};
    remove_window();
    if (after_closing) after_closing();
}

void ask_to_close_editor(void (*then_do)()) {
    after_closing = then_do;
    volume_warning(message::close_editor, calls<close_editor>);
}

static void ask_to_close() {
    ask_to_close_editor(nullptr);
}

static void show_editor() {
    static constexpr binding bindings[] = {
        {"ok", calls<open_other_volume>}, {"apply", calls<save>}, {"cancel", calls<ask_to_close>}};
    show_dialog(editor_window, "lmxedvol", bindings);
    uif_set_active(editor_window, "volume_filename", 0);
    uif_set_active(editor_window, "volume_location", 0);
    bind_page_components();
    show_volume();
}
