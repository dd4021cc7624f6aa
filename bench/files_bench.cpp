/*
 * Times the library's process, file and message code against plain counterparts such as bare
 * pipes, snprintf, readdir and getline, or against the programs compress and gzip. Shared test
 * data is built on first use in function-local statics, and each namespace hands its pairs of
 * functions to compare or compare_processes. Those calls initialise namespace constants, so they
 * run while the program starts, in the order in which they stand. The partner check stands before
 * them, because a process started as a partner has to answer packets and end without reaching
 * them. Test directories carry the process number in their names and go away when their static
 * owners are destroyed.
 */
#include "base/memory_blocks.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "compare.h"
#include "files/channel/partner_process.h"
#include "files/compress/lzw_decoder.h"
#include "files/compress/lzw_encoder.h"
#include "files/messages/keyed_catalogue.h"
#include "files/messages/message_paths.h"
#include "files/messages/numbered_catalogue.h"
#include "files/messages/numbered_format.h"
#include "files/search/file_search.h"
#include "files/system/io.h"
#include "files/system/spawn.h"
#include "files/vzo/file_io.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/versions.h"
#include "files/vzu/vzu_handles.h"

#include <array>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <dirent.h>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <functional>
#include <random>
#include <sched.h>
#include <string>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>
#include <unordered_map>
#include <vector>

// 100,000 packets of the size of a help request, each of which comes back before the next one leaves.
namespace partner_channel {

constexpr int count = 100'000, size = 32;

// This program is its own partner: started as one, it sends packets back and gets no further.
bool serve_as_partner() {
    kov_process *parent;
    // Only a process in which this call reports ok becomes a partner. At any other result the
    // function returns false at once, and the start goes on to the benchmarks.
    if (kov_process_init(&parent) != kov_process_ok) return false;
    char packet[size];
    int length;
    while (kov_process_get(parent, packet, size, 1, &length) == kov_process_ok)
        kov_process_put(parent, packet, length, nullptr);
    // Ends the partner on the spot: it gets neither to the comparisons below nor to main, and runs
    // no exit handlers or destructors of static objects.
    _exit(0);
}
// What counts is the call, not the value. Objects of one source file are initialised in the order
// of their definitions, so this has to stand above the comparisons, or a partner would go through
// them before it answered.
[[maybe_unused]] const bool is_partner = serve_as_partner();

// Keeps this process and the partners that it starts on one processor: else the times tell where the scheduler put
// them.
class one_processor {
public:
    // Saves the mask in use for the destructor, then narrows it to the processor on which this
    // thread runs now. A child inherits the mask, so the object has to exist before a partner is
    // started.
    one_processor() {
        sched_getaffinity(0, sizeof usual, &usual);
        cpu_set_t here;
        CPU_ZERO(&here);
        CPU_SET(sched_getcpu(), &here);
        sched_setaffinity(0, sizeof here, &here);
    }
    ~one_processor() { sched_setaffinity(0, sizeof usual, &usual); }

private:
    cpu_set_t usual;
};

void over_channel(benchmark::State &state) {
    const one_processor together;
    const char *const program = "/proc/self/exe";
    kov_process *partner;
    kov_process_spawn(&partner, 1, &program);
    // The text has 25 characters; the initialiser fills the other 7 of the 32 bytes with zeros,
    // and the whole array is sent.
    char packet[size] = "!app!menu@pick!menu@pick!";
    for (auto _ : state)
        for (int i = 0; i < count; i++) {
            kov_process_put(partner, packet, size, nullptr);
            kov_process_get(partner, packet, size, 1, nullptr);
        }
    kov_process_free(partner);
}

void over_bare_pipes(benchmark::State &state) {
    const one_processor together;
    int there[2], back[2];
    if (!open_pipe(there) || !open_pipe(back)) std::abort();
    const pid_t partner = spawn([&] {
        // The child has inherited both ends. With its own copy of the writing end open, its read
        // would never see the end of the pipe, and the loop would go on waiting after the parent
        // had closed its copy.
        close(there[1]);
        char packet[size];
        while (read(there[0], packet, size) == size)
            if (write(back[1], packet, size) != size) return 1;
        return 0;
    });
    char packet[size] = "!app!menu@pick!menu@pick!";
    for (auto _ : state)
        for (int i = 0; i < count; i++)
            if (write(there[1], packet, size) != size || read(back[0], packet, size) != size) std::abort();
    // Closing there[1] makes the partner's read return 0 and so ends its loop. It has to come
    // before waitpid, or each process would wait for the other.
    for (const int end : {there[0], there[1], back[0], back[1]})
        close(end);
    waitpid(partner, nullptr, 0);
}

const int comparison =
    compare("100,000 packets to a partner and back", over_channel, "bare pipes", over_bare_pipes, 1.3);

} // namespace partner_channel

