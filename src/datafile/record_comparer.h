// Compares records field by field, as the writer would write them.
#pragma once
#include "datafile/field_descriptor.h"

// 0 when the records are equal. -1 when only the second exists, 1 when only the first does or their structure differs;
// of arrays, the difference of their lengths; of values, what ugc_diff_value says. deep looks into the records that
// these records hold; first_only compares one element of each field.
int ugc_diffstruct(dd_entry *descriptor, void *first, void *second, int deep, int first_only);

// The difference of two values: of floats that are not nearly equal, 10 or -10. A dd_float may lose its last digit when
// it is saved, and then isn't equal any more; a dd_double stays equal.
int ugc_diff_value(const dd_entry *field, const void *first, const void *second);
