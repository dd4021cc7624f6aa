#include "graphics/trail/training_text.h"

#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/scanner.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/name_parts.h"
#include "files/by_name/versioned_files.h"
#include "files/messages/colour_escapes.h"
#include "files/messages/keyed_format.h"
#include "files/search/file_search.h"
#include "files/vzo/file_io.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "graphics/messages.h"
#include "graphics/text/answers/scopes.h"
#include "graphics/tools.h"
#include "graphics/trail.h"
#include "graphics/trail/training.h"
#include "graphics/trail/training_checks.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <memory>
#include <optional>

namespace {

constexpr std::size_t longest_text_line = 79;
constexpr int most_shown_lines = 200;

struct {
    KovFile file;
    std::wstring name;
    std::optional<KovFile> directory_before;
    std::map<int, std::vector<std::wstring>> blocks; // read so far
} texts;

struct {
    training_window_place place;
    bool is_used = true; // or else the message window
    bool is_shown = false;
    int document = -1;
    kov_window *window = nullptr;
    int lines = 0;
    int rows = 0;
} shown;

// The file.

bool read_line(std::wstring *line) {
    wchar_t *text = nullptr;
    const bool is_there = get_vzo_text_file_line(&texts.file, &text) == 0;
    if (is_there) {
        const auto characters = xar_elements(text);
        line->assign(characters.begin(), characters.end());
    }
    xar_free(&text);
    return is_there;
}

bool ends_block(const std::wstring &line) {
    wchar_t word[40] = L"";
    return kov_wsscanf(line.c_str(), "#%ws", word) == 1 && !wu_strcmp_s(word, "END");
}

void train_read_block(int number) {
    std::vector<std::wstring> lines;
    for (std::wstring line; read_line(&line) && !ends_block(line);)
        lines.push_back(line.substr(0, longest_text_line));
    texts.blocks.try_emplace(number, std::move(lines));
}

// Blocks in front of this one are read on the way.
const std::vector<std::wstring> *train_load_block(int number) {
    std::wstring line;
    while (!texts.blocks.contains(number)) {
        if (!texts.file.is_open || !read_line(&line)) return nullptr;
        int found;
        if (kov_wsscanf(line.c_str(), "#begin %d", &found) == 1) train_read_block(found);
    }
    return &texts.blocks[number];
}

bool open_text(const std::wstring &name) {
    return !name.empty() && vzo_parse_to_kov_file(&texts.file, to_narrow(name.c_str()).c_str()) == 0 &&
           vzo_fopen(&texts.file, vzo_highest_version, "r") == 0;
}

void enter_directory_of_text() {
    char path[vzo_name_room] = "";
    KovFile directory;
    if (texts.directory_before || vzo_get_path(&texts.file, path) || !*path) return;
    texts.directory_before = *vzo_get_cur_dir();
    if (parse_directory(to_wide(path).c_str(), &directory)) vzo_chdir(&directory);
}

void close_text_file() {
    if (texts.file.is_open) vzo_close(&texts.file);
}

bool read_number(int count, const wchar_t *const *words, int *number) {
    return count > 1 && kov_wsscanf(words[1], "%d", number) == 1;
}

// The window.

void close_window() {
    if (shown.window && is_window_valid(shown.window)) txttool_win_delete(shown.window);
    if (shown.document >= 0) txttool_close(shown.document);
    shown.window = nullptr;
    shown.document = -1;
    shown.lines = 0;
}

bool open_window(const std::vector<std::wstring> &lines) {
    close_window();
    txttool_init();
    const std::unique_ptr<text_line[]> first(new text_line[lines.size()]);
    for (std::size_t i = 0; i < lines.size(); i++)
        cut_text<wchar_t>({first[i], std::size(first[i])}, lines[i]);
    shown.document = txttool_array_open(first.get(), static_cast<int>(lines.size()));
    if (shown.document < 0) return false;
    const training_window_place &place = shown.place;
    shown.window = txttool_win_create(place.rows, place.columns, place.x, place.y, 0, nullptr, 0);
    if (!shown.window) {
        close_window();
        return false;
    }
    txttool_attach_window(shown.document, shown.window);
    txttool_disp_number(shown.document, 0);
    txttool_disp_cursor(shown.document, 0);
    shown.rows = place.rows;
    shown.lines = static_cast<int>(lines.size());
    return true;
}

// Answers the first new line. The oldest ones make room.
int append(const std::vector<std::wstring> &lines) {
    const bool is_separated = shown.lines && lines.size() == 1;
    const int added = static_cast<int>(lines.size()) + is_separated;
    for (; shown.lines && shown.lines + added > most_shown_lines; shown.lines--) {
        txttool_set_current_line(shown.document, 0);
        txttool_delete_line(shown.document);
    }
    if (is_separated) txttool_append_line(shown.document, L"");
    for (const std::wstring &line : lines)
        txttool_append_line(shown.document, line.c_str());
    shown.lines += added;
    return shown.lines - static_cast<int>(lines.size());
}

// Says what the keys do as long as somebody waits for them.
class paging_prompt {
public:
    paging_prompt() {
        wchar_t prompt[256] = L"";
        smsg_put_buffer(prompt, std::size(prompt),
                        "Hit Return to continue('e'-exit,'q'-quit,'b'- previous page,'p'-next page)");
        txttool_disp_prompt(shown.document, prompt);
    }
    ~paging_prompt() {
        if (!training_text_window_is_open()) return;
        txttool_disp_prompt(shown.document, L"");
        txttool_refresh(shown.window);
    }
    paging_prompt(const paging_prompt &) = delete;
};

int page_from(int top) {
    const without_busy_clock no_clock;
    const paging_prompt prompt;
    for (;;) {
        txttool_display(shown.document, top, text_view::first);
        switch (train_get_input_char()) {
        case 13:
        case 'p':
            if (top + shown.rows >= shown.lines) return 1;
            top += shown.rows;
            break;
        case 'b':
            if (top == 0 && bell_able()) ring_terminal_bell(1);
            top = std::max(top - shown.rows, 0);
            break;
        case 'q':
            close_window();
            return 0;
        case 'e':
        case no_training_key:
            return -1;
        }
        if (!training_text_window_is_open()) return 0; // by its frame
    }
}

int show_among_messages(const std::vector<std::wstring> &lines) {
    for (const std::wstring &line : lines) {
        std::wstring clean(line.size() + 1, 0);
        clean_string_from_escape_seq(line.c_str(), {clean.data(), clean.size()});
        msg_display_ws(clean.c_str(), 0);
    }
    return 1;
}

std::wstring message_of(const char *key, format_args args) {
    wchar_t text[256] = L"";
    smsg_put_buffer_(text, std::size(text), key, args);
    return text;
}

bool read_place(int count, const wchar_t *const *words, training_window_place *place) {
    if (count != 1 && count != 3 && count != 5) return false;
    double values[] = {place->x, place->y, static_cast<double>(place->rows), static_cast<double>(place->columns)};
    for (int i = 1; i < count; i++)
        if (wu_strcmp_s(words[i], "`ignore") && kov_wsscanf(words[i], "%lf", &values[i - 1]) != 1) return false;
    const auto &[x, y, rows, columns] = values;
    if (!(x >= 0 && x <= 1 && y <= 1 && rows >= 6 && rows <= 33 && columns >= 8 && columns <= 80)) return false;
    *place = {x, y < 0 ? -101 : y, static_cast<int>(std::lround(rows)), static_cast<int>(std::lround(columns))};
    return true;
}

} // namespace

