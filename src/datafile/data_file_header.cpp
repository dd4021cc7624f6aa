/*
 * Reads and writes what precedes the body of a data file: the header lines, the path of an
 * instance where type and version call for one, and what a hook adds. Reading checks the type
 * first, then copies the header's values into the handle and into settings outside it, and tells
 * data from links. Writing takes the values from the handle and flushes them, so that the body
 * starts behind them.
 */
#include "datafile/data_file_header.h"

#include "base/language.h"
#include "base/text_conversions.h"
#include "datafile/data_file_settings.h"
#include "datafile/header/header_metadata.h"
#include "datafile/header/long_term_numbers.h"
#include "datafile/header/object_header.h"
#include "datafile/line_output.h"
#include "datafile/value_text.h"
#include "files/vzo/file_io.h"

#include <algorithm>
#include <cstring>
#include <iterator>

// In these versions, the files of parts and assemblies tell the path of an instance.
static bool tells_instance_path(int data_type, int data_version) {
    // Both ends are included. Reader and writer both ask this function, so the line is expected
    // just where it is written.
    constexpr int first_version = 165, last_version = 707;
    return has_instance_path(data_type) && data_version >= first_version && data_version <= last_version;
}

// The two general types accept whatever type has a known name, without a look at the number.
// Others must match exactly, with a number no higher than this program's: where that is 5, a file
// with 6 is refused.
static bool is_readable_type(const object_header &header, int data_type) {
    const int type = find_dtype(header.data_type_name);
    if (type == 0) return false;
    if (data_type == ugc_any_type || data_type == ugc_any_linked_type) return true;
    return type == data_type && has_long_term_comp_num(type) &&
           header.long_term_number <= get_long_term_comp_num_in(type);
}

static void read_instance_path(ugc_file *file, int data_type) {
    if (!has_instance_path(data_type)) return;
    // Set first, so that the path of a file read earlier doesn't remain when this one has none.
    ugc_put_inst_path(L"NULL");
    if (!tells_instance_path(data_type, file->data_version)) return;
    char line[4 * 256 + 2]; // the longest path in UTF-8, and its line end
    // Comments may stand in front; the first other line is the path.
    while (vzo_fgets(file->file, sizeof line, nullptr, line) == 0) {
        if (*line == '#') continue;
        line[std::strcspn(line, "\r\n")] = '\0';
        ugc_put_inst_path(to_wide(line).c_str());
        return;
    }
}

// The metadata is a pointer to a pointer. If either is null, the version keeps its initial values.
static vers_stamp version_of(void *metadata) {
    vers_stamp version;
    if (!metadata || !*static_cast<void **>(metadata)) return version;
    const pmeta_answer answer = ask_for_metadata(metadata);
    version.major_value = answer.major_version;
    version.minor_value = answer.minor_version;
    return version;
}

header_kind ugc_read_header(ugc_file *file, int data_type, const header_requests &requests, std::wstring *link_target) {
    char text[longest_header];
    wchar_t target[longest_header] = L"";
    // 0 means that no header was read, and a negative length means a link.
    const int length = file_get_header(file->name.c_str(), file->file, text, target, nullptr);
    if (length == 0) return header_kind::refused;
    object_header header;
    const int count = parse_file_header_lines(text, &header, requests.metadata);
    // Filled in before the type is checked, so the caller gets it for a refused file too.
    if (requests.sub_class) *requests.sub_class = sub_class_of(header);
    if (!is_readable_type(header, data_type)) return header_kind::refused;

    std::strcpy(file->line, text);
    file->line[std::strcspn(file->line, "\n")] = '\0';
    file->product_id = header.product_numbers[0];
    file->data_version = header.data_version;
    file->float_form = header.float_form;
    file->compact = header.compact;
    set_ver_num(header.data_version);
    ugc_set_floating_format(header.float_form);
    // The language counts only when the header had more than four values and this one is valid.
    if (requests.language) *requests.language = count > 4 && is_valid_language(header.language) ? header.language : -1;
    // The type comes from the header, since data_type may be a general one. The path must be read
    // before the hook runs, because it stands directly behind the header.
    read_instance_path(file, find_dtype(header.data_type_name));
    if (requests.header_hook) {
        const vers_stamp version = version_of(requests.metadata);
        requests.header_hook(file, &version, header.data_version);
    }
    if (link_target) *link_target = target;
    return length < 0 ? header_kind::link : header_kind::data;
}

bool ugc_write_header(ugc_file *file, int data_type, void *hook_argument, void *metadata,
                      ugc_output_hook *header_hook) {
    const char *name = find_dname(data_type);
    // These two values mark links, which ugc_write_new_link_file writes.
    const bool is_link = file->data_version == ugc_target_in_header || file->data_version == ugc_target_behind_header;
    if (!name || !has_long_term_comp_num(data_type) || is_link) return false;
    object_header header = {.data_version = file->data_version,
                            .long_term_number = get_long_term_comp_num_out(data_type),
                            .language = get_language(),
                            .float_form = file->float_form,
                            .compact = file->compact};
    std::strcpy(header.data_type_name, name);
    std::copy_n(file_get_default_prod_id(), std::size(header.product_numbers), header.product_numbers);
    ugc_append_text(file, make_file_header_lines(header, metadata) + "\n");
    if (tells_instance_path(data_type, file->data_version))
        ugc_append_text(file, to_narrow(ugc_get_inst_path()) + "\n");
    if (header_hook) header_hook(file, hook_argument);
    ugc_comment(file, get_ugc_version_string());
    // ugc_vzo_open_output turns compression on after this, so the header must have left the buffer
    // by then to stay plain text.
    ugc_flush_buffer(file);
    return true;
}
