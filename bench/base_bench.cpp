/*
 * Times the base library's routines for text, names, tables, sorting, memory and arrays against
 * the C or C++ library's means for the same work. The two sides of a pair mostly share a template
 * that holds the timed loop and differ in the call they hand to it, so both get the same input in
 * the same order. The compare calls initialise namespace constants, so the pairs are registered
 * before main starts. Tables, keys and texts are prepared ahead of the timed loop, whose body
 * should hold little but the work compared.
 */
#include "base/base.h"
#include "compare.h"

#include <clocale>
#include <cstdio>
#include <cstdlib>
#include <fnmatch.h>
#include <random>
#include <string>
#include <strings.h>
#include <unordered_map>
#include <vector>

// Text: what menus, messages and trails are made of.
namespace text {

// The arguments give "assembly: 12 of 340 pages (3.53 %), mark x", 42 characters, well inside the
// 200 of the buffer. kov_sprintf gets no size, so a longer text here needs a look at the buffer
// too.
void formatted(benchmark::State &state) {
    char line[200];
    for (auto _ : state)
        benchmark::DoNotOptimize(
            kov_sprintf(line, "%s: %d of %u pages (%.2f %%), mark %c", "assembly", 12, 340u, 3.53, 'x'));
}
void library_formatted(benchmark::State &state) {
    char line[200];
    for (auto _ : state)
        benchmark::DoNotOptimize(
            std::snprintf(line, sizeof line, "%s: %d of %u pages (%.2f %%), mark %c", "assembly", 12, 340u, 3.53, 'x'));
}

// Both codecs work in the same locale. Texts go to wide characters and back.
template <class Widen, class Narrow>
void round_trip(benchmark::State &state, const char *text, Widen widen, Narrow narrow) {
    // mbstowcs and wcstombs follow LC_CTYPE, and a program starts in the "C" locale, where the
    // German and Japanese texts wouldn't be read as UTF-8. codec_refresh comes after the change of
    // locale, ahead of the first conversion.
    std::setlocale(LC_CTYPE, "C.UTF-8");
    codec_refresh();
    wchar_t wide[200];
    // Three bytes for each of the 200 wide characters. The Japanese text needs that ratio: its 27
    // characters take 81 bytes. The library calls get the same 200 and 600 as their limits.
    char back[600];
    for (auto _ : state) {
        benchmark::DoNotOptimize(widen(wide, text));
        // Reads what the line above has just written, so the two conversions can't change places.
        benchmark::DoNotOptimize(narrow(back, wide));
    }
}
// The text is a template argument because a work_function takes nothing but the state. It is bound
// by reference, which requires an array with static storage, such as the constants below.
template <const auto &text> void converted(benchmark::State &state) {
    round_trip(
        state, text, [](wchar_t *wide, const char *src) { return strtows(wide, src); },
        [](char *back, const wchar_t *src) { return wstostr(back, src); });
}
template <const auto &text> void library_converted(benchmark::State &state) {
    round_trip(
        state, text, [](wchar_t *wide, const char *src) { return std::mbstowcs(wide, src, 200); },
        [](char *back, const wchar_t *src) { return std::wcstombs(back, src, 600); });
}

constexpr char ascii[] = "The selected component is shown in the main window.";
constexpr char german[] = "Die gewählte Baugruppe läßt sich für die Übersicht öffnen.";
constexpr char japanese[] = "選択したコンポーネントをメインウィンドウに表示します。";

const int comparisons[] = {
    compare("kov_sprintf, five mixed arguments", formatted, "snprintf", library_formatted, 1.5),
    compare("ASCII to wide and back", converted<ascii>, "mbstowcs, wcstombs", library_converted<ascii>, 1.0),
    compare("German UTF-8 to wide and back", converted<german>, "mbstowcs, wcstombs", library_converted<german>, 1.0),
    compare("Japanese UTF-8 to wide and back", converted<japanese>, "mbstowcs, wcstombs", library_converted<japanese>,
            1.0),
};

} // namespace text

