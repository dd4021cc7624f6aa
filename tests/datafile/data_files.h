// Data files made of records, and records of data files, for the tests.
#pragma once
#include "datafile/datafile.h"

#include "support/leaks.h"
#include "support/temporary_directory.h"

struct written_form {
    int compact, floats;
};

inline int write_record(const wchar_t *name, written_form form, dd_entry *descriptor, void *record) {
    ugc_set_type_default(form.compact);
    ugc_set_floating_default(form.floats);
    ugc_file *file = ugc_open_output(name, ugc_linestyle, get_linestyle_ver());
    if (!file) return -2;
    ugc_writestruct(file, 0, descriptor, record);
    return ugc_close_output(file);
}

// What ugc_readstruct answers; -1 when the file can't be opened.
template <class Record> int read_record(const wchar_t *name, dd_entry *descriptor, Record **record) {
    *record = nullptr;
    ugc_file *file = ugc_open_input(name, ugc_linestyle);
    if (!file) return -1;
    ugc_line line;
    ugc_gets(file, line, 0);
    const int status = ugc_readstruct(file, 1, descriptor, record);
    ugc_close_input(file);
    kept(*record);
    return status;
}

// A file with these lines as its body, behind the header that older programs wrote.
inline void write_data_file(const char *name, int data_version, const std::string &body, bool is_compact = false) {
    write_file(name, "#UGC:1 LINESTYLE " + std::to_string(data_version) + " 360 0 0 " + (is_compact ? "1" : "0") +
                         " @\n" + body + "#END_OF_UGC\n");
}