// 100 MB of text in memory, to .Z streams and back.
namespace compressed_streams {

// Few words make up most of a text, and most words are rare.
std::string make_text() {
    constexpr int vocabulary = 20'000;
    std::mt19937 random(1);
    std::vector<std::string> words(vocabulary);
    for (std::string &word : words)
        for (int length = 2 + random() % 8; length > 0; length--)
            word += static_cast<char>('a' + random() % 26);
    std::string text;
    // The last word may pass the mark, by 9 letters and 2 more characters at most. The text
    // therefore has no more than 100,000,010 bytes, which fits the int in compress_text.
    while (text.size() < 100'000'000) {
        const double chance = std::uniform_real_distribution(0.0, 1.0)(random);
        // An even chance in the exponent favours low indexes: 0 gives 1 and so index 0, while 0.5
        // gives 141.4 and so index 140. About half of the words thus come from the first 141 of
        // 20,000. The subtraction keeps the index within the vector.
        text += words[static_cast<std::size_t>(std::pow(vocabulary, chance)) - 1];
        text += random() % 12 ? " " : ".\n";
    }
    return text;
}

// A file in memory that other processes reach by its name.
std::string memory_file(const std::function<void(std::FILE *)> &fill) {
    // The descriptor stays open while the process runs, because it keeps the file alive and its
    // name valid. With MFD_CLOEXEC a started program does not inherit it and goes through the name
    // instead.
    const int fd = memfd_create("benchmark", MFD_CLOEXEC);
    // The name holds the process number and not self, because a shell that opened /proc/self/fd
    // would look among its own descriptors.
    const std::string name = "/proc/" + std::to_string(getpid()) + "/fd/" + std::to_string(fd);
    std::FILE *file = std::fopen(name.c_str(), "w");
    fill(file);
    std::fclose(file);
    return name;
}

const std::string &text() {
    static const std::string all = make_text();
    return all;
}
void compress_text(std::FILE *out) {
    compress_state *state = nullptr;
    compress_buffer_output(out, &state, text().data(), static_cast<int>(text().size()));
    if (!compress_done(out, &state)) std::abort();
}
const std::string &plain_file() {
    static const std::string name =
        memory_file([](std::FILE *file) { std::fwrite(text().data(), 1, text().size(), file); });
    return name;
}
const std::string &compressed_file() {
    static const std::string name = memory_file(compress_text);
    return name;
}

// The time includes the shell, which opens the files and starts the program. Any status but 0
// aborts, so that a failed command cannot pass for a fast one.
void run(benchmark::State &state, const std::string &command) {
    timed_everywhere(state, [&] {
        if (std::system(command.c_str()) != 0) std::abort();
    });
}

void compressed(benchmark::State &state) {
    std::FILE *out = std::fopen("/dev/null", "w");
    // Makes the text before the clock starts; otherwise the first timed call could include it.
    text();
    timed_everywhere(state, [&] { compress_text(out); });
    std::fclose(out);
}
void compressed_by_program(benchmark::State &state) {
    run(state, "compress -c <" + plain_file() + " >/dev/null");
}

void uncompressed(benchmark::State &state) {
    std::FILE *in = std::fopen(compressed_file().c_str(), "r"), *out = std::fopen("/dev/null", "w");
    timed_everywhere(state, [&] {
        // A pass leaves the stream at its end, so without this the next one would find nothing to
        // decode.
        std::rewind(in);
        if (!uncompress_fp(in, out)) std::abort();
    });
    std::fclose(in);
    std::fclose(out);
}
void uncompressed_by_program(benchmark::State &state) {
    run(state, "gzip -dc <" + compressed_file() + " >/dev/null");
}

const int comparisons[] = {
    compare_processes("100 MB of text to a .Z stream", compressed, "compress", compressed_by_program, 0.8),
    compare_processes("100 MB of text from a .Z stream", uncompressed, "gzip -dc", uncompressed_by_program, 0.8),
};

} // namespace compressed_streams

