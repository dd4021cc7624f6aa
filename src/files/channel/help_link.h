// Shows help in the documentation browser, which runs as a partner process and gets its requests as packets. The
// browser can be used when the environment names it (LUMIDEX) and the documentation (KOV_DOCS).
#pragma once

// The name under which the documentation knows this application: that of the program, unless another is set, which is
// possible once. 1 when the name was stored.
int kov_set_help_application_name(const char *name);
const char *kov_get_help_application_name();

// Whether to use the browser at all, 1 or 0; it is looked for when the next request comes. Returns the flag.
int set_lumidex_config(int flag);
int can_use_lumidex();

// 1 to start the browser ahead of the first request, with spawn_lumidex_process, 0 to wait. Only the first call sets
// it; the result is the setting before, -1 when there was none.
int set_lumidex_daemon(int flag);
int get_lumidex_daemon();
int reset_lumidex_daemon();
int spawn_lumidex_process(); // the setting, which goes off when the browser can't be started

// 1 when the browser got the request, 0 when it does not show what was asked for.
int send_lumidex_reference(const char *request);
int display_lumidex_help(const wchar_t *key); // "alternative menu@alternative pick&menu@pick", with both halves

constexpr int lumidex_line_length = 80;

// The program stands still until the user closes the text. 1 when it was shown.
int display_lumidex_text(const wchar_t (*lines)[lumidex_line_length], int count);
