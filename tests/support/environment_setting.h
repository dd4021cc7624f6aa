// An environment variable that has another value, or none (null), as long as this object lives.
#pragma once
#include <cstdlib>
#include <optional>
#include <string>

class environment_setting {
public:
    environment_setting(const char *name, const char *value) : variable(name) {
        if (const char *before = std::getenv(name)) usual = before;
        set(value);
    }
    environment_setting(const environment_setting &) = delete;
    environment_setting &operator=(const environment_setting &) = delete;
    ~environment_setting() { set(usual ? usual->c_str() : nullptr); }

private:
    void set(const char *value) const { value ? setenv(variable, value, 1) : unsetenv(variable); }

    const char *const variable;
    std::optional<std::string> usual;
};

// For good: a LANG that no finer setting overrides.
inline void set_lang(const char *lang) {
    for (const char *finer : {"LC_ALL", "LC_CTYPE", "LC_MESSAGES", "LC_NUMERIC", "LC_TIME", "LC_COLLATE", "LANGUAGE"})
        unsetenv(finer);
    setenv("LANG", lang, 1);
}