// Messages by their tag, and the catalogue that is asked by English texts. Their files lie in a directory of their own.
namespace message_catalogues {

class catalogue_directory {
public:
    catalogue_directory() {
        // The order counts: first the directory, then the files, then the search paths. Each
        // stream for a short file is a temporary that closes with its statement, so the files are
        // complete before the library is pointed at them.
        std::filesystem::create_directory(path);
        std::ofstream(path / "mstg.ndx") << "bench.msg 1 9\n";
        std::ofstream(path / "bench.msg") << "/*MESSAGE_INCLUDE 1 9 */\n/* MESSAGE_START */\n"
                                             "#define PAGES 1 /* The volume %0ws has %1d pages. */\n"
                                             "/* MESSAGE_END */\n";
        std::ofstream(path / "bench.ndx") << "bench.txt\n";
        write_keyed_messages();
        // CURRENT_DIR is made to stand for this directory and then named as the path for messages
        // and for indexes, so that later calls can use bare file names.
        kov_search_component_set(L"CURRENT_DIR", path.wstring().c_str());
        mstg_set_message_srch_path(L"CURRENT_DIR");
        mstg_set_message_index_path(L"CURRENT_DIR");
    }
    ~catalogue_directory() { std::filesystem::remove_all(path); }

    const std::filesystem::path path = std::filesystem::temp_directory_path() / ("bench." + std::to_string(getpid()));

private:
    void write_keyed_messages() const {
        constexpr const char *verbs[] = {"open", "close", "copy",  "print", "rename",
                                         "move", "read",  "merge", "check", "delete"};
        constexpr const char *things[] = {"drawing", "part", "assembly", "sheet", "table",
                                          "layer",   "view", "symbol",   "note",  "format"};
        constexpr const char *states[] = {"locked", "empty",   "damaged", "too large", "unknown",
                                          "in use", "missing", "hidden",  "too old",   "incomplete"};
        std::ofstream file(path / "bench.txt");
        // Four loops over ten words each give 10,000 records. Each has a first line that no other
        // record shares, a second line and an empty one. The first record begins: Cannot open the
        // drawing: its drawing %1w is locked.
        for (const char *verb : verbs)
            for (const char *thing : things)
                for (const char *part : things)
                    for (const char *state : states)
                        file << "Cannot " << verb << " the " << thing << ": its " << part << " %1w is " << state
                             << ".\nThe " << thing << " stays as it is, because the " << part << " %1w is " << state
                             << ".\n\n";
    }
};

const catalogue_directory &directory() {
    static const catalogue_directory made;
    return made;
}

void put_message(benchmark::State &state) {
    directory();
    wchar_t text[80];
    for (auto _ : state)
        benchmark::DoNotOptimize(ws_mstg_put(text, 1, L"Drawing Tools", 120));
}

void print_text(benchmark::State &state) {
    char text[80];
    for (auto _ : state) {
        std::snprintf(text, sizeof text, "The volume %s has %d pages.", "Drawing Tools", 120);
        benchmark::DoNotOptimize(text);
    }
}

void load_messages(benchmark::State &state) {
    directory();
    for (auto _ : state)
        msg_init(L"bench.ndx");
}

void read_file(benchmark::State &state) {
    const std::string name = directory().path / "bench.txt";
    for (auto _ : state) {
        std::FILE *file = std::fopen(name.c_str(), "r");
        std::string text(std::filesystem::file_size(name), '\0');
        benchmark::DoNotOptimize(std::fread(text.data(), 1, text.size(), file));
        std::fclose(file);
    }
}

// A catalogue of 80,000 numbered messages.
constexpr int first_tag = 100'000, numbered_messages = 80'000;

const std::string &numbered_file() {
    static const std::string name = [] {
        const std::string made = directory().path / "many.msg";
        std::ofstream file(made);
        // Both ends belong to the range: 100,000 to 179,999 are 80,000 tags, hence the 1 that is
        // taken off.
        file << "/*MESSAGE_INCLUDE " << first_tag << " " << first_tag + numbered_messages - 1 << " */\n"
             << "/* MESSAGE_START */\n";
        for (int k = 0; k < numbered_messages; k++)
            file << "#define MESSAGE_" << k << " " << first_tag + k << " /* The drawing has " << k << " sheets. */\n";
        file << "/* MESSAGE_END */\n";
        return made;
    }();
    return name;
}

mstg_bank load_numbered_file() {
    mstg_bank bank = {first_tag,     first_tag + numbered_messages - 1, mknewwstr(L"many.msg"), nullptr, nullptr, 0, 0,
                      mstg_text_file};
    std::FILE *file = std::fopen(numbered_file().c_str(), "r");
    if (!mstg_load_file_to_bank_fp(&bank, file)) std::abort();
    std::fclose(file);
    return bank;
}

void load_numbered(benchmark::State &state) {
    numbered_file();
    for (auto _ : state) {
        const mstg_bank bank = load_numbered_file();
        // Releasing belongs to the timed loop, since the map on the other side is also destroyed
        // within its loop.
        rlsmem(bank.slots);
        rlsmem(bank.pool);
    }
}
// The same messages, without regard to what else a file may hold.
std::unordered_map<int, std::wstring> read_numbered_file() {
    std::unordered_map<int, std::wstring> texts;
    std::ifstream file(numbered_file());
    for (std::string line; std::getline(file, line);) {
        int tag;
        // In the line of message 5 the opening mark is at 25 and the closing one at 53. The text
        // starts at 28 and has 53 - 25 - 3 = 25 characters: The drawing has 5 sheets.
        const std::size_t begin = line.find("/* "), end = line.find(" */");
        // Passes over the header and the two marker lines, which do not start with #define. It has
        // to come before substr, as such a line may lack the opening mark.
        if (std::sscanf(line.c_str(), "#define %*s %d", &tag) != 1 || end == line.npos) continue;
        texts.emplace(tag, to_wide(line.substr(begin + 3, end - begin - 3).c_str()));
    }
    return texts;
}

void load_into_map(benchmark::State &state) {
    numbered_file();
    for (auto _ : state)
        benchmark::DoNotOptimize(read_numbered_file());
}

template <class Look> void look_for_messages(benchmark::State &state, Look look) {
    // Both sides start from the same seed, so they are asked for the same tags in the same order.
    // The remainder keeps each tag from 100,000 to 179,999, where the file has a message for every
    // number.
    std::mt19937 random(1);
    for (auto _ : state)
        if (!look(first_tag + static_cast<int>(random() % numbered_messages))) state.SkipWithError("no message");
}
void look_up_numbered(benchmark::State &state) {
    numbered_file();
    static const mstg_bank *bank =
        mstg_add_bank(first_tag, first_tag + numbered_messages - 1, L"many.msg", mstg_text_file);
    // One look-up before the clock starts keeps out of the time whatever only the first one has to
    // do, and stops the program if the messages cannot be reached.
    if (!bank || !mstg_lookup_tag(first_tag)) std::abort();
    look_for_messages(state, [](int tag) { return mstg_lookup_tag(tag); });
}
void look_up_in_map(benchmark::State &state) {
    static const std::unordered_map<int, std::wstring> texts = read_numbered_file();
    // find always succeeds here, because look_for_messages draws only tags that the numbered file
    // defines.
    look_for_messages(state, [](int tag) { return texts.find(tag)->second.c_str(); });
}

const int comparisons[] = {
    compare("a message by its tag, with two arguments", put_message, "snprintf", print_text, 3),
    compare("loading 10,000 keyed messages", load_messages, "reading the file", read_file, 10),
    compare("loading 80,000 numbered messages", load_numbered, "getline, unordered_map", load_into_map, 1.5),
    compare("a message out of 80,000", look_up_numbered, "unordered_map", look_up_in_map, 1.5),
};

} // namespace message_catalogues

