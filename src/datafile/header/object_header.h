// The header of a data file says what the file holds and how it is written:
//
//     #UGC:2 LINESTYLE 887 360 0 1 1 0 0 0 \        type word and format, data type, data version, long-term number,
//     #- VERS 0 0                             \     language, float form, compact flag, three product numbers
//     ...                                           what is known about the object: header_metadata.h
//     #-END_OF_UGC_HEADER
//
// Format 1 puts everything on one line. An even older one, format 0, is only read.
#pragma once
#include "base/text_destination.h"
#include "files/vzo/kov_file.h"

#include <string>

int is_valid_file_header_type(const char *word); // "#UGC", and the words of other object files

// Data versions of link files, which only name the file that they stand for: in the header, or behind it.
constexpr int ugc_target_in_header = -1, ugc_target_behind_header = -2;

struct object_header {
    char type_word[16] = "#UGC";
    int format = 2;
    char data_type_name[65] = ""; // with the sub-class
    int data_version = 0;
    int long_term_number = -1;
    int language = -1;
    int float_form = 0;
    int compact = 0;
    int product_numbers[3] = {};
};

// The numbers that headers are written with.
void file_set_default_prod_id(int first, int second, int third);
const int *file_get_default_prod_id();

// The text, without a newline at its end. metadata is the object that the file holds, or null.
std::string make_file_header_lines(const object_header &header, void *metadata);
int file_put_header(KovFile *file, const char *text); // with a newline; 0, or -1

constexpr int longest_header = 1024;

// Reads a header from the file's position on. Returns the length of the text; -1 for a link file, whose target comes
// out; 0 when there is no sound header. The message says what is wrong, unless the file is no data file at all. The
// destinations but text may be null; name is for the message.
int file_get_header(const wchar_t *name, KovFile *file, narrow_destination text, wide_destination link_target,
                    wide_destination message);

// Takes the text apart and tells metadata, unless that is null, what it says about the object. Returns the number of
// fields that were there.
int parse_file_header_lines(const char *text, object_header *header, void *metadata);

int sub_class_of(const object_header &header); // 0: none; -1: an unknown one
