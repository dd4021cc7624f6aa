/*
 * Records the session as lines of text in a new version of trail.txt, from which it can be
 * replayed. Commands, picks, typed text and comments all pass through write, which adds them to
 * the waiting text and, unless buffering is on, hands that to the disk at once. Text that the disk
 * refuses stays waiting and is tried again with the next line. Lines need an open file and is_on
 * at 1; otherwise they are dropped, not kept for later. trl_get_text is the reverse of
 * trl_put_text and reads typed text back.
 */
#include "graphics/trail/writing.h"

#include "base/formatter.h"
#include "base/function_registry.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/versioned_files.h"
#include "files/vzo/file_io.h"
#include "files/vzo/file_management.h"
#include "files/vzo/name_writer.h"
#include "graphics/input.h"
#include "graphics/menus/table.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/tools.h"
#include "graphics/trail.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <string>
#include <string_view>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace {

constexpr std::size_t longest_comment = 253; // a line has 254 characters, and the mark is one of them

struct unwritten_lines { // for which there is no room
    std::string text;
    int error = 0; // why
    bool is_reported = false;
};

struct {
    KovFile *file = nullptr;
    // Counts only text that was written whole, so it is the place to cut back to after a failed
    // write.
    std::int64_t length = 0; // of the file
    unwritten_lines waiting;
    int is_on = 1;
    int is_buffered = 0;
    std::wstring directory;
} output;

// All that waits or nothing: half a line would be replayed as another one.
void write_waiting() {
    const std::string &text = output.waiting.text;
    if (text.empty()) return;
    const int length = static_cast<int>(text.size());
    if (vzo_write_file(output.file, length, text.data())) {
        // Taken before ftruncate, which may set errno anew.
        output.waiting.error = errno;
        // Removes what a failed write may have left. With a length of 100 and 40 bytes waiting, of
        // which 15 arrived, the file is cut back to 100 and the next try puts all 40 there.
        if (ftruncate(output.file->fid, output.length) == 0) vzo_set_file_position(output.file, output.length);
        return;
    }
    output.file->flags &= ~kov_file_has_lost_text; // what was refused before is there, too
    output.length += length;
    output.waiting = {};
}

// Each line goes to the disk at once: the trail is what is left when the program ends by a fault.
void write(const std::string &text) {
    if (output.is_on != 1 || !output.file) return;
    output.waiting.text += text;
    if (!output.is_buffered) write_waiting();
}

// Waiting text goes with the file, so flush first if it matters, and use name_of before this call.
// The length must be back at 0 for the next trail.
void forget_file() {
    vzo_free_kov_file(&output.file);
    output.waiting = {};
    output.length = 0;
}

std::string name_of(const KovFile *file) {
    char name[vzo_name_room] = "";
    vzo_get_full_name(file, name);
    return name;
}

// A comment of several lines, or a long one, would be read back as something else.
void write_comment(std::wstring_view text) {
    // The body runs at least once, so an empty comment still gives a line with the mark alone. 300
    // characters without a break become lines of 253 and 47; a break at the very end adds no empty
    // line.
    do {
        const std::size_t end = std::min({text.find(L'\n'), text.size(), longest_comment});
        write("!" + to_narrow(std::wstring(text.substr(0, end)).c_str()) + "\n");
        text.remove_prefix(end);
        if (text.starts_with(L'\n')) text.remove_prefix(1);
    } while (!text.empty());
}

[[noreturn]] void end_without_trail() {
    constexpr int no_trail = 2;
    kov_printf("ERROR: cannot create trail file %s\n", name_of(output.file).c_str());
    kov_printf("       check disk space and write permission.\n");
    std::exit(no_trail);
}

// The corners begin 1 apart, which gives a width of 1 if the call leaves them as they are.
double width_of_base_window() {
    vector lower = {}, upper = {1, 1, 0};
    get_window_outline(get_base_window_ptr(), lower, upper);
    return upper[0] - lower[0];
}

char letter_of(int button) {
    switch (button) {
    case pick_code::none:
        return 'N';
    case pick_code::left:
        return 'L';
    case pick_code::right:
        return 'R';
    case pick_code::middle:
        return 'M';
    case pick_code::dragged_left:
        return 'A';
    case pick_code::dragged_right:
        return 'C';
    case pick_code::dragged_middle:
        return 'B';
    case pick_code::let_go:
        return 'U';
    default:
        return button & pick_code::device_keys ? 'D' : 'L';
    }
}

} // namespace

// Answers 1 with an open trail and 0 when the session goes on without one. A failed open ends the
// program, except for VZO_E_NOT_ALLOWED.
int trl_open_output() {
    constexpr int owner_only = S_IRUSR | S_IWUSR; // trails hold what the user types and edits
    vzo_alloc_kov_file(&output.file);
    if (output.directory.empty())
        vzo_copy_kov_file(vzo_get_cur_dir(), output.file);
    else
        vzo_put_path(output.file, to_narrow(output.directory.c_str()).c_str());
    vzo_put_name(output.file, "trail");
    vzo_put_extension(output.file, "txt");
    if (const int code = vzo_open(output.file, vzo_new_version, O_WRONLY | O_CREAT, owner_only)) {
        if (code != VZO_E_NOT_ALLOWED) end_without_trail();
        kov_printf("WARNING: %s has its last version. No trail is written.\n", name_of(output.file).c_str());
        forget_file();
        return 0;
    }
    std::int64_t blocks, block_size;
    // When the free space can't be found out, the trail is kept. On a full disk the new, still
    // empty file is deleted again.
    if (vzo_get_avail_blocks(output.file, &blocks, &block_size) == 0 && blocks < 1) {
        vzo_close(output.file);
        vzo_delete_file(output.file, vzo_own_version);
        kov_printf("WARNING: disk full!! Can not create trail file.\n");
        forget_file();
        return 0;
    }
    // Must come before the first comments, which would be dropped if output had been switched off
    // earlier.
    output.is_on = 1;
    trl_comment("trail file version No. 873");
    if (const char *const version = bound::get_version_string()) trl_comment(version);
    return 1;
}

