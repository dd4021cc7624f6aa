// Writes a row of an array. Equal neighbours make one run, "3*value", and a line that would pass 77 characters ends in
// a comma and goes on in the next.
#pragma once
#include "datafile/data_file.h"
#include "datafile/value_text.h"

#include <string>
#include <string_view>

bool breaks_row(std::string_view value); // a single character that means something else in a row

class row_output {
public:
    // name is the field's, with the indexes of the row; compact files don't write it.
    row_output(ugc_file *file, int level, std::string_view name);
    void add(std::string_view value);
    void finish();

private:
    void put_run(bool is_last);

    ugc_file *file;
    std::string line_start;
    std::size_t line_length;
    char value[ugc_number_room];
    std::size_t value_length = 0;
    int count = 0; // of the run that ends here
    bool is_first = true;
};
