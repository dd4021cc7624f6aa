/*
 * Finds the text of a message by its number. mstg_runtime_init turns each valid line of the index
 * into a bank, and the banks stand in one array, sorted by ranges that do not overlap.
 * mstg_lookup_tag searches that array, loads the bank's file if it has no pool yet, and probes the
 * bank's slots for the offset of the text. A bank that cannot be loaded is dropped at that point.
 */
#include "files/messages/numbered_catalogue.h"

#include "base/growable_array.h"
#include "base/scanner.h"
#include "base/searching.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/messages/compiled_numbered_file.h"
#include "files/messages/message_paths.h"
#include "files/messages/message_warnings.h"
#include "files/messages/numbered_text_files.h"
#include "files/vzo/file_io.h"
#include "files/vzo/name_parser.h"

#include <algorithm>
#include <cstdint>

namespace {

mstg_bank **banks;
bool is_initialised;

void free_bank(mstg_bank *bank) {
    rlsmem(bank->file_name);
    rlsmem(bank->slots);
    rlsmem(bank->pool);
    rlsmem(bank);
}

// The place of the bank that holds a tag of the range; 1 when there is one. Else the range belongs at that place.
int find_bank(int first, int last, int *place) {
    // An overlap counts as equal. With banks 1-99 and 200-299, the range 90-120 meets the first
    // one, while 150-160 lies behind the first and before the second and so belongs at place 1.
    const auto order = [&](std::ptrdiff_t k) { return last < banks[k]->first ? -1 : first > banks[k]->last; };
    return binary_search_access(xar_count_func(&banks), order, place);
}

// Only after true is the file open, and then the caller closes it.
bool open_message_file(const wchar_t *name, const wchar_t *search_list, KovFile *file) {
    if (!search_list) {
        mstg_warning("Message system has not been initialized yet\n");
        return false;
    }
    return vzo_parse_to_kov_file(file, to_narrow(name).c_str()) == 0 &&
           mstg_search_fopen(file, search_list, "r", 0) == 0;
}

// The index

void add_file_by_name(const wchar_t *name) {
    // Without a declared range the file has to be opened now to learn it; its texts are still
    // loaded later.
    KovFile file;
    if (!open_message_file(name, mstg_message_srch_path(), &file)) return;
    mstg_add_file(name, file.stream);
    vzo_close(&file);
}

void read_declaration(const wchar_t *line) {
    wchar_t name[256];
    int first, last;
    // "a.txt 1 99" gives 3 and adds a bank without touching the file, "a.txt" gives 1. Any other
    // count is reported and the line skipped.
    const int count = kov_wsscanf(line, "%ws %d %d", name, &first, &last);
    if (count == 3)
        mstg_add_bank(first, last, name, mstg_unread_file);
    else if (count == 1)
        add_file_by_name(name);
    else
        mstg_warning("invalid message file declaration: %ws", line);
}

int read_index() {
    constexpr const wchar_t *name = L"mstg.ndx";
    KovFile index;
    if (!open_message_file(name, mstg_message_index_path(), &index)) {
        mstg_warning("cannot read message config file %ws", name);
        return 0;
    }
    // The files that the index names are read by the same line reader.
    while (const wchar_t *line = mstg_fgetws(index.stream))
        read_declaration(std::wstring(line).c_str());
    vzo_close(&index);
    return 1;
}

// Loading

bool load_text_file(std::FILE *stream, mstg_bank *bank) {
    const text_file_data data = msg_get_text_file_data(stream, bank->file_name);
    if (!msg_get_text_file_size(data, bank)) return false;
    bank->slots = getmem_records<mstg_slot>(bank->hash_size);
    // Probing takes only the tag -1 for an empty slot, so this must come before the first
    // msg_add_string.
    std::fill_n(bank->slots, bank->hash_size, mstg_slot{-1, 0});
    bank->pool = getmem_records<wchar_t>(bank->pool_size);
    data.texts.copy(bank->pool, bank->pool_size);
    for (const mstg_slot &message : data.messages)
        if (!msg_add_string(message.tag, message.offset, bank))
            mstg_warning("message %d duplicated in message file %ws", message.tag, bank->file_name);
    return true;
}

void look_at_file(std::FILE *stream, mstg_bank *bank) {
    int first, last;
    bank->type = mstg_get_file_type(bank->file_name, stream, &first, &last);
    // Lookups choose the bank by the declared range, so a file that says 1-120 where the index
    // says 1-99 is refused as a whole. An invalid file has no range to compare.
    if (bank->type == mstg_invalid_file || (first == bank->first && last == bank->last)) return;
    mstg_warning("Message range for file %ws declared wrongly: %d-%d vs %d-%d", bank->file_name, bank->first,
                 bank->last, first, last);
    bank->type = mstg_invalid_file;
}

bool load_file(std::FILE *stream, mstg_bank *bank) {
    if (bank->type == mstg_unread_file) look_at_file(stream, bank);
    if (bank->type == mstg_compiled_file) return load_compiled_file(stream, bank);
    return bank->type == mstg_text_file && load_text_file(stream, bank);
}

// Whatever a failed attempt has left must not look like a loaded bank.
int finish_loading(mstg_bank *bank, bool is_loaded) {
    if (!is_loaded) {
        mstg_warning("Failed to load message file %ws", bank->file_name);
        relmem(&bank->slots);
        relmem(&bank->pool);
    }
    // Released on success too: the null name is what makes mstg_load_file_to_bank refuse a second
    // attempt. The warning above still needs it.
    relmem(&bank->file_name);
    return is_loaded;
}

// Hashing

// Compiled files lay their slots out by msg_hash, which puts tags that follow each other into one heap. The slots of
// texts are spread evenly instead.
int first_place(const mstg_bank &bank, int tag) {
    if (bank.type == mstg_compiled_file) return msg_hash(tag, bank.hash_size);
    constexpr std::uint32_t golden_ratio = 2654435769u; // times 2^32: multiples of it never heap up
    // The product wraps at 32 bits, and scaling it by hash_size gives a place below hash_size.
    // With 10 slots, tags 1, 2 and 3 start at 6, 2 and 8.
    const std::uint64_t spread = static_cast<std::uint32_t>(tag) * golden_ratio;
    return static_cast<int>(spread * bank.hash_size >> 32);
}

// Calls visit(slot) along the places where a tag may be, until it answers true.
template <class Visit> void probe(const mstg_bank &bank, int tag, Visit visit) {
    int place = first_place(bank, tag);
    // At most one round, so that a table without an empty slot ends the search as well.
    for (int n = 0; n < bank.hash_size; n++) {
        if (visit(bank.slots[place])) return;
        if (++place == bank.hash_size) place = 0;
    }
}

} // namespace

