/*
 * Records what a user does in null widgets as trail files, replays such files, and compares the
 * new trail, the state of the widgets and the reports. A round trip records, acts, reads the
 * events, opens the window afresh, records again and replays, so that the second trail can be held
 * against the first. Recording must therefore start before the replay. Later tests feed damaged,
 * foreign or old trails and check that each replay ends with the right complaint. The fixture's
 * helpers share the working directory, where both kinds of trail lie.
 */
#include "uif/trail.h"

#include "support/environment_setting.h"
#include "support/expect_in_child.h"
#include "uif/classes/graph/graph_model.h"
#include "uif/core/menu_application.h"
#include "uif/trail/trail_text.h"
#include "uif/trail/writer.h"
#include "uif/tree_calls.h"
#include "uif/xp_app.h"

#include <array>
#include <clocale>
#include <csignal>
#include <fstream>
#include <sys/resource.h>

using testing::AnyOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

// Sets the failure policy anew for each test and ends both recording and replay after it, because
// this state belongs to the process and would otherwise reach the next test.
class Trails : public menu_application {
protected:
    Trails() {
        // With go_on a failed replay only reports its failure; other policies call a handler or
        // end the program, which would stop the tests here.
        uif_oos_crash_policy(replay_failure::go_on, nullptr);
        reported_by([] { set_trail_directory("demo"); });
    }
    ~Trails() override {
        uif_trl_stop_output();
        uif_set_trail_mode(0);
    }

    // Each call begins a file with the next number, demo_trl.txt.1 and then demo_trl.txt.2, and
    // recorded() reads from that one onwards. A test that calls it twice thus sees only the events
    // since the second call.
    static void record(int version = 4) { uif_enable_trail_output("demo", version, 7, "Demo", 0); }

    // The events of the newest trail; or all behind its header, comments too.
    std::string recorded(bool with_comments = false) const {
        // Counts up to the first number that has no successor: with files 1 and 2 present it stops
        // at 2. A gap in the numbers would end the search early. Without any file the number stays
        // 1, the stream doesn't open and the result is empty.
        int version = 1;
        while (std::filesystem::exists(directory.path / ("demo_trl.txt." + std::to_string(version + 1))))
            version++;
        std::string text, line;
        // The trail is usually still being written when it is read here, so an event counts as
        // recorded only once it has reached the file.
        std::ifstream trail(directory.path / ("demo_trl.txt." + std::to_string(version)));
        for (int number = 1; std::getline(trail, line); number++)
            if (line.starts_with('!') ? with_comments && number > 2 : true) text += line + '\n';
        return text;
    }

    // What is reported while a trail with these events is replayed.
    static std::string replay(const std::string &events, int version = 3) {
        write_file("given.txt", "! Trail file version No. " + std::to_string(version) + " 7 demo\n! Demo\n" + events);
        return reported_by([] {
            // A failed assertion leaves only the lambda, not the calling test, and keeps the loop
            // below from running.
            ASSERT_EQ(uif_set_trail_file(L"given.txt", "demo", uif_trail_version()), 0);
            // One event is done per call, and the mode falls to 0 at the end of the file or at a
            // failure. A replay that neither went on nor gave up would hang here.
            while (uif_trail_mode())
                uif_do_trail_event();
        });
    }
};

// Steps past each replacement, since it may contain the searched text: "LC_TIME = " becomes
// "LC_TIME = x", which would be found again for ever if the search resumed at the same place. what
// must not be empty, as it would be found everywhere without end.
std::string replaced(std::string text, const std::string &what, const std::string &by) {
    for (std::size_t place = 0; (place = text.find(what, place)) != text.npos; place += by.size())
        text.replace(place, what.size(), by);
    return text;
}

// Has a component for each action of use_form, and state_of asks for them by the same names. A
// change here has to be matched in both and in the expected trails. The first radio button starts
// set, so that pressing the second changes something.
constexpr char form[] = "Popup OkButton\n"
                        "name \"Name:\" InputPanel\n"
                        "count \"Count:\" InputPanel DataType integer\n"
                        "ratio \"Ratio:\" InputPanel DataType float\n"
                        "text \"\" TextArea Rows 3\n"
                        "kind \"Kind\" List items ( One \"Two words\" Three )\n"
                        "choice \"Choice\" OptionButton items ( Red Green )\n"
                        "grid \"Grid\" CheckButton\n"
                        "snap \"Snap\" ToggleButton\n"
                        "opts \"\" LayoutBegin\n"
                        "first \"First\" RadioButton SetOn\n"
                        "second \"Second\" RadioButton\n"
                        "EndDefinition\n"
                        "bar \"\" Scrollbar\n"
                        "area \"\" Graphics\n"
                        "press \"&Press\" PushButton\n";

// The order of the actions is the order of the events that the tests expect.
void use_form(const char *window) {
    const auto component = [=](const char *name) {
        return uif_get_component_of_entity(window, name, component_db::instances);
    };
    // The texts hold quotes, backslashes, an empty line and letters inside and beyond Latin-1,
    // each of which the trail has to escape or encode and read back.
    null_widgets::type(window, "name", L"Anna \"A\" \\ \u00e9\u4e2d");
    null_widgets::type(window, "count", L"12");
    null_widgets::type(window, "ratio", L"0.5");
    null_widgets::type(window, "text", L"a \"line\"\n\nc\\d");
    // Typing is held back until another action follows. This one brings out the four modify
    // events, in the order of typing, before its own CR event.
    null_widgets::press_return(window, "name");
    null_widgets::select(window, "kind", {0, 1});
    null_widgets::select(window, "choice", {1});
    null_widgets::press(window, "grid");
    null_widgets::press(window, "snap");
    null_widgets::press(window, "second");
    // Only one of the two calls leaves an event, a scroll to 30 with the word drag-end.
    for (const int reason : {scroll_reason::drag, scroll_reason::value_changed})
        _uif_scrollbar_CB(component("bar"), reason, 30);
    // Positions are recorded as fractions of this size, so it must be set before the input below.
    // The point 25, 50 gives 25/100 and 50/200, which is 0.250000 twice; with the sides mixed up
    // it would give 0.125 and 0.5.
    uif_id_modify_component(component("area"),
                            std::array{attr(attribute::width, 100), attr(attribute::height, 200)}.data(), 2);
    // The motion between press and release leaves no event, as no callback asks for it. Button 1
    // is written as LeftButton and the two modifier bits as +Shift+Ctrl.
    for (const int kind : {graphics_kind::button_press, graphics_kind::motion, graphics_kind::button_release})
        _uifGWindowInputCB(component("area"), kind, 1, 0, 25, 50, 8 | 16, nullptr);
    null_widgets::press(window, "press");
}

