#include "graphics/text/answers/names.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/name_patterns.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/full_names.h"
#include "files/search/path_forms.h"
#include "files/search/path_patterns.h"
#include "files/vzo/file_io.h"
#include "files/vzo/file_management.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/object_types.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/text/answers/lines.h"

#include <algorithm>
#include <cstdint>
#include <cwchar>

namespace {

constexpr char file_question[] = " %s (get file reference )";
constexpr int longest_part = 31;
constexpr int longest_full_name = 256;
constexpr wchar_t wildcards[] = L"*?$";

file_reference pattern; // what was typed last, when it was no plain name
std::wstring full_name;

// A name begins behind the directory and ends at the first dot, the extension at the second one.
file_reference split(const std::wstring &typed) {
    constexpr wchar_t separators[] = L".;";
    const std::size_t name = typed.find_last_of(L'/') + 1;
    const std::size_t extension = std::min(typed.find_first_of(separators, name), typed.size());
    const std::size_t version = std::min(typed.find_first_of(separators, extension + 1), typed.size());
    const auto behind = [&](std::size_t separator, std::size_t end) {
        return separator < end ? typed.substr(separator + 1, end - separator - 1) : L"";
    };
    return {typed.substr(0, name), typed.substr(name, extension - name), behind(extension, version),
            behind(version, typed.size())};
}

bool has_wildcard(const std::wstring &text) {
    return text.find_first_of(wildcards) != text.npos;
}

// False when the directory can't be entered, or a pattern doesn't stand for exactly one.
bool find_directory(std::wstring &directory) {
    if (directory.empty()) return true;
    wchar_t path[257];
    if (!has_wildcard(directory)) return kov_get_full_directory_spec(directory.c_str(), nullptr);
    if (!store_text<wchar_t>(path, directory)) return false;
    const int found = match_path(path);
    if (found == 1)
        directory = path;
    else
        msg_put(found ? "Not a uniq path." : "Not a valid path.");
    return found == 1;
}

// "part.prt@project" stands for a file of a project. False when nobody knows the project.
bool resolve_project(file_reference &typed) {
    const std::size_t at = typed.extension.find_last_of(L'@');
    if (at == typed.extension.npos) return true;
    const std::wstring project = typed.extension.substr(at + 1);
    typed.extension.resize(at);
    wchar_t directory[257], name[257], extension[257];
    cut_text<wchar_t>(directory, typed.directory);
    cut_text<wchar_t>(name, typed.name);
    cut_text<wchar_t>(extension, typed.extension);
    if (!bound::kov_proj_dir_to_local_path(project.c_str(), directory, name, extension)) return false;
    typed.directory = directory;
    typed.name = name;
    typed.extension = extension;
    return true;
}

// What is wrong with a reference, as a message that asks for another one. It may show a part of the input.
struct objection {
    const char *key = nullptr;
    std::wstring shown = {};
};

objection object_to_parts(const file_reference &typed, const wanted_parts &wanted) {
    if (wanted.name && typed.name.empty()) return {"Name was not specified. Re-enter:"};
    if (typed.name.empty()) {
        const bool has_more = !typed.extension.empty() || !typed.version.empty();
        return {has_more ? "Name must precede extension or version. Re-enter:" : file_question};
    }
    if (typed.version.empty()) return {};
    if (typed.extension.empty()) return {"Extension must precede version number. Re-enter:"};
    if (!wstring_numeric(typed.version.c_str())) return {"Version must be numeric. Re-enter:"};
    return {};
}

objection object_to(const std::wstring &input, const file_reference &typed, const wanted_parts &wanted,
                    bool project_is_known) {
    const bool has_unwanted =
        (!wanted.directory && !typed.directory.empty()) || (!wanted.name && !typed.name.empty()) ||
        (!wanted.extension && !typed.extension.empty()) || (!wanted.version && !typed.version.empty());
    if (has_unwanted || !project_is_known) {
        if (input.size() > 48) return {"Input is too long and illegal.  Re-enter:"};
        return {"%0s is illegal.  Re-enter:", input};
    }
    if (!typed.name.empty() && invalid_string(typed.name.c_str())) {
        if (typed.name.size() > 16) return {"Illegal characters in input.  Re-enter:"};
        return {"Illegal characters in %0s.  Re-enter:", typed.name};
    }
    if (std::max(typed.name.size(), typed.extension.size()) > longest_part) return {"Name field too long.  Re-enter:"};
    return object_to_parts(typed, wanted);
}

int version_number(const std::wstring &version) {
    const long number = std::wcstol(version.c_str(), nullptr, 10);
    return static_cast<int>(std::clamp<long>(number, INT16_MIN, INT16_MAX));
}

// Extensions of objects are written in capitals, as the names of objects are.
std::wstring name_with_extension(const file_reference &typed, bool with_extension) {
    std::wstring name = typed.name;
    if (!typed.extension.empty()) name += L'.' + typed.extension;
    const bool is_object = typed.extension.empty() ? !with_extension
                                                   : ext_to_type(typed.extension.c_str()) != -2 &&
                                                         version_number(typed.version) < INT16_MAX;
    if (is_object) std::ranges::transform(name, name.begin(), wuppercase);
    return name;
}

bool join(const file_reference &typed, const std::wstring &name, std::wstring &result) {
    wchar_t joined[longest_full_name + 1];
    if (!kov_cat_full_path_name(nullptr, nullptr, typed.directory.c_str(), name.c_str(), version_number(typed.version),
                                joined))
        return false;
    result = joined;
    return true;
}

int ask_for_full_name(int longest, const wanted_parts &wanted, const wchar_t *cancel_word,
                      const wchar_t *prompt_argument) {
    pattern = {};
    full_name.clear();
    file_reference typed;
    const int answer = get_full_name(prompt_argument, wanted, cancel_word, &typed);
    if (answer == name_answer::none) pattern = typed;
    if (answer != name_answer::given) return answer;
    const bool fits = join(typed, name_with_extension(typed, wanted.extension), full_name) &&
                      static_cast<int>(full_name.size()) <= longest;
    if (!fits) {
        full_name.clear();
        msg_put("Name must be less than %d characters in this case", longest);
    }
    return answer;
}

const wchar_t *last_full_name() {
    return full_name.empty() ? nullptr : full_name.c_str();
}

// Makes a file of that name. One of the user that is there already stays, and a plain one, which can have no further
// version, proves the same.
bool can_name_file(const std::wstring &name) {
    if (name.empty() || name.find_first_of(L". ") != name.npos) return false;
    KovFile test;
    if (vzo_parse_to_kov_file(&test, to_narrow((name + L".tst").c_str()).c_str()) != 0) return false;
    const int code = vzo_fopen(&test, vzo_new_version, "w");
    if (code) return code == VZO_E_NOT_ALLOWED;
    vzo_close(&test);
    vzo_delete_file(&test, vzo_own_version);
    return true;
}

} // namespace

