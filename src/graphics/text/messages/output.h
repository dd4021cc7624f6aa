// What the message window was told last: the question to an answer is the last message.
#pragma once

const wchar_t *last_message_text(); // shown by msg_put or msg_display_ws
const wchar_t *prompt_text();       // shown by anybody as the current message
int prompt_length();
double get_bnd_box_size(); // the width of the prompt

void set_answer_read();         // the next message is a new one, whatever it replaces
int disable_replace_next_msg(); // so is the next one, even when it is the same again; answers 1
