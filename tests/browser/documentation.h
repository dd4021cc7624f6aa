// A small documentation in a directory of its own, which is the current product's as long as this object lives. Files
// are given with their contents; names are relative to the documentation root.
#pragma once
#include "browser/documents/products.h"
#include "browser/documents/search_directories.h"
#include "browser/documents/volume.h"
#include "browser/documents/volume_list.h"
#include "support/environment_setting.h"
#include "support/temporary_directory.h"

#include <utility>

using file_with_text = std::pair<std::string, std::string>;

inline void write_files(std::initializer_list<file_with_text> files) {
    for (const auto &[name, text] : files) {
        const std::filesystem::path directory = std::filesystem::path(name).parent_path();
        if (!directory.empty()) std::filesystem::create_directories(directory);
        write_file(name.c_str(), text);
    }
}

class documentation {
public:
    documentation(std::initializer_list<file_with_text> files) {
        write_files(files);
        forget_all();
        set_current_product("kov_v");
    }
    ~documentation() { forget_all(); }

private:
    static void forget_all() {
        reset_current_volume();
        destroy_dir_list();
        regenerate_volume_list();
    }

    const temporary_directory directory;
    const environment_setting roots{"KOV_DOCS", directory.path.c_str()};
};
