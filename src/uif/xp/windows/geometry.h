// Places and sizes in the client area, in pixels.
#pragma once

struct xp_spot {
    int x, y;
    bool operator==(const xp_spot &) const = default;
};

struct xp_size {
    int width, height;
    bool operator==(const xp_size &) const = default;
};

struct xp_geometry {
    int x = -1, y = -1, width = -1, height = -1;
    bool operator==(const xp_geometry &) const = default;
};
