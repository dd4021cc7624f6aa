// A user does whatever menus allow, in menus that do anything. A replay of the trail does the same again.
#include "base/text_conversions.h"
#include "files/search/search_components.h"
#include "graphics/feedback.h"
#include "graphics/menu_binding.h"
#include "graphics/menus/item_state.h"
#include "graphics/menus/modes.h"
#include "graphics/menus/recorded_session.h"
#include "graphics/menus/rows.h"
#include "graphics/menus/selection/names.h"
#include "graphics/messages.h"
#include "graphics/text/messages/window.h"
#include "graphics/text/tools/confirm_menu.h"
#include "support/environment_setting.h"
#include "support/source_path.h"

#include <cmath>
#include <random>

namespace {

using word = std::intptr_t;

std::vector<std::string> events; // what items did
int input_mode;                  // of the session that is compared

// Behind the last input of a session, nobody is there to be asked.
int note(const std::string &event) {
    // run() stores the input mode at its start. Once the session has changed to another mode,
    // items still run but leave no event, so a recording and its replay are compared over the same
    // stretch.
    if (!kovexit_() && get_input_mode() == input_mode) events.push_back(event);
    return 0;
}

int say(word, word item, word, word, word, word) {
    return note("item " + std::to_string(item));
}
int pick(word, word, word, word, word, word) {
    vector point;
    int button;
    // Without a pick, the event names the command that came instead, so a replay that breaks off
    // for another command is noticed.
    if (!kovmenu_get_pick(point, &button, pick_code::buttons))
        return note(std::string("no pick, but ") + what_is_next_command());
    // Rounding keeps tiny differences of the coordinate out of the comparison.
    return note("picked " + std::to_string(std::lround(point[0])) + " with " + std::to_string(button));
}
int pick_box(word, word, word, word, word, word) {
    outline box;
    return note(kov_getbox(nullptr, box) ? "box " + std::to_string(std::lround(box[3] - box[0])) : "no box");
}
int open_menu(word menu, word, word, word, word, word) {
    const char *const name = reinterpret_cast<const char *>(menu);
    // A name that is open isn't opened again. As open_menu runs the new menu inside the action,
    // this also bounds the nesting by the number of names.
    if (is_menu_open(find_menu_named(name))) return note(std::string(name) + " is open");
    kovmenu_make(0, name);
    note(std::string(name) + " opened");
    return note(std::string(name) + " left with " + std::to_string(kovmenu_action_2nd_imm_ok()));
}
int request_exit(word, word item, word, word, word, word) {
    note("exit");
    return kovmenu_exit_action(static_cast<int>(item));
}
int step_toggle(word, word, word, word, word, word) {
    kovmenu_next_toggle_item("TOGGLE");
    const char *const shown = kovmenu_get_toggle_item("TOGGLE");
    // The toggle item may be null, which must not be added to a string.
    return note(std::string("toggled to ") + (shown ? shown : "nothing"));
}
int push_item(word, word item, word, word, word, word) {
    note("push");
    // Names the item before its own: index 3 pushes "ITEM 2", and index 0 pushes "ITEM -1".
    return kovmenu_push_command(("ITEM " + std::to_string(item - 1)).c_str());
}

constexpr char question[] = "Enter file name ";

int ask_line(word, word, word, word, word, word) {
    wchar_t text[81] = L"";
    const int answer = msg_get(msg_line, text, 81, question);
    return note("text " + std::to_string(answer) + " " + to_narrow(text));
}
int ask_number(word, word, word, word, word, word) {
    // Of the user's answers, "7" lies in this range and "77" outside it.
    const int range[] = {1, 9};
    int value = 0;
    const int answer = msg_get(msg_integer, &value, range, question);
    return note("number " + std::to_string(answer) + " " + std::to_string(value));
}
int ask_yes_or_no(word, word, word, word, word, word) {
    return note("sure " + std::to_string(get_yes_no(0, question)));
}
int confirm(word, word, word, word, word, word) {
    return note("confirmed " + std::to_string(kovmenu_confirm()));
}

// Awkward on purpose of the test: "#" and "@" have a meaning in commands, and "two" and "TWO"
// differ in case only. The null ends the list.
const wchar_t *const texts[] = {L"one", L"two", L"#", L"a@b", L"TWO", nullptr};

int pick_text(word, word, word, word, word, word) {
    return note("text " + std::to_string(get_pick_from_user("TEXTS", texts, nullptr, L"Texts", nullptr)));
}
int choose_texts(word, word, word, word, word, word) {
    selected_string *chosen;
    std::string all = "chosen";
    // With a count of zero or less the loop doesn't run, chosen isn't read and the event is the
    // bare word.
    for (int i = 0, count = kov_select_strings(L"LIST", texts, 2, nullptr, &chosen); i < count; i++)
        all += " " + to_narrow(chosen[i]);
    return note(all);
}
int choose_files(word, word, word, word, word, word) {
    wchar_t pattern[] = L"*.prt";
    file_question wanted;
    wanted.pattern = pattern;
    wanted.most = 2;
    file_name *files;
    std::string all = "files";
    for (int i = 0, count = kovmenu_select_inquire_files(wanted, &files); i < count; i++)
        all += " " + to_narrow(files[i]);
    return note(all);
}

// any() draws evenly from the 19 entries, so repeats are weights: open_menu comes up 4 times in 19
// and pick twice.
constexpr menu_action deeds[] = {say,         pick,      pick,         pick_box,     request_exit,
                                 step_toggle, push_item, ask_line,     ask_number,   ask_yes_or_no,
                                 confirm,     pick_text, choose_texts, choose_files, kovmenu_exit_action_up2,
                                 open_menu,   open_menu, open_menu,    open_menu};

// One generator drives both the menus and the user. run() records a session of random input, and
// after replay_session() the same call with no steps has to produce the same events from the
// trail. The state is static because use() is called as a plain function.
class RandomUse : public RecordedSession {
protected:
    const environment_setting goes_on{"CONTINUE_FROM_OOS", "1"}; // a trail that doesn't fit ends this test only
    static inline std::mt19937 random;
    static inline int steps; // that the user still does
    static inline bool is_asked_at_the_end;