// Joins all that use_form changed into one string with bars between the parts, so that the state
// before and after a replay can be compared at once. The texts come as they are shown, so a number
// typed as 0.5 differs here from one replayed as 0.500000.
std::string state_of(const char *window) {
    std::wostringstream state;
    const auto component = [=](const char *name) {
        return uif_get_component_of_entity(window, name, component_db::instances);
    };
    for (const char *const name : {"name", "count", "ratio", "text"})
        state << null_widgets::text_of(component(name), attribute::value) << L'|';
    wchar_t **items = nullptr, *option = nullptr;
    const int count = uif_list_get_selected_items(window, "kind", &items);
    for (int i = 0; i < count; i++)
        state << items[i] << L'|';
    uif_get_option_selection(window, "choice", nullptr, &option);
    // The start value of reason is told apart from a real one, so a call that sets nothing would
    // show in the result.
    int position = 0, reason = -1;
    uif_scrollbar_get_position(window, "bar", &position);
    uif_scrollbar_get_reason(window, "bar", &reason);
    state << option << L'|' << uif_toggle_get_state(window, "grid") << uif_toggle_get_state(window, "snap") << L'|'
          << uif_radio_get_selection(window, "opts") << L'|' << position << L'|' << reason;
    return to_narrow(state.str().c_str());
}

} // namespace

TEST_F(Trails, ReplayToTheSameTrailAndTheSameState) {
    const struct {
        int version;
        // Version 4 writes a chosen item by its name, twice; version 2 writes its position and its
        // name. All other events are alike in both, so only this part varies in the expected
        // trail.
        const char *setting, *choices;
    } formats[] = {
        {4, nullptr,
         "# select \"used\" \"kind\" \n  \"One\" \"One\" \n  \"Two words\" \"Two words\" \n"
         "# option \"used\" \"choice\" \n  \"Green\" \"Green\" \n"},
        {2, "2",
         "# select \"used\" \"kind\" \n   0 \"One\" \n   1 \"Two words\" \n"
         "# option \"used\" \"choice\" \n  1 \"Green\" \n"},
    };
    for (const auto &[version, setting, choices] : formats) {
        // Holds for one round of the loop, replay included. A null setting goes with version 4.
        const environment_setting format("UIF_TRAIL_VERSION", setting);
        open_popup("used", form);
        record(version);
        use_form("used");
        // The state has to be read before the window is destroyed below.
        const std::string events = recorded(), state = state_of("used");
        EXPECT_EQ(events, std::string("# modify \"used\" \"name\" \n  \"Anna \\\"A\\\" \\\\ \u00e9\u4e2d\" \n"
                                      "# modify \"used\" \"count\" \n  \"12\" \n"
                                      "# modify \"used\" \"ratio\" \n  \"0.500000\" \n"
                                      "# modify \"used\" \"text\" \n  \"a \\\"line\\\"\" \n  \"\" \n  \"c\\\\d\" \n"
                                      "# CR \"used\" \"name\" \n") +
                              choices +
                              "# on \"used\" \"grid\" \n# pick \"used\" \"snap\" \n# pick \"used\" \"second\" \n"
                              "# scroll \"used\" \"bar\" \n  30  \"drag-end\" \n"
                              "# input \"used\" \"area\" \n  LeftButton Press +Shift+Ctrl 0.250000 0.250000 \n"
                              "# input \"used\" \"area\" \n  LeftButton Release +Shift+Ctrl 0.250000 0.250000 \n"
                              "# pick \"used\" \"press\" \n");
        // The window is opened afresh for the replay. Otherwise the values left by use_form would
        // make the states equal even if the replay did nothing.
        uif_id_destroy_instance(live("used", "used"), component_db::instances);

        open_popup("used", form);
        record(version);
        EXPECT_THAT(replay(events, version), Not(HasSubstr("out of sequence")));
        EXPECT_EQ(recorded(), events);
        // The trail holds the ratio as 0.500000 though 0.5 was typed, so this one field differs
        // after the replay. The bars around it keep other digits untouched.
        EXPECT_EQ(state_of("used"), replaced(state, "|0.5|", "|0.500000|"));
        uif_id_destroy_instance(live("used", "used"), component_db::instances);
    }
}

// Which item it was when several have one name, every digit of a number, and what is none.
TEST_F(Trails, LoseNothingOfWhatWasChosenAndTyped) {
    // Names repeat in both lists on purpose. In b a b a the item at 1 is the first a and can be
    // written by its name, but the one at 3 needs its number; likewise the option at 2 in b a a.
    constexpr char window[] = "Popup OkButton\nratio \"Ratio:\" InputPanel DataType float\n"
                              "count \"Count:\" InputPanel DataType integer\n"
                              "kind \"Kind\" List items ( b a b a )\nchoice \"Choice\" OptionButton items ( b a a )\n";
    // The ratio would be lost as 0.000000 with six fixed decimals, so it is written as 1e-09. The
    // count 12x is no number and is kept as it was typed.
    const std::string events = "# modify \"same\" \"ratio\" \n  \"1e-09\" \n"
                               "# modify \"same\" \"count\" \n  \"12x\" \n"
                               "# select \"same\" \"kind\" \n  \"a\" \"a\" \n   3 \"a\" \n"
                               "# option \"same\" \"choice\" \n  2 \"a\" \n";
    open_popup("same", window);
    record();
    null_widgets::type("same", "ratio", L"0.000000001");
    null_widgets::type("same", "count", L"12x");
    null_widgets::select("same", "kind", {1, 3});
    null_widgets::select("same", "choice", {2});
    uif_id_callback(live("same", "ok"), reason::activate);
    // Only the start is compared, because the activated button may add events of its own. The
    // replay below has no such event, so there the whole trail must match.
    EXPECT_THAT(recorded(), testing::StartsWith(events));
    uif_id_destroy_instance(live("same", "same"), component_db::instances);

    open_popup("same", window);
    record();
    EXPECT_THAT(replay(events), Not(HasSubstr("out of sequence")));
    EXPECT_EQ(recorded(), events);
    double ratio = 0;
    EXPECT_EQ(uif_input_panel_id_get_value(live("same", "ratio"), &ratio), 1);
    EXPECT_EQ(ratio, 1e-9);
    int count = 0;
    // The text 12x came back through the replay, but as an integer it has no value, which is told
    // by -1 instead of 1.
    EXPECT_EQ(uif_input_panel_id_get_value(live("same", "count"), &count), -1);
}

