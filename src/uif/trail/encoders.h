// What trails say about an action besides its component.
#pragma once
#include "uif/types.h"

#include <string>
#include <vector>

// How a trail holds an action: whole, not at all, or not because it is none of those that a component of its class has.
enum class encoding { written, left_out, failed };

struct trail_cell {
    int column = 0, row = 0; // from 0
};

// The version is that of the trail's format. For a table's modification the call data is a trail_cell.
encoding encode_trail_data(const uif_component *component, int reason, void *call_data, int version,
                           bool with_scroll_drags, std::vector<std::wstring> &lines);
bool has_trail_encoder(int class_id, int reason);
