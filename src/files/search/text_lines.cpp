/*
 * Puts a line together from pieces of at most 80 bytes and stores it in the caller's growable
 * array.
 */
#include "files/search/text_lines.h"

#include "base/growable_array.h"
#include "base/text_conversions.h"
#include "files/vzo/file_io.h"

int get_vzo_text_file_line(KovFile *file, wchar_t **line) {
    std::string bytes;
    char piece[81];
    int status, length;
    // Only the whole line is converted: a piece may end within a character.
    while ((status = vzo_fgets(file, sizeof piece, &length, piece)) == 0 &&
           !bytes.append(piece, length).ends_with('\n')) {
    }
    if (bytes.ends_with('\n')) bytes.pop_back();
    const std::wstring text = to_wide(bytes.c_str());
    xar_alloc_or_resize(line, 0, 80);
    int most;
    xar_params(line, nullptr, nullptr, nullptr, &most);
    // Text beyond the array's limit is dropped, and the status doesn't tell of it.
    xar_append(line, static_cast<int>(std::min<std::size_t>(text.size(), most)), text.data());
    return status;
}