// Activating right just before its button is pressed leaves no focus event, since the pick names
// the window itself. Activating left does leave one. The command Save is written as its shortcut,
// and the notification under the name of the application.
TEST_F(Trails, HoldWhatIsDoneInWindowsAndWithKeys) {
    for (const char *const name : {"left", "right"}) {
        read_entity(name, "Layout Title \"T\"\nbutton \"B\" PushButton\n");
        uif_application_window(name, name);
    }
    uif_process_create_list();
    uif_set_callback("commands", "Save", note, "save");
    uif_set_callback("arrived", nullptr, note, "arrived");
    record();
    _uif_client_activate(live("left", "left"));
    _uif_client_activate(live("right", "right"));
    null_widgets::press("right", "button");
    null_widgets::press("commands", "Save");
    _uif_main_notify_CB("arrived");
    const std::string events = "# focus \"left\" \"left\" \n"
                               "# pick \"right\" \"button\" \n"
                               "# shortcut \"CTRL+S\"  \n"
                               "# notify \"demo\" \"arrived\" \n";
    EXPECT_EQ(recorded(), events);

    record();
    // A replayed notify event needs a notification that has arrived; without one the replay fails
    // with "Notification did not arrive". So it is given before the replay starts.
    uif_notify("arrived");
    EXPECT_THAT(replay(events), Not(HasSubstr("out of sequence")));
    EXPECT_EQ(recorded(), events);
    // The first pair comes from the actions themselves, the second from their replay.
    EXPECT_THAT(called, ElementsAre("save", "arrived", "save", "arrived"));
}

// The first word says what call_data points to: an int if it is not 0, a wide string if it is. It
// must agree with the DataType of the component for which the callback is set.
static uif_word note_entry(uif_word is_number, uif_word, uif_callback_info *info) {
    called.push_back(is_number ? std::to_string(*static_cast<int *>(info->call_data))
                               : to_narrow(static_cast<wchar_t *>(info->call_data)));
    return 0;
}

TEST_F(Trails, HandOverWhatWasEntered) {
    open_popup("entered", "Popup OkButton\nword \"W\" InputPanel\ncount \"C\" InputPanel DataType integer\n");
    // Limits the callbacks to the input reason, so the CR events call them and the modify events
    // don't. Each modify event stands before its CR, which then hands over the new value.
    const uif_attr on_return = attr(attribute::callback_reason, reason::input);
    uif_set_callback("entered", "word", note_entry, 0, 0, &on_return, 1);
    uif_set_callback("entered", "count", note_entry, 1, 0, &on_return, 1);
    EXPECT_THAT(replay("# modify \"entered\" \"word\" \n  \"Ann\" \n# CR \"entered\" \"word\" \n"
                       "# modify \"entered\" \"count\" \n  \"12\" \n# CR \"entered\" \"count\" \n"),
                Not(HasSubstr("out of sequence")));
    EXPECT_THAT(called, ElementsAre("Ann", "12"));
}

TEST_F(Trails, HoldTheNodesThatAreSelected) {
    const auto open = [&] {
        open_popup("nodes", "Popup OkButton\nnet \"\" Graph SelectionPolicy MultipleSelect\ntree \"\" Tree\n");
        // The second name is b "\" with its quotes and backslash, which appear escaped in the
        // trail. In the tree, a is the root and the others hang below it.
        for (const char *const node : {"a", "b \"\\\"", "c"}) {
            uif_graph_node_add("nodes", "net", node);
            uif_tree_node_add("nodes", "tree", node, nullptr, std::string(node) == "a" ? nullptr : "a");
        }
        record();
    };
    // Calls the graph's own handling of a selection directly. It serves the net and the tree
    // alike, as both have a graph behind them.
    const auto select = [&](const char *component, const char *node) {
        uifGraphTop *const graph = uif_graph_of(live("nodes", component));
        _uif_graph_process_select_action(graph, _uif_graph_find_node(graph, node), 0, 0);
    };
    open();
    select("net", "b \"\\\"");
    select("net", "c");
    select("tree", "a");
    const std::string events = recorded();
    // An event lists all nodes selected after the action, not just the one added: choosing c while
    // b is selected gives both. So a replay can set the selection from the last event alone.
    EXPECT_EQ(events, "# select \"nodes\" \"net\" \n  \"b \\\"\\\\\\\"\" \n"
                      "# select \"nodes\" \"net\" \n  \"b \\\"\\\\\\\"\" \n  \"c\" \n"
                      "# select \"nodes\" \"tree\" \n  \"a\" \n");
    uif_id_destroy_instance(live("nodes", "nodes"), component_db::instances);
    open();
    EXPECT_THAT(replay(events), Not(HasSubstr("out of sequence")));
    EXPECT_EQ(recorded(), events);
    EXPECT_THAT(replay("# select \"nodes\" \"net\" \n  \"missing\" \n"), HasSubstr("data error net in nodes"));
}

// Whichever menu bar shows, its menus belong to the main window.
TEST_F(Trails, FindTheMenuBarThatShows) {
    open_menu("trailmenu", "Menu\nItem \"&Item\" PushButton\n");
    record();
    // The press goes to a component of trailmenubar, but the event names demo. The replay has to
    // get from that name to the bar that shows.
    null_widgets::press("trailmenubar", "menu");
    null_widgets::press("trailmenu", "Item");
    const std::string events = "# pick \"demo\" \"menu\" \n# pick \"trailmenu\" \"Item\" \n";
    EXPECT_EQ(recorded(), events);
    record();
    EXPECT_THAT(replay(events), Not(HasSubstr("out of sequence")));
    EXPECT_EQ(recorded(), events);
}

