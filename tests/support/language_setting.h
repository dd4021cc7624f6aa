// Runs a test as a program that was started under a LANG, or without one.
#pragma once
#include "base/language.h"
#include "base/text_codec.h"

#include <clocale>
#include <cstdlib>
#include <string>

class language_setting {
public:
    explicit language_setting(const char *lang) {
        change(lang);
        std::setlocale(LC_ALL, "C");
        set_local(0);
    }
    language_setting(const language_setting &) = delete;
    language_setting &operator=(const language_setting &) = delete;
    ~language_setting() {
        change(had_lang ? old_lang.c_str() : nullptr);
        std::setlocale(LC_ALL, old_locale.c_str());
        set_language(old_language);
    }

private:
    static void change(const char *lang) {
        if (lang)
            setenv("LANG", lang, 1);
        else
            unsetenv("LANG");
    }

    int old_language = get_language();
    std::string old_locale = std::setlocale(LC_ALL, nullptr);
    bool had_lang = std::getenv("LANG") != nullptr;
    std::string old_lang = had_lang ? std::getenv("LANG") : "";
};
