#include "files/channel/startup_query.h"

#include "support/environment_setting.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <unistd.h>

namespace {

std::string query_of(int process, int request) {
    char text[500];
    EXPECT_EQ(nsvc_format_query("G-01-07", "G-01-07", process, "test", request, "PPchild", text, sizeof text), 1);
    return text;
}

int status_of(const std::string &query, comm_address *answer, int answer_size = sizeof(comm_address)) {
    int status = -7;
    nsvc_query(0, query.c_str(), answer, answer_size, &status);
    return status;
}

std::string own_variable() {
    char name[20];
    std::snprintf(name, sizeof name, "KovP_%08x", getpid());
    return name;
}

constexpr comm_address ends = {comm_pipe, child_side, {3, 4}, {5, 6}};

} // namespace

TEST(StartupQuery, TheTextHasItsSectionsInOrder) {
    EXPECT_EQ(query_of(4660, nsvc_register_address), "Query_version G-01-07 qv_END\n"
                                                     "Caller_info_section\n"
                                                     "\tMy_version: G-01-07 cv_END\n"
                                                     "\tMy_id: 4660 ci_END\n"
                                                     "\tMy_name: test cn_END\n"
                                                     "cis_END\n"
                                                     "Request:\n"
                                                     "\tRegister_address_of_PPchild PPchild\n"
                                                     "r_END");
    char text[200];
    EXPECT_EQ(nsvc_format_query("1", "1", 7, "test", nsvc_request_address, "", text, 179),
              0); // 148, and 32 of the texts
    EXPECT_EQ(nsvc_format_query("1", "1", 7, "test", nsvc_request_address, "", text, 180), 1);
    EXPECT_EQ(nsvc_format_query("1", "1", 7, "test", 2, "", text, sizeof text), 0);
}

TEST(StartupQuery, ARegisteredAddressIsFoundByItsProcess) {
    comm_address address = ends;
    EXPECT_EQ(status_of(query_of(255, nsvc_register_address), &address), nsvc_ok);
    EXPECT_STREQ(std::getenv("KovP_000000ff"), "00000003_00000006");

    EXPECT_EQ(status_of(query_of(getpid(), nsvc_register_address), &address), nsvc_ok);
    comm_address answer = {9, 9, {9, 9}, {9, 9}};
    EXPECT_EQ(status_of(query_of(255, nsvc_request_address), &answer), nsvc_ok);
    EXPECT_EQ(answer.kind, comm_pipe);
    EXPECT_EQ(answer.side, child_side);
    EXPECT_EQ(answer.first.read, 3);
    EXPECT_EQ(answer.second.write, 6);
    EXPECT_EQ(status_of(query_of(255, nsvc_request_address), &answer, 20), nsvc_failure);
    unsetenv(own_variable().c_str());

    address.side = spawner_side;
    EXPECT_EQ(status_of(query_of(254, nsvc_register_address), &address), nsvc_failure);
    EXPECT_EQ(std::getenv("KovP_000000fe"), nullptr);
}

TEST(StartupQuery, WithoutTwoNumbersThereIsNoAddress) {
    for (const char *value : {static_cast<const char *>(nullptr), "", "00000003", "00000003-00000006", "x_y"}) {
        const environment_setting variable(own_variable().c_str(), value);
        comm_address answer = ends;
        EXPECT_EQ(status_of(query_of(1, nsvc_request_address), &answer), nsvc_failure);
        EXPECT_EQ(answer.first.read, 3);
    }
}

TEST(StartupQuery, AQueryThatIsNotWellFormedFails) {
    const environment_setting variable(own_variable().c_str(), "00000003_00000006");
    const std::string good = query_of(1, nsvc_request_address);
    comm_address answer;
    EXPECT_EQ(status_of("any text before " + good + " and after", &answer), nsvc_ok);
    const auto with = [&](const char *part, const char *replacement) {
        return std::string(good).replace(good.find(part), std::char_traits<char>::length(part), replacement);
    };
    for (const std::string &query : {
             std::string(),
             with("cis_END", ""),
             with("r_END", ""),
             with("Query_version G-01-07 qv_END", "") + "Query_version G-01-07 qv_END",
             with("Request_", "request_"),
             with("Request_address_of_PPchild PPchild", ""),
         })
        EXPECT_EQ(status_of(query, &answer), nsvc_failure) << query;

    int status;
    EXPECT_EQ(nsvc_query(1, good.c_str(), &answer, sizeof answer, &status), 1);
    EXPECT_EQ(status, nsvc_bad_arguments);
}

TEST(StartupQuery, ATextIsSearchedUpToItsLastCharacter) {
    const char text[] = "abcabd";
    EXPECT_EQ(scan_string_first_match(text, text + 5, "abd"), text + 3);
    EXPECT_EQ(scan_string_first_match(text, text + 4, "abd"), nullptr);
    EXPECT_EQ(scan_string_first_match(text + 1, text, ""), text + 1);
    EXPECT_EQ(scan_string_first_match(text + 2, text, ""), nullptr);
}
