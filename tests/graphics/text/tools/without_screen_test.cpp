#include "graphics/host/run_host.h"

// What is asked is answered by the next lines, and without a default by nothing once they have ended.
TEST(ToolsWithoutAScreen, TakeTheirAnswersFromStandardInput) {
    const temporary_directory here;
    EXPECT_EQ(run_host("graphics NO_GRAPHICS\n", "stop_sign\nstop_poll 1\n"
                                                 "confirm 2 Save?\nmaybe\n\nconfirm 0 Save?\nye\n"
                                                 "gauges\n*WIDTH 0.25\n*THERMO_EXIT 1\n"
                                                 "gauges\n*THERMO_EXIT 4\n"
                                                 "confirm 0 Quit?\n"),
              "stop sign 0\nstop 0\n"
              "Save? \nanswer 2\nSave? \nanswer 1\n"
              "gauges, reason 0: 15 0\ngauges, reason 1: 20 0\nwidth 20, turn 0\n"
              "gauges, reason 0: 15 0\ncancelled\n"
              "Quit? \nanswer -1\n");
}