    RandomUse() : RecordedSession(use) {
        for (const char *const file : {"a.prt.1", "a.prt.2", "b.prt", "A.prt", "c d.prt"})
            write_file(file, "");
        kov_search_component_set(L"KOV_MENU_DIR", to_wide(source_path("share/text/usascii/menus").c_str()).c_str());
    }

    // The standard fixes the numbers of mt19937 but not those of its distributions, so the plain
    // remainder gives the same choices with each library.
    template <class T, std::size_t n> static const T &any(const T (&choices)[n]) { return choices[random() % n]; }

    static void make_menus() {
        static constexpr const char *names[] = {"A", "B", "C", "SCROLLED", "TOGGLE"};
        static constexpr int priorities[] = {0, 0, 0, 2, 3, 3, 4, 5};
        for (const char *const name : names) {
            const int items = std::string_view(name) == "SCROLLED" ? 30 : 8, menu = make_menu(name, items);
            // Gives "#" a way out of each menu, with 4 as the value to leave with.
            kovmenu_on_button(name, name, kovmenu_exit_action_up2, 0, 4);
            for (int i = 0; i < items; i++) {
                const std::string item = to_narrow(key_text_of_menu_item(menu, i));
                const menu_action deed = any(deeds);
                // The name is drawn only for open_menu, and the index i arrives as the second word
                // that say, request_exit and push_item read.
                kovmenu_on_button(name, item.c_str(), deed, deed == open_menu ? reinterpret_cast<word>(any(names)) : 0,
                                  i);
                kovmenu_priority(name, item.c_str(), any(priorities));
                menu_set_item_sticky(name, item.c_str(), random() % 4 == 0);
            }
            // Half of the draws give no default. With 8 items the number is 0 to 15: 0 to 7 choose
            // an item, 8 to 15 choose none.
            const int by_default = static_cast<int>(random() % (2 * items));
            set_kov_menu_default_item(menu, by_default < items ? key_text_of_menu_item(menu, by_default) : nullptr);
        }
        kovmenu_set_toggle_mode("TOGGLE", random() % 2);
        map_cmds_to_keys(L"#ITEM 1;#ITEM 2;#ITEM 5;#ITEM 3", L"$F2");
        // Mixes menu commands with words that answer questions, so either kind can arrive where
        // the other is expected.
        map_cmds_to_keys(L"#ITEM 4;seven;7;#ITEM 0;yes;#two;#Done Select;no", L"$F3");
    }

