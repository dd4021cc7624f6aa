#include "files/channel/help_link.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/narrow_strings.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "files/channel/partner_process.h"
#include "files/search/installation.h"
#include "files/system/shell_commands.h"
#include "files/system/system_info.h"
#include "files/system/temporary_names.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <string>
#include <string_view>
#include <unistd.h>

namespace {

constexpr int request_size = 256; // the browser reads no longer ones

struct {
    const char *application_name; // null until it is set
    bool is_wanted = true, is_check_pending = true, can_use = false;
    int background = -1; // not set yet
    char browser_path[256];
    kov_process *browser;
} help_link;

bool find_browser() {
    const char *path = std::getenv("LUMIDEX");
    if (!path || !std::getenv("KOV_DOCS") || !kov_check_access(path, R_OK | X_OK)) return false;
    return strcpy_limit(path, sizeof help_link.browser_path, help_link.browser_path) == 0;
}

// Whatever the status is besides "nothing sent", no browser listens any more.
bool start_lumidex_server() {
    if (!help_link.can_use) return false;
    if (kov_process_status(help_link.browser) == kov_process_nothing_sent) return true;
    kov_process_free(help_link.browser);
    const char *const arguments[] = {help_link.browser_path, "-start_mode", "help"};
    return kov_process_spawn(&help_link.browser, std::size(arguments), arguments) == kov_process_ok;
}

bool put_lumidex_request(const char *request) {
    if (get_run_mode() == trace_documentation) kov_fprintf(stderr, "Lumidex Msg : %s\n", request);
    const int size = static_cast<int>(std::strlen(request)) + 1;
    return kov_process_put(help_link.browser, request, size, nullptr) == kov_process_ok;
}

// Cuts off the first word, however many delimiters stand before it.
std::string next_word(std::string_view *text, const char *delimiters) {
    text->remove_prefix(std::min(text->find_first_not_of(delimiters), text->size()));
    const std::string word(text->substr(0, text->find_first_of(delimiters)));
    text->remove_prefix(std::min(word.size() + 1, text->size()));
    return word;
}

struct lumidex_help_key {
    std::string menu, pick, alternative_menu, alternative_pick;
};

// False when there is no main key.
bool split_lumidex_help_key(std::string_view key, lumidex_help_key *parts) {
    std::string_view alternative = key;
    parts->alternative_menu = next_word(&alternative, "@");
    parts->alternative_pick = next_word(&alternative, "@&");
    next_word(&key, "&");
    parts->menu = next_word(&key, "@");
    parts->pick = next_word(&key, "@");
    return !parts->menu.empty() && !parts->pick.empty();
}

bool format_lumidex_reference(const wchar_t *key, char (&request)[request_size]) {
    if (!key) return false;
    const std::string application = kov_get_help_application_name(), text = to_narrow(key);
    lumidex_help_key parts;
    if (application.size() + text.size() + 4 >= request_size || !split_lumidex_help_key(text, &parts)) return false;
    return kov_sprintf(request, "!%s!%s@%s!%s@%s!", application.c_str(), parts.menu.c_str(), parts.pick.c_str(),
                       parts.alternative_menu.c_str(), parts.alternative_pick.c_str()) != nullptr;
}

// A new file with the lines. Its name is empty when they could not be written.
std::string write_lumidex_text_file(const wchar_t (*lines)[lumidex_line_length], int count) {
    const std::string name = temporary_name(nullptr, nullptr, ".tmp");
    std::FILE *file = name.empty() ? nullptr : std::fopen(name.c_str(), "wx");
    if (!file) return "";
    bool is_written = true;
    for (int i = 0; i < count && is_written; i++) {
        const std::wstring line(lines[i], wcsnlen(lines[i], lumidex_line_length)); // a full line has no terminator
        is_written = kov_fprintf(file, "%ws\n", line.c_str()) > 0;
    }
    if (std::fclose(file) == 0 && is_written) return name;
    unlink(name.c_str());
    return "";
}

} // namespace

int kov_set_help_application_name(const char *name) {
    if (help_link.application_name || !name) return 0;
    help_link.application_name = mknewstr(name);
    return 1;
}

const char *kov_get_help_application_name() {
    return help_link.application_name ? help_link.application_name : get_application_name();
}

int set_lumidex_config(int flag) {
    help_link.is_check_pending = true;
    help_link.is_wanted = flag != 0;
    return flag;
}

// A browser that was found once stays in use.
int can_use_lumidex() {
    if (help_link.is_check_pending && help_link.is_wanted && find_browser()) help_link.can_use = true;
    help_link.is_check_pending = false;
    return help_link.can_use;
}

int set_lumidex_daemon(int flag) {
    const int before = help_link.background;
    if (before == -1)
        help_link.background = flag != 0;
    else if (get_run_mode() != 0)
        kov_printf("lumidex_daemon change ignored after initialization\n");
    return before;
}

int get_lumidex_daemon() {
    if (help_link.background == -1) help_link.background = 0;
    return help_link.background;
}

int reset_lumidex_daemon() {
    return help_link.background = 0;
}

int spawn_lumidex_process() {
    if (!get_lumidex_daemon() || !can_use_lumidex()) return get_lumidex_daemon();
    if (get_input_mode() == 1) return reset_lumidex_daemon();
    if (start_lumidex_server()) return get_lumidex_daemon();
    if (get_run_mode() != 0) kov_printf("Error Initializing Lumidex as daemon\n");
    return reset_lumidex_daemon();
}

int send_lumidex_reference(const char *request) {
    return request && start_lumidex_server() && put_lumidex_request(request);
}

int display_lumidex_help(const wchar_t *key) {
    char request[request_size];
    return can_use_lumidex() && format_lumidex_reference(key, request) && send_lumidex_reference(request);
}

int display_lumidex_text(const wchar_t (*lines)[lumidex_line_length], int count) {
    const std::string name = can_use_lumidex() ? write_lumidex_text_file(lines, count) : "";
    if (name.empty()) return 0;
    const int status = dcl_com("%s -app %s -start_mode tmptext -text %s", shell_quote(help_link.browser_path).c_str(),
                               shell_quote(kov_get_help_application_name()).c_str(), shell_quote(name.c_str()).c_str());
    if (status != 0) unlink(name.c_str()); // else the browser has deleted it
    return status == 0;
}