std::wstring find_training_file(const wchar_t *name) {
    const wchar_t *directory, *base, *extension;
    wchar_t found[256] = L"", real[256] = L"";
    if (parse_filename(name, &directory, &base, &extension, nullptr)) return {};
    if (directory) return kov_get_version_name(name, found, false) > 0 && get_real_name(found, real) ? real : L"";
    if (!extension) return {};
    constexpr char places[] = "TRAIL_EXECUTION_DIR,TRAIN_FILE_PATH,SYS_TRAIN_DIR,CURRENT_DIR";
    return kov_perform_search(name, nullptr, places, found) ? found : L"";
}

int open_training_text(int count, const wchar_t *const *words) {
    if (texts.file.is_open) {
        kov_printf(" Can not open second train text file %s is open \n", to_narrow(texts.name.c_str()).c_str());
        return 1;
    }
    if (count < 2) return 1;
    const wchar_t *extension = nullptr;
    std::wstring name = words[1];
    if (parse_filename(words[1], nullptr, nullptr, &extension, nullptr) == 0 && !extension) name += L".txt";
    if (!open_text(name) && !open_text(find_training_file(name.c_str()))) {
        kov_printf(" train file: %ws not found\n", words[1]);
        return 0;
    }
    char full[vzo_name_room] = "";
    vzo_get_full_name(&texts.file, full);
    texts.name = to_wide(full);
    enter_directory_of_text();
    return 1;
}

