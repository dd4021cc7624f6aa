// Functions that are called once, some seconds from now: the next time that the input loop looks.
// The source is input/alarms.cpp.
#pragma once

void kov_set_alarm(int seconds, int (*function)(int value), int value);
void kov_check_alarm();
