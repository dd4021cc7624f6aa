/*
 * Looks up an object in the catalogue of a library, by binary search in the file itself. The
 * catalogue is opened for the call, its heading gives the number of lines, and each probe jumps to
 * one line and reads it. The line that fits supplies the directory below the library, which goes
 * into the caller's record.
 */
#include "files/search/object_library.h"

#include "base/searching.h"
#include "files/vzo/file_io.h"
#include "files/vzo/file_management.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/path_arithmetic.h"

#include <algorithm>
#include <cstring>
#include <string>

namespace {

// One line for each object, sorted by type and then by name. All lines have the same length, so that one can be read
// without those before it.
struct catalogue_line {
    int type = 0;
    char name[256] = "", directory[256] = "";
};
// Lines start at 65, 322, 579 and so on.
constexpr int heading_size = 65, line_size = 257;

bool open_catalogue(const KovFile *library, KovFile *catalogue) {
    const char *tail = vzo_extract_path_tail(library);
    if (!tail || !vzo_access(library, 4)) return false;
    std::string name = tail;
    std::ranges::replace(name, '.', '_');
    return vzo_copy_kov_file(library, catalogue) == 0 && vzo_put_name(catalogue, name.c_str()) == 0 &&
           vzo_put_extension(catalogue, "ctg") == 0 && vzo_put_version(catalogue, 1) == 0 &&
           vzo_fopen(catalogue, vzo_own_version, "r") == 0;
}

bool read_line(KovFile *catalogue, std::ptrdiff_t index, catalogue_line *line) {
    *line = {};
    // A line without a directory counts as unreadable; clearing the record first keeps the last
    // probe from filling the gap.
    return vzo_set_file_position(catalogue, heading_size + index * line_size) == 0 &&
           vzo_fscanf(catalogue, "%d%s%s", &line->type, line->name, line->directory) == 0 && *line->directory;
}

bool find_line(KovFile *catalogue, int type, const char *name, catalogue_line *line) {
    char heading[256];
    int count = 0;
    // Reads from the start of the file, so it has to come before the first probe moves the
    // position.
    vzo_fscanf(catalogue, "%s%d", heading, &count);
    const auto order = [&](std::ptrdiff_t index) {
        if (!read_line(catalogue, index, line)) return -1; // behind the end of a file that is shorter than it says
        // strcmp orders by byte values, so the catalogue must be sorted that way, capitals before
        // small letters.
        return type != line->type ? (type < line->type ? -1 : 1) : std::strcmp(name, line->name);
    };
    return binary_search_access(count, order, nullptr);
}

} // namespace

int vzo_search_obj_library_match(const KovFile *library, KovFile *file, int *found) {
    KovFile catalogue;
    catalogue_line line;
    char path[vzo_name_room], name[vzo_name_room];
    *found = 0;
    if (vzo_get_path(library, path) != 0 || vzo_get_name(file, name) != 0 || !open_catalogue(library, &catalogue))
        return 1;
    *found = find_line(&catalogue, file->obj_type, name, &line) &&
             vzo_put_path(file, (path + std::string(line.directory)).c_str()) == 0;
    vzo_close(&catalogue);
    return !*found;
}
