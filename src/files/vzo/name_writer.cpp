/*
 * Turns a record into text by joining host, device, directory, name, extension and version.
 * vzo_get_full_name and vzo_get_file_name share full_name, the second after blanking the unwanted
 * fields in a copy, while vzo_get_neutral_name builds a form of its own. Stored paths, with blanks
 * between the components, are turned by os_directory, and store_name refuses what is too long.
 */
#include "files/vzo/name_writer.h"

#include "base/diagnostics.h"
#include "base/narrow_strings.h"
#include "files/vzo/path_form.h"

// Names of object files are in lower case wherever they are written.
static std::string written(const KovFile *rec, std::string_view part) {
    std::string text(part);
    if (rec->obj_type != vzo_plain_file && rec->obj_type != vzo_unclassified)
        for (char &ch : text)
            ch = static_cast<char>(lowercase(ch));
    return text;
}

static std::string extension_and_version(const KovFile *rec) {
    std::string text;
    if (rec->obj_type != vzo_directory && rec->extension[0]) text = "." + written(rec, rec->extension);
    if (rec->version) text += "." + std::to_string(rec->version);
    return text;
}

// A host suppresses the device. A file name kept at the end of the path is used when the name
// field is empty. Host "h", path " usr x ", name "a", extension "prt" and version 3 give
// "h:/usr/x/a.prt.3".
static std::string full_name(const KovFile *rec) {
    const auto [directory, long_name] = halves_of(rec->path);
    std::string text;
    if (rec->host[0])
        text = std::string(rec->host) + ":";
    else if (rec->device[0])
        text = "$" + std::string(rec->device) + (directory.empty() ? "/" : "");
    const std::string path = os_directory(directory); // of "x/.." nothing is left
    text += path.empty() && rec->obj_type == vzo_directory ? "./" : path;
    text += rec->name[0] ? written(rec, rec->name) : exchange_blanks(long_name);
    return text + extension_and_version(rec);
}

int vzo_get_full_name(const KovFile *rec, narrow_destination name) {
    return kov_file_is_valid(rec) ? store_name(full_name(rec), name) : VZO_E_NOT_VALID;
}

int vzo_get_file_name(const KovFile *rec, int parts, narrow_destination name) {
    if (!kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    KovFile asked = *rec;
    if (!(parts & vzo_extension_part)) asked.extension[0] = '\0';
    if (!(parts & vzo_version_part)) asked.version = 0;

    const auto [directory, long_name] = halves_of(rec->path);
    // The name of such a record exists only in its path, so it has to be fetched before the path
    // is blanked.
    if (!(parts & vzo_path_part) && !rec->name[0]) {
        const std::string last =
            rec->obj_type == vzo_directory ? last_component(directory) : exchange_blanks(long_name);
        return store_name(last + extension_and_version(&asked), name);
    }
    if (!(parts & vzo_host_part)) asked.host[0] = '\0';
    if (!(parts & vzo_device_part)) asked.device[0] = '\0';
    if (!(parts & vzo_path_part)) asked.path[0] = '\0';
    if (!(parts & vzo_name_part)) {
        asked.name[0] = '\0';
        // The size comes from rec's path, which is untouched, so it holds even when the copy's
        // path was emptied above.
        asked.path[directory.size()] = '\0';
        asked.obj_type = vzo_directory;
    }
    return store_name(full_name(&asked), name);
}

static std::string neutral_path(const KovFile *rec) {
    std::string path = rec->path;
    // The blank makes a long file name the last component. When the name field is empty, the slash
    // it turns into is dropped again: " usr b" becomes "/usr/b/" and then "/usr/b".
    if (!halves_of(path).long_name.empty()) path += ' ';
    path = os_directory(path);
    const bool is_nameless = !rec->name[0] && rec->obj_type != vzo_directory;
    if (is_nameless && path.ends_with('/')) path.pop_back();
    if (is_absolute(rec->path)) return path;

    if (rec->host[0] || rec->device[0]) {
        dbg_err_crash("vzo_get_neutral_name", "vzo has host and/or device with relative path\n");
        // With no slash in front, the path would run into the host or device, so "|" parts them:
        // device "d" and path "x " give "///d|x/".
        return "|" + path;
    }
    return path.empty() && rec->obj_type == vzo_directory ? "./" : path;
}

int vzo_get_neutral_name(const KovFile *rec, narrow_destination name) {
    if (!kov_file_is_valid(rec) || rec->obj_type == vzo_unclassified) return VZO_E_NOT_VALID;
    std::string text;
    if (rec->host[0]) text += "/////" + std::string(rec->host);
    if (rec->device[0]) text += "///" + std::string(rec->device);
    text += neutral_path(rec) + written(rec, rec->name) + extension_and_version(rec);
    return store_name(text, name);
}