// They don't say that the user has minimised a window.
TEST_F(Trails, GoOnWhereIconsWereArranged) {
    write_file("paper.res", "Layout\ntext \"\" TextArea\n");
    uif_application_window("paper", "paper");
    uif_process_create_list();
    std::string reported;
    // calls_of returns only the calls of the widgets, so the messages of the same replay leave
    // through reported.
    const auto arrange = [&] { reported = replay("# pick \"demo\" \"Window\"\n# pick \"Window\" \"Arrange\"\n"); };
    EXPECT_THAT(null_widgets::calls_of(arrange, {"arrange"}), ElementsAre("arrange icons"));
    EXPECT_THAT(reported, Not(HasSubstr("out of sequence")));
    uif_remove_window("paper");
    uif_process_destroy_list();
}

// Both windows carry the trail name part, so an event recorded in part_17 also fits part_18. Only
// part_17 is pressed by hand: it notes itself twice, by the press and by the replay, and part_18
// once.
TEST_F(Trails, TellAWindowByItsNameForTrails) {
    read_entity("named", "Layout\nbutton \"B\" PushButton\n");
    const uif_attr name = attr(attribute::trail_name, "part");
    for (const char *const window : {"part_17", "part_18"}) {
        record();
        uif_application_window(window, "named", &name, 1);
        uif_process_create_list();
        uif_set_callback(window, "button", note, window);
        if (window == std::string("part_17")) null_widgets::press(window, "button");
        EXPECT_THAT(replay("# pick \"part\" \"button\" \n"), Not(HasSubstr("out of sequence")));
        EXPECT_THAT(recorded(), testing::EndsWith("# pick \"part\" \"button\" \n"));
        // The window goes before the next one comes, so that part means one window at a time.
        uif_remove_window(window);
        uif_process_destroy_list();
    }
    EXPECT_THAT(called, ElementsAre("part_17", "part_17", "part_18"));
}

// Outside a replay no words are handed in, replayed stays null and the fixed text is written. In a
// replay the words from the trail are noted and written again, which makes the second trail equal
// to the first.
static uif_word write_words(uif_word, uif_word, uif_callback_info *info) {
    wchar_t *replayed = nullptr;
    uif_gframe_get_trail(info, &replayed);
    if (replayed) called.push_back(to_narrow(replayed));
    return uif_gframe_put_trail(info, replayed ? replayed : L"turn  3\n about \"x\"\n");
}

TEST_F(Trails, HoldTheWordsOfGraphicsFrames) {
    uif_component *frame = nullptr;
    uif_gframe_create(0, 0, 100, 100, &frame);
    // The dispatcher below gets only this number, and finds the frame by it because the handler
    // was registered with the same one.
    const unsigned long window = 17;
    uif_gframe_set_eventhandler(frame, write_words, 0, 0, &window, 1);
    record();
    _uif_gframe_dispatch_event(window, nullptr);
    const std::string events = recorded();
    // Words are written line by line, with two spaces before and one behind, and without escaping
    // the quotes. The newline at the end of the text gives one more line that is empty but for
    // these three spaces. The double space inside the first line must survive.
    EXPECT_EQ(events, "# ext \"" + std::string(frame->top_window->name) +
                          "\" \"graphics\" \n  turn  3 \n   about \"x\" \n   \n");
    record();
    EXPECT_THAT(replay(events), Not(HasSubstr("out of sequence")));
    EXPECT_EQ(recorded(), events);
    // One entry only: the handler ran twice, but while recording it was given no words to note.
    EXPECT_THAT(called, ElementsAre("turn  3\n about \"x\"\n"));
    uif_gframe_delete(frame);
}

TEST_F(Trails, HoldMotionsThatACallbackWants) {
    uif_component *frame = nullptr;
    uif_gframe_create(0, 0, 100, 100, &frame);
    // Starts a new trail each time, so the second result holds nothing of the first. Without a
    // callback for motion nothing is written; with one, the middle of the 100 by 100 frame is
    // 0.500000 in both directions.
    const auto move = [&] {
        record();
        _uifGWindowInputCB(frame, graphics_kind::motion, 0, 0, 50, 50, 0, nullptr);
        return recorded();
    };
    EXPECT_EQ(move(), "");
    uif_gframe_set_callback(frame, graphics_kind::motion, note, "moved");
    EXPECT_THAT(move(), HasSubstr("  Pointer   0.500000 0.500000 \n"));
    uif_gframe_delete(frame);
}

TEST_F(Trails, HoldTypingAndFocusBack) {
    open_popup("typed", "Popup OkButton\na \"A\" InputPanel\nb \"B\" InputPanel\n");
    record();
    // Typing switches between the fields three times. Still, each field must end up with one event
    // that holds its last text, xyz, and these stand in the order in which the fields were first
    // typed in.
    for (const wchar_t *const text : {L"x", L"xy", L"xyz"}) {
        null_widgets::type("typed", "a", text);
        null_widgets::type("typed", "b", text);
    }
    // Nothing is written until an action other than typing follows.
    EXPECT_EQ(recorded(), "");
    null_widgets::press("typed", "ok");
    EXPECT_EQ(recorded(), "# modify \"typed\" \"a\" \n  \"xyz\" \n# modify \"typed\" \"b\" \n  \"xyz\" \n"
                          "# pick \"typed\" \"ok\" \n");
}

TEST_F(Trails, EndWithWhatWasTypedLast) {
    open_popup("typed", "Popup OkButton\na \"A\" InputPanel\n");
    // Runs in a child because it ends the process. std::exit doesn't destroy the fixture, so the
    // held text must be written by what the program does on exit. The parent then reads the file
    // that the child has left.
    expect_in_child([] {
        record();
        null_widgets::type("typed", "a", L"x");
        std::exit(0);
    });
    EXPECT_EQ(recorded(), "# modify \"typed\" \"a\" \n  \"x\" \n");
}

// Two windows go in different ways, one by destroying its instance and one by destroying its
// entity. The pick in the third would bring out any held typing, so its trail shows that both
// texts were dropped.
TEST_F(Trails, ForgetTypingInWindowsThatGo) {
    open_popup("destroyed", "Popup OkButton\na \"A\" InputPanel\n");
    open_popup("hidden", "Popup OkButton\na \"A\" InputPanel\n");
    open_popup("stays", "Popup OkButton\n");
    record();
    null_widgets::type("destroyed", "a", L"x");
    null_widgets::type("hidden", "a", L"x");
    uif_id_destroy_instance(live("destroyed", "destroyed"), component_db::instances);
    uif_destroy_entity("hidden");
    null_widgets::press("stays", "ok");
    EXPECT_EQ(recorded(), "# pick \"stays\" \"ok\" \n");
}