// Names of files, components and functions.
namespace names {

constexpr const char *files[] = {"assembly_of_the_front_axle.part.12", "Chapter_07_Preparing_the_drawing.html",
                                 "index.dat", "a_rather_long_name_without_any_extension"};
// Seven of the 16 pairs with the files match: one for the first pattern, one for the second, all
// four names for "*", and index.dat for the last.
constexpr const char *patterns[] = {"*.part.*", "[A-C]*draw*.html", "*", "?ndex.dat"};

// One iteration does 4 x 4 = 16 calls. The parameter is a reference to an array of exactly four
// names, so a list of another length doesn't compile.
template <class Work> void each_pair(benchmark::State &state, const char *const (&left)[4], Work work) {
    for (auto _ : state)
        for (const char *a : left)
            for (const char *b : files)
                benchmark::DoNotOptimize(work(a, b));
}

// The files are compared with themselves: four pairs are equal and are read to their end, while
// the others differ in the first or second character.
void compared(benchmark::State &state) {
    each_pair(state, files, [](const char *a, const char *b) { return u_strcmp(a, b); });
}
void library_compared(benchmark::State &state) {
    each_pair(state, files, [](const char *a, const char *b) { return strcasecmp(a, b); });
}

void matched(benchmark::State &state) {
    each_pair(state, patterns, [](const char *a, const char *b) { return kov_glob_match_ascii(a, b, 1); });
}
// The pattern comes first for both functions. FNM_PERIOD makes a leading period match only a
// period in the pattern; no name in files starts with one, so it decides nothing here.
void library_matched(benchmark::State &state) {
    each_pair(state, patterns, [](const char *a, const char *b) { return fnmatch(a, b, FNM_PERIOD); });
}

const int comparisons[] = {
    compare("names without regard to case", compared, "strcasecmp", library_compared, 3.0),
    compare("names against patterns", matched, "fnmatch", library_matched, 1.0),
};

} // namespace names

// Finding names in tables, as the search for files does.
namespace tables {

constexpr int keys = 100000;

// Gives "KOV_DIRECTORY_21" for 3. The factor 7 leaves gaps between the numbers and keeps the keys
// distinct.
std::string key_of(int i) {
    return "KOV_DIRECTORY_" + std::to_string(i * 7);
}

template <class Find> void find_all(benchmark::State &state, Find find) {
    std::vector<std::string> wanted;
    // Looks the keys up in another order than they were inserted. 7919 shares no factor with
    // 100,000, so each key still comes exactly once: 0, 7919, 15838, and for i = 13 the remainder
    // 2947. The strings are made here to keep their construction out of the timed loop.
    for (int i = 0; i < keys; i++)
        wanted.push_back(key_of(static_cast<int>(i * 7919LL % keys)));
    for (auto _ : state)
        for (const std::string &key : wanted)
            benchmark::DoNotOptimize(find(key));
}

void ours(benchmark::State &state) {
    hash_table *table = hash_initialize(sizeof(int), 256, hash_narrow_key, nullptr, 32, 0);
    for (int i = 0; i < keys; i++)
        hash_access_item(table, key_of(i).c_str(), hash_narrow_key, 0, hash_create);
    // Looks up with hash_find the keys that the loop above entered with hash_create, so the table
    // is complete before timing starts.
    find_all(state, [table](const std::string &key) {
        return hash_access_item(table, key.c_str(), hash_narrow_key, 0, hash_find);
    });
    hash_remove_table(table);
}

void library(benchmark::State &state) {
    std::unordered_map<std::string, int> table;
    for (int i = 0; i < keys; i++)
        table[key_of(i)] = i;
    // The result of find is used without a test for end(), which holds because find_all asks just
    // for keys made by key_of from the same range.
    find_all(state, [&table](const std::string &key) { return &table.find(key)->second; });
}

// Functions by the names that stand in the program's text.
constexpr int functions = 1000;

// The names are built once, at the first call, and the vector isn't changed afterwards, so the
// returned pointers stay valid until the program ends. The index must lie from 0 to 999; it isn't
// checked.
const char *function_name(int i) {
    static const std::vector<std::string> names = [] {
        std::vector<std::string> all;
        for (int k = 0; k < functions; k++)
            all.push_back("lumidex_function_" + std::to_string(k));
        return all;
    }();
    return names[i].c_str();
}

// 7 and 1000 share no factor, so each name is asked for once per iteration, in steps of seven: i =
// 142 gives 994 and i = 143 gives 1.
template <class Find> void find_functions(benchmark::State &state, Find find) {
    for (auto _ : state)
        for (int i = 0; i < functions; i++)
            benchmark::DoNotOptimize(find(function_name(i * 7 % functions)));
}

// The bindings are made ahead of the loop. A further run of the benchmark binds the same names to
// the same function again.
void bound_functions(benchmark::State &state) {
    for (int i = 0; i < functions; i++)
        kov_rebind(function_name(i), kov_call_default_func);
    find_functions(state, kov_call);
}
void mapped_functions(benchmark::State &state) {
    std::unordered_map<std::string, bound_function> table;
    for (int i = 0; i < functions; i++)
        table[function_name(i)] = kov_call_default_func;
    // The map's key is a std::string, so find has to make one from the bare name at each lookup;
    // that cost belongs to the peer's time.
    find_functions(state, [&table](const char *name) { return table.find(name)->second; });
}

const int comparisons[] = {
    compare("find a string among 100,000", ours, "std::unordered_map", library, 1.0),
    compare("a function out of 1,000 by its name", bound_functions, "std::unordered_map", mapped_functions, 2),
};

} // namespace tables

