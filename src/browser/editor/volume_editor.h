// The window in which a person edits a volume: its title, the size of its pages, and which pages it has. Nothing is
// written before Save.
#pragma once

void lmx_edit_volume();