// Fills a buffer of 32 wide characters that belongs to the caller; the text needs 13 with its
// terminating null. As a parameter the array is just a pointer, so nothing checks the size. The
// text is put behind the label in the comment of the pick.
static int add_comment(wchar_t comment[32]) {
    std::wcscpy(comment, L" in volume 7");
    return 1;
}

TEST_F(Trails, SayInCommentsWhatTheUserSaw) {
    record();
    uif_set_pick_comment_func(add_comment);
    open_popup("seen", "Popup OkButton Title \"Seen\"\nbutton \"Say &hello\" PushButton\n");
    null_widgets::press("seen", "button");
    // The fixture doesn't reset this function, so it is taken back here before later tests pick
    // buttons.
    uif_set_pick_comment_func(nullptr);
    // The newline turns into a space, since a comment must stay on its one line. Below, a null
    // name and a null text are written as empty strings.
    _uif_log_trail_message("seen", "button", L"two\nlines");
    _uif_log_trail_message("seen", nullptr, nullptr);
    uif_id_destroy_instance(live("seen", "seen"), component_db::instances);
    EXPECT_EQ(recorded(true), "! Window \"seen\" \"Seen\"\n"
                              "! Button Pick \"Say &hello\" in volume 7\n"
                              "# pick \"seen\" \"button\" \n"
                              "! Message \"seen\" \"button\" \"two lines\"\n"
                              "! Message \"seen\" \"\" \"\"\n"
                              "! Window \"seen\" removed\n");
}

// --- replays that fail ---

TEST_F(Trails, EndWithAReasonAndALine) {
    open_popup("faults", "Popup OkButton\nbutton \"B\" PushButton\nlist \"L\" List items ( One )\n"
                         "area \"\" Graphics\noff \"O\" PushButton\n");
    // Prepares two refusals: this button is not sensitive, and the window made below is blocked
    // while the popup is open.
    uif_set_active("faults", "off", 0);
    read_entity("unreachable", "Layout\nbutton \"B\" PushButton\n");
    uif_application_window("unreachable", "unreachable");
    uif_process_create_list();
    const struct {
        const char *events, *complaint;
    } cases[] = {
        {"# pick \"nowhere\" \"ok\" \n", "Component does not exist ok in nowhere"},
        {"# select \"faults\" \"button\" \n", "Invalid action for component button in faults"},
        {"# on \"faults\" \"button\" \n", "Trail file component type wrong button in faults"},
        {"# focus \"faults\" \"button\" \n", "Trail file component type wrong button in faults"},
        {"# select \"faults\" \"list\" \n  One \n", "Trail file component data error list in faults"},
        {"# select \"faults\" \"list\" \n  \"Two\" \"Two\" \n", "Error updating component list in faults"},
        {"# input \"faults\" \"area\" \n  LeftButton Press inf 0.5 \n",
         "Trail file component data error area in faults"},
        {"# input \"faults\" \"area\" \n  LeftButton Press 1e30 0.5 \n",
         "Trail file component data error area in faults"},
        {"# pick \"faults\" \"off\" \n", "Component either not sensitive or not visible off in faults"},
        {"# pick \"unreachable\" \"button\" \n", "Component is blocked: button in unreachable"},
        {"# shortcut \"CTRL+Z\"  \n", "No Shortcut defined for CTRL+Z"},
        {"# notify \"demo\" \"never\" \n", "Notification did not arrive"},
        {"# fly \"faults\" \"button\" \n", "Error reading trail file"},
        {"# pick \"faults\n", "Error reading trail file"},
        {"  \"data\" \n", "Error reading trail file"},
        {"nonsense\n", "Error reading trail file"},
    };
    for (const auto &[events, complaint] : cases)
        EXPECT_THAT(replay(std::string("! first\n") + events + "# pick \"faults\" \"ok\" \n"),
                    HasSubstr(std::string(complaint) + "\nuif trail file out of sequence line 4\n"));
    for (const char *const last : {"# \"nowhere\" \"ok\" 17 1 0 0 0", "# \"nowhere\" \"ok\" 17 1 0 0 0\n{\n"})
        EXPECT_THAT(replay(last, 1), HasSubstr("out of sequence line 3\n"));
    // Shows that none of the replays reached the pick of ok.
    EXPECT_TRUE(live("faults", "faults"));
}

// Escape presses it all the same.
TEST_F(Trails, CancelPopupsWhoseCancelIsHidden) {
    open_popup("told", "Popup OkButton\n");
    // A pick of any other hidden button would fail as not visible; this one must still close the
    // popup.
    uif_set_visible("told", "cancel", 0);
    EXPECT_THAT(replay("# pick \"told\" \"cancel\" \n"), Not(HasSubstr("out of sequence")));
    EXPECT_FALSE(uif_is_component("told", "told"));
}

TEST_F(Trails, PassOverWindowsThatHaveClosedByThemselves) {
    // A focus event for a window that is gone is skipped, while a pick in such a window ends the
    // replay with "Component does not exist".
    EXPECT_THAT(replay("# focus \"closed\" \"closed\" \n"), Not(HasSubstr("out of sequence")));
}

// Destroys the window to which the calling component belongs, while its callback is still running.
// The replay must not use the component after the callback returns.
static uif_word close_window(uif_word, uif_word, uif_callback_info *info) {
    return uif_id_destroy_instance(info->component->top_window, component_db::instances);
}

TEST_F(Trails, GoOnWhenACallbackClosesItsWindow) {
    // The same three events end differently, depending on who closes the window. After the button,
    // the scroll event finds no component. After the scrollbar, only the focus event is left,
    // which is passed over. With the callback on the window itself, even the first event finds no
    // button.
    const struct {
        const char *component, *end;
    } closers[] = {
        {"button", "Component does not exist scroll in fleeting"},
        {"scroll", "End of file"},
        {"fleeting", "Component does not exist button in fleeting"},
    };
    for (const auto &[component, end] : closers) {
        open_popup("fleeting", "Popup OkButton\nbutton \"B\" PushButton\nscroll \"\" Scrollbar\n");
        uif_set_callback("fleeting", component, close_window);
        EXPECT_THAT(replay("# pick \"fleeting\" \"button\" \n# scroll \"fleeting\" \"scroll\" \n  7  \"drag-end\" \n"
                           "# focus \"fleeting\" \"fleeting\" \n"),
                    HasSubstr(end));
        // The window has to be gone each time, and the next round opens it again.
        EXPECT_FALSE(live("fleeting", "fleeting")) << component;
    }
}

