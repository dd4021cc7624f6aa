#include "datafile/header/header_metadata.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/function_registry.h"
#include "base/scanner.h"
#include "base/text_conversions.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <iterator>

int parse_metadata_db_id(const wchar_t *identity, std::wstring *name, std::wstring *host) {
    if (!identity || !*identity) return 1;
    const wchar_t *colon = std::wcschr(identity, L':');
    if (name) *name = colon ? colon + 1 : identity;
    if (host) host->assign(identity, colon ? colon : identity);
    return colon ? 3 : 2;
}

int type_of_metadata_db_id(const wchar_t *identity) {
    return parse_metadata_db_id(identity, nullptr, nullptr);
}

int type_of_metadata(void *object) {
    return type_of_metadata_db_id(ask_for_metadata(object).identity);
}

pmeta_answer ask_for_metadata(void *object) {
    pmeta_answer answer;
    if (!object || !kov_is_bound("unload_pmeta")) return answer;
    const wchar_t *spare = nullptr;
    kov_call_as<unload_pmeta_function>("unload_pmeta")(object, &answer.major_version, &answer.minor_version,
                                                       &answer.identity, &answer.revision, &answer.release, &spare,
                                                       answer.user_object_id);
    answer.is_given = true;
    return answer;
}

bool make_header_tail_data(void *object, ugc_header_meta *meta) {
    const pmeta_answer answer = ask_for_metadata(object);
    std::copy_n(answer.user_object_id, std::size(meta->user_object_id), meta->user_object_id);
    std::wstring name, host;
    if (parse_metadata_db_id(answer.identity, &name, &host) == 1) return answer.is_given;
    meta->major_version = answer.major_version;
    meta->minor_version = answer.minor_version;
    constexpr std::size_t longest = 31;
    cut_text<wchar_t>(meta->name, name.substr(0, longest));
    cut_text<wchar_t>(meta->host, host.substr(0, longest));
    if (answer.revision) cut_text<wchar_t>(meta->revision, std::wstring_view(answer.revision).substr(0, longest));
    if (answer.release) cut_text<wchar_t>(meta->release, std::wstring_view(answer.release).substr(0, longest));
    return true;
}

// Lines of a fixed length can be changed in place.
static std::string padded(const std::string &text, std::size_t length) {
    std::string line(text, 0, codec_fitting(text.c_str(), length));
    line.resize(length, ' ');
    return line;
}

// Format 1

std::string make_header_tail(void *object) {
    constexpr std::size_t length = 135;
    ugc_header_meta meta;
    const bool is_known = make_header_tail_data(object, &meta);
    const std::string tail = kov_sprintf(nullptr, "%-5d%-5d%ws%s%ws", meta.major_version, meta.minor_version, meta.host,
                                         is_known ? ":" : "", meta.name);
    if (tail.size() > length) dbg_err_syserr("make_header_tail", "data is too long, truncated");
    return padded(tail, length);
}

void parse_header_tail(const char *tail, void *object, int sub_class) {
    if (!object || !kov_is_bound("alloc_and_load_pmeta")) return;
    int major = 0, minor = 0;
    wchar_t identity[256] = L"";
    if (kov_sscanf(tail, "%5d%5d%ws", &major, &minor, identity) == 3)
        identity[std::wcscspn(identity, L"!")] = L'\0';
    else
        major = minor = 0;
    kov_call_as<load_pmeta_function>("alloc_and_load_pmeta")(object, major, minor, identity, nullptr, nullptr,
                                                             sub_class, nullptr);
}

// Format 2

namespace {

struct text_line {
    std::string_view start;
    wchar_t (ugc_header_meta::*text)[64];
    bool is_counted; // the length and a comma in front: the text may have blanks
};
constexpr text_line text_lines[] = {
    {"#- HOST ", &ugc_header_meta::host, false},   {"#- LINK ", &ugc_header_meta::link, false},
    {"#- DBID ", &ugc_header_meta::name, false},   {"#- REVS ", &ugc_header_meta::revision, true},
    {"#- RELL ", &ugc_header_meta::release, true}, {"#- PROD ", &ugc_header_meta::product, false},
};

std::string finished_line(const std::string &text) {
    return padded(text, 69) + "\\\n";
}

std::string write_text_line(const text_line &line, const ugc_header_meta &meta) {
    const wchar_t *text = meta.*line.text;
    const std::string count = line.is_counted ? std::to_string(std::wcslen(text)) + "," : "";
    return finished_line(std::string(line.start) + count + to_narrow(text));
}

void read_text_line(const text_line &line, const char *rest, ugc_header_meta *meta) {
    wchar_t(&text)[64] = meta->*line.text;
    if (!line.is_counted) {
        kov_sscanf(rest, "%ws", text);
        return;
    }
    const char *comma = std::strchr(rest, ',');
    const int length = std::atoi(rest);
    if (comma && length > 0) cut_text<wchar_t>(text, to_wide(comma + 1).substr(0, static_cast<std::size_t>(length)));
}

void parse_meta_line(const std::string &line, ugc_header_meta *meta) {
    int *id = meta->user_object_id;
    if (kov_sscanf(line.c_str(), "#- VERS %d %d", &meta->major_version, &meta->minor_version) == 2) return;
    if (kov_sscanf(line.c_str(), "#- UOBJ_ID %d %d %d", &id[0], &id[1], &id[2]) == 3) return;
    for (const text_line &known : text_lines)
        if (line.starts_with(known.start)) return read_text_line(known, line.c_str() + known.start.size(), meta);
}

std::wstring identity_of(const ugc_header_meta &meta) {
    std::wstring_view host = meta.host;
    if (const std::size_t mark = host.find(L'!'); mark != host.npos)
        host = host.substr(0, mark);
    else if (host.ends_with(L':'))
        host.remove_suffix(1);
    return host.empty() ? meta.name : std::wstring(host) + L":" + meta.name;
}

} // namespace

std::string make_meta_lines(void *object) {
    ugc_header_meta meta;
    make_header_tail_data(object, &meta);
    std::string lines = finished_line(kov_sprintf(nullptr, "#- VERS %d %d", meta.major_version, meta.minor_version));
    for (const text_line &line : text_lines)
        if (line.text != &ugc_header_meta::product) lines += write_text_line(line, meta);
    const int *id = meta.user_object_id;
    return lines + finished_line(kov_sprintf(nullptr, "#- UOBJ_ID %d %d %d", id[0], id[1], id[2]));
}

void load_meta_lines(std::string_view lines, void *object, int sub_class) {
    if (!object || !kov_is_bound("alloc_and_load_pmeta")) return;
    ugc_header_meta meta;
    while (!lines.empty()) {
        const std::size_t end = std::min(lines.find('\n'), lines.size());
        std::string line(lines.substr(0, end));
        lines.remove_prefix(std::min(end + 1, lines.size()));
        if (line.ends_with('\r')) line.pop_back();
        if (line.ends_with('\\')) line.back() = ' ';
        parse_meta_line(line, &meta);
    }
    kov_call_as<load_pmeta_function>("alloc_and_load_pmeta")(object, meta.major_version, meta.minor_version,
                                                             identity_of(meta).c_str(), meta.revision, meta.release,
                                                             sub_class, meta.user_object_id);
}
