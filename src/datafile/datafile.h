// Everything that the other subsystems use of the data files. They hold records of any type, which tables of
// descriptors describe (field_descriptor.h shows one). To write a record, and read it back:
//
//     ugc_file *file = ugc_open_output(L"corner.drw", find_dtype("DRAWING"), layout_of_records);
//     ugc_writestruct(file, 0, &point_record, &corner);
//     if (ugc_close_output(file) != 0) return report_lost_file();
//
//     ugc_line line;
//     point *corner = nullptr;
//     file = ugc_open_input(L"corner.drw", find_dtype("DRAWING"));
//     ugc_gets(file, line, 0);                         // the record's own line
//     ugc_readstruct(file, 1, &point_record, &corner); // its fields, one level deeper
//     ugc_close_input(file);
//
// Fields are found by their names: one that the table lacks is skipped, and one that the file lacks has its default. So
// a program also reads what an older or a newer one has written; what it skipped is lost when it writes the file again.
//
// Applications take the type of object that their records belong to (data_types.h). What is read belongs to the caller:
// the record and what it points to are blocks for relmem, its growable arrays go with xar_free, innermost first.
#pragma once
#include "datafile/data_file_edit.h"
#include "datafile/data_file_input.h"
#include "datafile/data_file_output.h"
#include "datafile/data_file_settings.h"
#include "datafile/field_descriptor.h"
#include "datafile/field_extent.h"
#include "datafile/header/data_types.h"
#include "datafile/header/header_metadata.h"
#include "datafile/header/long_term_numbers.h"
#include "datafile/header/object_header.h"
#include "datafile/header/version_stamp.h"
#include "datafile/history_lines.h"
#include "datafile/line_input.h"
#include "datafile/line_output.h"
#include "datafile/record_comparer.h"
#include "datafile/record_reader.h"
#include "datafile/record_writer.h"
#include "datafile/value_text.h"
#include "datafile/vax_floats.h"