// Sorting records through a compare function that is known only at run time.
namespace sorting {

struct record {
    int key;
    char name[28];
};

// Two comparisons instead of a subtraction, which could overflow for keys far apart. For 3 and 5
// it gives 0 - 1 = -1, for equal keys 0.
int by_key(const void *a, const void *b) {
    const int left = static_cast<const record *>(a)->key, right = static_cast<const record *>(b)->key;
    return (left > right) - (left < right);
}

using compare_records = int (*)(const void *a, const void *b);

template <class Sort> void sort_all(benchmark::State &state, Sort sort) {
    // The fixed seed gives both sorts the same million keys. The generator's values stay below
    // 2^31 - 1, so they fit the int key.
    std::minstd_rand random(7);
    std::vector<record> records(1000000);
    for (record &r : records)
        r.key = static_cast<int>(random());
    compare_records compare = by_key;
    // Makes the compiler treat the pointer as unknown. Otherwise it could see that it is by_key
    // and build the comparison into the sort.
    benchmark::DoNotOptimize(compare);
    for (auto _ : state) {
        // The sort works in place, so each iteration needs a fresh unsorted copy; without it the
        // second one would sort sorted records. Copying 32 MB isn't part of the work, hence the
        // pause.
        state.PauseTiming();
        std::vector<record> sorted = records;
        state.ResumeTiming();
        sort(sorted, compare);
        benchmark::DoNotOptimize(sorted.data());
    }
}

void ours(benchmark::State &state) {
    sort_all(state, [](std::vector<record> &records, compare_records compare) {
        sort_objects(static_cast<int>(records.size()), compare, records.data(), sizeof(record));
    });
}
void library(benchmark::State &state) {
    sort_all(state, [](std::vector<record> &records, compare_records compare) {
        std::qsort(records.data(), records.size(), sizeof(record), compare);
    });
}

const int compared = compare("sort a million records", ours, "qsort", library, 0.8);

} // namespace sorting