    // Menus are the same for each seed.
    static std::string run(unsigned seed, int user_steps) {
        // Seeding has to come right before make_menus. Its draws are then the same in the
        // recording and the replay, however many numbers the user took in between.
        random.seed(seed);
        make_menus();
        steps = user_steps;
        is_asked_at_the_end = false;
        // Has to be read before the menu runs, as note() compares with it.
        input_mode = get_input_mode();
        events.clear();
        return run_menu("A");
    }

private:
    static const wchar_t *answer() {
        static constexpr const wchar_t *answers[] = {L"yes\r", L"no\r", L"7\r", L"\r", L"\33", L"x\by",
                                                     L"!plan", L"#",    L"77",  L"\r", L"n\r", L"`u\r"};
        static constexpr const wchar_t *last_answers[] = {L"\r", L"n\r", L"1\r"};
        // When the steps are used up, only short answers with a return are left, so that open
        // questions come to an end. The counter may go below zero; use() tests for that.
        return steps-- > 0 ? any(answers) : any(last_answers);
    }

    // Called whenever the session wants input. It answers an open question, ends the session, or
    // makes one random move: a click, typed keys or a pick. Anything not set here counts as no
    // input.
    static int use(graph_window *window, int *id, double *point, int *picked, int *inside, int *button, int *,
                   const wchar_t **keys, menu_row *, resize_record **, input_event *) {
        // Static because *keys still points into it after the return.
        static std::wstring typed;
        *id = window->id;
        // Questions come before the test of the window, as they may be asked in another one.
        if (has_open_question()) {
            // Remembers that a question was still open after the exit flag was raised; the test
            // skips such sessions.
            is_asked_at_the_end |= kovexit_() != 0;
            *keys = answer();
            return 0;
        }
        if (window->id != 0) return 0;
        if (steps-- <= 0) return set_kov_exit_flag(1), 0;
        // Both ranges go past what exists: the slot can be up to two beyond the last open menu,
        // and the row goes to 19 where most menus have 8 items. Misses are dropped below but still
        // cost a step.
        const int slot = static_cast<int>(random() % (number_active_menus() + 2)),
                  row = static_cast<int>(random() % 20);
        // Of ten moves, 0 to 4 click an item, 5 and 6 type its name, 7 presses a function key, and
        // 8 and 9 pick with the left or right button.
        const unsigned deed = random() % 10;
        if (deed < 7 && !s_m_item_exists(slot, row)) return 0;
        if (deed < 5) {
            set_current_menu_num(slot);
            set_current_menu_item(row);
            click_item({row, slot}, 0);
        } else if (deed < 8) {
            // Adds 2 or 3, for the two keys that make_menus maps.
            const wchar_t function_key = static_cast<wchar_t>(first_function_key + 2 + random() % 2);
            // A typed name needs the return to be finished; a function key stands alone.
            typed = deed == 7 ? std::wstring(1, function_key) : s_m_item_key_text_ws(slot, row) + std::wstring(L"\r");
            *keys = typed.c_str();
        } else {
            // Whole numbers from 1 to 100, which the rounding in pick() gives back.
            point[0] = 1 + static_cast<double>(random() % 100);
            *button = deed == 8 ? pick_code::left : pick_code::right;
            return *picked = *inside = 1;
        }
        return 0;
    }
};

} // namespace

TEST_F(RandomUse, IsReplayedAsItWas) {
    for (unsigned seed = 0; seed < 150 && !HasFailure(); seed++) {
        const std::string trail = run(seed, 30);
        if (is_asked_at_the_end) continue;
        // A copy, as the next run() clears events.
        const std::vector<std::string> done = events;
        replay_session();
        // With no steps the user adds no moves of his own, so what happens comes from the trail.
        // The new trail may go on behind the old one, hence only its start is compared.
        EXPECT_THAT(run(seed, 0), testing::StartsWith(trail)) << seed;
        EXPECT_EQ(events, done) << seed << "\n" << trail;
    }
}
