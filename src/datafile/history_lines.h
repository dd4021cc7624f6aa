// Before its body, a file may tell its history: lines that begin with "##" are its versions, those with "#!" the steps
// that led to them. Each holds four fields between commas, whose meaning is the writers' affair.
#pragma once

struct ugc_file;

struct ugc_history_line {
    wchar_t first[32];
    wchar_t second[32];
    wchar_t third[19];
    wchar_t fourth[81];
    ugc_history_line *next;
};

// Whoever opens a file passes the variables in which the lists begin. The lines then belong to the caller, each a block
// to be released with relmem. A list takes lines while it holds no more than its maximum, so 0 keeps one.
int set_max_versions(int most);
int get_max_versions();
int set_max_seq(int most);
int get_max_seq();

// The last line of a list and their number; 0 for an empty list.
int get_last_version(ugc_history_line *head, ugc_history_line **last, int *count);
int get_last_seq(ugc_history_line *head, ugc_history_line **last, int *count);

// Adds the line to its list when it is a history line and there is a list for it.
void ugc_read_vers_seq(const wchar_t *line, ugc_history_line **versions, ugc_history_line **sequences);

// Reads up to the body, whose first line is then pending. Null when there is no body.
ugc_file *ugc_get_level_vers_seq(ugc_file *file, ugc_history_line **versions, ugc_history_line **sequences);

void reset_seq_reason();

int get_linestyle_ver(); // the data version of line-style files
