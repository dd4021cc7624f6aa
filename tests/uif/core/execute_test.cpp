#include "uif/execute.h"

#include "uif/core/running_application.h"

using testing::HasSubstr;

namespace {
class Execute : public running_application {};

const char *join(uif_word separator, int, int argc, wchar_t **argv) {
    static std::string joined;
    joined.clear();
    for (int i = 0; i < argc; i++)
        joined += (i ? word_as<const char *>(separator) : "") + to_narrow(argv[i]);
    return joined.c_str();
}
} // namespace

TEST_F(Execute, ButtonsRunTheirCommand) {
    uif_resource_function_add("join", join, "; ");
    uif_resource_function_add("none", [](uif_word, int, int, wchar_t **) -> const char * { return nullptr; });
    const std::string long_word(400, 'x');
    const struct {
        std::string attributes, output;
        const char *message = "";
    } buttons[] = {
        {"Execute \"echo one > out\"", "one\n"},
        {"ExecuteArgs ( echo @join [ a b ] c > out )", "a; b c\n"}, // one word, whatever it holds
        {"ExecuteArgs ( echo @join > out )", "\n"},
        {"Execute \"echo " + long_word + long_word + " > out\"", "", "Aborted"},
        {"Execute \"echo one > out\" ExecuteArgs ( echo two > out )", "one\n"},
        {"ExecuteArgs ( echo @unknown > out )", "", "Failed to locate resource function unknown\n"},
        {"ExecuteArgs ( echo @none > out )", "", "Null returned from resource function none\n"},
        {"ExecuteArgs ( echo " + long_word + " " + long_word + " > out )", "", "Exceeded buffer size 500"},
    };
    int count = 0;
    for (const auto &button : buttons) {
        std::filesystem::remove("out");
        const std::string name = "run" + std::to_string(count++);
        open_popup(name.c_str(), "Popup OkButton\ngo \"Go\" PushButton " + button.attributes + "\n");
        const std::string messages = reported_by([&] { null_widgets::press(name.c_str(), "go"); });
        EXPECT_EQ(read_file("out"), button.output) << button.attributes;
        EXPECT_THAT(messages, HasSubstr(button.message));
        EXPECT_EQ(messages.find("Aborted execution") != std::string::npos, *button.message != '\0') << messages;
    }
}

TEST_F(Execute, CommandsOfSomebodyElseDoNotCount) {
    const expected_leaks of_the_texts_in_lists;
    write_file("theirs.res", "");
    if (chown("theirs.res", 12345, -1) != 0) GTEST_SKIP() << "only the superuser can give files away";
    set_system_dir("/nowhere");
    open_popup("theirs", "Popup OkButton\n"
                         "go \"Go\" PushButton Execute \"echo one > out\"\n"
                         "on \"On\" PushButton ExecuteArgs ( echo two > out )\n");
    EXPECT_THAT(reported, HasSubstr("belongs to somebody else"));
    for (const char *button : {"go", "on"})
        null_widgets::press("theirs", button);
    EXPECT_FALSE(std::filesystem::exists("out"));
}
