// The long-term compatibility number of each data type. It is written into a file's header; a program refuses files
// whose number is above its own, because a later layout of the data wrote them.
#pragma once

bool has_long_term_comp_num(int data_type);

// These stop the program when the type has no number.
int get_long_term_comp_num_in(int data_type);  // up to which files are read
int get_long_term_comp_num_out(int data_type); // what is written now

// A change of the layout that some data need and others don't.
struct long_term_increment {
    int threshold;     // the change counts as long as the type's number is not above it
    int increment;     // 0 or less: only a release raises the numbers
    int trail_version; // a trail older than this can't know the change
    int (*condition)(void *argument);
};

// Checks that these changes fit the type: one that would raise its number, or that an old trail can't know, stops the
// program. Clears the increment of the type and returns what it was.
int ugc_add_long_term_vers_incs(int data_type, const long_term_increment *increments, int count, void *argument);
int ugc_clear_long_term_vers_incs(int data_type, int value);
void dbg_check_long_term_incs();
