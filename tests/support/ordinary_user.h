// Permissions don't stop the superuser. While this object lives, the process works as an ordinary user instead, to whom
// the current directory belongs.
#pragma once
#include <unistd.h>

class ordinary_user {
public:
    ordinary_user() {
        constexpr uid_t nobody = 65534;
        if (is_superuser) is_changed = chown(".", nobody, -1) == 0 && seteuid(nobody) == 0;
    }
    ~ordinary_user() {
        if (is_changed) is_changed = seteuid(0) != 0;
    }
    ordinary_user(const ordinary_user &) = delete;
    ordinary_user &operator=(const ordinary_user &) = delete;

private:
    bool is_superuser = geteuid() == 0, is_changed = false;
};
