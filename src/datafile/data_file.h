// The handle of an open data file. Opening and closing it is data_file_input.h, data_file_output.h and
// data_file_edit.h.
#pragma once
#include "datafile/line_names.h"
#include "files/compress/lzw_encoder.h"
#include "files/system/file_replacement.h"
#include "files/system/io.h"
#include "files/vzo/kov_file.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <sys/stat.h>
#include <vector>

constexpr int ugc_longest_line = 1021; // what readers take, without the newline
using ugc_line = char[ugc_longest_line + 3];

// Records that lie deeper are neither written nor read nor compared: each level takes some of the stack.
constexpr int ugc_deepest_level = 1000;

constexpr int ugc_output_room = 32768;

enum ugc_open_mode { ugc_reads, ugc_writes, ugc_edits };

// A name that an edited compact file has declared.
struct ugc_declaration {
    std::string name;
    int id;
    std::int64_t place, last_use; // of the last line that begins with the number
    bool has_own_number;
};

struct ugc_file {
    KovFile *file = nullptr; // its stream is closed when the body has been read
    ugc_open_mode mode = ugc_reads;
    std::wstring name;

    int data_version = 0; // the layout of the records
    int compact = 0;
    int float_form = 0;
    int product_id = 0;
    int contents_flag = 0; // closing calls the function bound as "ugc_free_toc"

    // Input. One line is read ahead; the one taken last stays until the next is taken.
    ugc_line lines[2] = {};
    char *line = lines[0], *taken_line = lines[1];
    int line_length = 0;
    int pending_level = -1; // of the line read ahead; -1 without one
    int text_start = 0;     // where its text begins, behind the level; 0 when it has none
    int numbered_level = 0; // of the last line that names its level
    int line_counter = 0;
    std::vector<ugc_name_entry> names;           // by their numbers
    std::vector<std::string> next_names;         // declared in front of the line read ahead
    ugc_name_entry plain_name = {};              // of a line that writes its name out
    std::optional<std::int64_t> claimable_bytes; // what arrays may still take: see record_reader.cpp
    wchar_t *uncompressed_copy = nullptr;        // the name of the file that is read instead

    std::map<const dd_entry *, bool> inner_lists; // whether the next record of a type's list lies in the one before

    // Output
    std::unique_ptr<char[]> buffer;
    int fill = 0;
    bool has_failed = false; // something could not be written, or could never be read back
    int name_id = 0;         // given last
    int write_id = 0;        // tells which notes in the descriptors belong to this file
    bool is_compressed = false;
    compress_state *compression = nullptr;
    std::optional<file_replacement> replacement; // what is written takes the file's place when it is closed
    bool is_new_version = false;

    // Edits
    std::int64_t plain_length = -1;     // of a file that will be compressed again behind it; -1: it won't be
    std::optional<descriptor> original; // the file itself, and what it was like when it was opened
    struct stat original_status = {};
    std::vector<ugc_declaration> declarations; // from the first line on
    bool replaces_record = false;              // one is under way
    std::vector<int> free_name_ids;            // that the old record had declared
    std::vector<ugc_declaration> used_names;   // the same, but lines behind it use them too

    // For a file on another host, a temporary one is open.
    bool is_remote = false;
    KovFile remote;
};

// Closes the stream, and removes the copy that it may read. The handle stays. 0, or -1.
int ugc_release_file(ugc_file *file);
