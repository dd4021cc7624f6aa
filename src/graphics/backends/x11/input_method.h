// Japanese texts, typed with the input method of the X server.
#pragma once

int x11_kanji_bind(); // offers the functions by name
