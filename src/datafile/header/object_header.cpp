#include "datafile/header/object_header.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/function_registry.h"
#include "base/scanner.h"
#include "base/text_conversions.h"
#include "base/text_lines.h"
#include "datafile/header/data_types.h"
#include "datafile/header/header_metadata.h"
#include "datafile/header/version_stamp.h"
#include "files/vzo/file_io.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <string_view>

static constexpr std::string_view end_line = "#-END_OF_UGC_HEADER";

int is_valid_file_header_type(const char *word) {
    constexpr std::string_view words[] = {"#UGC", "#=BINARY", "#*BINARY", "#*PROJECT"};
    return std::find(std::begin(words), std::end(words), word) != std::end(words);
}

static int default_product_numbers[3];

void file_set_default_prod_id(int first, int second, int third) {
    default_product_numbers[0] = first;
    default_product_numbers[1] = second;
    default_product_numbers[2] = third;
}
const int *file_get_default_prod_id() {
    return default_product_numbers;
}

// Writing

static std::string name_with_sub_class(const char *name, void *metadata) {
    if (!metadata) return name;
    if (!kov_is_bound("pmeta_get_sub_class")) {
        dbg_err_syserr("make_file_header_lines", "data_type_name must have any subclasses pre-appended");
        return name;
    }
    const char *sub_class = find_sub_class_name(kov_call_as<pmeta_sub_class_function>("pmeta_get_sub_class")(metadata));
    if (!*sub_class) return name;
    return std::string(name, std::strcspn(name, "/")) + "/" + sub_class;
}

std::string make_file_header_lines(const object_header &header, void *metadata) {
    const std::string name = name_with_sub_class(header.data_type_name, metadata);
    const int format = header.format == 2 ? 2 : 1;
    std::string text =
        kov_sprintf(nullptr, "%s:%d %s %d %d %d %d %d", header.type_word, format, name.c_str(), header.data_version,
                    header.long_term_number, header.language, header.float_form, header.compact);
    if (format == 1) return text + " @" + make_header_tail(metadata);
    const int *numbers = header.product_numbers;
    text += kov_sprintf(nullptr, " %d %d %d \\\n", numbers[0], numbers[1], numbers[2]);
    return text + make_meta_lines(metadata) + std::string(end_line);
}

int file_put_header(KovFile *file, const char *text) {
    if (!text) return -1;
    const std::size_t length = std::strlen(text);
    const bool has_end = length > 0 && text[length - 1] == '\n';
    return vzo_fputs(file, text) == 0 && (has_end || vzo_fputs(file, "\n") == 0) ? 0 : -1;
}

// Reading

namespace {

// The type word and the format behind its colon; 0 without one.
int split_header_type(char *word) {
    char *colon = std::strchr(word, ':');
    if (!colon) return 0;
    *colon = '\0';
    return std::atoi(colon + 1);
}

// Reads the lines of a header of format 2 behind the first.
bool read_further_lines(KovFile *file, std::string *text) {
    char line[256];
    while (vzo_fgets(file, sizeof line, nullptr, line) == 0) {
        const std::string_view read = line;
        if (!read.starts_with('#') || !read.ends_with('\n')) return false;
        if (read.starts_with("#-")) *text += read;
        if (text->size() >= longest_header) return false;
        if (read.starts_with(end_line)) return true;
    }
    return false;
}

std::string read_link_target(KovFile *file, int data_version, const char *first_line) {
    char line[longest_header] = "", target[longest_header] = "";
    if (data_version == ugc_target_in_header)
        kov_sscanf(first_line, "%*s %*s %*d %s", target);
    else if (vzo_fgets(file, sizeof line, nullptr, line) == 0)
        kov_sscanf(line, "%s", target);
    return target;
}

} // namespace

int file_get_header(const wchar_t *name, KovFile *file, narrow_destination text, wide_destination link_target,
                    wide_destination message) {
    const auto refuse = [&](const char *format) {
        if (message.text) kov_wsprintf(message, format, name);
        return 0;
    };
    char bytes[255], type_word[sizeof bytes], data_type[sizeof bytes];
    if (vzo_fgets(file, sizeof bytes, nullptr, bytes) != 0) return refuse("%ws  : can not open for reading\n");
    std::string header = bytes;
    plain_lines(header);
    const std::string line = header;
    int data_version;
    const int count = kov_sscanf(line.c_str(), "%s %s %d", type_word, data_type, &data_version);
    const int format = count > 0 ? split_header_type(type_word) : 0;
    if (count <= 0 || std::strcmp(type_word, "#UGC") != 0) return 0;
    if (count < 3) return refuse("%ws  : can not open for reading, bad magic number\n");

    if (!header.ends_with('\n') || (format == 2 && !read_further_lines(file, &header)))
        return refuse("Error in header_file\n");
    store_text(text, header);
    if (data_version != ugc_target_in_header && data_version != ugc_target_behind_header)
        return static_cast<int>(header.size());
    if (link_target.text) store_wide(link_target, read_link_target(file, data_version, line.c_str()).c_str());
    return -1;
}

int sub_class_of(const object_header &header) {
    const char *slash = std::strchr(header.data_type_name, '/');
    return slash ? find_sub_class(slash + 1) : 0;
}

namespace {

// Behind the fields of the older formats stands what is known about the object.
const char *tail_of(const char *line) {
    const char *mark = std::strchr(line, '@');
    return mark ? mark + 1 : "";
}

// Format 0 has the version of the object as two texts in the middle.
int parse_oldest_line(const char *line, object_header *header, void *metadata) {
    char major[64], minor[64];
    int count = kov_sscanf(line, "%*s %*s %*d %s %s %d %d %d %d", major, minor, &header->long_term_number,
                           &header->language, &header->float_form, &header->compact);
    if (count == 6 && metadata && kov_is_bound("alloc_and_load_pmeta")) {
        vers_stamp version;
        parse_major_vers(&version, major);
        parse_minor_vers(&version.minor_value, minor);
        wchar_t identity[longest_header] = L"";
        kov_sscanf(tail_of(line), "%ws", identity);
        kov_call_as<load_pmeta_function>("alloc_and_load_pmeta")(metadata, version.major_value, version.minor_value,
                                                                 identity, nullptr, nullptr, sub_class_of(*header),
                                                                 nullptr);
    }
    return std::max(count - 2, 0);
}

int parse_newer_line(const char *line, object_header *header) {
    int *numbers = header->product_numbers;
    const int count = kov_sscanf(line, "%*s %*s %*d %d %d %d %d %d %d %d", &header->long_term_number, &header->language,
                                 &header->float_form, &header->compact, &numbers[0], &numbers[1], &numbers[2]);
    return std::max(count, 0);
}

} // namespace

int parse_file_header_lines(const char *text, object_header *header, void *metadata) {
    *header = {};
    const std::string_view lines = text;
    const std::size_t line_end = std::min(lines.find('\n'), lines.size());
    const std::string line(lines.substr(0, line_end));
    const int count =
        kov_sscanf(line.c_str(), "%s %s %d", header->type_word, header->data_type_name, &header->data_version);
    header->format = split_header_type(header->type_word);
    if (count < 3) return std::max(count, 0);
    if (header->format == 0) return 3 + parse_oldest_line(line.c_str(), header, metadata);

    const int numbers = parse_newer_line(line.c_str(), header);
    if (header->format == 2)
        load_meta_lines(lines.substr(line_end), metadata, sub_class_of(*header));
    else if (numbers == 4)
        parse_header_tail(tail_of(line.c_str()), metadata, sub_class_of(*header));
    return 3 + numbers;
}
