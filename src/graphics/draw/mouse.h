// The mouse of the current window.
#pragma once

struct mouse_info;

int kov_get_mouse_info(mouse_info *info);
int kov_set_mouse(const mouse_info *target); // moves the pointer; nothing without a window or menu