int trl_close_output() {
    if (!output.file) return 0;
    // Buffered lines have their last chance here, as forget_file discards what still waits.
    write_waiting();
    const int status = vzo_close(output.file);
    forget_file();
    return status == 0;
}

void trl_report_error() {
    unwritten_lines &waiting = output.waiting;
    // The mark is set only when there is an error. A write that succeeds resets both, so a later
    // failure is told again.
    if (!waiting.error || std::exchange(waiting.is_reported, true)) return;
    msg_put("Cannot write the trail %0s: %1s.", name_of(output.file).c_str(), std::strerror(waiting.error));
}

// Answers the previous value, so that a caller can restore it.
int trl_enable_output(int on) {
    return std::exchange(output.is_on, on);
}
// Flushes first, so nothing is held back by the old mode. Unlike trl_enable_output, it answers the
// new value.
int trl_set_buffered_io(int on) {
    if (output.file) write_waiting();
    return output.is_buffered = on;
}
void set_user_trail_dir(const wchar_t *directory) {
    output.directory = directory;
}

// The line must bring its own line end. Comments go past this function and leave the counters
// alone.
void trl_put(const char *line) {
    write(line);
    clear_stop_sign_trail_counters(); // they count from line to line
}
void trl_putw(const wchar_t *line) {
    trl_put(to_narrow(line).c_str());
}
void trl_comment(const char *text) {
    write_comment(to_wide(text));
}
void trl_comment_ws(const wchar_t *text) {
    write_comment(text);
}

int write_trl_comment_file(const wchar_t *name) {
    std::FILE *const file = qel_fopen(name, "r");
    if (!file) return 0;
    char *line = nullptr;
    std::size_t room = 0;
    // getline reuses and enlarges the one buffer, which is therefore freed once, after the loop.
    // The last line may lack a line end.
    for (ssize_t length; (length = getline(&line, &room, file)) >= 0;) {
        if (length && line[length - 1] == '\n') line[length - 1] = 0;
        trl_comment(line);
    }
    std::free(line);
    std::fclose(file);
    return 1;
}

// Items that scroll menus leave no line: a replay scrolls to what it needs.
static int put_command(const char *command) {
    // 0 tells kov_put_trail that there is no command and that it has to write a pick. 1 means
    // dealt with, even if no line was written.
    if (!command || !*command) return 0;
    if (command[0] == '#' && is_internal_item(to_wide(command).c_str())) return 1;
    if (u_strcmp(command, "CHANGE_WINDOW") == 0)
        trl_put(("#Change_Window " + std::to_string(kov_get_current_window()) + "\n").c_str());
    else
        trl_put(("#" + std::string(command) + "\n").c_str());
    return 1;
}

int kov_put_com_trail(const wchar_t *command) {
    return command ? put_command(to_narrow(command).c_str()) : 0;
}

// A command takes precedence, and the point isn't read then. Both coordinates are divided by the
// width: in a window 2 wide, a left pick at (0.5, 1) becomes "0.250000 0.500000 L". Those with the
// letter D are written as they are.
void kov_put_trail(const double *point, const char *command, int button) {
    if (put_command(command)) return;
    const char letter = letter_of(button);
    const double width = letter == 'D' ? 1 : width_of_base_window();
    char line[128];
    std::snprintf(line, sizeof line, "%f %f %c\n", point[0] / width, point[1] / width, letter);
    trl_put(line);
}

void trl_put_create() {
    trl_put("@ ok\n");
}

// What the user typed may begin like a comment, or like a mark of this kind.
constexpr wchar_t free_text_mark = L'\b';

void trl_put_text(const wchar_t *text) {
    std::wstring line = text;
    // "!note" is written with the mark in front. Text that itself starts with the mark gets a
    // second one, so taking off one always restores what was typed.
    if (!line.empty() && (line[0] == L'!' || line[0] == L'`' || line[0] == free_text_mark))
        line.insert(0, 1, free_text_mark);
    trl_putw((line + L"\n").c_str());
}

// Null when no line can be had; out is untouched then. Otherwise one mark and the line end are
// removed before the text is cut to the room in out.
wchar_t *trl_get_text(wchar_t *out, int length) {
    trail_line line;
    if (!trl_getw(line)) return nullptr;
    std::wstring_view text = line;
    if (text.starts_with(free_text_mark)) text.remove_prefix(1);
    if (text.ends_with(L'\n')) text.remove_suffix(1);
    return cut_text(wide_destination{out, static_cast<std::size_t>(length)}, text);
}
