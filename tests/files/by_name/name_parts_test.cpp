#include "files/by_name/name_parts.h"

#include "base/diagnostics.h"
#include "base/text_codec.h"
#include "support/captured_output.h"

#include <gmock/gmock.h>

#include <string>

namespace {

// Parts with bars in between; a part that is not there is "-".
std::string shown(std::initializer_list<const wchar_t *> parts) {
    std::string text;
    for (const wchar_t *part : parts)
        (text += text.empty() ? "" : "|") += part ? str_ret(part) : "-";
    return text;
}

using parser = int (*)(const wchar_t *, const wchar_t **, const wchar_t **, const wchar_t **, const wchar_t **);

std::string parsed(parser parse, const char *name) {
    const wchar_t *directory, *base, *extension, *version;
    const int status = parse(wstr_ret(name), &directory, &base, &extension, &version);
    return (status ? std::to_string(status) + " " : "") + shown({directory, base, extension, version});
}

std::string parsed_with_generic(const char *name) {
    const wchar_t *directory, *instance, *generic, *extension, *version;
    const int status = generic_parse_filename(wstr_ret(name), &directory, &instance, &generic, &extension, &version);
    return (status ? std::to_string(status) + " " : "") + shown({directory, instance, generic, extension, version});
}

std::string parsed_with_host(const char *name) {
    const wchar_t *host, *device, *directory, *base, *extension;
    int version;
    get_host_path_name(wstr_ret(name), &host, &device, &directory, &base, &extension, &version);
    return shown({host, device, directory, base, extension, std::to_wstring(version).c_str()});
}

} // namespace

TEST(NameParts, TheFileLayerAndTheOperatingSystemSplitNamesInTheirWays) {
    const struct {
        const char *name, *by_file_layer, *by_system;
    } cases[] = {
        {"/u/x/part.prt.3", "/u/x/|part|prt|3", "/u/x/|part|prt|3"},
        {"notes.old.txt", "-|notes.old.txt|-|-", "-|notes.old.txt|-|-"},
        {"a.text.3", "-|a|text|3", "-|a|text|3"},
        {"file.123", "-|file|-|123", "-|file|123|-"},
        {".cshrc", "-|.cshrc|-|-", "-|.cshrc|-|-"},
        {"d/", "d/|-|-|-", "d/|-|-|-"},
        {"[usr.a]x.prt;3", "/usr/a/|x|prt|3", "-|[usr.a]x.prt;3|-|-"},
        {"x.prt;3", "-|x|prt|3", "-|x|prt|3"},
        {"$dev/usr/x.c", "$dev/usr/|x|c|-", "$dev/usr/|x|c|-"},
        {"usr[x]", "11 -|-|-|-", "-|usr[x]|-|-"},
    };
    for (const auto &row : cases) {
        EXPECT_EQ(parsed(parse_filename, row.name), row.by_file_layer);
        EXPECT_EQ(parsed(parse_os_filename, row.name), row.by_system);
    }
    const char *directory, *base, *extension, *version;
    EXPECT_EQ(proj_parse_filename("/u/notes.old.txt", &directory, &base, &extension, &version), 0);
    EXPECT_STREQ(extension, "old");
    EXPECT_STREQ(version, "txt");
}

TEST(NameParts, ANameThatIsTooLongHasNoParts) {
    const std::string longest(256, 'x');
    const std::wstring longer(257, L'x');
    const wchar_t *base;
    const char *narrow_base = "";
    EXPECT_EQ(parse_os_filename(std::wstring(longest.begin(), longest.end()).c_str(), nullptr, &base, nullptr, nullptr),
              0);
    set_run_mode(1);
    const std::string message = printed_by(
        [&] { EXPECT_EQ(parse_os_filename(longer.c_str(), nullptr, &base, nullptr, nullptr), name_not_parsed); });
    set_run_mode(0);
    EXPECT_EQ(message, "parse_file: Filename too long\n");
    EXPECT_EQ(base, nullptr);
    EXPECT_EQ(parse_filename(longer.c_str(), nullptr, &base, nullptr, nullptr), name_not_parsed);
    EXPECT_EQ(proj_parse_filename((longest + "x").c_str(), nullptr, &narrow_base, nullptr, nullptr), name_not_parsed);
    EXPECT_EQ(narrow_base, nullptr);
}

TEST(NameParts, FamiliesHaveTheirGenericInBrackets) {
    EXPECT_EQ(parsed_with_generic("d/bolt<screw>.prt.2"), "d/|bolt|screw|prt|2");
    EXPECT_EQ(parsed_with_generic("screw.prt"), "-|-|screw|prt|-");
    EXPECT_EQ(parsed_with_generic("bolt<screw.prt"), "11 -|-|-|-|-");
    EXPECT_EQ(parsed_with_generic("bolt>screw<.prt"), "11 -|-|-|-|-");
    wchar_t generic[40];
    EXPECT_EQ(get_gen_name(L"d/bolt<screw>.prt.2", generic), 0);
    EXPECT_STREQ(generic, L"d/screw.prt.2");
    EXPECT_EQ(get_gen_name(L"d/", generic), 4);
}

TEST(NameParts, TheFullFormNamesHostAndDevice) {
    const struct {
        const char *name, *parts;
    } cases[] = {
        {"host:/usr/a/b.prt.2", "host|-|/usr/a/|b|prt|2"},
        {"host::$d1/usr/b.prt", "host|d1|/usr/|b|prt|0"},
        {"d1:usr/notes.old.txt", "-|d1|usr/|notes.old|txt|0"},
        {"$DEV/a.b", "-|DEV|/|a|b|0"},
        {"dk:[a.b]c.d;-1", "-|dk|[a.b]|c|d|-1"},
        {"..\\x\\.cshrc", "-|-|..\\x\\|.cshrc|-|0"},
        {"", "-|-|-|-|-|0"},
    };
    for (const auto &row : cases)
        EXPECT_EQ(parsed_with_host(row.name), row.parts);
}

TEST(NameParts, TestsOfTexts) {
    EXPECT_TRUE(is_path_absolute(L"  /usr"));
    EXPECT_TRUE(is_path_absolute(L"host:/usr"));
    EXPECT_TRUE(is_path_absolute(L"host::/usr"));
    EXPECT_FALSE(is_path_absolute(L"dev:usr"));
    EXPECT_FALSE(is_path_absolute(L""));
    EXPECT_TRUE(filepath_is_local(L"/usr/x"));
    EXPECT_FALSE(filepath_is_local(L"usr[x]"));
    for (const wchar_t *number : {L"", L"12", L"-3", L"+4"})
        EXPECT_TRUE(iswsnum(number));
    for (const wchar_t *text : {L"-", L"1a", L" 1"})
        EXPECT_FALSE(iswsnum(text));
}
