#include "base/signal_items.h"

#include "support/captured_output.h"

#include <unistd.h>

namespace {

int handled;
void note_signal(int sig) {
    handled = sig;
}

sigset_t signals(std::initializer_list<int> list) {
    sigset_t set;
    ctsu_empty_sigset(&set);
    for (int sig : list)
        ctsu_addto_sigset(&set, sig);
    return set;
}

bool is_blocked(int sig) {
    sigset_t mask;
    return ctsu_get_signal_mask(&mask) && ctsu_ismember_sigset(&mask, sig);
}

} // namespace

TEST(SignalItems, InstalledHandlerRunsUntilTheOldOneIsRestored) {
    sigitem item, first, second;
    ctsu_create_sigitem(&item, SIGUSR2, SIG_IGN, nullptr, nullptr, 0, "ignore");
    ASSERT_EQ(ctsu_install_signal_handler(&item, &first), 1);
    ctsu_create_sigitem(&item, SIGUSR2, note_signal, nullptr, nullptr, 0, "note");
    ASSERT_EQ(ctsu_install_signal_handler(&item, &second), 1);
    EXPECT_EQ(reported_by([] { ctsu_raise_signal(SIGUSR2); }),
              "RAISING SIGNAL : Signal number : 12\nRaised Signal number : 12\n");
    EXPECT_EQ(handled, SIGUSR2);

    handled = 0;
    EXPECT_EQ(ctsu_restore_signal_handler(&second), 1);
    EXPECT_EQ(reported_by([] { EXPECT_EQ(ctsu_send_signal(getpid(), SIGUSR2), 1); }),
              "SENDING SIGNAL : Signal number : 12\nSENT SIGNAL\n");
    EXPECT_EQ(handled, 0);
    EXPECT_EQ(ctsu_restore_signal_handler(&first), 1);
}

// The mask before is an empty one in nearly every program.
TEST(SignalItems, RestoringTheOldItemRestoresTheProcessMask) {
    for (bool was_blocked : {false, true}) {
        const sigset_t before = was_blocked ? signals({SIGHUP}) : signals({}), block = signals({SIGUSR1});
        ctsu_restore_signal_mask(&before);
        sigitem item, old;
        ctsu_create_sigitem(&item, SIGUSR2, note_signal, nullptr, &block, 0, nullptr);
        ASSERT_EQ(ctsu_install_signal_handler(&item, &old), 1);
        EXPECT_TRUE(is_blocked(SIGUSR1));
        ASSERT_EQ(ctsu_restore_signal_handler(&old), 1);
        EXPECT_FALSE(is_blocked(SIGUSR1));
        EXPECT_EQ(is_blocked(SIGHUP), was_blocked);
    }
    const sigset_t none = signals({});
    ctsu_restore_signal_mask(&none);
}

TEST(SignalItems, UnsupportedSignalDoesNothingAndSucceeds) {
    const struct {
        const char *name, *marked;
    } cases[] = {
        {"ALARM", "ALARMUNSUPPORTED"},
        {"a name of twenty-six chars", "a name of twenty-six charsUNSUPPORTED"},
        {"a name that is longer than all of its forty places", "a name that is longer than UNSUPPORTED"},
    };
    for (const auto &[name, marked] : cases) {
        sigitem item, old;
        ctsu_create_sigitem(&item, -1, note_signal, nullptr, nullptr, 0, name);
        EXPECT_STREQ(item.name, marked);
        EXPECT_EQ(ctsu_install_signal_handler(&item, &old), 1);
        EXPECT_EQ(old.signal, -1);
        EXPECT_EQ(ctsu_restore_signal_handler(&old), 1);
    }
}

TEST(SignalItems, FailuresAreReported) {
    sigitem item;
    ctsu_create_sigitem(&item, SIGKILL, note_signal, nullptr, nullptr, 0, nullptr);
    EXPECT_EQ(reported_by([&] { EXPECT_EQ(ctsu_install_signal_handler(&item, nullptr), 0); }),
              "INSTALL_SIGNAL_HANDLER : Failed in Install: Invalid argument\n");
    EXPECT_EQ(reported_by([] { EXPECT_EQ(ctsu_raise_signal(1000), 0); }),
              "RAISING SIGNAL : Signal number : 1000\nAPPLICATION ERROR\n");
    EXPECT_EQ(reported_by([] { EXPECT_EQ(ctsu_send_signal(0, SIGUSR1), 0); }),
              "SENDING SIGNAL : Signal number : 10\nBAD ARGS\n");
}

TEST(SignalItems, SetsAnswerForEverySignal) {
    const sigset_t none = signals({}), last = signals({SIGRTMAX});
    EXPECT_EQ(ctsu_isempty_sigset(&none), 1);
    EXPECT_EQ(ctsu_isempty_sigset(&last), 0);
    EXPECT_EQ(ctsu_isempty_sigset(nullptr), 0);
    const sigset_t few = signals({1, 2, 33 + 2});
    EXPECT_EQ(reported_by([&] { su_print_mask(&few); }), "0x3400");
}

TEST(SignalItems, StackKeepsTwentyCopiesAndItsBottom) {
    sigitem item, popped;
    for (int i = 0; i < 20; i++) {
        ctsu_create_sigitem(&item, SIGHUP, nullptr, nullptr, nullptr, 0, std::to_string(i).c_str());
        ASSERT_EQ(su_push_sigitem(&item), 0);
    }
    EXPECT_NE(reported_by([&] { EXPECT_EQ(su_push_sigitem(&item), 3); }), "");
    for (int i = 18; i >= 0; i--) {
        ASSERT_EQ(su_pop_sigitem(SIGHUP, &popped), 0);
        EXPECT_EQ(popped.name, std::to_string(i));
    }
    EXPECT_EQ(reported_by([&] { EXPECT_EQ(su_pop_sigitem(SIGHUP, &popped), 3); }),
              "EXHAUSTED DEBUG SIGNAL HANDLER STACK\n");
    item.signal = 40;
    EXPECT_EQ(su_push_sigitem(&item), 1);
    EXPECT_EQ(su_pop_sigitem(-1, &popped), 1);
}
