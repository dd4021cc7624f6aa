// One line is always read ahead, so that consumers can look whether the next one is theirs. Comments never get there:
// their actions run before the line behind them is handed out.
#include "graphics/trail/reading.h"

#include "base/formatter.h"
#include "base/memory_blocks.h"
#include "base/scanner.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/name_parts.h"
#include "files/by_name/versioned_files.h"
#include "files/search/file_search.h"
#include "files/search/object_search_list.h"
#include "files/search/path_forms.h"
#include "files/search/search_components.h"
#include "graphics/trail.h"
#include "graphics/trail/comment_actions.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace {

constexpr std::size_t longest_line = 254;

struct {
    std::FILE *file = nullptr;
    std::wstring rest;                  // of a line that is longer than one may be
    std::wstring ahead;                 // with its newline; empty when the trail has ended
    std::vector<std::wstring> comments; // in front of it
    // Counts the pieces of long lines separately, and belongs to the line read ahead, not to the
    // one handed out last.
    int line_number = 0;
    std::wstring name;
    bool awaits_user_pick = false;
    int (*on_close)() = nullptr;
} input;

// Leaves the line read ahead and its comments alone: when the file ends, that line may still have
// to be handed out. Also undoes the set_trail_search of find_file.
void forget_file() {
    set_trail_search(0);
    input.rest.clear();
    if (input.file) std::fclose(std::exchange(input.file, nullptr));
}

// The next line of the file, or the next piece of a long one. False at the end.
bool read_line(std::wstring *line) {
    if (input.rest.empty()) {
        char *bytes = nullptr;
        std::size_t room = 0;
        const ssize_t length = input.file ? getline(&bytes, &room, input.file) : -1;
        if (length > 0) input.rest = to_wide(bytes);
        std::free(bytes);
        if (length <= 0) return false;
        // Consumers compare whole lines with their newline, so a last line without one gets it
        // here.
        if (!input.rest.ends_with(L'\n')) input.rest += L'\n';
    }
    ++input.line_number;
    // 254 characters and a newline still pass as one line. A line of 300 is handed out as 254 and
    // then 46, each with a newline.
    const std::size_t length = input.rest.size() > longest_line + 1 ? longest_line : input.rest.size();
    *line = input.rest.substr(0, length);
    input.rest.erase(0, length);
    if (!line->ends_with(L'\n')) *line += L'\n';
    return true;
}

bool is_comment(const std::wstring &line) {
    return line.starts_with(L'!') || line.starts_with(L'`');
}

void pass_comment() {
    queue_trl_comment_action(input.ahead);
    input.comments.push_back(input.ahead);
}

// On entry the line ahead is the one just handed out, which is no comment, so the first round only
// reads on. Later rounds note the comment that was read and fetch the next line, until one is no
// comment or the file ends. "continue" goes to the loop's condition. A breakpoint runs at once,
// while actions are merely queued for the next trl_getw.
void advance() {
    constexpr std::wstring_view breakpoint = L"!breakpoint";
    input.comments.clear();
    do {
        if (input.ahead.starts_with(breakpoint))
            qel_breakpoint(0);
        else if (is_comment(input.ahead))
            pass_comment();
        if (read_line(&input.ahead)) continue;
        input.ahead.clear();
        forget_file();
    } while (is_comment(input.ahead));
}

// Where the file is, by the name that the user gave; empty when there is none.
std::wstring find_file(const wchar_t *directory, const wchar_t *base, const std::wstring &extension, bool trains) {
    wide_path found = L"";
    if (directory) {
        wide_path full;
        if (!kov_get_full_directory_spec(directory, full)) return {};
        kov_search_component_set(L"TRAIL_EXECUTION_DIR", full);
        const std::wstring name = std::wstring(full) + base + extension;
        if (!get_real_name(name.c_str(), found)) return {};
        set_trail_search(1);
    } else {
        const char *const list = trains ? "TRAIN_FILE_PATH,SYS_TRAIN_DIR,CURRENT_DIR" : "CURRENT_DIR";
        if (!kov_perform_search(base, extension.c_str(), list, found)) return {};
    }
    wide_path newest = L"";
    if (kov_get_version_name(found, newest, true) < 0) return {};
    wide_path real;
    return get_real_name(newest, real) ? real : found;
}

int refuse(const char *message, const wchar_t *name) {
    mgr_msg_put(message, name);
    forget_file();
    return 0;
}

// "trail file version No. 873": what stands behind the first point.
int version_in(const std::wstring &header) {
    const std::size_t point = header.find(L'.');
    int version = 1;
    // The scan starts behind the point, so "No. 873" gives 873. A header without a point or a
    // number there counts as version 1.
    if (point == std::wstring::npos || kov_wsscanf(header.c_str() + point + 1, " %d", &version) != 1) return 1;
    return version;
}

// Up to the first line that is no comment.
bool read_header() {
    do {
        if (!read_line(&input.ahead)) return false;
    } while (!input.ahead.starts_with(L'!'));
    // Lines in front of the header are skipped with a warning, and the trail is still read.
    if (input.line_number != 1) kov_printf("\n WARNING:The header of trail file is corrupted. \n");
    trl_set_input_version(version_in(input.ahead));
    while (is_comment(input.ahead)) {
        pass_comment();
        if (read_line(&input.ahead)) continue;
        // Nothing but comments counts as an empty trail, so the version just set is taken back.
        trl_set_input_version(0);
        return false;
    }
    return true;
}

} // namespace

