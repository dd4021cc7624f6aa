// A volume that is being edited. Its texts are bytes as they stand in the volume file.
#pragma once
#include <string>
#include <vector>

struct edit_page {
    std::string id = "none";
    int offset = 0;   // from 0 to 1000
    std::string file; // relative to the volume's directory

    bool operator==(const edit_page &) const = default;
};

struct edit_volume {
    std::string title;
    int width = 500, height = 1000;
    std::string index_d, content_d; // the prefixes of page ids
    std::string psfile;
    int pspage[4] = {};
    std::string content, index;
    int f_offset = 720;
    std::vector<edit_page> pages;

    bool operator==(const edit_volume &) const = default;
};

int edit_volume_read(edit_volume &volume, const std::string &path); // 0 when it can't be read

// 0 on failure: the old file is then as it was.
int edit_volume_write(const std::string &path, const edit_volume &volume);

// Makes the volumes of a directory known to the program, for one that was just saved there.
void add_volume_directory(const std::string &directory);
