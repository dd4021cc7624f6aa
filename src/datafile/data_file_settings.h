// What holds for the data files of the whole process: how the next one is written, and what the last one was like.
#pragma once

struct ugc_file;

// The next file that is opened for output or edit; afterwards both are 1 again. Compact files declare each name once
// and then write its number.
int ugc_set_type_default(int compact);
int ugc_set_floating_default(int form); // a ugc_float_form
struct data_file_form {
    int compact, float_form;
};
data_file_form take_default_form(); // and puts the defaults back

// The data version of the file opened last: the layout of its records.
int set_ver_num(int version);
int get_ver_num();

// Not 0: files are written under the version that their name has, or none.
int set_ugc_force_this_version(int flag);
int get_ugc_force_this_version();

// The comment behind the header. Compressed files can only be edited when it begins with data_file_notice.
const char *set_ugc_version_string(const char *text);
const char *get_ugc_version_string();

// In the files of parts and assemblies, below data version 708; "NULL" is none.
void ugc_put_inst_path(const wchar_t *path);
const wchar_t *ugc_get_inst_path();
bool has_inst_path();

int ugc_get_inst_flag(); // whether the body read last ended at an instance
void set_inst_flag(int flag);

int set_ugc_write_tail(int flag); // 0: files are closed without their end line
int get_ugc_write_tail();

// A write that failed since the file was opened. Writing goes on; closing reports it.
int get_top_level_storage_error();
int set_top_level_storage_error();
int unset_top_level_storage_error();

int get_loading_link_file(); // whether an open has followed a link
int set_loading_link_file(int flag);

// Prints a message about a file, or about none. 0 when messages are silenced, which the environment variable UGC_DEBUG
// does in test runs.
int ugc_error(const ugc_file *file, const char *text, const char *second_text = nullptr);
