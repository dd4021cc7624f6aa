// The colours of the system that the configuration redefines. Those that it names before the colour map stands wait for
// the start of the colours.
#pragma once

int set_init_user_defined_sys_col();          // defines those that wait; how many there were
int refresh_if_user_def_sys_color(int value); // redraws all windows once after a change; answers its argument
