// A widget that may be destroyed while someone remembers it: then it is null.
#pragma once
#include "uif/xp/app/motif.h"

class xp_widget_link {
public:
    xp_widget_link() = default;
    ~xp_widget_link() { *this = nullptr; }
    xp_widget_link(const xp_widget_link &) = delete;
    xp_widget_link &operator=(const xp_widget_link &) = delete;
    xp_widget_link &operator=(Widget widget);
    operator Widget() const { return widget; }

private:
    Widget widget = nullptr;
};
