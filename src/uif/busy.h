// Around callbacks: the display shows that the application is busy, and what the user does meanwhile is dropped.
#pragma once

void uif_freeze();
void uif_thaw(int drop_input);

void _uif_beep();

// Has any callback run since the flag was cleared? There is one flag, with the index 0.
namespace action_flag {
enum : int { clear = 0, read = 1 };
}
int uif_register_action_flag();                       // its index
int uif_manage_action_flag(int operation, int index); // the flag, or 4 for a bad index or operation
void _uif_set_action_flags();

int uif_can_use_japanese();
