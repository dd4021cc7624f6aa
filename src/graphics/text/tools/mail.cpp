#include "graphics/text/tools/mail.h"

#include "files/system/shell_commands.h"
#include "files/vzo/file_management.h"
#include "files/vzo/name_writer.h"

#include <string>
#include <string_view>
#include <unistd.h>

constexpr std::size_t longest_command = 79;

static std::string mail_command = "mail -s '%s' %s < %s";

// Commands may have quotes around "%s": they go with it.
static std::string fill_in(std::string_view command, std::span<const std::string> values) {
    std::string filled;
    for (const std::string &value : values) {
        const std::size_t place = command.find("%s");
        if (place == command.npos) break;
        std::size_t start = place, end = place + 2;
        const bool is_quoted = start > 0 && end < command.size() && command[start - 1] == command[end] &&
                               (command[end] == '\'' || command[end] == '"');
        if (is_quoted) start--, end++;
        filled += command.substr(0, start);
        filled += shell_quote(value.c_str());
        command.remove_prefix(end);
    }
    return filled.append(command);
}

int kov_send_email_message(std::span<mail_recipient> recipients, const char *subject, const KovFile *file) {
    for (mail_recipient &recipient : recipients)
        recipient.status = mail_not_sent;
    char name[vzo_name_room];
    int failures = static_cast<int>(recipients.size());
    if (!vzo_access(file, R_OK) || vzo_get_file_name(file, vzo_os_parts, name)) return failures;
    for (mail_recipient &recipient : recipients) {
        const std::string host = recipient.host ? recipient.host : "";
        const std::string address = recipient.user + (host.empty() ? host : "@" + host);
        const std::string values[] = {subject, address, name};
        if (kov_exec_command(run_and_wait, "%s", fill_in(mail_command, values).c_str()) != 0) continue;
        recipient.status = mail_sent;
        failures--;
    }
    return failures;
}

int set_kov_mail_cmd(const char *command) {
    if (std::string_view(command).size() > longest_command) return 0;
    mail_command = command;
    return 1;
}
const char *get_kov_mail_cmd() {
    return mail_command.c_str();
}
