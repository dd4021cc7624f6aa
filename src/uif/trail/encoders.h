// What trails say about an action besides its component.
#pragma once
#include "uif/types.h"

#include <string>
#include <vector>

struct trail_action {
    uif_component *component;
    const void *call_data; // as callbacks get it; a cell_place for reason::modify of tables
    int version;           // of the trail's format
    bool with_scroll_drags;
};

// How a trail holds an action: whole, not at all, or not because it is none of those that a component of its class has.
enum class encoding { written, left_out, failed };

encoding encode_trail_data(const trail_action &action, int reason, std::vector<std::wstring> *lines);
bool has_trail_encoder(int class_id, int reason);