// Versions: what opening a file asks its directory.
namespace versions {

constexpr int files = 1000, versions_of_each = 10;

// Ten versions of each of a thousand files, as long as the program runs.
class crowded_directory {
public:
    crowded_directory() {
        std::filesystem::create_directory(path);
        for (int file = 0; file < files; file++) {
            const std::string name = path / ("part" + std::to_string(file) + ".prt");
            for (int version = 1; version <= versions_of_each; version++)
                std::ofstream(name + "." + std::to_string(version));
            // The name is parsed without a version, so a record stands for all ten and each call
            // chooses one. The order follows the numbers: records[500] is part500.prt.
            vzo_parse_to_kov_file(&records.emplace_back(), name.c_str());
        }
    }
    ~crowded_directory() { std::filesystem::remove_all(path); }

    void read() const {
        DIR *listing = opendir(path.c_str());
        while (const dirent *entry = readdir(listing))
            benchmark::DoNotOptimize(entry->d_name);
        closedir(listing);
    }

    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("versions." + std::to_string(getpid()));
    std::vector<KovFile> records;
};

const crowded_directory &directory() {
    static const crowded_directory crowded;
    return crowded;
}

// Somebody has just saved a file in it: both sides have to find that out.
template <class Work> void after_a_change(benchmark::State &state, Work work) {
    const std::string changed = directory().path / "changed";
    for (auto _ : state) {
        // Creating the file changes the directory. The braces matter: with parentheses this would
        // declare a new stream called changed and create nothing. Both sides pay alike for
        // creation and removal, as both are inside the time.
        std::ofstream{changed};
        work();
        std::filesystem::remove(changed);
    }
}

void look_up(benchmark::State &state) {
    after_a_change(state, [&state] {
        // One pass asks for all 1,000 records. The answer has to be 10, which takes a comparison
        // of versions as numbers: as text, 9 would come last.
        for (const KovFile &file : directory().records) {
            int version;
            if (vzo_get_file_vers(&file, vzo_highest_version, &version) != 0 || version != versions_of_each)
                state.SkipWithError("wrong version");
        }
    });
}
void read_once(benchmark::State &state) {
    after_a_change(state, [] { directory().read(); });
}

// The files that are made are removed again outside the time.
template <class Save> void save_repeatedly(benchmark::State &state, Save save) {
    // Removing the file makes version 10 the highest again before the next pass. Left in place,
    // saved versions would pile up, and read_and_create could not create its file a second time.
    for (auto _ : state) {
        const std::string name = save();
        state.PauseTiming();
        std::filesystem::remove(name);
        state.ResumeTiming();
    }
}

void save_version(benchmark::State &state) {
    save_repeatedly(state, [] {
        KovFile file = directory().records[500];
        if (vzo_fopen(&file, vzo_new_version, "w") != 0 || vzo_close(&file) != 0) std::abort();
        char name[vzo_name_room];
        vzo_get_full_name(&file, name);
        return std::string(name);
    });
}
void read_and_create(benchmark::State &state) {
    save_repeatedly(state, [] {
        // The least that a save needs: one pass over the directory, then the new file. The number
        // 11 is known beforehand because the highest is 10, and wx creates the file only where
        // none has that name.
        const std::string name = directory().path / "part500.prt.11";
        directory().read();
        std::fclose(std::fopen(name.c_str(), "wx"));
        return name;
    });
}

void open_highest(benchmark::State &state) {
    KovFile file = directory().records[500];
    for (auto _ : state)
        if (vzo_fopen(&file, vzo_highest_version, "r") != 0 || vzo_close(&file) != 0) std::abort();
}
void open_by_name(benchmark::State &state) {
    const std::string name = directory().path / "part500.prt.10";
    for (auto _ : state)
        std::fclose(std::fopen(name.c_str(), "r"));
}

// Within a tick of the clock after a change, 4 ms, nothing would show the next change: each look-up reads the directory
// again. Opening a file asks the system once more than fopen, for the time of the directory's last change.
const int comparisons[] = {
    compare("1,000 highest versions among 10,000 files", look_up, "one readdir pass", read_once, 5),
    compare("saving a new version among 10,000 files", save_version, "a readdir pass and fopen", read_and_create, 1.5),
    compare("opening the highest version", open_highest, "fopen", open_by_name, 2),
};

} // namespace versions

