/*
 * Compresses and uncompresses files named by KovFile records, leaving the coding itself to the LZW
 * encoder and decoder. The whole-file calls on records meet in convert_file, which opens the
 * source, lets compress_rest or uncompress_rest fill a draft, and names the draft at the end. The
 * open-stream copies check their records and use the same two functions. compress_fopen_read
 * builds on this: it uncompresses into a temporary file, which compress_fclose later deletes.
 * Encoder and decoder return 1 for success where the record conversions return 0, so results are
 * translated on the way.
 */
#include "files/compress/compressed_files.h"

#include "base/formatter.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/name_parts.h"
#include "files/by_name/versioned_files.h"
#include "files/by_name/versioned_names.h"
#include "files/compress/lzw_decoder.h"
#include "files/compress/lzw_format.h"
#include "files/system/file_replacement.h"
#include "files/vzo/file_io.h"
#include "files/vzo/file_management.h"
#include "files/vzo/kov_file_fields.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/versions.h"
#include "files/vzo/vzo_trace.h"

#include <unistd.h>

// Open files

static int check_open_stream(const KovFile *rec) {
    // The order decides what a caller learns: not a file, then not open, then open but without the
    // stdio stream that encoder and decoder need.
    if (!is_file(rec)) return VZO_E_NOT_VALID;
    if (!rec->is_open) return VZO_E_INACTIVE;
    return rec->stream ? VZO_E_NO_ERROR : VZO_E_INVALID_INPUT;
}

static int check_readable(const KovFile *rec) {
    // Existence is asked first, so that a missing file is not reported as one without permission.
    if (!vzo_access(rec, F_OK)) return VZO_E_NOT_FOUND;
    return vzo_access(rec, R_OK) ? VZO_E_NO_ERROR : VZO_E_NO_ACCESS;
}

