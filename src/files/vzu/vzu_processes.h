// Starts programs and talks to them through pipes. A command is words between blanks, and no shell reads it. That there
// is no such program shows in the child: it ends with status 2.
#pragma once
#include "files/system/subprocess.h"
#include "files/vzu/vzu_handles.h"

int vzu_pipe(int write_data_kind, int read_data_kind, int write_buffer_size, int read_buffer_size,
             vzu_handle **write_handle, vzu_handle **read_handle);

// What is written to input becomes the program's standard input; output brings its standard output and its errors.
// Either may be null, and the program then has that of the caller. process is to be released, and may be null.
int vzu_popen(const char *command, int ignored, int input_buffer_size, int output_buffer_size, vzu_handle **input,
              vzu_handle **output, process_handle **process);

// With the standard streams that the handles give; null ones stay those of the caller.
int vzu_exec(const char *command, vzu_handle *input, vzu_handle *output, vzu_handle *error, process_handle **process);
int vzu_system(const char *command, process_handle **process); // does not wait

int vzu_get_arg_max(long *value);

// 1, or 0 and a stand-in when the name is not known or does not fit.
int vzu_get_computer_name(char *buffer, int size);
int vzu_get_user_name(char *buffer, int size);
