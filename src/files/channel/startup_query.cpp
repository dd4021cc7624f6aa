#include "files/channel/startup_query.h"

#include "base/host_services.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string_view>

namespace {

struct request_row {
    const char *keyword;
    int (*answer)(const nsvc_context *context); // 0 on success
};
constexpr request_row requests[] = {
    {"Request_address_of_PPchild", unix_nsvc_getppc_address},
    {"Register_address_of_PPchild", unix_nsvc_regppc_address},
};
constexpr int request_count = std::size(requests);

constexpr int query_frame = 148; // what a query holds at most besides the texts that it is made of

// Sections stand between a keyword and an end keyword, and may hold sections themselves. A handler gets the text from
// start to end, end included, and returns 0 on success.
struct nsvc_keyword_row {
    const char *keyword;
    const nsvc_keyword_row *parts;
    int part_count;
    int (*handler)(const char *start, const char *end, const nsvc_keyword_row &row, nsvc_context *context);
    const char *end_keyword;
};

constexpr const char *white_space = "\n \t";

std::string_view nsvc_trim(const char *start, const char *end) {
    std::string_view text(start, end - start + 1);
    text.remove_prefix(std::min(text.find_first_not_of(white_space), text.size()));
    return text.substr(0, text.find_last_not_of(white_space) + 1);
}

template <std::string nsvc_context::*value>
int nsvc_keep_value(const char *start, const char *end, const nsvc_keyword_row &, nsvc_context *context) {
    context->*value = nsvc_trim(start, end);
    return 0;
}

int nsvc_accept_value(const char *, const char *, const nsvc_keyword_row &, nsvc_context *) {
    return 0;
}

int nsvc_match_keyword(const char *start, const char *end, const nsvc_keyword_row &, nsvc_context *context) {
    const std::string_view text = nsvc_trim(start, end);
    for (const request_row &request : requests)
        if (text.starts_with(request.keyword)) return request.answer(context) == 0 ? 0 : 2;
    return 1;
}

// The sections must come in the order of the rows; text around them is skipped.
int nsvc_parse_sections(const char *start, const char *end, const nsvc_keyword_row &row, nsvc_context *context) {
    for (int i = 0; i < row.part_count; i++) {
        const nsvc_keyword_row &part = row.parts[i];
        const char *keyword = scan_string_first_match(start, end, part.keyword);
        if (!keyword) return 1;
        const char *content = keyword + std::strlen(part.keyword);
        const char *end_keyword = scan_string_first_match(content, end, part.end_keyword);
        if (!end_keyword) return 1;
        if (const int result = part.handler(content, end_keyword - 1, part, context)) return result;
        start = end_keyword + std::strlen(part.end_keyword);
    }
    return 0;
}

constexpr nsvc_keyword_row caller_rows[] = {
    {"My_version:", nullptr, 0, nsvc_keep_value<&nsvc_context::version>, "cv_END"},
    {"My_id:", nullptr, 0, nsvc_keep_value<&nsvc_context::id>, "ci_END"},
    {"My_name:", nullptr, 0, nsvc_keep_value<&nsvc_context::name>, "cn_END"},
};
constexpr nsvc_keyword_row top_rows[] = {
    {"Query_version", nullptr, 0, nsvc_accept_value, "qv_END"},
    {"Caller_info_section", caller_rows, std::size(caller_rows), nsvc_parse_sections, "cis_END"},
    {"Request:", nullptr, 0, nsvc_match_keyword, "r_END"},
};
constexpr nsvc_keyword_row whole_query = {"", top_rows, std::size(top_rows), nsvc_parse_sections, ""};

int nsvc_parse_query(const char *query, nsvc_context *context) {
    if (!query || !*query) return 1;
    return nsvc_parse_sections(query, query + std::strlen(query) - 1, whole_query, context);
}

} // namespace

int nsvc_format_query(const char *query_version, const char *caller_version, int process, const char *caller_name,
                      int request, const char *argument, char *buffer, int size) {
    if (request < 0 || request >= request_count) return 0;
    const char *keyword = requests[request].keyword;
    std::size_t needed = query_frame;
    for (const char *text : {query_version, caller_version, caller_name, keyword, argument})
        needed += std::strlen(text);
    if (size < 0 || static_cast<std::size_t>(size) < needed) return 0;
    std::snprintf(buffer, size,
                  "Query_version %s qv_END\n"
                  "Caller_info_section\n"
                  "\tMy_version: %s cv_END\n"
                  "\tMy_id: %d ci_END\n"
                  "\tMy_name: %s cn_END\n"
                  "cis_END\n"
                  "Request:\n"
                  "\t%s %s\n"
                  "r_END",
                  query_version, caller_version, process, caller_name, keyword, argument);
    return 1;
}

int nsvc_query(int authentication, const char *query, comm_address *answer, int answer_size, int *status) {
    nsvc_context context = {{}, {}, {}, answer, answer_size};
    if (authentication != 0)
        *status = nsvc_bad_arguments;
    else
        *status = nsvc_parse_query(query, &context) == 0 ? nsvc_ok : nsvc_failure;
    return authentication;
}

int unix_nsvc_regppc_address(const nsvc_context *context) {
    static char entry[sizeof "KovP_=_" + 3 * 8]; // becomes a part of the environment
    if (!context || !context->answer || context->answer->side != child_side) return 1;
    std::snprintf(entry, sizeof entry, "KovP_%08x=%08x_%08x", std::atoi(context->id.c_str()),
                  context->answer->first.read, context->answer->second.write);
    return kov_putenv(entry) == 0 ? 0 : 1;
}

int unix_nsvc_getppc_address(const nsvc_context *context) {
    if (!context || !context->answer || context->answer_size < static_cast<int>(sizeof(comm_address))) return 1;
    char name[sizeof "KovP_" + 8];
    std::snprintf(name, sizeof name, "KovP_%08x", kov_getpid());
    const char *value = std::getenv(name);
    unsigned read_end, write_end;
    if (!value || std::sscanf(value, "%8x_%8x", &read_end, &write_end) != 2) return 1;

    comm_address &address = *context->answer;
    address.first.read = static_cast<int>(read_end);
    address.second.write = static_cast<int>(write_end);
    address.side = child_side;
    address.kind = comm_pipe;
    return 0;
}

const char *scan_string_first_match(const char *start, const char *end, const char *pattern) {
    if (end - start < -1) return nullptr;
    const std::string_view text(start, end - start + 1);
    const std::size_t place = text.find(pattern ? pattern : "");
    return place == text.npos ? nullptr : start + place;
}
