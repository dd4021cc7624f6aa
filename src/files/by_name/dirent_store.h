// Listings of short entries. There is one listing at a time: the next one, and free_kov_dirent, take back all entries.
#pragma once
#include "base/text_destination.h"

#include <cstdint>

// A stored entry has only the memory that its name needs. Pass it on by its address, never copy it.
struct kov_dirent {
    std::uint16_t length;
    char name[256]; // without a '/' at its end
};

// The filter takes the entries for which it does not answer 0; masks and version are handed on to it.
using dirent_filter = int (*)(const wchar_t *directory, const wchar_t *name, const wchar_t *masks, int version);
using dirent_compare = int (*)(const kov_dirent *a, const kov_dirent *b);

// Lists a directory into a growable array that belongs to the store. Filter and compare may be null. Returns the number
// of entries, or -1 when the directory can't be opened. Names that an entry can't hold are left out, and so is what
// comes after the store is full.
int kov_scandir(const wchar_t *directory, kov_dirent ***entries, dirent_filter filter, dirent_compare compare,
                const wchar_t *masks, int version);

// Make an entry in the store. Null when the store is full, which also takes back all others, or the name too long.
kov_dirent *allocate_kov_dirent(const kov_dirent *record);
kov_dirent *create_kov_dirent(const char *name);
kov_dirent *create_kov_dirent_w(const wchar_t *name);
void reset_dirent_store();
template <class Value> Value free_kov_dirent(Value value) {
    reset_dirent_store();
    return value;
}

// Put an entry into the array of the last listing, and return that array through entries.
void kov_dirent_insert(kov_dirent ***entries, int index, kov_dirent *entry);
void kov_dirent_append(kov_dirent ***entries, bool at_end, kov_dirent *entry);

wchar_t *copy_dirent_name(wide_destination result, const kov_dirent *entry);

int rule_for_allocate(int page); // the size of a page of the store
