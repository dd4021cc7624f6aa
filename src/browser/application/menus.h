// The menus File, View and Help of the main window.
#pragma once

int lmx_set_uif_callbacks();
