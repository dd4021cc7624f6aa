// What stands in front of the body of a data file. Only the modules that open files use this.
#pragma once
#include "datafile/data_file_input.h"
#include "datafile/data_file_output.h"

// What a reader wants to know besides; each may be null.
struct header_requests {
    int *language = nullptr;
    void *metadata = nullptr;
    ugc_input_hook *header_hook = nullptr;
    int *sub_class = nullptr;
};

enum class header_kind { refused, data, link };

// Reads the header and takes over what it says about the file. Refuses other types of data, and those of later
// programs.
header_kind ugc_read_header(ugc_file *file, int data_type, const header_requests &requests, std::wstring *link_target);

// Writes everything up to the body. False when the type has no header.
bool ugc_write_header(ugc_file *file, int data_type, void *hook_argument, void *metadata, ugc_output_hook *header_hook);
