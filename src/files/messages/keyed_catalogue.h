// The catalogue whose messages are found by their English text. The program asks for "File %1s not found." and gets
// the text that the message files have for it. Keys are compared by their letters and digits only, without regard to
// case and placeholders. keyed_format.h puts arguments into the texts, whose placeholders count from 0.
//
// In a message file each key stands above its text. An empty line, or one that begins with "#", parts the messages:
//     File %0s not found.
//     There is no file %0s.
#pragma once

// Loads all files that the index lists, a name in each line, in place of what was loaded before. Index and files stand
// in text/usascii/ of the installation (Initialize_Toolkit_File_Man), or in the folder of another language. A listed
// file that isn't there is reported on standard output. Without an index, and after errors in a file, the program
// stops.
int msg_init(const wchar_t *index_name);

enum msg_addfile_status { msg_file_loaded = 0, msg_file_not_found = 4, msg_file_unreadable = 9, msg_file_known = 105 };

// Loads one more file; with count_pass set, only finds out how large the table has to be.
int msg_addfile(const wchar_t *name, int count_pass);

// Null when there is no such message; with report set, in the test run modes that is reported. The text is valid as
// long as the process, in the run modes that alter it until the next call.
const wchar_t *msg_find_ws(const wchar_t *key, int report);
const char *msg_find(const char *key); // valid until the next call

// Whether a key that is there already stops the program, as it does while files of the user are loaded.
int set_msg_kov_user(int flag);
int get_msg_kov_user();

int dumphash(); // writes the table for which message files are compiled to "hshtbl.dat", and returns its size
