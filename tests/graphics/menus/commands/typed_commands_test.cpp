/*
 * Turns typed keys, bound keys and buffered sequences into menu commands and checks which ones
 * come out. Keys go through process_keyboard_function and wait on a command stack, which the
 * helper typing empties. Sequences are worked off step by step: process_next_buffered_command
 * takes a command or a dialog event, while typed_text fetches plain text up to its carriage
 * return. All of this state is global, so what a test leaves half done has to be cleared before
 * the next.
 */
#include "graphics/menus/commands/typed_commands.h"

#include "base/function_registry.h"
#include "graphics/menus/commands/command_script.h"
#include "graphics/menus/commands/key_sequences.h"
#include "graphics/menus/item_state.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "support/captured_output.h"

using testing::ElementsAre;

namespace {

// Keys without a character travel as texts of one code and a closing zero, because
// process_keyboard_function takes a text. F1 is 281 and F5 is 285.
constexpr wchar_t complete[] = {296, 0}, f1[] = {281, 0}, f5[] = {285, 0};

// The names overlap on purpose: VIEW and VERIFY share their V within one menu, FILE and FIT share
// FI across two.
class TypedMenuCommands : public CommandScript {
protected:
    void SetUp() override {
        CommandScript::SetUp();
        make_writing_menu("MAIN", {"VIEW", "VERIFY", "FILE"});
        make_writing_menu("VIEW", {"ZOOM", "FIT"});
        kovmenu_make(0, "MAIN");
        kovmenu_make(0, "VIEW");
        set_current_cmd(input_command::waiting);
    }
    void TearDown() override {
        set_kbd_cmd_abbreviation(0);
        // Sequences that a test didn't use up, and single characters already taken from them,
        // would otherwise be read by the next test.
        reset_kbd_command_buffer(0);
        while (get_buffered_kbd_char()) {
        }
        reset_select_kbd_data_();
        CommandScript::TearDown();
    }

    // The commands that typing these texts, one after the other, has made.
    static std::vector<std::wstring> typing(std::initializer_list<const wchar_t *> texts) {
        std::vector<std::wstring> commands;
        printed_by([&] { // without a screen, the line of help
            for (const wchar_t *text : texts)
                process_keyboard_function(text);
        });
        // Popping goes on until the stack is empty, so the next call starts without old commands.
        for (wchar_t command[81]; pop_command_from_stack_ws(command);)
            commands.push_back(command);
        // Text without a carriage return would stay in the line. After "zo" and "om" the next call
        // would then go on typing behind "zoom".
        reset_select_kbd_data_();
        return commands;
    }
    static std::wstring typed_text() {
        std::wstring text;
        // Zero means that no character is at hand, for instance because a command is next in the
        // sequence. Reading stops behind the carriage return, so later parts stay buffered.
        while (const int key = process_buffered_kbd_data() ? get_buffered_kbd_char() : 0) {
            text += static_cast<wchar_t>(key);
            if (key == L'\r') break;
        }
        return text;
    }
};

} // namespace

TEST_F(TypedMenuCommands, NameItemsOfMenusOnTheScreen) {
    EXPECT_THAT(typing({L"zo", L"om"}), ElementsAre());
    EXPECT_THAT(typing({L"zo", L"om", L"\r"}), ElementsAre(L"ZOOM"));
    EXPECT_EQ(get_current_cmd(), input_command::typed);
    // The backspace takes the x away again, which leaves view.
    EXPECT_THAT(typing({L"vix\bew\r"}), ElementsAre(L"VIEW"));
    EXPECT_THAT(typing({L"\33", L"view\r"}), ElementsAre(L"VIEW")) << "nobody sees an escape";
    EXPECT_THAT(typing({L"zo\t", L"om\r"}), ElementsAre(L"ZOOM")) << "a tab is for menus that scroll";
    // As long as abbreviations are off, a carriage return wants the whole name. The completing key
    // below finds VIEW from the same two letters, since VERIFY goes on with an e.
    EXPECT_THAT(typing({L"vi\r"}), ElementsAre());
    EXPECT_THAT(typing({L"vi", complete, L"\r"}), ElementsAre(L"VIEW"));
    EXPECT_THAT(typing({L"x", complete, L"\r"}), ElementsAre());
    kovmenu_make_item_inaccessible("VIEW", "ZOOM");
    EXPECT_THAT(typing({L"zoom\r"}), ElementsAre());

    // With abbreviations on, a text becomes a command without a carriage return as soon as one
    // item is left that begins with it.
    set_kbd_cmd_abbreviation(1);
    EXPECT_THAT(typing({L"v"}), ElementsAre()) << "there are two";
    EXPECT_THAT(typing({L"fi"}), ElementsAre()) << "one in each menu";
    EXPECT_THAT(typing({L"v", L"e"}), ElementsAre(L"VERIFY"));
}

