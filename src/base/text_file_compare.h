// Compares text files word by word and takes numbers as equal when they agree within tolerances, so that the results of
// numerical runs on two machines can be compared. Empty lines and lines that begin with "!" don't count. A line "&" and
// a word "*" agree with anything.
//
// Two numbers agree when they are equal, or when they differ by less than abs_tol and, if either is larger than that,
// by no more than rel_tol times the larger one.
#pragma once
#include "base/text_destination.h"

// 0 when the files agree, 1 when they differ, 9 when one can't be read. Differences are added to "dbgfile.dat" in the
// current directory and summed up on standard output. With blanks, the separators before each word count too; with
// mixed, integers and reals may be compared with each other.
int dbg_comp_two_files(const char *path1, const char *path2, int blanks, int mixed, double abs_tol, double rel_tol);

// The same, but a line agrees when it agrees with any line of the other file.
int dbg_comp_two_files_search(const char *path1, const char *path2, int blanks, int mixed, double abs_tol,
                              double rel_tol);

// 1 when a line of the file agrees with line, 0 when none does, 9 when the file can't be read.
int find_string_in_file(const char *path, const char *line, int blanks, int mixed, double abs_tol, double rel_tol);

enum dbg_word_kind { dbg_no_word, dbg_integer, dbg_real, dbg_text, dbg_any_word };

// Read the word that begins at or behind start, and return the place behind it. Words end at blanks, tabs, commas,
// parentheses, and at a sign between two numbers. Exponents come out as "e+3", however they were written.
int dbg_next_word_on_line(const char *line, int start, int *kind, narrow_destination word, int *separators);
int dbg_read_word_from_string(const char *line, int start, narrow_destination word, int *separators);
int dbg_what_is_word(const char *word);
int is_wildcard_for_string(const char *line);

// 0 when the texts are the same or the numbers agree. a is a real; b is one when kind_of_b is dbg_real, else an
// integer.
int compare_two_str_dbl(const char *a, const char *b, int kind_of_b, double abs_tol, double rel_tol);

// As strcmp. A word with "*" or "?" is a pattern for one without.
int compare_two_str_words(const char *a, const char *b);
