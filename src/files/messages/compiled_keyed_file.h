// Message files of the keyed catalogue in compiled form: a header, the texts, and for each message where its key and
// its text begin.
#pragma once
#include <string>
#include <string_view>
#include <vector>

struct compiled_messages {
    std::string texts; // in narrow form; each ends with a terminator
    struct message {
        std::size_t key, text; // in texts
    };
    std::vector<message> messages;
    std::size_t slots; // of the table that the file was compiled for
};

// False when the file is no such file, or when anything in it points outside of it.
bool read_compiled_messages(std::string_view file, compiled_messages *result);
