// Volume files: what a volume is made of, one keyword with its value on a line.
#pragma once
#include "browser/documents/volume.h"

#include <string>
#include <vector>

struct volume_page {
    std::wstring id;
    std::string image;
    int x_offset;
};

struct volume_data {
    std::string path;
    std::wstring title;
    int width = 500, height = 1000;
    std::string psfile, hyper, index, contents;
    std::wstring index_prefix, contents_prefix; // of page ids, in lower case
    struct {
        int width = 612, height = 792, x_offset = -20, y_offset = -30;
    } ps_page;
    int first_offset = 900;
    std::vector<volume_page> pages;
};

// False when a line is wrong; error then says which one. Also prints it, as far as the run mode asks for it.
bool read_volume_file(const std::string &path, volume_data &volume, std::string &error);
