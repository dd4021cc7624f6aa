// Trails: text files that record what the user does, and are replayed to the same result.
#pragma once
#include "uif/types.h"

// --- recording; trail/writer.cpp ---

// Does nothing until it is enabled. The name is made of the application's: 4 when that is too long, else 0.
int _uif_set_trail_file_name(const char *application);
void uif_enable_trail_output(const char *application, int version, int number, const char *class_name,
                             int log_scroll_drags);
int uif_trl_stop_output(); // 0 when the file has not taken everything

void uif_log_trail_event(uif_component *component, int reason, void *call_data);
void _uif_log_window_create(uif_component *window, int created); // 0 when it goes
void _uif_log_trail_message(const char *window, const char *component, const wchar_t *text);
int _uif_trl_check_CB_valid(int class_id, int reason); // can trails hold it

// An application can add its own words, up to 31 characters, to the comment about a pick. Answers whether it did.
using uif_pick_comment_fn = int (*)(wchar_t comment[32]);
void uif_set_pick_comment_func(uif_pick_comment_fn function);

// --- replay; trail/replay.cpp ---

// The main loop asks for one event after the other. 0, or 1 with a warning when the file is refused.
int uif_set_trail_file(const wchar_t *name, const char *application, int version);
void uif_do_trail_event();

void _uif_trail_set_error();                           // an error was reported: the replay ends with this event
void _uif_trl_ply_reset_window(uif_component *window); // it goes

// What happens when a replay fails: the program stops with status 2, calls the handler (without one it stops), or goes
// on with the user. Answers the policy that holds.
namespace replay_failure {
enum : int { stop = 0, call_handler = 1, go_on = 2 };
}
int uif_oos_crash_policy(int policy, void (*handler)());

// --- trail/reader.cpp ---

void uif_trl_input_versions(int *version, int *number); // of the trail that is replayed; -1 when there was none

// --- locale and language; trail/trail_locale.cpp ---

void _uif_log_locale_to_trail();
void _uif_log_lang_to_trail();
int _uif_validate_trail_locale(); // 1 when the trail was recorded in this locale
int _uif_validate_trail_lang();