int get_full_name(const wchar_t *prompt_argument, const wanted_parts &wanted, const wchar_t *cancel_word,
                  file_reference *typed) {
    *typed = {};
    const bool has_prompt = prompt_argument && *prompt_argument, can_cancel = cancel_word && *cancel_word;
    objection asked = {has_prompt ? file_question : nullptr, has_prompt ? prompt_argument : L""};
    for (;;) {
        wchar_t line[128] = L"";
        const int answer = msg_get(msg_word, line, 128, asked.key, asked.shown.c_str());
        if (answer == -1) return answer_escaped;
        if (can_cancel && std::wcscmp(line, cancel_word) == 0) return name_answer::none;
        if (!*line) return name_answer::given;

        file_reference parts = split(line);
        if (wanted.directory && !find_directory(parts.directory)) return name_answer::none;
        const bool project_is_known = resolve_project(parts);
        asked = object_to(line, parts, wanted, project_is_known);
        if (!asked.key) {
            *typed = parts;
            const bool is_pattern = can_cancel && (has_wildcard(parts.name) || has_wildcard(parts.extension));
            return is_pattern ? name_answer::none : name_answer::given;
        }
        if (asked.key == file_question) asked.shown = has_prompt ? prompt_argument : L"";
    }
}

const wchar_t *get_name(int longest) {
    ask_for_full_name(longest, {.directory = false, .extension = false, .version = false}, nullptr, nullptr);
    return last_full_name();
}
const wchar_t *get_name_(int longest) {
    ask_for_full_name(longest, {}, nullptr, nullptr);
    return last_full_name();
}

int kov_get_name(int longest, const wchar_t *cancel_word, const wchar_t *prompt_argument, wchar_t *out) {
    const int answer = ask_for_full_name(longest, {}, cancel_word, prompt_argument);
    std::wcscpy(out, full_name.c_str());
    return answer;
}

void get_pattern(const wchar_t **name, const wchar_t **extension, const wchar_t **directory) {
    if (name) *name = pattern.name.c_str();
    if (extension) *extension = pattern.extension.c_str();
    if (directory) *directory = pattern.directory.c_str();
}

int wstring_numeric(const wchar_t *text) {
    if (*text == L'-') text++;
    return !text[std::wcsspn(text, L"0123456789")];
}

void name_read(wchar_t *out, int length) {
    name_read_(out, length, false, false, false);
}

void name_read_(wchar_t *out, int length, bool directory, bool extension, bool version) {
    if (length < 32 || length > longest_full_name) {
        kov_printf(length < 32 ? "Name_read: buffer length must be greater than K_LINE_SIZE!\n"
                               : "Name_read: buffer length must be less than or equal to 256.\n");
        crash();
    }
    *out = 0;
    for (;;) {
        file_reference typed;
        get_full_name(nullptr, {directory, true, extension, version}, nullptr, &typed);
        std::wstring name = typed.name, joined;
        if (!typed.extension.empty()) name += L'.' + typed.extension;
        if (join(typed, name, joined) && static_cast<int>(joined.size()) < length) {
            wcnvrt_to_upper(joined.c_str(), out);
            return;
        }
        msg_put("Name must be less than %d characters in this case", length);
    }
}

int get_filename(const wchar_t *prompt_argument, wchar_t (&name)[64], const wchar_t *cancel_word) {
    *name = 0;
    int answer = msg_get(msg_word, name, 64, file_question, prompt_argument);
    for (;;) {
        if (answer == -1 || (cancel_word && std::wcscmp(name, cancel_word) == 0)) return 0;
        if (can_name_file(name)) return 1;
        msg_put("Invalid name %0s", name);
        *name = 0;
        answer = msg_get(msg_word, name, 64, "enter name again");
    }
}
