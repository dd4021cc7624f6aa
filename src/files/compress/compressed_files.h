// Compressed files, named by records. They hold a compress(1) stream, which may follow some plain text: the data files
// of the system put their header in front, whose last line begins with data_file_notice. Uncompressing keeps the plain
// text.
#pragma once
#include "files/compress/lzw_encoder.h"
#include "files/vzo/kov_file.h"

#include <string_view>

constexpr std::string_view data_file_notice = "#Kov/";

// Make a new version of the target; a directory takes the file under its own name. Nothing stays behind after a
// failure.
int vzo_compress_file(KovFile *from, KovFile *to);
int vzo_uncompress_file(KovFile *from, KovFile *to);

// The rest of one open stream into another; both stay open.
int vzo_compress_and_copy(KovFile *from, KovFile *to);
int vzo_uncompress_and_copy(KovFile *from, KovFile *to);

// Compress what the program makes piece by piece. The state starts null, and vzo_compress_done clears it.
int vzo_compress_buffer(KovFile *rec, compress_state **state, const void *data, int n);
int vzo_compress_done(KovFile *rec, compress_state **state);

// Whether an open stream goes on with compressed data; the second also looks behind a header line, whose end it stores.
// 1 or 0; VZO_E_NOT_VALID without a record or a variable.
int is_file_compressed(KovFile *file);
int vzo_is_compressed(KovFile *file, std::int64_t *prefix_end);

// Opens a compressed file by way of an uncompressed copy, whose name is a new block that the caller releases. Null on
// failure. compress_fclose deletes the copy, which it tells from the file by its name, and returns 0 or -1.
KovFile *compress_fopen_read(const wchar_t *name, wchar_t **temporary_name);
int compress_fclose(KovFile *file, const wchar_t *name, const char *mode, const wchar_t *temporary_name);

int uncompress_file_to_file(const wchar_t *source, const wchar_t *target); // 1 on success, else 0

// Whether data files are written compressed.
int get_compress_output_files();
int set_compress_output_files(int value);
