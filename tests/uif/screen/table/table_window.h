// A window with a table for tests. The table prints what it reports.
#pragma once
#include "uif/screen/widgets/component_window.h"

#include "uif/classes/table/table_record.h"

class table_window : public component_window {
public:
    table_window(const TableData &wanted, const std::vector<uif_attr> &attributes);
    int modify(std::vector<uif_attr> attributes);

    uif_component *table;
    table_record data;
};