static void ask_what_to_do() {
    called.push_back("failed");
}

// With a handler the failure is passed on and the program continues. Without one the program ends
// with code 2. The setting UIF_TRAIL_OOS lets the replay end with a mere report, although the
// handler's policy is still in force.
TEST_F(Trails, EndTheProgramWhenNobodyHandlesTheirFailure) {
    uif_oos_crash_policy(replay_failure::call_handler, ask_what_to_do);
    replay("nonsense\n");
    EXPECT_THAT(called, ElementsAre("failed"));
    // The block runs in a process of its own, so its policy and its end don't touch this one. The
    // message is matched against standard error, hence the first call in it.
    EXPECT_EXIT(
        {
            print_on_standard_error();
            uif_oos_crash_policy(replay_failure::call_handler, nullptr);
            write_file("bad.txt", "! Trail file version No. 3 7 demo\n! Demo\nnonsense\n");
            uif_play_trail_file(L"bad");
            null_widgets::run_main_loop();
        },
        testing::ExitedWithCode(2), "out of sequence line 3");
    // Here the policy is again the one set at the start of the test, as the null handler was set
    // only in the other process.
    const environment_setting go_on("UIF_TRAIL_OOS", "1");
    EXPECT_THAT(replay("nonsense\n"), HasSubstr("out of sequence"));
}

TEST_F(Trails, OfOthersAreRefused) {
    // A header needs a known version, the name of this application and a second line. Each file
    // breaks one of these rules, for instance by version 5 where 4 is known, or by ending after
    // the first line.
    const struct {
        const char *text, *complaint;
    } files[] = {
        {"! Trail file version No. 4 7 editor\n! Class\n", "Different application"},
        {"! Trail file version No. 5 7 demo\n! Class\n", "Error opening file"},
        {"! Trail file version No. 4 7 demo\n", "Error opening file"},
        {"! Trail\n! Class\n", "Error opening file"},
        {"", "Error opening file"},
    };
    for (const auto &[text, complaint] : files) {
        write_file("other.txt", text);
        EXPECT_THAT(reported_by([] { EXPECT_EQ(uif_play_trail_file(L"other"), 1); }), HasSubstr(complaint));
    }
    for (const wchar_t *const name : {L"missing", L"other.txt.1", L""})
        EXPECT_THAT(reported_by([=] { EXPECT_EQ(uif_play_trail_file(name), 1); }), HasSubstr("Error opening file"));
    // A refused file must not leave a replay begun.
    EXPECT_EQ(uif_trail_mode(), 0);
}

// Wherever it was cut, and whatever byte was damaged: the replay ends.
TEST_F(Trails, EndWhateverHappenedToTheirFiles) {
    const struct {
        int version;
        std::string events;
    } trails[] = {
        {3, "# modify \"damaged\" \"name\" \n  \"Ann \\\"A\\\" \u00e9\" \n"
            "# select \"damaged\" \"kind\" \n  \"One\" \"One\" \n"
            "# input \"damaged\" \"area\" \n  Key Press +Shift 0.5 0.5 65 (A) \n"
            "# scroll \"damaged\" \"bar\" \n  30  \"drag-end\" \n$normal_mode\n"
            "# pick \"damaged\" \"press\" \n"},
        {1, "# \"damaged\" \"name\" 24 4 0 0 0\n{\n 0,0 0 %Ann\n}\n# \"damaged\" \"grid\" 19 1 0 0 0\n{\n 0,0 1\n}\n"},
    };
    // The window stays the same for all replays, so later ones also meet whatever values the
    // earlier ones have set.
    open_popup("damaged", form);
    constexpr char bytes[] = {'\0', '\n', ' ', '"', '\\', '#', '\xff'};
    for (const auto &[version, events] : trails) {
        // Takes every second place to halve the number of replays. The seven bytes are still all
        // used, since 7 is odd: places 0, 2, 4, 6 and 8 take the bytes at 0, 2, 4, 6 and 1.
        for (std::size_t place = 0; place < events.size(); place += 2) {
            std::string damaged = events;
            damaged[place] = bytes[place % std::size(bytes)];
            // Each place gives two trails, one cut before it and one with that byte replaced. At
            // place 0 the first has a header and no events. Damage may still leave a valid trail,
            // so both ways of ending are accepted.
            for (const std::string &text : {events.substr(0, place), damaged})
                EXPECT_THAT(replay(text, version), AnyOf(HasSubstr("End of file"), HasSubstr("out of sequence")));
        }
    }
}

TEST_F(Trails, HaveLinesOfAnyLength) {
    open_popup("long", "Popup OkButton\ntext \"\" TextArea\n");
    // Each letter takes two bytes in UTF-8, so the recorded line has over 16000 bytes.
    const std::wstring text(8000, L'\u00e9');
    record();
    null_widgets::type("long", "text", text.c_str());
    null_widgets::press("long", "ok");
    const std::string events = recorded();
    open_popup("long", "Popup OkButton\ntext \"\" TextArea\n");
    // The trail is cut before the pick of ok, which would close the window before its text can be
    // read below.
    replay(events.substr(0, events.find("# pick")));
    EXPECT_EQ(null_widgets::text_of(live("long", "text"), attribute::value), text);
}

// --- the rest of the file ---

// Recorded before UTF-8, as was the resource file.
TEST_F(Trails, FindTheirLettersInUtf8) {
    // The byte F6 is ö in Latin-1 but not valid UTF-8 in front of an r or n. Both the item and the
    // replayed name have to become the letter U+00F6.
    open_popup("letters", "Popup OkButton\nname \"N\" InputPanel\nlist \"L\" List items ( One \"W\xF6rter\" )\n");
    EXPECT_THAT(replay("# modify \"letters\" \"name\" \n  \"K\xF6nig\" \n"
                       "# select \"letters\" \"list\" \n  \"W\xF6rter\" \"W\xF6rter\" \n"),
                Not(HasSubstr("out of sequence")));
    const wchar_t *name = nullptr;
    EXPECT_EQ(uif_query_value("letters", "name", &name), 1);
    EXPECT_STREQ(name, L"K\u00F6nig");
    wchar_t **items = nullptr;
    ASSERT_EQ(uif_list_get_selected_items("letters", "list", &items), 1);
    EXPECT_STREQ(items[0], L"W\u00F6rter");
}