// A file that lies in the last of many directories.
namespace search_lists {

constexpr int directories = 1000;

class directory_tree {
public:
    directory_tree() {
        // One entry more than there are directories, all zero bytes at first. The last one stays
        // empty and marks the end, since no count is passed with the list.
        std::vector<std::array<char, sizeof(narrow_path)>> names(directories + 1);
        for (int k = 0; k < directories; k++) {
            paths.push_back(path / ("d" + std::to_string(k)));
            std::filesystem::create_directories(paths.back());
            std::ofstream(paths.back() + "/other.txt.1");
            // copy adds no terminator. Taking at most one byte less than the entry holds leaves a
            // zero byte at its end, even for a path that is cut.
            paths.back().copy(names[k].data(), names[k].size() - 1);
        }
        std::ofstream(paths.back() + "/wanted.txt.3");
        kov_search_init_srch_array(L"BENCH_DIRS", reinterpret_cast<const narrow_path *>(names.data()));
    }
    ~directory_tree() { std::filesystem::remove_all(path); }

    const std::filesystem::path path = std::filesystem::temp_directory_path() / ("search." + std::to_string(getpid()));
    std::vector<std::string> paths;
};

const directory_tree &tree() {
    static const directory_tree made;
    return made;
}

void search(benchmark::State &state) {
    tree();
    for (auto _ : state) {
        wide_path found;
        if (!kov_perform_search(L"wanted.txt", nullptr, "BENCH_DIRS", found)) state.SkipWithError("not found");
    }
}
// This side knows the version already and tries one exact name in each directory; 999 of the 1,000
// calls find no such file.
void ask_for_each(benchmark::State &state) {
    for (auto _ : state)
        for (const std::string &path : tree().paths)
            benchmark::DoNotOptimize(access((path + "/wanted.txt.3").c_str(), R_OK));
}

const int comparison = compare("a file in the last of 1,000 directories", search, "access in each", ask_for_each, 2.5);

} // namespace search_lists