int trl_open_input(const wchar_t *name) {
    // Decides the default extension and the search list, so the kind of replay has to be set
    // before this call.
    const bool trains = executing_train_file();
    const wchar_t *directory, *base, *given_extension, *version;
    if (parse_filename(name, &directory, &base, &given_extension, &version) || !base)
        return refuse(" %0s : can not find this file", name);
    if (version) return refuse("Version numbers not allowed here", name);
    const std::wstring extension = given_extension ? L"." + std::wstring(given_extension) : trains ? L".txa" : L".txt";
    const std::wstring found = find_file(directory, base, extension, trains);
    if (found.empty()) return refuse(" %0s : can not find this file", name);

    input.file = qel_fopen(found.c_str(), "r");
    if (!input.file) {
        mgr_msg_put(" %0s : can not open this file", found.c_str());
        return refuse(" %0s : can not open this file", name);
    }
    input.line_number = 0;
    input.ahead.clear();
    input.comments.clear();
    if (!read_header()) {
        input.ahead.clear();
        return refuse(" %0s : file is empty ??? ", name);
    }
    // Set only on success: after a refusal the former name stays.
    input.name = found;
    return 1;
}

int trl_close_input() {
    const bool was_open = input.file != nullptr;
    // The file is closed as soon as its last line is read ahead, so a line that still waits also
    // means that the trail is running. After a regular end neither holds, and on_close, which
    // trl_getw has called by then, isn't called again.
    if (input.on_close && (was_open || !input.ahead.empty())) input.on_close();
    forget_file();
    input.ahead.clear();
    input.comments.clear();
    drop_trl_comment_actions();
    return was_open;
}

wchar_t *trl_getw(trail_line &line) {
    // Has to come first, since an action may jump to a label or close the trail, and so change the
    // line ahead. With the lines A, "`type_file x", B the first call answers A and queues the
    // action; the second runs it and answers B.
    execute_trl_comment_action();
    // The line ahead stays for the next call. A "`u" that is written in the file is passed over as
    // a comment, so consumers only get this one.
    if (std::exchange(input.awaits_user_pick, false)) return std::wcscpy(line, L"`u\n");
    if (input.ahead.empty()) {
        if (input.on_close) input.on_close();
        trl_set_input_version(0);
        return nullptr;
    }
    std::wcscpy(line, input.ahead.c_str());
    advance();
    return line;
}
// Runs no actions and disregards a waiting user pick, so trl_getw may still answer something else.
wchar_t *trl_look_ws(trail_line &line) {
    return input.ahead.empty() ? nullptr : std::wcscpy(line, input.ahead.c_str());
}

bool trl_take_comment(const wchar_t *text) {
    // The text comes without its "!" and newline, and has to be the whole comment.
    const auto found = std::ranges::find(input.comments, L"!" + std::wstring(text) + L"\n");
    if (found == input.comments.end()) return false;
    input.comments.erase(found);
    return true;
}

static char *narrow(const wchar_t *wide, narrow_trail_line &line) {
    return wide ? wstostr({line, sizeof line}, wide) : nullptr;
}
char *trl_get(narrow_trail_line &line) {
    trail_line wide;
    return narrow(trl_getw(wide), line);
}
char *trl_look(narrow_trail_line &line) {
    trail_line wide;
    return narrow(trl_look_ws(wide), line);
}

int trl_input_line_number() {
    return input.line_number;
}
void set_trl_input_file_name(const wchar_t *name) {
    input.name = name;
}
const wchar_t *get_trl_input_file_name() {
    return input.name.c_str();
}
void trl_on_close_input(int (*function)()) {
    input.on_close = function;
}
void set_in_user_pick() {
    input.awaits_user_pick = true;
}
int trl_breakpoint() {
    return 1;
}

void trail_skip_entries(const char *text) {
    // With its newline the text never equals the empty line ahead of an ended trail, so the loop
    // stops there.
    const std::wstring skipped = to_wide(text) + L"\n";
    trail_line line;
    while (wu_strcmp(input.ahead.c_str(), skipped.c_str()) == 0 && trl_getw(line)) {
    }
}

int trl_says_create() {
    trail_line line;
    return input.ahead == L"@ ok\n" && trl_getw(line);
}

// Labels. Lines that are passed over run no actions.
int trl_goto_label(const wchar_t *label) {
    constexpr int no_label = 4;
    constexpr wchar_t mark[] = L"`marker";
    // Comments in front of the line ahead are read already, and a label among them can only be
    // found in the queue.
    if (drop_actions_before(label)) return 0;
    for (bool is_there = !input.ahead.empty(); is_there; is_there = read_line(&input.ahead)) {
        if (wu_strcmp(input.ahead.substr(0, std::size(mark) - 1).c_str(), mark) != 0) continue;
        wchar_t word[40] = L"", name[256] = L"";
        kov_wsscanf(input.ahead.c_str(), "%ws %ws", word, name);
        if (!std::wstring_view(name).starts_with(label)) continue;
        // Without its "`" the label is no comment for advance, which would otherwise queue it as
        // an action. The reader then stands on the first proper line behind it.
        input.ahead[0] = L' ';
        advance();
        return 0;
    }
    // The whole rest has been read in vain: the next trl_getw reports the end of the trail.
    forget_file();
    input.ahead.clear();
    return no_label;
}