// The application gives names of files as they are, while resource files have letters.
TEST_F(Trails, FindNamesWithLettersAndWithBytes) {
    open_popup("files", "Popup OkButton\nlist \"\" List\ntree \"\" Tree\ntable \"\" InputTable ActualColumns 1\n"
                        "sort \"\" OptionButton items ( Name \"W\xF6rter\" )\n");
    const std::wstring file = to_wide("K\xF6nig.txt");
    // The first name holds whatever to_wide makes of the byte F6, the second the real letter. The
    // same byte in the trail has to find both: K\xF6nig.txt is the first row of the table and
    // W\xF6rter the second.
    const wchar_t *const names[] = {file.c_str(), L"W\u00F6rter"};
    uif_list_set_entries("files", "list", 2, names);
    uif_tree_node_add("files", "tree", "K\xF6nig.txt", nullptr, nullptr);
    uif_table_set_rows("files", "table", 2, nullptr);
    uif_table_set_row_names("files", "table", 2, names);
    EXPECT_THAT(replay("# option \"files\" \"sort\" \n  \"W\xF6rter\" \"W\xF6rter\" \n"
                       "# select \"files\" \"tree\" \n  \"K\xF6nig.txt\" \n"
                       "# select \"files\" \"table\" \n  \"K\xF6nig.txt\" 0  \"\" \n  \"W\xF6rter\" 0  \"\" \n"
                       "# select \"files\" \"list\" \n  \"K\xF6nig.txt\" \"K\xF6nig.txt\" \n"),
                Not(HasSubstr("out of sequence")));
    wchar_t **items = nullptr;
    ASSERT_EQ(uif_list_get_selected_items("files", "list", &items), 1);
    EXPECT_EQ(items[0], file);
}

TEST_F(Trails, KnowTheLocaleThatTheyWereRecordedIn) {
    // Puts the given comments behind a valid header and has them checked against the running
    // locale. The result is the warnings, followed by same or other.
    const auto check = [&](const std::string &locale) {
        write_file("locale.txt", "! Trail file version No. 4 7 demo\n! Demo\n" + locale);
        return reported_by([] {
            uif_play_trail_file(L"locale");
            // A single & calls both checks even when one fails, so the messages of both are
            // reported.
            const int result = _uif_validate_trail_locale() & _uif_validate_trail_lang();
            // Goes to standard error so that reported_by returns it together with the warnings.
            std::fputs(result ? "same" : "other", stderr);
            // Only the comments were read and no event was replayed, so the replay has to be ended
            // by hand.
            uif_set_trail_mode(0);
        });
    };
    record();
    _uif_log_locale_to_trail();
    _uif_log_lang_to_trail();
    const std::string locale = recorded(true);
    EXPECT_THAT(locale, testing::StartsWith("! LC_COLLATE = "));
    EXPECT_EQ(check(locale), "same");
    // An x before the recorded value makes LC_TIME differ from the running one, and no other
    // category does.
    EXPECT_EQ(check(replaced(locale, "LC_TIME = ", "LC_TIME = x")),
              "UIF WARNING: Trail file produced under locale LC_TIME=x" +
                  std::string(std::setlocale(LC_TIME, nullptr)) + ": running under " +
                  std::setlocale(LC_TIME, nullptr) + "\nother");
    EXPECT_THAT(check(replaced(locale, "LC_TIME", "LC_TIDE")),
                HasSubstr("UIF WARNING: Bad locale category: expected LC_TIME, got LC_TIDE\n"));
    // Without the equals sign the line has two parts left, the category and its value, and the
    // message gives that number.
    EXPECT_THAT(check(replaced(locale, "LC_TIME = ", "LC_TIME ")),
                HasSubstr("UIF *ERROR*: Bad number of items in locale trail line (2)\n"));
    EXPECT_THAT(check("! LC_COLLATE = C\n"), HasSubstr("UIF *ERROR*: Error reading from trail file\n"));
    // The trail keeps the LANG of the recording, so a changed environment is enough to make them
    // differ.
    const environment_setting lang("LANG", "elsewhere");
    EXPECT_THAT(check(locale), HasSubstr("running under elsewhere\n"));
}

// The trail holds four shortcuts, but the choices step and then interactive let only two run. The
// rest must not follow once the user has taken over. Ctrl+S finds the command although recorded
// trails write it as CTRL+S.
TEST_F(Trails, GoStepByStepWhenTheySaySo) {
    uif_set_callback("commands", "Save", note, "save");
    write_file("steps.txt", "! Trail file version No. 3 7 demo\n! Demo\n$step_mode\n# shortcut \"Ctrl+S\"  \n"
                            "# shortcut \"Ctrl+S\"  \n# shortcut \"Ctrl+S\"  \n# shortcut \"Ctrl+S\"  \n");
    reported_by([] {
        uif_play_trail_file(L"steps");
        // The answers have to be ready before the main loop runs, since nobody is there to give
        // them.
        null_widgets::choose_steps({step_choice::step, step_choice::interactive});
        null_widgets::run_main_loop();
    });
    EXPECT_THAT(called, ElementsAre("save", "save"));
}

