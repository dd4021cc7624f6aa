// An X display without a screen. Every process in its group ends with it, and it ends with the process that made it,
// however that ends.
#pragma once
#include "support/program.h"
#include "support/screen_picture.h"

#include <memory>
#include <string>

struct screen_size {
    int width = 1280, height = 1024, depth = 24;
};

class virtual_display {
public:
    // Throws std::runtime_error when there can be none.
    explicit virtual_display(screen_size size = {});
    virtual_display(const virtual_display &) = delete;
    virtual_display &operator=(const virtual_display &) = delete;
    ~virtual_display();

    const std::string &name() const { return display_name; } // for the variable DISPLAY
    pid_t process_group() const { return guard->id; }

    screen_picture picture() const; // of what it shows now

private:
    std::unique_ptr<program> guard;
    std::string display_name;
    int frame_buffer = -1;
};
