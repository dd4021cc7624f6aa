// Who runs the program, and on which machine. get_hostname stands in base/host_services.h.
#pragma once
#include "base/text_destination.h"

#include <netdb.h>
#include <sys/types.h>

int g_hostname(wide_destination buffer, int size); // at most 64 characters; 1 on success
const wchar_t *get_localhostname();
bool is_local_host(const wchar_t *name); // regards case

// The one look-up of host names. The last answer is kept and valid until the next call; null for an unknown host.
const hostent *kov_gethostbyname(const char *name);

// The user's name is found out once; kov_set_user_name replaces it, unless name is null, and returns the previous one.
const wchar_t *kov_get_user_name();
const wchar_t *kov_get_user_name_uppercase();
const wchar_t *kov_set_user_name(const wchar_t *name);

char *get_login_name(narrow_destination buffer); // null when the user has none

// The owner of a file; either result may be null. 0 when there is no such file, or when a name is wanted and the owner
// has none.
int kov_get_owner(const char *path, narrow_destination name, uid_t *uid);
