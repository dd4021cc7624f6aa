// Opens the file that a record names, moves data in and out of it and closes it. A file is open either as a stream
// (vzo_fopen) or as a descriptor (vzo_open); all further calls take both kinds unless they say otherwise. What can't be
// written in full is reported as a failure, and so is the end of a buffer that does not reach the disk.
#pragma once
#include "base/format_args.h"
#include "base/scanner.h"
#include "files/vzo/kov_file.h"

// vmode is a vzo_version_mode, without vzo_every_version; the record then holds the version that was opened. A new
// version needs mode "w", or O_CREAT. perm 0 stands for the usual permissions.
int vzo_fopen(KovFile *rec, int vmode, const char *mode);
int vzo_open(KovFile *rec, int vmode, int flags, int perm);

// Also a directory. The record is closed whatever the result; a failure also means that something written earlier is
// lost. A new version goes when that is all of its text: nobody is to read it in place of the one before.
int vzo_close(KovFile *rec);
int vzo_unbuffer(KovFile *rec);

// Where a platform would add its mark for files that aren't text.
int binary_flags(int flags);
const char *binary_mode(const char *mode);

// Reads up to size bytes. VZO_E_QUIT is the end of the file: a descriptor reports it together with the last bytes, a
// stream with the next call, when count is 0.
int vzo_read_file(KovFile *rec, int size, int *count, void *buf);

// Reads a line with its newline, of which at most size - 1 bytes; count may be null. More is read than that, which only
// the bare descriptor shows.
int vzo_fgets(KovFile *rec, int size, int *count, char *buf);

// Replaces what a growable array of characters holds with the next line, however long, without its newline and without
// a terminator. 0, or VZO_E_QUIT at the end of the file.
int get_vzo_text_file_line(KovFile *file, wchar_t **line);

int vzo_write_file(KovFile *rec, int len, const void *data);
int vzo_fputs(KovFile *rec, const char *text);
int vzo_flush_file(KovFile *rec);

int vzo_fprintf_(KovFile *rec, const char *fmt, format_args args);
template <class... Arguments> int vzo_fprintf(KovFile *rec, const char *fmt, const Arguments &...args) {
    return vzo_fprintf_(rec, fmt, {format_arg(args)...});
}

// Reads one line of at most 255 bytes and takes it apart; VZO_E_ERROR when nothing of it matches.
int vzo_fscanf_(KovFile *rec, const char *fmt, scan_targets targets);
template <class... Targets> int vzo_fscanf(KovFile *rec, const char *fmt, Targets &&...targets) {
    return vzo_fscanf_(rec, fmt, {make_scan_target(targets)...});
}

// Single characters, of streams only; EOF when there is none.
int vzo_fgetc(KovFile *rec);
int vzo_ungetc(int c, KovFile *rec);

int vzo_get_file_position(KovFile *rec, std::int64_t *pos);
int vzo_set_file_position(KovFile *rec, std::int64_t pos);
int vzo_rewind_file(KovFile *rec);
int vzo_unwind_file(KovFile *rec); // to the end

// Copies len bytes between open files; the files stay open.
int vzo_copy_data_bet_files(KovFile *from, KovFile *to, std::int64_t len);

// Copy what is left of an open file into another one and close both. 0 only when all of it was written.
int vzo_append_file(KovFile *from, KovFile *to);
int vzo_append_file_bin(KovFile *from, KovFile *to);

// Copies without carriage returns; src and dst may be the same. Returns src.
const char *rem_cr_from_str(const char *src, int len, char *dst, int *count);

// Names a file that does not exist yet, in the record's directory when it has one, else in the system's directory for
// temporary files. The file itself is not made, the directory is.
int vzo_make_temp_file(KovFile *rec, int type);
int vzo_make_temp_dir(KovFile *rec);
