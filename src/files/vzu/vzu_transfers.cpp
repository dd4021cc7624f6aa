/*
 * Moves bytes between handles and files: plain copies, copies with a text replaced, texts closed
 * by an end byte, and a checksum. The functions that take paths are thin: read_file and
 * replace_file open a handle, pass it to a lambda and close it again, while the loops work on open
 * handles. Where a file is made from another one, the lambdas are nested, so that the source stays
 * open while the new contents are written. Statuses travel outwards as return values.
 */
#include "files/vzu/vzu_transfers.h"

#include "files/system/file_replacement.h"
#include "files/system/io.h"
#include "files/vzu/misuse.h"
#include "files/vzu/path_argument.h"
#include "files/vzu/vzu_permissions.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>
#include <unistd.h>

namespace {

constexpr int usual_buffer = 1024;
// vzu_fsend writes it after a text and vzu_frecieve stops at it, so sender and receiver must agree
// on it.
constexpr char end_of_transmission = 4;

// Runs work on a handle that reads the file.
template <class Work> int read_file(const char *path, int data_kind, Work work) {
    vzu_handle *file;
    int status = vzu_fopen(path, vzu_open_read, data_kind, usual_buffer, &file);
    if (status != vzu_success) return status;
    status = work(file);
    // The handle is closed whatever the work returned, and the work's status is the answer.
    vzu_fclose(&file);
    return status;
}

// Runs work on a handle for new contents, which take the place of the file's old ones when all went well.
template <class Work> int replace_file(const char *path, int data_kind, Work work) {
    file_replacement replacement(system_path(path), vzu_get_def_file_perm());
    if (replacement.fd < 0) return vzu_map_error();
    vzu_handle *file;
    vzu_fdopen(replacement.fd, -1, path, vzu_for_writing, vzu_disk_file, data_kind, usual_buffer, &file);
    const int status = work(file), close_status = vzu_fclose(&file);
    if (status != vzu_success) return status;
    // A failed close counts too, since bytes still in the buffer may be written there. finish()
    // comes last, so that each failure before it leaves the old file in place.
    if (close_status != vzu_success) return close_status;
    return replacement.finish() ? int{vzu_success} : vzu_map_error();
}

} // namespace

int vzu_fcopy(vzu_handle *from, vzu_handle *to, std::int64_t length, std::int64_t *copied) {
    char piece[1024];
    std::int64_t done = 0;
    int status = vzu_success;
    // A negative length never equals done, so then the status ends the loop. For 2500 bytes, full
    // reads give pieces of 1024, 1024 and 452.
    while (status == vzu_success && done != length) {
        const std::int64_t rest = length < 0 ? sizeof piece : length - done;
        int count;
        status = vzu_fread(from, static_cast<int>(std::min<std::int64_t>(rest, sizeof piece)), &count, piece);
        // Written before the read status is looked at, because the last piece may arrive together
        // with vzu_end_of_file. A write failure replaces the read status.
        const int write_status = vzu_fwrite(to, count, piece);
        if (write_status == vzu_success)
            done += count;
        else
            status = write_status;
    }
    if (copied) *copied = done;
    // A source that ends before a given length is reached still answers vzu_end_of_file, and
    // copied tells how far it got.
    return length < 0 && status == vzu_end_of_file ? int{vzu_success} : status;
}

int vzu_copy(const char *from, const char *to) {
    return read_file(from, vzu_binary, [to](const vzu_handle *source) {
        // Stands before replace_file, so that nothing is created for a copy onto itself. int{}
        // gives both returns the same type, which the deduced return type of the lambda needs.
        if (is_same_file(source->descriptor, system_path(to))) return int{vzu_no_change};
        return replace_file(to, vzu_binary, [source](const vzu_handle *target) {
            // Nothing has gone through the two handles yet, so the copy can work on their
            // descriptors, past the buffers.
            return copy_rest(source->descriptor, target->descriptor) ? int{vzu_success} : vzu_map_error();
        });
    });
}

// Replacing text

