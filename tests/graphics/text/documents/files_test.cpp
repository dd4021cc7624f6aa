/*
 * Writes small files into a temporary directory, opens and saves them as documents, and compares
 * the bytes on disk afterwards. The fixture holds one document at a time: open() closes the former
 * one before it takes the id of the next, and the destructor closes the last. Saving therefore
 * works on whatever open() read most recently.
 */
#include "graphics/messages.h"
#include "graphics/text/documents/editor.h"
#include "graphics/text/documents/files.h"
#include "graphics/text/documents/lines.h"
#include "graphics/toolkit_windows.h"
#include "support/temporary_directory.h"

class DocumentFiles : public ToolkitWindows {
protected:
    ~DocumentFiles() override { txttool_close(document); }

    void open(const wchar_t *name, int version = 0) {
        txttool_close(document);
        document = txttool_file_open(name, version);
    }
    std::wstring first_line() const {
        text_line line = L"";
        txttool_get_line(document, 0, line);
        return line;
    }

    temporary_directory directory;
    // No document is open at -1, which is also what a failed open gives.
    int document = -1;
};

TEST_F(DocumentFiles, AreSavedUnderTheNameThatWasRead) {
    write_file("PLAN.TXT", "old\n");
    open(L"PLAN.TXT");
    txttool_replace_line(document, L"new");
    EXPECT_EQ(txttool_save(document, L"PLAN.TXT", 0), 1);
    EXPECT_EQ(txttool_save(document, L"Copy.Txt", 0), 1);
    EXPECT_EQ(read_file("PLAN.TXT"), "new\n");
    // The name that was read keeps its capitals, while a new name is written in small letters.
    EXPECT_EQ(names_in(), (std::vector<std::string>{"PLAN.TXT", "copy.txt"}));
}

TEST_F(DocumentFiles, AVersionIsFoundAndWrittenByItsNumber) {
    write_file("a.txt.1", "first");
    write_file("a.txt.2", "second");
    open(L"a.txt");
    EXPECT_EQ(first_line(), L"second");
    open(L"a.txt", -1);
    EXPECT_EQ(first_line(), L"second");
    open(L"a.txt.1", -1);
    EXPECT_EQ(first_line(), L"first");
    open(L"a.txt", 1);
    EXPECT_EQ(first_line(), L"first");
    EXPECT_EQ(txttool_save(document, L"a.txt", 0), 1);
    // Version 0 means the newest, so the text of version 1 lands in file 2; that version 3 can't
    // be opened below shows that none was added.
    EXPECT_EQ(read_file("a.txt.2"), "first\n");
    open(L"a.txt", 3);
    EXPECT_EQ(document, -1);
}

TEST_F(DocumentFiles, WhatWasCutNeverReplacesItsSource) {
    const std::string longest(80, 'x'), umlauts = "\xC3\xA4";
    // One line of 81 characters and one with a null inside: neither is held whole. The length 4
    // keeps the literal from ending at its null.
    for (const std::string &contents : {longest + "y\nz\n", std::string("a\0b\n", 4)}) {
        write_file("long.txt", contents);
        open(L"long.txt");
        EXPECT_EQ(txttool_save(document, L"long.txt", 0), 0);
        EXPECT_EQ(txttool_save(document, L"short.txt", 0), 1);
        EXPECT_EQ(koveditor(L"long.txt", L"other.txt"), 0);
        EXPECT_EQ(read_file("long.txt"), contents);
    }
    // Exactly 80 characters, an empty line and a missing last line end lose nothing, so saving
    // over the source is allowed.
    write_file("whole.txt", longest + "\n\nlast");
    open(L"whole.txt");
    EXPECT_EQ(txttool_save(document, L"whole.txt", 0), 1);
    EXPECT_EQ(read_file("whole.txt"), longest + "\n\nlast\n");
}
