// Sends files as mail, through a command of the shell.
#pragma once
#include <span>

struct KovFile;

enum mail_status { mail_sent = 0, mail_not_sent = 3 };
struct mail_recipient {
    const char *user;
    const char *host = ""; // empty: on this machine
    int status = mail_not_sent;
};

// How many recipients don't get it. Their status is set.
int kov_send_email_message(std::span<mail_recipient> recipients, const char *subject, const KovFile *file);

// In the command, three "%s" stand for subject, address and file. They are quoted when they are put in, so the command
// needs no quotes around them. 0 when it is longer than 79 bytes: the old one stays.
int set_kov_mail_cmd(const char *command);
const char *get_kov_mail_cmd();
