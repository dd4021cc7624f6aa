// Choosing files and texts in menus, with the commands of the lines behind these; and lessons.
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "base/trap_stack.h"
#include "graphics/commands.h"
#include "graphics/host/commands.h"
#include "graphics/menus/selection/names.h"
#include "graphics/trail/training.h"

namespace {

// The pattern is a variable of its own, because the question holds only a pointer to its
// characters and is used later, inside the trap. Without a second word the limit keeps the value
// that file_question starts with.
void choose_files(host_line &line) {
    std::wstring pattern = to_wide(line.word().c_str());
    file_question question;
    question.pattern = pattern.data();
    if (!line.ended()) question.most = line.integer();
    const auto choose = [&] {
        file_name *files;
        // The list of files is set by this call and is read only below the count, so with 0 it
        // isn't touched.
        const int count = kovmenu_select_inquire_files(question, &files);
        kov_printf("%d files\n", count);
        for (int i = 0; i < count; i++)
            kov_printf("%ws\n", files[i]);
    };
    if (trp_run(trap_memory_error, choose)) trp_rm_trap();
}

void choose_texts(host_line &line) {
    const std::wstring title = to_wide(line.word().c_str());
    std::vector<std::wstring> texts;
    while (!line.ended())
        texts.push_back(to_wide(line.word().c_str()));
    // The pointers are taken in a second pass, when the texts no longer move; a null ends the
    // list.
    std::vector<const wchar_t *> strings;
    for (const std::wstring &text : texts)
        strings.push_back(text.c_str());
    strings.push_back(nullptr);
    selected_string *selected;
    // The count is asked for once. If it is 0 or less nothing is printed, not even a count as in
    // choose_files.
    for (int i = 0, count = kov_select_strings(title.c_str(), strings.data(), -1, nullptr, &selected); i < count; i++)
        kov_printf("%ws\n", selected[i]);
}

const host_commands selection{
    {"choose_files", "PATTERN [MOST]", choose_files},
    {"choose_texts", "TITLE TEXT...", choose_texts},
    {"lessons", "0|1", [](host_line &line) { train_sp_functions(line.integer()); }},
};

} // namespace
