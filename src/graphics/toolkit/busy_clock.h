// The busy clock: a program of its own, which shows a moving clock while the toolkit computes. It gets one byte for
// each order. In unattended runs, start_alarm watches the trail instead: when no line of it was read for half an hour,
// the run ends.
#pragma once
#include <string>

int set_display_clock(int on); // the option; answers it
int get_display_clock();

int spawn_clock_process(); // starts the program, once the display is open: 1 when it runs
int start_kovclock();
int term_kovclock();
std::wstring get_kovclock_exec_name(); // empty when it isn't there

unsigned kov_alarm(unsigned seconds);