static int copy_replacing(std::string_view old_text, std::string_view new_text, vzu_handle *from, vzu_handle *to) {
    // Holds the unwritten tail of earlier pieces, followed by the new piece. That way an old text
    // is found even when it is cut by the border between two pieces.
    std::string text;
    char piece[usual_buffer];
    int status = vzu_success, write_status = vzu_success;
    const auto put = [&](std::string_view part) {
        if (write_status == vzu_success) write_status = vzu_fwrite(to, static_cast<int>(part.size()), part.data());
    };
    while (status == vzu_success && write_status == vzu_success) {
        int count;
        status = vzu_fread(from, sizeof piece, &count, piece);
        text.append(piece, count);
        std::string_view rest = text;
        // old_text must not be empty: find would match at 0 without end, and size() - 1 below
        // would wrap. The new text goes straight to the target and isn't searched, so it may
        // contain the old one.
        for (std::size_t place; (place = rest.find(old_text)) != rest.npos;) {
            put(rest.substr(0, place));
            put(new_text);
            rest.remove_prefix(place + old_text.size());
        }
        // The rest may end in a beginning of the old text.
        const std::size_t kept = status == vzu_success ? std::min(rest.size(), old_text.size() - 1) : 0;
        // With the old text "abcd" and a rest of "xyzab", "xy" is written and "zab" is kept. After
        // the last piece nothing is kept.
        put(rest.substr(0, rest.size() - kept));
        // rest is a view into text, so the erase has to follow its last use.
        text.erase(0, text.size() - kept);
    }
    if (write_status != vzu_success) return write_status;
    return status == vzu_end_of_file ? int{vzu_success} : status;
}

int vzu_replace_string(const char *old_text, const char *new_text, const char *from, const char *to) {
    constexpr std::size_t longest_text = 1023;
    // Both checks come before a file is opened, so misuse leaves the target alone.
    if (std::strlen(old_text) > longest_text) return report_misuse("vzu_replace_string", "string is too long");
    if (!*old_text) return report_misuse("vzu_replace_string", "string is empty");
    return read_file(from, vzu_binary, [=](vzu_handle *source) {
        return replace_file(to, vzu_binary,
                            [=](vzu_handle *target) { return copy_replacing(old_text, new_text, source, target); });
    });
}

// Sending

int vzu_fsend(vzu_handle *from, vzu_handle *to) {
    char ch;
    int status;
    while ((status = vzu_fgetc(from, &ch)) == vzu_success) {
        if (ch == end_of_transmission) return report_misuse("vzu_fsend", "'\\^D' is not permitted in text files");
        if (const int write_status = vzu_fputc(to, ch); write_status != vzu_success) return write_status;
    }
    // After a read failure the end byte is left out, so a part isn't marked as a whole text.
    if (status != vzu_end_of_file) return status;
    status = vzu_fputc(to, end_of_transmission);
    return status == vzu_success ? vzu_fflush(to) : status; // the partner waits for the end
}

int vzu_send_file(const char *path, vzu_handle *to) {
    return read_file(path, vzu_text, [to](vzu_handle *file) { return vzu_fsend(file, to); });
}

int vzu_frecieve(vzu_handle *from, vzu_handle *to) {
    char ch;
    int status;
    // The end byte is taken from the source but not stored, and what follows it is left for the
    // next call.
    while ((status = vzu_fgetc(from, &ch)) == vzu_success && ch != end_of_transmission)
        if (const int write_status = vzu_fputc(to, ch); write_status != vzu_success) return write_status;
    return status;
}

int vzu_recieve_file(vzu_handle *from, const char *path) {
    // A source that ends without the end byte gives vzu_end_of_file, which replace_file treats as
    // a failure, so half a text doesn't replace the old file.
    return replace_file(path, vzu_text, [from](vzu_handle *file) { return vzu_frecieve(from, file); });
}

// Checksums

int vzu_calculate_checksum(vzu_handle *handle, std::uint32_t *checksum) {
    // Counts from the beginning, wherever the handle stood. A failed seek skips the loop.
    int status = vzu_fseek(handle, 0, SEEK_SET);
    std::uint16_t length = 0;
    std::uint8_t sum = 0, parity = 0;
    for (char ch; status == vzu_success && (status = vzu_fgetc(handle, &ch)) == vzu_success;) {
        // The counters wrap, length at 65536 and sum at 256. The bytes 3 and 5 give length 2, sum
        // 8 and parity 6, together 0x00020806.
        length++;
        sum += static_cast<std::uint8_t>(ch);
        parity ^= static_cast<std::uint8_t>(ch);
    }
    if (status != vzu_end_of_file) return status;
    *checksum = std::uint32_t{length} << 16 | sum << 8 | parity;
    return vzu_success;
}

int vzu_calc_checksum_by_path(const char *path, std::uint32_t *checksum) {
    return read_file(path, vzu_binary, [=](vzu_handle *file) { return vzu_calculate_checksum(file, checksum); });
}
