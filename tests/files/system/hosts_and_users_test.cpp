/*
 * Checks the lookup of hosts and the names of users. Host answers are observed through the trace
 * text, which tells whether the cache was used. The user's name is replaced and restored through
 * the pointer that the setter returns.
 */
#include "files/system/hosts_and_users.h"

#include "base/diagnostics.h"
#include "base/text_codec.h"
#include "support/captured_output.h"

#include <gmock/gmock.h>

#include <netdb.h>
#include <unistd.h>

TEST(Hosts, TheLastAnswerIsKeptWhateverTheCaseOfTheName) {
    if (!gethostbyname("localhost")) GTEST_SKIP() << "this machine knows no host by name";
    set_run_mode(trace_hosts);
    EXPECT_EQ(printed_by([] { EXPECT_NE(kov_gethostbyname("localhost"), nullptr); }),
              "kov_gethostbyname( localhost ): cache MISS\n");
    EXPECT_EQ(printed_by([] { EXPECT_STREQ(kov_gethostbyname("LocalHost")->h_name, "localhost"); }),
              "kov_gethostbyname( LocalHost ): cache HIT\n");
    set_run_mode(0);
    // A failed lookup in between must not spoil the next one for a known name.
    EXPECT_EQ(kov_gethostbyname("no such host"), nullptr);
    EXPECT_NE(kov_gethostbyname("localhost"), nullptr);
}

TEST(Hosts, TheLocalHostIsKnownByItsExactName) {
    char name[100];
    ASSERT_EQ(gethostname(name, sizeof name), 0);
    EXPECT_TRUE(is_local_host(wstr_ret(name)));
    EXPECT_FALSE(is_local_host(L"no such host"));
    wchar_t little[2] = L"x";
    // With room for one character just the terminator fits, so the 'x' has to be gone.
    EXPECT_EQ(g_hostname(little, 1), 0);
    EXPECT_STREQ(little, L"");
}

TEST(Users, TheNameCanBeReplacedAndPutBack) {
    char login[100];
    uid_t owner;
    ASSERT_NE(get_login_name(login), nullptr);
    EXPECT_STREQ(str_ret(kov_get_user_name()), login);

    // The setter returns the name that it replaces, and that text stays readable afterwards, so it
    // can be passed back to restore it.
    const wchar_t *usual = kov_set_user_name(L"somebody");
    EXPECT_STREQ(str_ret(usual), login);
    EXPECT_STREQ(kov_get_user_name_uppercase(), L"SOMEBODY");
    EXPECT_STREQ(kov_set_user_name(usual), L"somebody");
    EXPECT_STREQ(str_ret(kov_get_user_name()), login);

    // From here on login serves as the output buffer, so the comparisons with the real name stand
    // above. A failure leaves it empty.
    EXPECT_EQ(kov_get_owner("/", login, &owner), 1);
    EXPECT_STREQ(login, "root");
    EXPECT_EQ(owner, 0);
    EXPECT_EQ(kov_get_owner("/no such file", login, &owner), 0);
    EXPECT_STREQ(login, "");
}
