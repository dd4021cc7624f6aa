// A catalogue of numbered messages for a test, which runs in a child process so that every test has its own.
#pragma once
#include "base/language.h"
#include "files/messages/message_paths.h"
#include "files/messages/message_warnings.h"
#include "files/messages/numbered_catalogue.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

// The text of a message file that holds these definitions.
inline std::string message_file(const std::string &range, const std::string &definitions) {
    return "/*MESSAGE_INCLUDE " + range + " */\n/* MESSAGE_START */\n" + definitions + "/* MESSAGE_END */\n";
}

// Looks for all files in the current directory.
inline void use_messages_here() {
    set_language(language_usascii);
    kov_search_cmplx_component_set(L"CURRENT_DIR", L"", search_current_directory, nullptr);
    mstg_set_message_srch_path(L"CURRENT_DIR");
    mstg_set_message_index_path(L"CURRENT_DIR");
}

template <class Work> void expect_with_messages(const std::string &index, Work work) {
    write_file("mstg.ndx", index);
    expect_in_child([&] {
        use_messages_here();
        mstg_runtime_init();
        work();
    });
}