// 100 MB of text, line by line.
namespace lines {

const char *file_name() {
    return compressed_streams::plain_file().c_str();
}

template <class Open> void read_records(benchmark::State &state, Open open_file) {
    for (auto _ : state) {
        KovFile file;
        std::strcpy(file.path, "");
        open_file(&file);
        // A word adds at most ten bytes, nine letters and a space, so it would take about 2,000
        // words without a full stop to fill this. The text has one after every twelfth word on
        // average.
        char line[20'000];
        while (vzo_fgets(&file, sizeof line, nullptr, line) == 0)
            benchmark::DoNotOptimize(line);
        vzo_close(&file);
    }
}

KovFile record() {
    KovFile file;
    if (vzo_parse_to_kov_file(&file, file_name()) != 0) std::abort();
    return file;
}

void from_stream(benchmark::State &state) {
    read_records(state, [](KovFile *file) {
        *file = record();
        vzo_fopen(file, vzo_own_version, "r");
    });
}
void from_descriptor(benchmark::State &state) {
    read_records(state, [](KovFile *file) {
        *file = record();
        vzo_open(file, vzo_own_version, O_RDONLY, 0);
    });
}
void with_encoding(benchmark::State &state) {
    read_records(state, [](KovFile *file) {
        *file = record();
        vzo_fopen(file, vzo_own_version, "r");
        // Set after the file is opened and before the first line is read, so that it applies to
        // all of them. The text has only small letters, spaces, full stops and line ends, so no
        // multi-byte character is converted.
        vzo_put_encode(file, 3);
    });
}
void from_handle(benchmark::State &state) {
    for (auto _ : state) {
        vzu_handle *file;
        if (vzu_fopen(file_name(), vzu_open_read, vzu_text, 0x10000, &file) != vzu_success) std::abort();
        char line[20'000];
        while (vzu_fgets(file, line, sizeof line) == vzu_success)
            benchmark::DoNotOptimize(line);
        vzu_fclose(&file);
    }
}
void with_getline(benchmark::State &state) {
    // getline enlarges the buffer when a line needs it and keeps it for the next one, so all
    // passes share it and it is freed once.
    char *line = nullptr;
    std::size_t room = 0;
    for (auto _ : state) {
        std::FILE *file = std::fopen(file_name(), "r");
        while (getline(&line, &room, file) > 0)
            benchmark::DoNotOptimize(line);
        std::fclose(file);
    }
    std::free(line);
}

const int comparisons[] = {
    compare("lines of a record's stream", from_stream, "getline", with_getline, 1.5),
    compare("lines of a record's descriptor", from_descriptor, "getline", with_getline, 1.5),
    compare("lines in Shift-JIS", with_encoding, "getline", with_getline, 2), // which converts nothing
    compare("lines of a handle", from_handle, "getline", with_getline, 1.5),
};

} // namespace lines
