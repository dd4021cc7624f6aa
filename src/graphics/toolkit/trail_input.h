// Input that doesn't come from a screen: lines of a trail or of standard input, and commands that wait in a buffer.
// graphics/toolkit.h has the calls for other rooms.
#pragma once

int set_trail_single_step(int on);
