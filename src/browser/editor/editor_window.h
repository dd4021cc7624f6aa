// What the parts of the volume editor share.
#pragma once
#include "browser/editor/edit_volume.h"
#include "browser/windows/window.h"

#include <memory>
#include <string>

constexpr char editor_window[] = "lmx_volume";

struct edited_volume {
    std::unique_ptr<edit_volume> volume; // null while nothing is edited
    std::string path;                    // of its file, which may have to be made yet
    int page = -1;                       // the current one; -1 for none
    edit_volume stored;                  // as it stands in its file
};

// --- volume_editor.cpp ---

extern edited_volume edited;

std::string edited_location(); // the volume file's directory with its '/'

// What is wrong with a path that a person chose; 0 when it names a file that may be looked for.
int message_for_path(const std::string &path);
std::string find_chosen_file(const std::string &path); // also in another spelling; empty when there is none

// Questions and answers in windows of their own. Errors about a file name it.
void volume_error(int message, const std::string &file = "");
void volume_message(int message);
void volume_warning(int message, uif_callback_fn ok, uif_callback_fn cancel = nullptr);

// What a field holds. As long as it still shows the text that stands in the file, this is what it stands for.
std::string text_of_field(const char *field, const std::string &in_file);

// A size as it may stand in a volume file, which also goes back into its field.
int corrected_field(const char *field, int smallest, int largest, int below, int above);

// --- the pages; page_editor.cpp ---

void bind_page_components();
void page_list_refresh();
bool is_page_changed(); // the fields say something else of the current page than the list
bool is_page_image_changed();
bool take_page_changes(); // puts into the list what the fields say; false after an error

// --- the picture of a page image; page_preview.cpp ---

void page_preview_open(const std::string &path, int left, const std::wstring &title);
void page_preview_close();

// --- image_source.cpp ---

// Lets a person choose a picture and makes a page image of it; then_do follows when there is one, and may be null.
void choose_image_source(const std::string &page_image, void (*then_do)());