TEST_F(TypedMenuCommands, HaveRoomFor78Characters) {
    std::wstring line(78, L'A');
    EXPECT_EQ(process_kbd_buffer(L"B", &line), 0);
    EXPECT_EQ(process_kbd_buffer(L"\b", &line), 1);
    // A text that doesn't fit is refused as a whole: one more character would fit behind the 77,
    // yet none of the 100 is taken.
    EXPECT_EQ(process_kbd_buffer(std::wstring(100, L'B').c_str(), &line), 0);
    EXPECT_EQ(line, std::wstring(77, L'A'));
}

TEST_F(TypedMenuCommands, ComeFromSequencesOneAtATime) {
    // Semicolons end the parts. One that begins with # is a command; the others are text, whose
    // semicolon is read as a carriage return.
    push_kbd_command_sequence(L"#zoom;plan 7;#view;");
    EXPECT_EQ(command_is_buffered(), 1);
    EXPECT_EQ(process_buffered_kbd_data(), 0) << "a command is first";
    EXPECT_EQ(process_next_buffered_command(), 1);
    EXPECT_THAT(typing({}), ElementsAre(L"ZOOM"));
    EXPECT_EQ(typed_text(), L"plan 7\r");
    EXPECT_EQ(process_next_buffered_command(), 1);
    EXPECT_THAT(typing({}), ElementsAre(L"VIEW"));
    EXPECT_EQ(process_next_buffered_command(), 0);

    push_kbd_command_sequence((std::wstring(254, L'x') + L";").c_str());
    EXPECT_EQ(typed_text(), std::wstring(254, L'x') + L"\r") << "of any length";
}

TEST_F(TypedMenuCommands, ComeFromKeysThatAreBoundToThem) {
    static const struct {
        const wchar_t *key;
        int answer;
    } keys[] = {{L"$F5", 0},  {L"$F0", 0}, {L"$F21", -1},
                {L"$G1", -1}, {L"zz", 0},  {L"a key that is longer than its room", 99}};
    // Function keys 0 and 5 are accepted and 21 gives -1, as does the unknown letter G. Keys or
    // commands too long for their room give 99.
    for (const auto &[key, answer] : keys)
        EXPECT_EQ(map_cmds_to_keys(L"#zoom;%zz", key), answer) << key;
    EXPECT_EQ(map_cmds_to_keys(std::wstring(256, L'#').c_str(), L"zz"), 99);
    // A part with % stands for what is bound to that key, looked up when it is used. F5 was bound
    // before this line and still leads to the new VIEW and FIT behind its ZOOM.
    map_cmds_to_keys(L"#view;#fit", L"zz");
    EXPECT_THAT(typing({f5}), ElementsAre(L"ZOOM"));
    for (const wchar_t *expected : {L"VIEW", L"FIT"}) {
        process_next_buffered_command();
        EXPECT_THAT(typing({}), ElementsAre(expected));
    }
    EXPECT_EQ(process_next_buffered_command(), 0);
    EXPECT_THAT(typing({L"zz"}), ElementsAre(L"VIEW")) << "as soon as it is typed";
    reset_kbd_command_buffer(0);

    // U+0119 is 281 in decimal, so a plain character could pass for F1. keys_of_text gives the
    // letter a form of its own.
    map_cmds_to_keys(L"#view", L"\u0119"); // which has the code of F1
    EXPECT_THAT(typing({f1}), ElementsAre());
    EXPECT_THAT(typing({keys_of_text(L"\u0119").c_str()}), ElementsAre(L"VIEW"));
    reset_kbd_command_buffer(0);

    // This binding leads to itself, so expanding it would not come to an end.
    map_cmds_to_keys(L"%ever", L"ever");
    push_kbd_command_sequence(L"%ever");
    EXPECT_EQ(process_next_buffered_command(), 1);
    EXPECT_EQ(get_cur_command_buffer(), nullptr) << "it was given up";
}

TEST_F(TypedMenuCommands, HandOverWhatDialogsAreToDo) {
    // The function bound below is a plain pointer and can't capture, so the list has to be static.
    static std::vector<std::wstring> events;
    bound::toolkit_process_dlg_trl_event.rebind(+[](const wchar_t *event) { return events.push_back(event), 0; });
    // A tilde marks an event for a dialog at the start of a part only; in answer~1 it is ordinary
    // text.
    push_kbd_command_sequence(L"~Press ok;answer~1");
    EXPECT_EQ(process_buffered_kbd_data(), 0);
    EXPECT_EQ(process_next_buffered_command(), 1);
    EXPECT_THAT(events, ElementsAre(L"~Press ok"));
    EXPECT_EQ(typed_text(), L"answer~1\r");
    bound::toolkit_process_dlg_trl_event.rebind(nullptr);
}
