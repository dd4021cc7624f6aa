// Makes a page image of a PCX or TIFF picture.
#pragma once
#include <functional>

// Hears after some rows how much of a step is done, in percent. False stops the work.
enum conversion_step { reading_picture, writing_page };
using conversion_progress = std::function<bool(conversion_step step, int percent)>;

// What went wrong is the number of the message that tells of it.
enum conversion_result {
    page_converted = 0,
    conversion_stopped = 1,
    picture_is_unreadable = 134,
    page_is_unwritable = 135,
    picture_kind_is_unknown = 163, // by the extension of its name
};

// The page is written only when everything has succeeded; until then a file that has its name stays as it is.
conversion_result convert_picture(const char *page, const char *picture, const conversion_progress &go_on);