TEST_F(Trails, OfTheFirstVersionAreStillReplayed) {
    open_popup("old", "Popup OkButton\nname \"N\" InputPanel\nlist \"L\" List items ( %One %Two )\n"
                      "grid \"G\" CheckButton\ntable \"\" InputTable ActualColumns 3\n");
    // The cells used below must exist before the replay: two rows of the three columns.
    uif_table_set_rows("old", "table", 2, nullptr);
    // Behind the names come the number of the component type, that of the action and three more,
    // and the data stand in braces. For the edited cell the last two are row 1 and column 2,
    // counted from 0. The selection 3,1 counts from 1 with the column first, and so means row 0,
    // column 2. The last event has no data at all.
    EXPECT_THAT(replay("# \"old\" \"name\" 24 4 0 0 0\n{\n 0,0 0 %Ann\n}\n! comment\n"
                       "# \"old\" \"list\" 26 3 0 0 0\n{\n 1,0 0 %Two\n}\n"
                       "# \"old\" \"grid\" 19 1 0 0 0\n{\n 0,0 1\n}\n"
                       "# \"old\" \"table\" 25 4 0 1 2\n{\n 0,0 0 %cell\n}\n"
                       "# \"old\" \"table\" 25 3 0 0 0\n{\n 3,1 0\n}\n"
                       "# \"old\" \"name\" 24 6 0 0 0\n",
                       1),
                Not(HasSubstr("out of sequence")));
    const wchar_t *name = nullptr;
    EXPECT_EQ(uif_query_value("old", "name", &name), 1);
    // The percent sign is part of the text here and must not be stripped.
    EXPECT_STREQ(name, L"%Ann");
    int *positions = nullptr;
    ASSERT_EQ(uif_list_get_selections("old", "list", &positions), 1);
    EXPECT_EQ(positions[0], 1);
    EXPECT_EQ(uif_toggle_get_state("old", "grid"), 1);
    const wchar_t *cell = nullptr;
    uif_table_query_value("old", "table", 1, 2, &cell);
    EXPECT_STREQ(cell, L"%cell");
    const cell_place *selected = nullptr;
    ASSERT_EQ(uif_table_get_selections("old", "table", &selected), 1);
    EXPECT_EQ(selected[0], (cell_place{0, 2}));
    // The grid is of type 19, so 20 is a wrong type, and 3 is an action that it doesn't have. The
    // others lack numbers, have a field too many or miss the closing brace.
    const struct {
        const char *events, *complaint;
    } cases[] = {
        {"# \"old\" \"grid\" 19 3 0 0 0\n", "Invalid action for component grid in old 3"},
        {"# \"old\" \"grid\" 20 1 0 0 0\n", "Trail file component type wrong grid in old"},
        {"# \"old\" \"grid\" 19 1\n", "Error reading trail file"},
        {"# \"old\" \"grid\" 19 1 0 0 0\n{\n 0,0 1 x\n}\n", "Error reading trail file"},
        {"# \"old\" \"grid\" 19 1 0 0 0\n{\n 0,0 1\n", "Error reading trail file"},
    };
    for (const auto &[events, complaint] : cases)
        EXPECT_THAT(replay(events, 1), HasSubstr(complaint));
}

TEST_F(Trails, SayWhenTheyAreNotWhole) {
    // A child is used because the limit and the ignored signal hold for the whole process, and a
    // lowered hard limit can't be raised again without privileges.
    expect_in_child([this] {
        record();
        EXPECT_EQ(uif_trl_put_comment(L"fits"), 1);
        // The limit is the size that the file has already reached, so not one more byte fits.
        const rlim_t size = std::filesystem::file_size("demo_trl.txt.1");
        const rlimit full = {size, size};
        // By default this signal would kill the process at the first write beyond the limit. When
        // it is ignored, the write fails with an error that the trail can report.
        std::signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &full);
        EXPECT_EQ(uif_trl_put_comment(std::wstring(30'000, L'x')), 0);
        // Closing must also tell of the loss, not only the call that failed.
        EXPECT_EQ(uif_trl_stop_output(), 0);
    });
}

TEST_F(Trails, EachRunWritesAFileOfItsOwn) {
    record();
    record();
    EXPECT_TRUE(std::filesystem::exists("demo_trl.txt.1"));
    EXPECT_TRUE(std::filesystem::exists("demo_trl.txt.2"));
    // Only the owner may read or write a trail, which holds what the user typed.
    EXPECT_EQ(mode_of("demo_trl.txt.2"), 0600u);
    // Numbers go on from the highest file, not from the first gap: 3 is still free, yet nothing is
    // written once 32767 exists.
    write_file("demo_trl.txt.32767", "");
    EXPECT_THAT(printed_by([] { record(); }), HasSubstr("No trail is written"));
    const struct {
        // A name may have up to 35 characters; 36 are refused with 4 below. With 35, the file name
        // has no _trl. A name with a dot in it gets no .txt: browser.2 gives browser.2_trl.1,
        // where demo gives demo_trl.txt.1.
        std::string application;
        const char *file;
    } names[] = {
        {std::string(35, 'a'), "aaaaaaaaaaaaaaaaaaaaaaaaaaaaaaa.txt.1"},
        {"browser.2", "browser.2_trl.1"},
    };
    for (const auto &[application, file] : names) {
        EXPECT_EQ(_uif_set_trail_file_name(application.c_str()), 0);
        record();
        EXPECT_TRUE(std::filesystem::exists(file)) << file;
    }
    EXPECT_THAT(reported_by([] { EXPECT_EQ(_uif_set_trail_file_name(std::string(36, 'a').c_str()), 4); }),
                HasSubstr("Invalid trail file name"));
    // The name outlives this test, and the others look for files that begin with demo.
    _uif_set_trail_file_name("demo");
}

TEST(TrailWords, ReadWhatWasWritten) {
    // The empty text must be read as a text and not as a missing one. A backslash at the end must
    // be escaped, or it would take the closing quote with it.
    for (const wchar_t *text : {L"", L"plain", L"a \"quoted\" word", L"back\\slash\\", L"\\\"", L"\u00fc\u4e2d"}) {
        const std::wstring line = L"  7 " + trail_quoted(text) + L" rest";
        trail_words words(line);
        int number = 0;
        std::wstring read;
        EXPECT_TRUE(words.number(&number) && words.text(&read));
        EXPECT_EQ(read, text);
        // The word rest is neither a number nor quoted, so both kinds of reading have to refuse
        // it.
        EXPECT_FALSE(words.number(&number) || words.text(&read));
    }
    for (const char *name : {"", "plain", "a \"quoted\" name", "\""}) {
        const std::string line = " " + trail_name_field(name) + " rest";
        // take_trail_name moves this view past the name it has read, so the second call starts at
        // the word rest and fails. The view points into line, which has to live as long.
        std::string_view rest = line;
        std::string read;
        EXPECT_TRUE(take_trail_name(&rest, &read));
        EXPECT_EQ(read, name);
        EXPECT_FALSE(take_trail_name(&rest, &read));
    }
}
