/*
 * Feeds stored sequences to the program in place of typing, from a stack whose last sequence is
 * used first. process_next_buffered_command runs the next menu command, mapkey or dialog event.
 * For a question, process_buffered_kbd_data moves one line of text into a separate buffer, and
 * get_buffered_kbd_char hands that out character by character. Each refuses or skips what belongs
 * to the other, so the position in the newest sequence decides what comes next.
 */
#include "graphics/menus/commands/key_sequences.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/system_info.h"
#include "graphics/commands.h"
#include "graphics/menus/commands/typed_commands.h"
#include "graphics/named_functions.h"

#include <algorithm>
#include <vector>

namespace {

constexpr std::size_t most_sequences = 256, longest_sequence = 255;
constexpr wchar_t menu_command = L'#', mapkey = L'%', dialog_event = L'~', separator = L';', enter = L'\r';

struct sequence {
    std::wstring text;
    // May stand one past the end of the text, because take_element also counts a separator after
    // the last element. Hence the comparison in is_over and the limit in get_cur_command_buffer.
    std::size_t position = 0;

    bool is_over() const { return position >= text.size(); }
};
std::vector<sequence> sequences; // the last one is under way

// A line of text that a question reads character by character.
struct {
    // Not empty exactly while characters are still to be read.
    std::wstring text;
    std::size_t position = 0;
} typed;

// The text up to the next separator, which is passed.
std::wstring take_element(sequence *from, std::size_t begin) {
    // From the start of "#A;#B" this gives "#A" and leaves the position at 3, on the next "#".
    const std::size_t end = std::min(from->text.find(separator, begin), from->text.size());
    from->position = end + 1;
    return from->text.substr(begin, end - begin);
}

// False when that is all for now.
bool begin_mapkey(const std::wstring &name) {
    const wchar_t *commands = find_mapkey(mapkey_from_name(name));
    if (!commands) return false;
    if (push_kbd_command_sequence(commands)) return true;
    // Empties the whole stack, so a caller may not touch its sequence after this.
    proc_kbd_cmd_stack_overflow(0);
    return false;
}

void run_dialog_event(const std::wstring &event) {
    if (bound::toolkit_process_dlg_trl_event)
        bound::toolkit_process_dlg_trl_event(event.c_str());
    else if (!user_run_mode())
        kov_printf("Error: Unbound function - toolkit_process_dlg_trl_event");
}

void drop_ended_sequences() {
    while (!sequences.empty() && sequences.back().is_over())
        sequences.pop_back();
}

} // namespace

// Cuts a longer text at 255 characters without a word, whereas load_kbd_buffer refuses it.
int push_kbd_command_sequence(const wchar_t *commands) {
    if (sequences.size() >= most_sequences) return 0;
    sequences.push_back({std::wstring(commands, wcsnlen(commands, longest_sequence))});
    return 1;
}

int pop_kbd_command_sequence(std::wstring *rest) {
    if (sequences.empty()) return 0;
    // Copied before the pop, since the pointer leads into the sequence that is about to go.
    if (rest) *rest = get_cur_command_buffer();
    sequences.pop_back();
    return 1;
}

int reset_kbd_command_buffer(int value) {
    sequences.clear();
    return value;
}

int proc_kbd_cmd_stack_overflow(int value) {
    if (!user_run_mode()) kov_printf("W:Too many levels in user command sequences -  processing stopped\n");
    return reset_kbd_command_buffer(value);
}

const wchar_t *get_cur_command_buffer() {
    if (sequences.empty()) return nullptr;
    const sequence &newest = sequences.back();
    return newest.text.c_str() + std::min(newest.position, newest.text.size());
}

// Looks at what is left of every sequence, not just the newest. Dialog events don't count.
int command_is_buffered() {
    return std::ranges::any_of(
        sequences, [](const sequence &one) { return one.text.find_first_of(L"#%", one.position) != one.text.npos; });
}

int load_kbd_buffer(const wchar_t *commands) {
    if (std::wcslen(commands) > longest_sequence) return 99;
    return push_kbd_command_sequence(commands) ? 0 : 78;
}

// In trail mode the sequence is left out, and the call still reports success.
int kovload_cmd_sequence(const wchar_t *commands) {
    return get_input_mode() == input_modes::trail || load_kbd_buffer(commands) == 0;
}

int process_next_buffered_command() {
    constexpr wchar_t begins_command[] = {menu_command, mapkey, dialog_event, 0};
    while (!sequences.empty()) {
        sequence &newest = sequences.back();
        // Plain text in front of the next command is skipped, and a sequence with no command left
        // is dropped together with its text.
        const std::size_t begin = newest.text.find_first_of(begins_command, newest.position);
        if (begin == newest.text.npos) {
            sequences.pop_back();
            continue;
        }
        // The element is copied and the position moved on before anything runs, because running it
        // can push or clear sequences and make the reference invalid.
        const std::wstring element = take_element(&newest, begin);
        if (element[0] == mapkey) {
            // The key's own sequence is now the newest, and the loop goes on with its first
            // command. Sequences at their end stay below it, so a key bound to itself runs into
            // the limit of 256 and clears the stack.
            if (begin_mapkey(element.substr(1))) continue;
        } else if (element[0] == menu_command) {
            run_typed_item(element.substr(1));
        } else {
            run_dialog_event(element);
        }
        return 1;
    }
    return 0;
}

int process_buffered_kbd_data() {
    if (!typed.text.empty()) return 1;
    drop_ended_sequences();
    if (sequences.empty()) return 0;
    sequence &newest = sequences.back();
    const std::size_t begin = newest.position;
    // "12.5;#DONE" ends its first element at the semicolon, so it is text and is read as "12.5"
    // and enter. In "AB#C" the "#" comes first, so the element is left for the commands. An empty
    // element answers with enter alone.
    const std::size_t end = std::min(newest.text.find_first_of(L";#%", begin), newest.text.size());
    const bool is_command =
        newest.text[begin] == dialog_event || (end < newest.text.size() && newest.text[end] != separator);
    if (is_command) return 0; // it waits until a pick is awaited
    typed = {take_element(&newest, begin) + enter};
    return 1;
}

int get_buffered_kbd_char() {
    if (typed.text.empty()) return 0;
    const wchar_t next = typed.text[typed.position++];
    // Emptied along with the last character, the enter, so that the next call of
    // process_buffered_kbd_data takes a new line.
    if (typed.position == typed.text.size()) typed = {};
    return next;
}
