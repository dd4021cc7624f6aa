/*
 * Translates in two steps: vzu_map_error turns errno into a status, and vzu_status_to_msg turns a
 * status into text. Each step has a constant table, the first searched by error, the second
 * indexed by status.
 */
#include "files/vzu/vzu_status.h"

#include "files/vzu/misuse.h"

#include <cerrno>
#include <iterator>

namespace {

// The position is the status number, so a new text has to stand where its enumerator does.
constexpr const char *status_texts[] = {
    "Internal Error (0)",
    "Success",
    "No Change",
    "End of File",
    "Internal Error (Trap)",
    "Entry Does Not Exist",
    "IO Error",
    "Entry Already Exists",
    "Access Denied",
    "Quota Exhausted",
    "Symbolic Link Loop",
    "Path/Name Too Long",
    "Disk Full",
    "Read-Only File System",
    "Entry Is Not a Directory",
    "Fork Failed",
    "Internal Error (Invalid Arg)",
    "Internal Error (Invalid Ptr)",
    "Too Many Processes or Open Files",
    "Too Many Open Files",
    "Out of Memory",
    "Internal Error (Bad Descriptor)",
    "Signal Issued",
    "Record Locked",
    "Dead Lock",
    "NFS File System",
    "No Lock",
    "Too Big File",
    "Is a Pipe",
    "Root Directory Has No Parent",
    "Not Owner",
    "Text is Busy",
    "File is Busy",
    "Different File Systems",
};
// This compares the count alone; two texts in the wrong order would still compile.
static_assert(std::size(status_texts) == vzu_other_file_system + 1);

struct error_status {
    int error, status;
};
// Several errors may share a status: ENOENT and ENOTDIR both mean that the path leads to nothing.
constexpr error_status error_statuses[] = {
    {EPERM, vzu_not_owner},
    {ENOENT, vzu_not_found},
    {ENOTDIR, vzu_not_found},
    {EINTR, vzu_interrupted},
    {EIO, vzu_io_error},
    {EBADF, vzu_bad_descriptor},
    {EAGAIN, vzu_record_locked},
    {ENOMEM, vzu_no_memory},
    {EACCES, vzu_access_denied},
    {EFAULT, vzu_bad_pointer},
    {EBUSY, vzu_file_busy},
    {EEXIST, vzu_exists},
    {EXDEV, vzu_other_file_system},
    {EISDIR, vzu_is_a_directory},
    {EINVAL, vzu_bad_argument},
    {ENFILE, vzu_too_many_files},
    {EMFILE, vzu_too_many_processes},
    {ETXTBSY, vzu_text_busy},
    {EFBIG, vzu_too_big},
    {ENOSPC, vzu_disk_full},
    {ESPIPE, vzu_is_a_pipe},
    {EROFS, vzu_read_only},
    {EDEADLK, vzu_dead_lock},
    {ENOLCK, vzu_no_lock},
    {ENAMETOOLONG, vzu_too_long},
    {ELOOP, vzu_link_loop},
};

} // namespace

const char *vzu_status_to_msg(int status) {
    // Both bounds guard the index. The texts are constants and must not be freed.
    if (status >= 0 && status <= vzu_other_file_system) return status_texts[status];
    report_misuse("vzu_status_to_msg", "there is no status %d.", status);
    return "UNDEFINED STATUS";
}

// Call it directly after the failure, before anything else can set errno. An error without an
// entry, such as ERANGE, gives vzu_misuse.
int vzu_map_error() {
    for (const auto &[error, status] : error_statuses)
        if (error == errno) return status;
    return vzu_misuse;
}
