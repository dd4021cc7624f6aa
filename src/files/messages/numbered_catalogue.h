// The numbered message catalogue. The index "mstg.ndx" says which file holds which range of message numbers, the tags;
// a file is loaded when the first of its messages is asked for. numbered_format.h puts arguments into the texts.
#pragma once
#include <cstdio>

constexpr int largest_message_tag = 0xFFFFFF;

enum mstg_file_type {
    mstg_compiled_file = 0,
    mstg_text_file = 1,
    mstg_unread_file = 2, // the file has not been looked at yet
    mstg_invalid_file = 3,
};

struct mstg_slot {
    int tag;    // -1: empty
    int offset; // of the text in the pool
};

// The messages of one file.
struct mstg_bank {
    int first, last;    // tags
    wchar_t *file_name; // null once loading was tried
    mstg_slot *slots;
    wchar_t *pool; // null until the bank is loaded
    int hash_size; // slots
    int pool_size; // characters
    int type;      // an mstg_file_type
};

int mstg_runtime_init(); // creates the list of banks and reads the index; the first formatting calls it
int mstg_initialise();
void mstg_get_db_handle(mstg_bank ***banks); // sorted by their ranges, which never overlap

// The text of a tag, of which the lower 24 bits count; valid as long as the process. Null when there is none, which the
// second one also reports.
const wchar_t *mstg_lookup_tag(int tag);
const wchar_t *mstg_lookup_tag_check(int tag);

// Null for a range that is malformed or overlaps another one, for a file that is none of the catalogue's, and when
// there are more files than a growable array can hold.
mstg_bank *mstg_add_bank(int first, int last, const wchar_t *file_name, int type);
mstg_bank *mstg_add_file(const wchar_t *file_name, std::FILE *stream);

int mstg_get_file_type(const wchar_t *file_name, std::FILE *stream, int *first, int *last);

// 1 when the messages are there; a bank is only tried once.
int mstg_load_file_to_bank(mstg_bank *bank);
int mstg_load_file_to_bank_fp(mstg_bank *bank, std::FILE *stream);

// Compiled files hold the slots in the order that this hash gives.
int msg_hash(int tag, int size);
int msg_add_string(int tag, int offset, mstg_bank *bank); // 0 when the tag is there already
