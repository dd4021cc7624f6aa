// Makes a page image of another picture, which a person chooses.
#include "browser/dialogs/file_dialog.h"
#include "browser/dialogs/writable_file.h"
#include "browser/documents/paths.h"
#include "browser/editor/editor_window.h"
#include "browser/pictures/picture_conversion.h"
#include "browser/text/text_case.h"
#include "files/system/file_replacement.h"
#include "files/system/io.h"

#include <fcntl.h>
#include <filesystem>
#include <unistd.h>

static constexpr char dialog[] = "lmx_create_page";

static struct {
    std::string source, target;
    void (*then_do)() = nullptr;
} image;

static void image_is_there() {
    uif_raise_window(editor_window);
    if (image.then_do) image.then_do();
}

static int copy_image() {
    const descriptor source(open(image.source.c_str(), O_RDONLY | O_CLOEXEC));
    file_replacement target(image.target.c_str());
    const bool is_copied = source >= 0 && target.fd >= 0 && copy_rest(source, target.fd);
    return close(target.fd) == 0 && is_copied && target.finish() ? 0 : message::image_copy;
}

static constexpr char working[] = "convert_working";

static bool show_progress(conversion_step step, int percent) {
    const bool reads = step == reading_picture;
    const std::wstring text =
        (reads ? L"Reading " : L"Writing ") + readable_name(reads ? image.source : image.target) + L" ...";
    return uif_check_working(working, percent == 0 ? text.c_str() : nullptr, percent) != 0;
}

static int convert_image() {
    constexpr int text_columns = 48;
    uif_attr parts[] = {attr(attribute::show_gauge, 1), attr(attribute::show_cancel, 1),
                        attr(attribute::working_text_columns, text_columns)};
    uif_working_dialog(working, parts, std::size(parts));
    const int result = convert_picture(image.target.c_str(), image.source.c_str(), show_progress);
    uif_remove_working(working);
    return result;
}

static void make_image() {
    if (const int problem = message_for_writing(image.target)) return volume_error(problem, image.target);
    const bool is_page_image = is_same_name(std::filesystem::path(image.source).extension().string(), ".img");
    const int problem = is_page_image ? copy_image() : convert_image();
    if (problem == conversion_stopped) return;
    if (problem == picture_is_unreadable)
        volume_error(message::picture_unreadable, image.source);
    else if (problem)
        volume_error(problem, image.target);
    else
        image_is_there();
}

static void source_chosen(bool accepted, const std::string &path) {
    if (!accepted) {
        uif_raise_window(editor_window);
        return;
    }
    if (const int problem = message_for_path(path)) return volume_error(problem);
    image.source = find_chosen_file(path);
    if (image.source.empty()) return volume_error(message::no_file, path);
    if (access(image.source.c_str(), R_OK) != 0) return volume_error(message::file_unreadable, path);

    static constexpr binding bindings[] = {{"ok", calls<make_image>}};
    show_popup(dialog, "lmxcrpge", bindings);
    for (const auto &[field, name] :
         {std::pair{"input_file", &image.source}, std::pair{"output_file", &image.target}}) {
        set_field(dialog, field, readable_name(*name));
        uif_set_active(dialog, field, 0);
    }
}

void choose_image_source(const std::string &page_image, void (*then_do)()) {
    image.target = page_image;
    image.then_do = then_do;
    lmx_file_select(edited_location(), "*.img", source_chosen);
}
