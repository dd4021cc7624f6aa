// Prints a range of pages, or writes it to a file.
#pragma once
#include <string>

void lmx_print();

// Copies pages, counted from 0, out of a PostScript file that marks them with structuring comments. 0 when the file has
// no such pages or can't be read, or when the copy can't be written whole. pages_there takes the number of those in the
// file, unless that can't be read or the copy can't be begun.
int print_copy_pages(const std::string &source, const std::string &target, int first, int last,
                     int *pages_there = nullptr);
