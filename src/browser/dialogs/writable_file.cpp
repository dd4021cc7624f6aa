#include "browser/dialogs/writable_file.h"

#include "browser/documents/paths.h"
#include "browser/windows/messages.h"

#include <filesystem>
#include <unistd.h>

int message_for_writing(const std::string &path) {
    const std::string directory = get_path_directory(path);
    std::error_code error;
    if (std::filesystem::is_directory(path, error)) return message::is_directory;
    if (doc_fexists_(path)) return eaccess(path.c_str(), W_OK) == 0 ? 0 : message::file_protected;
    if (!std::filesystem::is_directory(directory, error)) return message::no_directory;
    return eaccess(directory.c_str(), W_OK) == 0 ? 0 : message::directory_protected;
}
