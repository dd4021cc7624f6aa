// Reads the values of an array that stands in rows: "1 name 3*0,1.5", or "$3*0,1.5" in compact files. A comma at the
// end of a line says that the row goes on in the next.
#pragma once
#include "datafile/data_file.h"

struct row_value {
    char *text = nullptr; // null when there are no more
    int count = 1;        // how often it stands there
};

class row_input {
public:
    // Runs such as "3*0" are not looked for among strings of any length, which may have a "*" of their own.
    row_input(ugc_file *input, int line_level, bool may_have_runs)
        : file(input), level(line_level), has_runs(may_have_runs) {}

    row_value next();

private:
    bool begin_line();

    ugc_file *file;
    int level;
    bool has_runs;
    char *rest = nullptr; // of the line; null when it is used up
    bool is_continued = false;
};
