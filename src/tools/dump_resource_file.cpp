// Shows what the framework reads from resource files, with all its messages.
#include "files/search/installation.h"
#include "uif/class_operations.h"
#include "uif/entities.h"

#include <cstdlib>
#include <filesystem>

namespace fs = std::filesystem;

// Files that this one names are looked for beside it.
static bool dump_file(const fs::path &file) {
    std::error_code no_directory;
    fs::current_path(file.parent_path(), no_directory);
    const uif_component *const entity = no_directory ? nullptr : kovuif_get_resources_of(file.stem().c_str());
    dump_entity(entity);
    return entity;
}

int main(int argc, char **argv) {
    if (argc < 2) {
        std::fputs("usage: dump_resource_file FILE.res ...\n", stderr);
        return 2;
    }
    setenv("UIF_DEBUG_LEVEL", "2", 0);
    Initialize_Toolkit_File_Man("lumidex", "/");
    init_classes();
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ); // messages stand where they belong
    const fs::path start = fs::current_path();
    bool all_read = true;
    for (int i = 1; i < argc; i++)
        all_read &= dump_file(start / argv[i]);
    return all_read ? 0 : 1;
}