int show_training_text(int count, const wchar_t *const *words) {
    int number;
    if (!read_number(count, words, &number) || !texts.file.is_open) return 1;
    bool leaves = false;
    const std::vector<std::wstring> *const block = train_load_block(number);
    if (block) {
        const live_input input;
        leaves = kov_train_typearray(*block, training_display::wait) < 0 && user_leaves_lesson();
    } else {
        close_text_file();
    }
    disarm_step_stop();
    if (!block || leaves) train_close_process(0);
    return !leaves;
}

int trl_user_prompt(int count, const wchar_t *const *words) {
    int number;
    if (!read_number(count, words, &number)) return 0;
    const std::wstring line = train_get_text_block_line(number);
    if (line.empty()) return 0;
    train_msg_display_ws(line.c_str(), 0);
    return 1;
}

std::wstring train_get_text_block_line(int number) {
    if (!texts.file.is_open) {
        msg_put("Text file is not opened.");
        return {};
    }
    if (const std::vector<std::wstring> *const block = train_load_block(number))
        return block->empty() ? std::wstring() : block->front();
    close_text_file();
    train_close_process(0);
    msg_put("WARNING: cannot find block %0d in the file %1w.", number, texts.name.c_str());
    return {};
}

void close_training_text() {
    close_text_file();
    texts.blocks.clear();
    if (texts.directory_before) vzo_chdir(&*texts.directory_before);
    texts.directory_before.reset();
}

int use_training_window(int, const wchar_t *const *) {
    shown.is_used = true;
    return 1;
}
int use_message_window(int, const wchar_t *const *) {
    close_window();
    shown.is_used = false;
    return 1;
}

training_window_place get_training_window_place() {
    return shown.place;
}

int train_set_typefile_params(int count, const wchar_t *const *words) {
    shown.place = {};
    if (count && !read_place(count, words, &shown.place))
        kov_printf("Typefile parameters are incorrect; using system default parameters.\n");
    return 1;
}

int kov_train_typearray(const std::vector<std::wstring> &lines, training_display mode) {
    if (!get_graphics_type()) return 1;
    if (!shown.is_used) return show_among_messages(lines);
    const entered_window same_as_now(get_current_window_ptr());
    const bool is_open = training_text_window_is_open();
    if (!is_open && !open_window(lines)) return 0;
    const int first = is_open ? append(lines) : 0;
    if (mode == training_display::write && lines.size() == 1) {
        txttool_display(shown.document, shown.lines - 1, text_view::last);
        return 1;
    }
    shown.is_shown = true;
    pop_window(shown.window, 0); // the user may have picked in others, and is to read now
    return page_from(first);
}

int print_wait_train_messages(const wchar_t *text) {
    return text ? kov_train_typearray({text}, training_display::wait) : -1;
}
int train_wait_msg_put_(const char *key, format_args args) {
    return print_wait_train_messages(message_of(key, args).c_str());
}
bool user_leaves_lesson() {
    return train_wait_msg_put("Hit 'e'if you really want to exit:") < 0;
}

int train_msg_display_ws(const wchar_t *text, int replace) {
    if (!text) return -1;
    if (shown.is_used) kov_train_typearray({text}, training_display::write);
    msg_display_ws(text, replace);
    return 0;
}
int train_msg_put(const char *key) {
    if (!key) return -1;
    if (shown.is_used) kov_train_typearray({message_of(key, {})}, training_display::write);
    msg_put(key);
    return 0;
}

bool training_text_window_is_open() {
    return shown.window && is_window_valid(shown.window) && txttool_id_from_window(shown.window) == shown.document;
}
bool training_text_is_shown() {
    return shown.is_shown;
}

int train_close_process(int value) {
    if (shown.window) shown.is_used = true;
    close_window();
    shown.is_shown = false;
    return value;
}
