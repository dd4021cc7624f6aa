// Writes the .Z streams of compress(1).
#pragma once
#include <cstdio>

struct compress_state;

// Compresses the next count bytes of a stream. The state belongs to one stream: it starts null, is made by the first
// call, and compress_done, which ends the stream, releases it. 1 on success, 0 when something could not be written.
int compress_buffer_output(std::FILE *stream, compress_state **state, const void *data, int count);
int compress_done(std::FILE *stream, compress_state **state);