// Memory: many live blocks of mixed sizes, released in another order than they were taken.
namespace memory {

template <class Take, class Release> void churn(benchmark::State &state, Take take, Release release) {
    constexpr int live = 256;
    void *blocks[live];
    for (auto _ : state) {
        // The sizes run 16, 32, up to 256 and start over at i = 16, so there are 16 live blocks of
        // each size.
        for (int i = 0; i < live; i++)
            benchmark::DoNotOptimize(blocks[i] = take(16 + i % 16 * 16));
        // 7 and 256 share no factor, so each block is released exactly once: 0, 7, up to 252, then
        // 3. A number of live blocks divisible by 7 would release some twice and others not at
        // all.
        for (int i = 0; i < live; i++)
            release(blocks[i * 7 % live]);
    }
}

void blocks(benchmark::State &state) {
    churn(state, getmem, rlsmem);
}
void library_blocks(benchmark::State &state) {
    churn(
        state, [](int n) { return std::calloc(1, n); }, std::free);
}

constexpr int slot_size = 48;

// A pool gives its last page back when it is empty. One slot that stays keeps the page.
template <bool is_emptied> void slots(benchmark::State &state) {
    const int pool = create_mem_pool("benchmark", slot_size);
    // This slot isn't among the blocks of churn, so it stays taken through the whole loop.
    // free_all_pool disposes of it at the end.
    if (!is_emptied) getmem_pool(pool);
    // Slots have one size, so the size that churn asks for is ignored, here and on the library's
    // side.
    churn(
        state, [pool](int) { return getmem_pool(pool); }, rlsmem);
    free_all_pool(pool);
}
void library_slots(benchmark::State &state) {
    churn(
        state, [](int) { return std::calloc(1, slot_size); }, std::free);
}

const int comparisons[] = {
    compare("getmem and rlsmem, 16 to 256 bytes", blocks, "calloc and free", library_blocks, 1.5),
    compare("pool slots of 48 bytes", slots<false>, "calloc and free", library_slots, 1),
    compare("pool slots, until the pool is empty", slots<true>, "calloc and free", library_slots, 1.5),
};

} // namespace memory

// Appending one element at a time.
namespace arrays {

constexpr int many = 10'000'000, few = 300'000; // one growable array holds 307,192

void chunked(benchmark::State &state) {
    for (auto _ : state) {
        // The array is made and freed within the iteration, so its growth from nothing and its
        // release count, as they do for the vector.
        int **array = har_alloc<int>(1000);
        for (int i = 0; i < many; i++)
            har_append(&array, 1, &i);
        har_free(&array);
    }
}

void growable(benchmark::State &state) {
    for (auto _ : state) {
        int *array = xar_alloc<int>(0, 1000);
        for (int i = 0; i < few; i++)
            xar_append(&array, 1, &i);
        xar_free(&array);
    }
}

template <int count> void vector(benchmark::State &state) {
    for (auto _ : state) {
        std::vector<int> array;
        for (int i = 0; i < count; i++)
            array.push_back(i);
        benchmark::DoNotOptimize(array.data());
    }
}

template <class Get> void add_up(benchmark::State &state, Get get) {
    for (auto _ : state) {
        // Summing gives each element read a use, and DoNotOptimize keeps the sum, so the compiler
        // can't drop the loop.
        std::int64_t sum = 0;
        for (int i = 0; i < few; i++) {
            benchmark::ClobberMemory(); // each element is reached anew
            sum += get(i);
        }
        benchmark::DoNotOptimize(sum);
    }
}

void reach_chunked(benchmark::State &state) {
    int **array = har_alloc<int>(1000);
    // One call appends all 300,000 elements before the timed loop, so that add_up measures access
    // alone.
    har_append(&array, few, nullptr);
    add_up(state, [&array](int i) { return *har_access(&array, i); });
    har_free(&array);
}
void reach_vector(benchmark::State &state) {
    const std::vector<int> array(few);
    add_up(state, [&array](int i) { return array[i]; });
}

const int comparisons[] = {
    compare("reaching elements of a chunked array", reach_chunked, "std::vector", reach_vector, 2.5),
    compare("appending 10 million ints to a chunked array", chunked, "std::vector", vector<many>, 1.5),
    compare("appending 300,000 ints to a growable array", growable, "std::vector", vector<few>, 1.5),
};

} // namespace arrays
