// Reads the .Z streams of compress(1).
#pragma once
#include <cstdio>

// Copies plain text up to the stream as it is, then uncompresses the stream to the end of the input; input without a
// stream is copied whole. 1 on success, 0 on failure: part of the data may then have been written.
int uncompress_fp(std::FILE *in, std::FILE *out);