int mstg_initialise() {
    if (!banks) banks = xar_alloc<mstg_bank *>(0, 10);
    return 1;
}

int mstg_runtime_init() {
    if (is_initialised) {
        mstg_warning("database re-initialised");
        return 0;
    }
    // Set before the index is read, so an index that fails is not tried again.
    is_initialised = true;
    mstg_initialise();
    return read_index();
}

void mstg_get_db_handle(mstg_bank ***list) {
    *list = banks;
}

const wchar_t *mstg_lookup_tag(int tag) {
    // 0x1000005 becomes 5. The result is never negative and so can't match the -1 of an empty
    // slot.
    tag &= largest_message_tag;
    int place;
    if (!find_bank(tag, tag, &place)) return nullptr;
    mstg_bank *bank = banks[place];
    if (!bank->pool && !mstg_load_file_to_bank(bank)) {
        // Without its bank, the next lookup of the range ends at find_bank instead of trying the
        // file again.
        xar_remove(&banks, place, 1);
        free_bank(bank);
        return nullptr;
    }
    const wchar_t *text = nullptr;
    // An empty slot ends the search, because msg_add_string would have put the tag there.
    probe(*bank, tag, [&](const mstg_slot &slot) {
        if (slot.tag == tag) text = bank->pool + slot.offset;
        return slot.tag == tag || slot.tag == -1;
    });
    return text;
}

const wchar_t *mstg_lookup_tag_check(int tag) {
    const wchar_t *text = mstg_lookup_tag(tag);
    if (!text) mstg_warning("message tag %d not found", tag & largest_message_tag);
    return text;
}

mstg_bank *mstg_add_bank(int first, int last, const wchar_t *file_name, int type) {
    mstg_initialise();
    int place;
    if (first < 1 || last > largest_message_tag || last < first || find_bank(first, last, &place)) {
        mstg_warning("overlapping or malformed message file: %0ws", file_name);
        return nullptr;
    }
    if (xar_is_full(&banks)) {
        mstg_warning("too many message files: %0ws", file_name);
        return nullptr;
    }
    mstg_bank *bank = getmem_records<mstg_bank>();
    *bank = {first, last, mknewwstr(file_name), nullptr, nullptr, 0, 0, type};
    // place comes from find_bank above, so the banks must not change in between; inserting there
    // keeps them sorted.
    xar_insert(&banks, place, 1, &bank);
    return bank;
}

mstg_bank *mstg_add_file(const wchar_t *file_name, std::FILE *stream) {
    int first, last;
    const int type = mstg_get_file_type(file_name, stream, &first, &last);
    return type == mstg_invalid_file ? nullptr : mstg_add_bank(first, last, file_name, type);
}

int mstg_get_file_type(const wchar_t *file_name, std::FILE *stream, int *first, int *last) {
    // When neither reader accepts the file, first and last may be unset; callers look at the type
    // before they use them.
    if (read_compiled_file_range(stream, first, last)) return mstg_compiled_file;
    if (read_text_file_range(stream, first, last)) return mstg_text_file;
    mstg_warning("Unable to validate message file %ws", file_name);
    return mstg_invalid_file;
}

int mstg_load_file_to_bank(mstg_bank *bank) {
    if (!bank->file_name) return 0;
    KovFile file;
    if (!open_message_file(bank->file_name, mstg_message_srch_path(), &file)) return finish_loading(bank, false);
    const int is_loaded = mstg_load_file_to_bank_fp(bank, file.stream);
    vzo_close(&file);
    return is_loaded;
}

int mstg_load_file_to_bank_fp(mstg_bank *bank, std::FILE *stream) {
    return finish_loading(bank, load_file(stream, bank));
}

int msg_hash(int tag, int size) {
    if (size < 1) return 0;
    // Compiled files depend on each step, the wrapping at 32 bits and the signed division
    // included. Tag 5 in 10 slots: (5 + 20) * 5 * 2 = 250, divided by 10 is 25, which leaves place
    // 5. A product from 2^31 on turns negative, hence the correction below.
    const auto product = (static_cast<std::uint32_t>(tag) + 2u * size) * static_cast<std::uint32_t>(tag) * 2u;
    const int hash = static_cast<int>(product) / size % size;
    return hash < 0 ? hash + size : hash;
}

int msg_add_string(int tag, int offset, mstg_bank *bank) {
    int is_stored = 0;
    probe(*bank, tag, [&](mstg_slot &slot) {
        // A used slot ends the search only if it holds the same tag, so the first text of a tag
        // stays. 0 also comes back when no slot is empty.
        if (slot.tag != -1) return slot.tag == tag;
        slot = {tag, offset};
        is_stored = 1;
        return true;
    });
    return is_stored;
}
