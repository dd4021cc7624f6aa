// The browser's own manual, shown in the document window: a volume whose file name holds "help.vol". Leaving help goes
// back to what was shown before. Also the dialog that asks for a page.
#pragma once
#include <functional>
#include <string_view>

int is_help_volume(std::string_view path);
int is_quorsel_help_volume(std::string_view path); // that of the table editor
int get_help_volume_no();                          // in the volume list; -1 when there is none
int get_quorsel_help_volume_no();

void lmx_help();
int help_quit(); // 0 when the document window has nothing to go back to
int help_mode(); // does the document window show help

// Reads the volume that shows again, help or not, when its files have been made anew. Whoever leads to a page by its
// name does so first. 0 when nothing has changed; a volume that can't be read stays after one message.
int renew_document();

// For what the user has chosen of the volume that shows: keep is called before the help takes its place, and what keep
// has returned once the volume is back. A call while the help shows gives up what was kept.
void keep_over_help(std::function<void()> (*keep)());

// Gives the document window the buttons that a help volume needs, or all of them.
int set_help_vol_window(int help);

void lmx_select_page();
