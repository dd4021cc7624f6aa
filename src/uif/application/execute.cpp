/*
 * Runs the command of a component when its callback comes, and keeps the table of resource
 * functions that can supply parts of it. The command is either one ready text or a list of words.
 * The words are joined with blanks, and one that starts with @ is replaced by the answer of the
 * function of that name, called with the bracketed words behind it. If a piece can't be had or the
 * command grows too long, nothing is run. A function must be added before a command uses it.
 */
#include "uif/execute.h"

#include "base/growable_array.h"
#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "files/system/shell_commands.h"
#include "uif/attributes.h"
#include "uif/warning.h"

#include <algorithm>
#include <cwchar>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace {

constexpr int longest_name = 30; // of a function; the rest doesn't count
constexpr std::size_t longest_command = 499;

struct resource_function {
    std::string name;
    uif_resource_fn function;
    uif_word user_data;
    int value;
};
std::vector<resource_function> functions;

// The pointer leads into the vector, so it holds only until another function is added.
resource_function *find_function(const char *name) {
    const auto found = std::ranges::find_if(functions, [&](const resource_function &known) {
        return upper_strncmp(known.name.c_str(), name, longest_name) == 0;
    });
    return found == functions.end() ? nullptr : &*found;
}

template <class... Arguments> bool refuse(const char *format, const Arguments &...arguments) {
    uif_warning(warning_type::warning, format, arguments...);
    return false;
}

// Words in brackets behind the name are the function's arguments. Takes them from the words.
std::span<wchar_t *const> take_arguments(std::span<wchar_t *const> *words) {
    if (words->empty() || !words->front() || !std::wcschr(words->front(), L'[')) return {};
    // The words "[ a b ] c" give a and b, and four words are taken, so c remains. Without a
    // closing word the arguments run to the end of the list.
    const auto end = std::ranges::find_if(*words, [](const wchar_t *word) { return word && *word == L']'; });
    const std::span<wchar_t *const> arguments(words->begin() + 1, end);
    *words = words->subspan(std::min(arguments.size() + 2, words->size()));
    return arguments;
}

// What a function answers may hold any characters: it is one word for the shell.
std::optional<std::string> word_of_function(const char *name, std::span<wchar_t *const> arguments) {
    // Looked up here first, so that an unknown name is told apart from a null answer, and is
    // reported even while the table is empty, when uif_resource_function_call says nothing.
    if (!find_function(name)) {
        refuse("Failed to locate resource function %s\n", name);
        return std::nullopt;
    }
    std::vector<wchar_t *> given(arguments.begin(), arguments.end());
    const char *const answer = uif_resource_function_call(name, static_cast<int>(given.size()), given.data());
    if (answer) return shell_quote(answer);
    refuse("Null returned from resource function %s\n", name);
    return std::nullopt;
}

std::optional<std::string> command_of(std::span<wchar_t *const> words) {
    std::string command;
    while (!words.empty()) {
        const wchar_t *const word = words.front();
        words = words.subspan(1);
        if (!word || !*word) continue;
        std::optional<std::string> piece = to_narrow(word);
        if (*word == L'@') piece = word_of_function(piece->c_str() + 1, take_arguments(&words));
        if (!piece) return std::nullopt;
        // The blank behind the piece counts too: after 490 characters a piece of 8 still fits, one
        // of 9 doesn't.
        if (command.size() + piece->size() + 1 > longest_command) {
            refuse("Exceeded buffer size %d for command '%s'\n", longest_command + 1, command.c_str());
            return std::nullopt;
        }
        command += *piece + ' ';
    }
    return command;
}

constexpr const char *aborted = "Aborted execution of command \n";

// It is aborted when it is too long for the shell, or there is no shell.
void run(const std::string &command) {
    uif_warning(warning_type::message, "Executing command '%s'\n", command.c_str());
    // The command goes through %s, so a percent sign in it isn't taken for a format.
    if (kov_exec_command(run_and_wait, "%s", command.c_str()) < 0) refuse(aborted);
}

} // namespace

uif_word uif_exec_cb(uif_word button, uif_word, uif_callback_info *) {
    const auto *const component = word_as<uif_component *>(button);
    // The ready text wins over the list. It is run as it stands, without a look for @ words or at
    // its length.
    if (const auto *const text = resource_as<const wchar_t *>(component, attribute::execute)) {
        run(to_narrow(text));
        return button;
    }
    const std::span words = xar_elements(resource_as<wchar_t **>(component, attribute::execute_args));
    if (words.empty()) return button;
    if (const std::optional<std::string> command = command_of(words))
        run(*command);
    else
        refuse(aborted);
    return button;
}

void uif_resource_function_add(const char *name, uif_resource_fn function, uif_data user_data, int value) {
    // Adding a known name again replaces its function, data and value, while the first spelling of
    // the name stays.
    if (resource_function *const known = find_function(name))
        *known = {known->name, function, user_data, value};
    else
        functions.push_back({name, function, user_data, value});
}

int uif_resource_function_bound(const char *name) {
    return find_function(name) != nullptr;
}

const char *uif_resource_function_call(const char *name, int argc, wchar_t **argv) {
    const resource_function *const found = find_function(name);
    if (found) return found->function(found->user_data, found->value, argc, argv);
    if (!functions.empty()) refuse("Failed to locate resource function %s\n", name);
    return nullptr;
}
