// The window in which a person edits a volume: its title, the size of its pages, and which pages it has. Nothing is
// written before Save.
#pragma once

void lmx_edit_volume();

// Whoever ends the program asks first: OK closes the editor without saving, and then_do follows.
bool has_unsaved_volume();
void ask_to_close_editor(void (*then_do)());
