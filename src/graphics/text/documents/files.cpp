#include "graphics/text/documents/files.h"

#include "base/diagnostics.h"
#include "base/text_conversions.h"
#include "files/by_name/stored_names.h"
#include "files/by_name/versioned_files.h"
#include "files/by_name/versioned_names.h"
#include "files/system/file_replacement.h"
#include "files/system/io.h"
#include "files/vzo/name_writer.h"
#include "graphics/messages.h"
#include "graphics/text/documents/lines.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cwchar>
#include <filesystem>

namespace {

std::string newest_version(const wchar_t *name) {
    wchar_t newest[vzo_name_room];
    return kov_get_version_name(name, newest, true) > 0 ? stored_name(newest) : "";
}

// Empty when there is no such file.
std::string find_file(const wchar_t *name, int version) {
    if (version > 0) {
        wchar_t versioned[vzo_name_room];
        return add_version_to_fname(name, version, versioned) ? stored_name(versioned) : "";
    }
    const std::string as_it_stands = version < 0 ? stored_name(name) : "";
    return as_it_stands.empty() ? newest_version(name) : as_it_stands;
}

std::string file_to_write(const wchar_t *name, int version) {
    const std::string old = find_file(name, version);
    if (!old.empty()) return old;
    return name_to_write(to_narrow(name) + (version > 0 ? "." + std::to_string(version) : ""));
}

// No character takes less than a byte, so only long lines have to be counted.
bool fits_line(std::string_view bytes) {
    if (bytes.size() <= longest_line) return true;
    wchar_t text[longest_line + 2];
    codec_widen(text, bytes.data(), bytes.size());
    return std::wcslen(text) <= longest_line;
}

void add_lines(text_document &document, const std::string &contents) {
    document.is_whole = contents.find('\0') == contents.npos;
    std::string_view rest = contents;
    while (!rest.empty()) {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        text_line text;
        codec_widen(text, line.data(), line.size());
        document.lines.append(text);
        if (!fits_line(line)) document.is_whole = false;
    }
}

std::string contents_of(const text_document &document) {
    std::string contents;
    char line[codec_most_bytes * std::extent_v<text_line>];
    for (int i = 0; i < document.lines.count(); i++)
        contents.append(wstostr(line, document.lines[i].text)) += '\n';
    return contents;
}

bool write_file(const std::string &name, const std::string &contents) {
    file_replacement file(name.c_str());
    if (file.fd < 0) return false;
    descriptor target(file.fd);
    const bool is_written = write_all(target, contents.data(), contents.size());
    return target.close() && is_written && file.finish();
}

} // namespace

int txttool_file_open(const wchar_t *name, int version) {
    const std::string file = find_file(name, version);
    std::string contents;
    if (file.empty() || !read_whole_file(file.c_str(), contents)) return -1;
    const int document = new_document();
    if (document < 0) return -1;
    get_document(document)->file = file;
    add_lines(*get_document(document), contents);
    return document;
}

int txttool_save(int document, const wchar_t *name, int version) {
    const text_document *const saved = get_document(document);
    if (!saved) return 0;
    const std::string file = file_to_write(name, version);
    std::error_code no_such_file;
    if (!saved->is_whole && std::filesystem::equivalent(saved->file, file, no_such_file)) return 0;
    return write_file(file, contents_of(*saved));
}

int txttool_dump() {
    window_ref *const window = get_txt_tool_window();
    if (!window) return msg_put(" No current textool window.");
    const int document = txttool_id_from_window(window);
    if (document < 0) dbg_err_crash("txttool_dump", "Illegal text id.");
    return msg_put(txttool_save(document, L"txttool.inf", 0)
                       ? " Current texttool window has been saved in file txttool.inf."
                       : " Cannot save texttool window.");
}
