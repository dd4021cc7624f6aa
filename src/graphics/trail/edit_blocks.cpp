// An edited file in a trail:
//
//     !results of editing /u/x/NOTES.TXT
//     @ edit
//     ^a line
//     ^a line that is longer than those of trails may be, as far as there is room
//     +and its rest
//
//     @ endedit
//
// The line in front of the end is empty when the file ends with a newline.
#include "graphics/trail/edit_blocks.h"

#include "base/formatter.h"
#include "base/text_conversions.h"
#include "files/by_name/versioned_files.h"
#include "files/system/file_replacement.h"
#include "files/system/io.h"
#include "files/vzo/file_io.h"
#include "files/vzo/name_writer.h"
#include "graphics/trail/writing.h"
#include "graphics/trail.h"

#include <algorithm>
#include <cwctype>
#include <string>
#include <string_view>
#include <unistd.h>

namespace {

constexpr std::wstring_view block_start = L"@ edit\n", block_end = L"@ endedit\n";
// With its mark a piece has 254 characters, the most that the reader of trails hands out as one
// line.
constexpr std::size_t longest_piece = 253;

std::string name_of(const KovFile *file) {
    char name[vzo_name_room] = "";
    vzo_get_full_name(file, name);
    return name;
}

bool read_file(const std::string &name, std::string *contents) {
    std::FILE *const file = std::fopen(name.c_str(), "r");
    if (!file) return false;
    char bytes[8192];
    for (std::size_t count; (count = std::fread(bytes, 1, sizeof bytes, file)) > 0;)
        contents->append(bytes, count);
    std::fclose(file);
    return true;
}

// The loop runs at least once, so an empty line still gives a "^" of its own. A line of 300
// characters gives "^" with 253 of them and "+" with the other 47.
void write_line(std::wstring_view line) {
    wchar_t mark = L'^';
    do {
        const std::wstring_view piece = line.substr(0, longest_piece);
        trl_putw((mark + std::wstring(piece) + L"\n").c_str());
        line.remove_prefix(piece.size());
        mark = L'+';
    } while (!line.empty());
}

std::wstring with_name_in_capitals(const std::string &path) {
    std::wstring name = to_wide(path.c_str());
    // Without a slash rfind answers npos, and npos + 1 is 0: then the whole name is put in
    // capitals.
    std::transform(name.begin() + (name.rfind(L'/') + 1), name.end(), name.begin() + (name.rfind(L'/') + 1),
                   std::towupper);
    return name;
}

int put_block(const std::string &name) {
    std::string contents;
    if (!read_file(name, &contents)) {
        kov_printf("W-Can't find  edit file\n");
        return 0;
    }
    trl_comment_ws((L"results of editing " + with_name_in_capitals(name)).c_str());
    trl_putw(block_start.data());
    trl_set_buffered_io(1);
    // The last newline is taken off, or it would count as the start of one more line. "a\nb\n"
    // gives ^a, ^b and the empty line, "a\nb" just ^a and ^b. An empty file gives the empty line
    // alone, and a file that is a single newline gives ^ and the empty line, so the two stay
    // distinct.
    const bool ends_with_newline = contents.ends_with('\n');
    if (ends_with_newline) contents.pop_back();
    std::size_t begin = 0;
    for (std::size_t end = 0; end != std::string::npos && !(contents.empty() && !ends_with_newline); begin = end + 1) {
        end = contents.find('\n', begin);
        write_line(to_wide(contents.substr(begin, end == std::string::npos ? end : end - begin).c_str()));
    }
    if (ends_with_newline || contents.empty()) trl_put("\n");
    trl_set_buffered_io(0);
    trl_putw(block_end.data());
    return 1;
}

// False when the trail ends in the block.
bool read_block(std::wstring *contents) {
    trail_line read;
    bool begins = true;
    // Takes the start line, which get_block has only looked at.
    trl_getw(read);
    while (trl_getw(read)) {
        std::wstring_view line = read;
        if (line == block_end) return true;
        line.remove_suffix(1);
        if (line.empty()) {
            if (!begins) *contents += L'\n'; // else the file is empty
            continue;
        }
        // The newline is added in front of a line and not behind it, since only the following line
        // shows whether this one goes on with "+" or was the last.
        if (!begins && line[0] != L'+') *contents += L'\n';
        *contents += line.substr(1);
        begins = false;
    }
    return false;
}

// The old file stays until the new one is complete.
int get_block(const std::string &name) {
    trail_line next;
    // A line that starts no block is only looked at and stays for the next consumer.
    if (!trl_look_ws(next) || next != block_start) {
        kov_printf("W-Incorrect trailfile\n");
        return 0;
    }
    std::wstring contents;
    // The block is read to its end before the file is touched, so a trail that stops in the middle
    // changes nothing.
    const bool is_complete = read_block(&contents);
    if (!is_complete) {
        kov_printf("W-Incorrect trailfile\n");
        return 0;
    }
    const std::string bytes = to_narrow(contents.c_str());
    file_replacement file(name.c_str());
    if (file.fd == -1) {
        kov_printf("W-Can't create edit file\n");
        return 0;
    }
    const bool is_written = write_all(file.fd, bytes.data(), bytes.size());
    // close stands first so that the descriptor is also closed after a failed write. If either
    // fails, finish isn't reached.
    if (close(file.fd) == 0 && is_written && file.finish()) return 1;
    kov_printf("W-Can't create edit file\n");
    return 0;
}

std::string real_name(const wchar_t *name) {
    // A name that can't be resolved is used as it was given.
    wchar_t found[512] = L"";
    return to_narrow(get_real_name(name, found) ? found : name);
}

} // namespace

int put_trl_vzo_edit(KovFile *file) {
    return put_block(name_of(file));
}
int get_trl_vzo_edit(KovFile *file) {
    return get_block(name_of(file));
}
void put_trl_edit(const wchar_t *name) {
    put_block(real_name(name));
}
void get_trl_edit(const wchar_t *name) {
    get_block(real_name(name));
}
