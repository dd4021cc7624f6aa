/*
 * Finds the names of this machine and of the user, looks up other hosts, and tells who owns a
 * file. The machine's and the user's names are found on first use and then served from static
 * buffers, while the host look-up keeps just its latest answer. These buffers belong to the whole
 * process and have no lock.
 */
#include "files/system/hosts_and_users.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/host_services.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"

#include <algorithm>
#include <cstdlib>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

namespace {

constexpr int longest_host_name = 64;

// Callers may keep what the look-ups of users return, so these buffers never move.
using user_name_buffer = wchar_t[256];
user_name_buffer user_name, previous_user_name, upper_case_user_name;

// Fills a record of our own: that of the C library belongs to whoever asks next.
const hostent *look_up_host(const std::string &name) {
    static hostent record;
    static std::vector<char> memory(1024);
    hostent *result = nullptr;
    int error;
    // ERANGE means that memory is too small for the answer, so it doubles, from 1024 to 2048 bytes
    // and on, and the look-up is repeated. The larger size stays for later calls.
    while (gethostbyname_r(name.c_str(), &record, memory.data(), memory.size(), &result, &error) == ERANGE)
        memory.resize(2 * memory.size());
    return result;
}

const char *login_name() {
    const passwd *user = getpwuid(geteuid());
    return user ? user->pw_name : nullptr;
}

const char *find_user_name() {
    // The account of the effective user comes first; the environment counts only when that user
    // has no entry.
    if (const char *name = login_name()) return name;
    kov_printf("getpwuid() : could not find user name for uid %d\n", geteuid());
    for (const char *variable : {"USER", "user", "USERNAME"})
        if (const char *name = std::getenv(variable)) return name;
    return "nobody";
}

} // namespace

int g_hostname(wide_destination buffer, int size) {
    char name[longest_host_name + 1] = "";
    const int success = get_hostname(name, std::min<int>(size, sizeof name));
    strtows(buffer, success ? name : "");
    return success;
}

const wchar_t *get_localhostname() {
    static wchar_t name[longest_host_name + 1];
    // After a failure the name is still empty, so the next call asks again.
    if (!*name) g_hostname(name, std::size(name));
    return name;
}

bool is_local_host(const wchar_t *name) {
    return std::wcscmp(name, get_localhostname()) == 0;
}

const hostent *kov_gethostbyname(const char *name) {
    static const hostent *latest;
    const bool is_traced = get_run_mode() == trace_hosts;
    if (is_traced) kov_printf("kov_gethostbyname( %s ): ", name);
    // h_name is the official name, so asking by an alias misses each time. An unknown host leaves
    // latest null and is looked up again, too.
    const bool is_known = latest && u_strcmp(latest->h_name, name) == 0;
    if (is_traced) kov_printf(is_known ? "cache HIT\n" : "cache MISS\n");
    if (!is_known) latest = look_up_host(name);
    return latest;
}

const wchar_t *kov_get_user_name() {
    if (!*user_name) strtows(user_name, find_user_name());
    return user_name;
}

const wchar_t *kov_get_user_name_uppercase() {
    return wcnvrt_to_upper(kov_get_user_name(), upper_case_user_name);
}

const wchar_t *kov_set_user_name(const wchar_t *name) {
    const std::wstring next(name ? name : user_name); // may be the previous name, which is about to change
    std::wcscpy(previous_user_name, user_name);
    // copy returns the number of characters written, at most 255, which is where the terminator
    // goes: a name of 300 ends at index 255.
    user_name[next.copy(user_name, std::size(user_name) - 1)] = L'\0';
    return previous_user_name;
}

char *get_login_name(narrow_destination buffer) {
    const char *name = login_name();
    return store_text(buffer, name ? name : "") && name ? buffer.text : nullptr;
}

int kov_get_owner(const char *path, narrow_destination name, uid_t *uid) {
    store_text(name, "");
    if (uid) *uid = 0;
    struct stat status;
    if (!path || stat(path, &status) != 0) return 0;
    // Set before the name is looked for, so the uid holds even when 0 is returned for a nameless
    // owner.
    if (uid) *uid = status.st_uid;
    if (!name.text) return 1;
    const passwd *owner = getpwuid(status.st_uid);
    return owner && store_text(name, owner->pw_name);
}
