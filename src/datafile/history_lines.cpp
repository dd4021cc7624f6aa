/*
 * Collects the history lines of a file while reading up to its body. ugc_get_level_vers_seq drives
 * the loop: comments go to ugc_read_vers_seq, which appends history lines to one of the caller's
 * two linked lists, declarations go to the name table, and the first other line is accepted as the
 * start of the body. The maxima are shared by all files and start at 0.
 */
#include "datafile/history_lines.h"

#include "base/memory_blocks.h"
#include "base/text_conversions.h"
#include "datafile/data_file_stream.h"
#include "datafile/line_input.h"
#include "files/compress/compressed_files.h"

#include <cwchar>
#include <string>

static int most_versions, most_sequences, sequence_reason;

int set_max_versions(int most) {
    return most_versions = most;
}
int get_max_versions() {
    return most_versions;
}
int set_max_seq(int most) {
    return most_sequences = most;
}
int get_max_seq() {
    return most_sequences;
}
void reset_seq_reason() {
    sequence_reason = 0;
}

int get_linestyle_ver() {
    return 887;
}

// Lists

int get_last_version(ugc_history_line *head, ugc_history_line **last, int *count) {
    *last = nullptr;
    *count = 0;
    for (ugc_history_line *line = head; line; line = line->next) {
        *last = line;
        ++*count;
    }
    return *count > 0;
}
int get_last_seq(ugc_history_line *head, ugc_history_line **last, int *count) {
    return get_last_version(head, last, count);
}

// Fields that are missing stay empty, and what is too long is cut.
static ugc_history_line *make_line(const wchar_t *text) {
    // wcstok writes terminators into what it splits, so it gets a copy.
    std::wstring fields = text;
    // Nothing below sets next or the fields that the text lacks, so the block has to come zeroed.
    ugc_history_line *line = getmem_records<ugc_history_line>();
    wchar_t *state, *next = fields.data();
    for (const wide_destination room : {wide_destination(line->first), wide_destination(line->second),
                                        wide_destination(line->third), wide_destination(line->fourth)}) {
        const wchar_t *field = std::wcstok(next, L",\n", &state);
        if (!field) break;
        cut_text(room, field);
        next = nullptr;
    }
    return line;
}

void ugc_read_vers_seq(const wchar_t *line, ugc_history_line **versions, ugc_history_line **sequences) {
    const bool is_version = std::wcsncmp(line, L"##", 2) == 0, is_sequence = std::wcsncmp(line, L"#!", 2) == 0;
    ugc_history_line **list = is_version ? versions : is_sequence ? sequences : nullptr;
    if (!versions || !list) return;
    ugc_history_line *last;
    int count;
    get_last_version(*list, &last, &count);
    // The count is taken before adding: with a maximum of 2, lines are added at counts 0, 1 and 2,
    // so the first three stay and later ones are dropped. A maximum of -1 keeps none.
    if (count > (is_version ? most_versions : most_sequences)) return;
    (last ? last->next : *list) = make_line(line + 2);
}

// Reading up to the body

ugc_file *ugc_get_level_vers_seq(ugc_file *file, ugc_history_line **versions, ugc_history_line **sequences) {
    // Once a name was declared, a file that ends without a body line is still returned; otherwise
    // the answer is null.
    bool has_names = false;
    for (;;) {
        // Compressed files are plain up to the comment that names their program.
        if (is_file_compressed(file->file) == 1 && !read_uncompressed_copy(file)) return nullptr;
        if (!ugc_read_line(file) || ends_body(file->line)) return has_names ? file : nullptr;
        if (*file->line == '#') {
            ugc_read_vers_seq(to_wide(file->line).c_str(), versions, sequences);
        } else if (*file->line == '@') {
            // These names may enter the table at once: no line of the body has been taken yet that
            // could need an older meaning of their numbers.
            if (!ugc_process_field_name(file, file->line + 1)) return nullptr;
            has_names = true;
        } else {
            ugc_accept_line(file);
            return file;
        }
    }
}
