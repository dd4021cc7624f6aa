#include "browser/dialogs/print_dialog.h"

#include "base/text_conversions.h"
#include "browser/dialogs/writable_file.h"
#include "browser/documents/paths.h"
#include "browser/documents/volume.h"
#include "browser/view/help_volume.h"
#include "browser/windows/window.h"
#include "files/system/file_replacement.h"
#include "uif/xp_app.h"

#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <fstream>
#include <functional>
#include <sys/stat.h>
#include <unistd.h>

static constexpr char dialog[] = "print_window";

int print_copy_pages(const std::string &source, const std::string &target, int first, int last, int *pages_there) {
    std::ifstream in(source, std::ios::binary);
    file_replacement file(target.c_str());
    if (!in || file.fd < 0) return 0;
    std::FILE *out = fdopen(file.fd, "w");

    enum { prolog, pages, trailer } part = prolog;
    int page = -1;
    bool is_wanted = true, is_complete = false;
    for (std::string line; std::getline(in, line);) {
        const std::string text = line;
        if (part == pages && text.starts_with("%%Page:")) {
            page++;
            is_wanted = page >= first && page <= last;
        }
        if (part == pages && text.starts_with("%%Trailer")) {
            part = trailer;
            is_wanted = true;
            line = "%%Pages: " + std::to_string(last - first + 1) + " 1";
            is_complete = page >= last;
        }
        if (!in.eof()) line += '\n';
        if (part == trailer && text.starts_with("%%Pages:")) continue; // counts those of the whole volume
        if (is_wanted) std::fwrite(line.data(), 1, line.size(), out);
        if (part == prolog && text.starts_with("%%EndSetup")) part = pages;
        if (part == pages && text.starts_with("%%EndPage:")) is_wanted = true;
    }
    if (pages_there) *pages_there = page + 1;
    const bool failed = std::ferror(out) != 0;
    return std::fclose(out) == 0 && !failed && is_complete && file.finish();
}

// --- the print file ---

// An empty file that only the user can read; another user's file of this name is not followed but avoided.
static std::string make_print_file() {
    std::string name = "/tmp/output.ps";
    struct stat old;
    if (lstat(name.c_str(), &old) == 0 && old.st_uid == geteuid()) unlink(name.c_str());
    int file = open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (file < 0) {
        name = "/tmp/outputXXXXXX.ps";
        constexpr int suffix_length = 3;
        file = mkostemps(name.data(), suffix_length, O_CLOEXEC);
    }
    if (file < 0) return "";
    close(file);
    return name;
}

// --- the dialog ---

static bool prints() {
    return uif_toggle_get_state(dialog, "printer") == 1;
}

static void show_target() {
    uif_attr own_label = attr(attribute::own_label, 1);
    uif_message_put(dialog, "cmd_or_file", &own_label, 1,
                    prints() ? message::label_print_command : message::label_print_file);
    set_field(dialog, "cmd_or_file", prints() ? L"lp " : L"");
}

static void choose_pages(const std::wstring &first, const std::wstring &last) {
    set_field(dialog, "first_page", first);
    set_field(dialog, "last_page", last);
}

static void choose_all_pages() {
    if (!uif_is_component(dialog, dialog)) return;
    choose_pages(get_volume_page_id(0), get_volume_page_id(get_volume_max_page() - 1));
}
static const volume_reset_hook while_the_dialog_is_open(choose_all_pages, choose_all_pages);

static std::function<void()> keep_pages() {
    return [first = field_text(dialog, "first_page"), last = field_text(dialog, "last_page")] {
        choose_pages(first, last);
    };
}

static void ask_for_target() {
    show_target();
    give_focus(dialog); // to the field that has just changed
}

static int page_of(const char *field) {
    const std::wstring reference = field_text(dialog, field);
    return reference.empty() ? -1 : get_volume_page_num(reference);
}

static bool run_print_command(const std::string &command, const std::string &file) {
    return std::system((command + " " + file).c_str()) == 0;
}

static void show_copy_error(const std::string &file, int pages_there, int last) {
    if (pages_there == 0)
        show_error(message::print_no_text);
    else if (pages_there <= last)
        show_error(message::print_too_few, get_volume_page_id(pages_there - 1).c_str());
    else
        show_error(message::print_file, to_wide(file.c_str()).c_str());
}

static void print_ok() {
    const std::string target = to_narrow(field_text(dialog, "cmd_or_file").c_str());
    if (target.empty()) return show_error(prints() ? message::print_command : message::no_file_name);
    const int first = page_of("first_page"), last = page_of("last_page");
    if (first < 0 || last < first || last >= get_volume_max_page()) return show_error(message::print_range);
    if (get_volume_psfile().empty()) return show_error(message::print_no_text);
    const std::string source = find_file_in_dir(get_volume_directory(), get_volume_psfile());
    if (source.empty())
        return show_error(message::file_unreadable,
                          to_wide((get_volume_directory() + get_volume_psfile()).c_str()).c_str());

    if (const int problem = prints() ? 0 : message_for_writing(target))
        return show_error(problem, to_wide(target.c_str()).c_str());

    const std::string file = prints() ? make_print_file() : target;
    int pages_there = last + 1;
    if (file.empty() || !print_copy_pages(source, file, first, last, &pages_there))
        show_copy_error(file, pages_there, last);
    else if (prints() && !run_print_command(target, file))
        show_error(message::print_command);
    else
        XpEndDoubleClick(); // which would print twice
    if (prints() && !file.empty()) unlink(file.c_str());
}

void lmx_print() {
    static constexpr binding bindings[] = {
        {"printer", calls<ask_for_target>}, {"file", calls<ask_for_target>}, {"cmd_or_file", calls<print_ok>},
        {"first_page", calls<print_ok>},    {"last_page", calls<print_ok>},  {"ok", calls<print_ok>},
        {"cancel", calls<remove_window>},
    };
    if (!is_volume_current()) return show_error(message::print_no_volume);
    show_dialog(dialog, "lmxprint", bindings);
    keep_over_help(keep_pages);
    choose_all_pages();
    show_target();
}
