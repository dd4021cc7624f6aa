/*
 * Looks up the comments of a trail in a table of named actions and keeps those that match in a
 * queue, in the order they were read. The reader fills this queue while it looks ahead and runs it
 * before it hands out the next line, so an action takes effect at its own place in the trail. A
 * function has to be registered before its comment is read, because the table is consulted on
 * queueing and not on running.
 */
#include "graphics/trail/comment_actions.h"

#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "graphics/trail.h"

#include <algorithm>
#include <cwctype>
#include <deque>
#include <vector>

namespace {

constexpr std::size_t most_actions = 30, most_words = 10, longest_word = 39;

struct comment_action {
    std::wstring name;
    trl_comment_function function;
};
std::vector<comment_action> actions;

struct queued_action {
    trl_comment_function function;
    std::vector<std::wstring> words;
};
std::deque<queued_action> queue;

// Splits at white space and drops what follows the tenth word. Of a word with 50 characters the
// first 39 are kept and the other 11 skipped, so they don't become a word of their own.
std::vector<std::wstring> words_of(std::wstring_view text) {
    std::vector<std::wstring> words;
    while (words.size() < most_words) {
        const auto begin = std::ranges::find_if_not(text, std::iswspace);
        const auto end = std::find_if(begin, text.end(), std::iswspace);
        if (begin == end) break;
        words.emplace_back(begin, std::min(end, begin + std::min<std::ptrdiff_t>(end - begin, longest_word)));
        text = {end, text.end()};
    }
    return words;
}

auto find_action(const std::wstring &name) {
    return std::ranges::find_if(
        actions, [&](const comment_action &action) { return wu_strcmp(action.name.c_str(), name.c_str()) == 0; });
}

bool begins_action(std::wstring_view line) {
    return (line.starts_with(L"!!>") && line.size() > 3) ||
           (line.starts_with(L'`') && line.size() > 2 && line[1] != L' ');
}

} // namespace

int trl_on_comment(const char *name, trl_comment_function function) {
    const std::wstring wide = to_wide(name).substr(0, longest_word);
    // A known name gets its new function even when the table is full. A disabled one keeps its
    // place in the table.
    if (const auto known = find_action(wide); known != actions.end()) {
        known->function = function;
        return 1;
    }
    if (actions.size() >= most_actions) return 0;
    actions.push_back({wide, function});
    return 1;
}

void queue_trl_comment_action(std::wstring_view line) {
    if (!begins_action(line) || queue.size() >= most_actions) return;
    std::vector<std::wstring> words = words_of(line.substr(line[0] == L'`' ? 1 : 3));
    const auto action = words.empty() ? actions.end() : find_action(words[0]);
    if (action != actions.end() && action->function) queue.push_back({action->function, std::move(words)});
}

// Each action leaves the queue before it runs: it may look for a label, which changes the queue.
int execute_trl_comment_action() {
    int answer = 1;
    while (!queue.empty()) {
        const queued_action action = std::move(queue.front());
        queue.pop_front();
        // These point into the action that was moved out of the queue, so they hold during the
        // call whatever it does to the queue.
        std::vector<const wchar_t *> words;
        for (const std::wstring &word : action.words)
            words.push_back(word.c_str());
        answer = action.function(static_cast<int>(words.size()), words.data());
        // This empties the queue too, which ends the loop.
        if (!answer) trl_close_input();
    }
    return answer;
}

bool has_trl_comment_actions() {
    return !queue.empty();
}

void drop_trl_comment_actions() {
    queue.clear();
}

// The label itself stays in front: of A, MARKER X, B the label X leaves MARKER X, B.
bool drop_actions_before(const wchar_t *label) {
    const auto found = std::ranges::find_if(queue, [=](const queued_action &action) {
        return action.words.size() > 1 && wu_strcmp(action.words[0].c_str(), L"MARKER") == 0 &&
               wu_strcmp(action.words[1].c_str(), label) == 0;
    });
    queue.erase(queue.begin(), found);
    return !queue.empty();
}
