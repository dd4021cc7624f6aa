/*
 * Opens a file in the user's editor and judges from its state on disk, before and after, whether
 * it was edited. kov_edit settles the version and edit the name, and both end in edit_vzo. That
 * function runs the editor or, while a trail is replayed, takes the edit from the trail; either
 * way a successful edit is put into the trail.
 */
#include "graphics/text/answers/file_editor.h"

#include "base/system_info.h"
#include "base/text_conversions.h"
#include "files/by_name/versioned_files.h"
#include "files/by_name/versioned_names.h"
#include "files/search/search_components.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "graphics/device_shims.h"
#include "graphics/toolkit.h"
#include "graphics/tools.h"
#include "graphics/trail.h"
#include "graphics/window_calls.h"

#include <cstring>
#include <sys/stat.h>
#include <tuple>

static char editor_command[84];

namespace {

// Seconds are too coarse for an editor that is a script.
auto state_of(const char *file) {
    // Zeros stand for a file that can't be found, so one that the editor creates counts as edited.
    struct stat status = {};
    stat(file, &status);
    return std::tuple(status.st_mtim.tv_sec, status.st_mtim.tv_nsec, status.st_size);
}

bool replay_edit(KovFile *file) {
    narrow_trail_line line;
    if (!trl_look(line) || std::strcmp(line, "@ edit\n") != 0) return false;
    get_trl_vzo_edit(file);
    return true;
}

bool run_editor(const KovFile *file) {
    char name[vzo_name_room];
    graph_window *const window = get_current_window_address();
    if (!window || vzo_get_file_name(file, vzo_os_parts, name) != 0) return false;
    const auto before = state_of(name);
    device_shim<&graph_fns::edit>(window, to_wide(name).c_str(), editor_command);
    return state_of(name) != before;
}

} // namespace

int kov_edit(const wchar_t *name, int version) {
    if (version < 0) return edit(name);
    wide_path versioned;
    if (version == 0) version = kov_get_highest_version(name);
    return add_version_to_fname(name, version, versioned) ? edit(versioned) : file_not_edited;
}

int edit(const wchar_t *name) {
    wide_path on_disk;
    KovFile file;
    // A name that isn't found on disk is used as it was given.
    if (!get_real_name(name, on_disk)) cut_text<wchar_t>(on_disk, name);
    return vzo_parse_to_kov_file(&file, to_narrow(on_disk).c_str()) == 0 ? edit_vzo(&file) : file_not_edited;
}

int edit_vzo(KovFile *file) {
    const bool is_replayed = get_input_mode() == input_modes::trail;
    if (!(is_replayed ? replay_edit(file) : run_editor(file))) return file_not_edited;
    put_trl_vzo_edit(file);
    return file_edited;
}

int set_kov_editor_command(const wchar_t *command) {
    const std::string narrow = to_narrow(command);
    // At most 83 bytes fit beside the closing null. A longer command answers 0 and leaves the
    // earlier one in place.
    return narrow.size() < sizeof editor_command && store_text<char>(editor_command, narrow);
}
const char *get_kov_editor_command() {
    return editor_command;
}

int kovr_under_x() {
    return get_graphics_type() != 0;
}
