// Turns a text into hexadecimal digits under the installation's key, eight characters at a time.
#pragma once
#include "base/text_destination.h"

// A key has eight characters; any other text, or null, leaves the program without one. Returns 1 when there is a key.
int tlm_set_cipher_key(const char *key);

// Sixteen digits for each started block of eight characters; blanks fill the last one. An array gets as many whole
// blocks as it has room for. Without a key the result is empty. Returns the place in text where reading ended.
const char *tlmEncrypt(const char *text, narrow_destination out);

// Enciphers one block of eight bytes with a key of eight bytes; in and out may be the same.
void dEncrypt(const char *in, const char *key, char *out);