int vzo_compress_buffer(KovFile *rec, compress_state **state, const void *data, int n) {
    vzo_trace("vzo_compress_buffer: Compress a buffer into an open file.\n");
    if (const int code = check_open_stream(rec)) return code;
    return compress_buffer_output(rec->stream, state, data, n) ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

int vzo_compress_done(KovFile *rec, compress_state **state) {
    vzo_trace("vzo_compress_done: Finish a compression.\n");
    if (const int code = check_open_stream(rec)) return code;
    // Fails when nothing was passed to vzo_compress_buffer before, since the state is then still
    // null. Empty output needs one such call with n = 0.
    return compress_done(rec->stream, state) ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

static int compress_rest(KovFile *from, KovFile *to) {
    char block[0x10000];
    compress_state *state = nullptr;
    int code;
    do {
        int count;
        code = vzo_read_file(from, sizeof block, &count, block);
        // VZO_E_QUIT marks the last block, whose bytes still have to be compressed; other codes
        // drop the block. An empty source that gives VZO_E_QUIT with count 0 still reaches the
        // encoder once, which makes the state, and becomes a stream of three bytes: magic and
        // flags.
        if (code && code != VZO_E_QUIT) break;
        if (!compress_buffer_output(to->stream, &state, block, count)) code = VZO_E_ERROR;
    } while (code == VZO_E_NO_ERROR);
    // Runs after a failure too, because this is what releases the state. An earlier error is
    // returned in preference to its result.
    const bool is_whole = compress_done(to->stream, &state);
    if (code != VZO_E_QUIT) return code;
    return is_whole ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

static int uncompress_rest(KovFile *from, KovFile *to) {
    // The decoder keeps its tables in static storage, so two calls must not overlap, even on
    // different files. A source without magic bytes is copied unchanged, which counts as success.
    return uncompress_fp(from->stream, to->stream) ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

int vzo_compress_and_copy(KovFile *from, KovFile *to) {
    vzo_trace("vzo_compress_file: Compress a file into a new file.\n");
    for (const KovFile *rec : {from, to})
        if (const int code = check_open_stream(rec)) return code;
    if (const int code = check_readable(from)) return code;
    return vzo_access(to, W_OK) ? compress_rest(from, to) : VZO_E_NO_ACCESS;
}

int vzo_uncompress_and_copy(KovFile *from, KovFile *to) {
    for (const KovFile *rec : {from, to})
        if (const int code = check_open_stream(rec)) return code;
    const int code = check_readable(from);
    return code ? code : uncompress_rest(from, to);
}

// Whole files

static int name_new_version(const KovFile *from, KovFile *to) {
    // A directory is first turned into the file inside it, because a version is chosen for a file
    // name.
    if (to->obj_type == vzo_directory) {
        if (!vzo_access(to, W_OK)) return VZO_E_CANT_WRITE;
        if (!name_in_directory(from, to)) return VZO_E_INVALID_NAME;
    }
    return choose_version(to, vzo_new_version);
}

// Writes what convert makes of a file to a new version of another one, which gets its name when it is complete. The
// record to keeps its name when that fails.
static int convert_file(KovFile *from, KovFile *to, int (*convert)(KovFile *from, KovFile *to)) {
    if (const int code = check_readable(from)) return code;
    if (to->is_open) return VZO_E_CANT_OPEN;
    // name_new_version changes the record that it gets, so it works on a copy.
    KovFile target = *to;
    if (const int code = name_new_version(from, &target)) return code;
    char directory[vzo_name_room];
    if (vzo_get_file_name(&target, vzo_directory_parts, directory) != 0) return VZO_E_INVALID_NAME;
    // Opened only after the target has been settled, so the returns above have nothing to close.
    if (const int code = vzo_fopen(from, vzo_own_version, "r")) return code;

    file_replacement replacement(directory, 0666);
    KovFile draft;
    draft.stream = replacement.fd < 0 ? nullptr : fdopen(replacement.fd, "w");
    // The draft is a record without a name: an open stream is enough for convert and vzo_close.
    draft.is_open = draft.stream != nullptr;
    int code = draft.is_open ? convert(from, &draft) : VZO_E_ERROR;
    // Closing writes out what stdio still buffers, so a full disk may show only here. It has to
    // come before the draft gets its name.
    if (draft.is_open && vzo_close(&draft) != 0) code = VZO_E_ERROR;
    vzo_close(from);
    if (code == 0) code = finish_free_version(&target, &replacement);
    if (code == 0) *to = target;
    return code;
}

int vzo_compress_file(KovFile *from, KovFile *to) {
    vzo_trace("vzo_compress_file: Compress a file into a new file.\n");
    // A source of type vzo_plain_file is refused here, while vzo_uncompress_file takes one.
    if (!is_file(from) || from->obj_type == vzo_plain_file || !kov_file_is_valid(to)) return VZO_E_NOT_VALID;
    return convert_file(from, to, compress_rest);
}

int vzo_uncompress_file(KovFile *from, KovFile *to) {
    vzo_trace("vzo_uncompress_file: Uncompress a file into a new file.\n");
    if (!is_file(from) || !kov_file_is_valid(to)) return VZO_E_NOT_VALID;
    return convert_file(from, to, uncompress_rest);
}

// An old target stays as it is when the source can't be uncompressed.
int uncompress_file_to_file(const wchar_t *source, const wchar_t *target) {
    wchar_t name[vzo_name_room];
    if (!source || !target || !file_name_cnvrt_to_lower(target, name)) return 0;
    std::FILE *in = qel_fopen(source, "r");
    if (!in) return 0;
    file_replacement replacement(to_narrow(name).c_str());
    std::FILE *out = replacement.fd < 0 ? nullptr : fdopen(replacement.fd, "w");
    const bool is_whole = out && uncompress_fp(in, out);
    // fclose stands before is_whole so that the stream is closed even when uncompressing failed.
    // finish comes last: only a complete file, fully written out, may replace the target.
    const bool is_written = out && std::fclose(out) == 0 && is_whole && replacement.finish();
    std::fclose(in);
    if (out && !is_written) {
        const wchar_t *directory = nullptr;
        parse_filename(target, &directory, nullptr, nullptr, nullptr);
        kov_printf("Can not uncompress in temporary directory %ws\n", directory ? directory : L"");
    }
    return is_written;
}

// Telling compressed files from others

static bool begins_with_magic(const char *bytes) {
    return bytes[0] == lzw_magic[0] && bytes[1] == lzw_magic[1];
}

int is_file_compressed(KovFile *file) {
    std::int64_t position;
    if (vzo_get_file_position(file, &position) != 0) return 0;
    // Room for the two magic bytes and a terminator. It starts out empty, so that a read which
    // brings nothing compares as not compressed.
    char bytes[3] = "";
    vzo_fgets(file, sizeof bytes, nullptr, bytes);
    // The look ahead must not use up data; when the position can't be restored, the answer is 0.
    return vzo_set_file_position(file, position) == 0 && begins_with_magic(bytes);
}

// Goes through the lines until one begins with the magic bytes or the notice. In the first case
// prefix_end stays 0. The stream is left where reading stopped, unlike in is_file_compressed.
int vzo_is_compressed(KovFile *file, std::int64_t *prefix_end) {
    if (!file || !prefix_end) return VZO_E_NOT_VALID;
    *prefix_end = 0;
    char line[1023];
    while (vzo_fgets(file, sizeof line, nullptr, line) == 0) {
        if (begins_with_magic(line)) return 1;
        if (!std::string_view(line).starts_with(data_file_notice)) continue;
        int count;
        char bytes[2] = "";
        vzo_get_file_position(file, prefix_end);
        vzo_read_file(file, sizeof bytes, &count, bytes);
        return begins_with_magic(bytes);
    }
    return 0;
}

// Reading by way of a copy

// The file of that very name, else its highest version.
static bool find_file(const wchar_t *name, wide_destination result) {
    wchar_t version[vzo_name_room];
    return get_real_name(name, result) ||
           (kov_get_version_name(name, version, false) >= 0 && get_real_name(version, result));
}

static bool make_uncompressed_copy(const wchar_t *name, KovFile *copy) {
    wchar_t real_name[vzo_name_room];
    KovFile source;
    if (!find_file(name, real_name) || vzo_parse_to_kov_file(&source, to_narrow(real_name).c_str()) != 0) return false;
    // The copy must still be closed here, since convert_file refuses an open target. On success
    // the record names the version that was written.
    return vzo_make_temp_file(copy, source.obj_type) == 0 && vzo_uncompress_file(&source, copy) == 0;
}

KovFile *compress_fopen_read(const wchar_t *name, wchar_t **temporary_name) {
    if (!name || !temporary_name) return nullptr;
    KovFile *copy;
    if (vzo_alloc_kov_file(&copy) != 0) return nullptr;
    if (make_uncompressed_copy(name, copy)) {
        char copy_name[vzo_name_room];
        if (vzo_get_full_name(copy, copy_name) == 0 && vzo_fopen(copy, vzo_own_version, "r") == 0) {
            *temporary_name = mknewwstr(to_wide(copy_name).c_str());
            return copy;
        }
        // The uncompressed file exists by now, so it is deleted before the record that names it is
        // released.
        vzo_delete_file(copy, vzo_own_version);
    }
    vzo_free_kov_file(&copy);
    return nullptr;
}

int compress_fclose(KovFile *file, const wchar_t *name, const char *mode, const wchar_t *temporary_name) {
    const int code = vzo_close(file);
    const bool is_read = mode && std::strcmp(mode, "r") == 0;
    // Equal names mean that the file itself was opened, so it must stay. The mode has to be
    // exactly "r".
    if (is_read && name && temporary_name && std::wcscmp(name, temporary_name) != 0) delete_file(temporary_name);
    return code ? -1 : 0;
}

// One setting for the whole process, 0 at the start; it is only kept here, and the conversions
// above don't look at it.
static int compresses_output;

int get_compress_output_files() {
    return compresses_output;
}
int set_compress_output_files(int value) {
    return compresses_output = value;
}
