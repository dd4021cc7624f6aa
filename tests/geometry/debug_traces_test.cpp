#include "geometry/debug_traces.h"

#include "base/diagnostics.h"

#include <gmock/gmock.h>

using namespace testing;

TEST(DebugTraces, SpeakInTheirRunModesAlone) {
    const char *(*const traces[])(const char *) = {path_debug, cbl_debug, rcbl_debug, sket_debug};
    const struct {
        int run_mode;
        bool speaks[4];
    } cases[] = {
        {0, {}},
        {1, {}},
        {trace_paths, {true, false, true, false}},
        {trace_cables, {false, true, true, false}},
        {trace_ribbon_cables, {false, false, true, false}},
        {trace_sketches, {false, false, false, true}},
    };
    for (const auto &[run_mode, speaks] : cases)
        for (int i = 0; i < 4; ++i) {
            set_run_mode(run_mode);
            internal::CaptureStdout();
            EXPECT_STREQ(traces[i]("place"), "place");
            std::fflush(stdout);
            EXPECT_EQ(internal::GetCapturedStdout().find("an error has occured") != std::string::npos, speaks[i])
                << run_mode << ", trace " << i;
        }
    set_run_mode(0);
}

TEST(DebugTraces, AddressesAreHexadecimalWhenAskedFor) {
    EXPECT_FALSE(dbg_ptrs_in_hex());
    dbg_use_hex();
    EXPECT_TRUE(dbg_ptrs_in_hex());
    dbg_dont_use_hex();
    EXPECT_FALSE(dbg_ptrs_in_hex());
    set_run_mode(hexadecimal_addresses);
    EXPECT_TRUE(dbg_ptrs_in_hex());
    set_run_mode(0);
}
