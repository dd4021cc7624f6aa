// The stop sign beside the message window: a long computation polls it, and ends when the user has picked it. tools.h
// has the calls that other rooms make.
//
// A trail notes the poll at which it was picked, so a replay stops there, too. Computations that can be told apart poll
// with an id of their own, from 0 to 100, and are counted apart.
#pragma once

struct kov_window;

kov_window *create_stop_sign(); // null without graphics, or without a message window
int stop_sign_exists();

// Polls. The first two answer what button it was, 0 for none; the others 1 or 0.
int check_stop_event_low(int caller);
int check_stop_event();
int stop_sign_picked();
int stop_sign_picked_trail(int caller);
int stop_sign_picked_trl(const char *owner, int *polls); // also counts the polls of its owner

void kov_on_stop_event(int (*callback)(int button)); // what stop_action calls

// Computations inside others share the sign, which goes with the last of them. The owner's name is kept, not copied.
int setup_check_stop_sign(const char *owner); // 0 when it had the sign already
int check_stop_sign_hit(const char *owner);   // 1 from the first pick on, for all owners; the trail ends there
void reset_check_stop_sign();
void remove_check_stop_sign(const char *owner);
void debug_stop_signs();
