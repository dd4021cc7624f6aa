// Whose program holds the other end of a TCP connection. Nothing when that is on another machine, or was closed.
#pragma once
#include <optional>
#include <sys/types.h>

std::optional<uid_t> user_at_other_end(int socket);
