// Three ways to cut many small pieces out of large blocks and to give them all back at once. All memory is zero when
// it is handed out.
#pragma once
#include <cstddef>

// Numbered zones. Arrays can live in one (zone_xar_alloc). A bad zone, or a request larger than its blocks, raises
// the memory error.
int alloc_zone(int size); // size of its blocks; below 1 the usual 65435
void *zone_getmem(int zone, std::ptrdiff_t n);
int empty_zone(int zone);
int free_zone(int zone);
int get_block_size(int zone);
void check_zone(int zone);

// Scratch zones, owned by their caller. A request larger than a block gets a block of its own.
struct tsz_zone;
tsz_zone *tsz_create_zone(int size);
void *tsz_zone_getmem(tsz_zone *zone, std::ptrdiff_t n);
tsz_zone *tsz_clear_zone(tsz_zone *zone);
void tsz_destroy_zone(tsz_zone *zone);

// Pieces without any alignment, cut from the newest block of a list that the caller's variable holds: a growable array
// of blocks, null at first. reserve bytes must be free behind the piece but are not taken. Null when a piece can't fit
// a block.
struct block_list {
    char *memory; // begins with the oldest piece of the block
    int used;     // bytes
    int size;
};
void *block_getmem(block_list **list, int n, int block_size, int reserve);
void block_truncate(block_list **list, int n); // gives back the last n bytes
void block_rlsmem(block_list **list, int block_size);
