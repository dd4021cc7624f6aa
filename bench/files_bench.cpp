#include "compare.h"
#include "files/channel/partner_process.h"
#include "files/compress/lzw_decoder.h"
#include "files/compress/lzw_encoder.h"
#include "files/messages/keyed_catalogue.h"
#include "files/messages/message_paths.h"
#include "files/messages/numbered_format.h"
#include "files/system/io.h"
#include "files/system/spawn.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/versions.h"

#include <chrono>
#include <cmath>
#include <cstdlib>
#include <dirent.h>
#include <filesystem>
#include <fstream>
#include <functional>
#include <random>
#include <sched.h>
#include <string>
#include <sys/mman.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <vector>

// 100,000 packets of the size of a help request, each of which comes back before the next one leaves.
namespace partner_channel {

constexpr int count = 100'000, size = 32;

// This program is its own partner: started as one, it sends packets back and gets no further.
bool serve_as_partner() {
    kov_process *parent;
    if (kov_process_init(&parent) != kov_process_ok) return false;
    char packet[size];
    int length;
    while (kov_process_get(parent, packet, size, 1, &length) == kov_process_ok)
        kov_process_put(parent, packet, length, nullptr);
    _exit(0);
}
[[maybe_unused]] const bool is_partner = serve_as_partner();

// Keeps this process and the partners that it starts on one processor: else the times tell where the scheduler put
// them.
class one_processor {
public:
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
    while (text.size() < 100'000'000) {
        const double chance = std::uniform_real_distribution(0.0, 1.0)(random);
        text += words[static_cast<std::size_t>(std::pow(vocabulary, chance)) - 1];
        text += random() % 12 ? " " : ".\n";
    }
    return text;
}

// A file in memory that other processes reach by its name.
std::string memory_file(const std::function<void(std::FILE *)> &fill) {
    const int fd = memfd_create("benchmark", MFD_CLOEXEC);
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

void run(benchmark::State &state, const std::string &command) {
    timed_everywhere(state, [&] {
        if (std::system(command.c_str()) != 0) std::abort();
    });
}

void compressed(benchmark::State &state) {
    std::FILE *out = std::fopen("/dev/null", "w");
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
        std::filesystem::create_directory(path);
        std::ofstream(path / "mstg.ndx") << "bench.msg 1 9\n";
        std::ofstream(path / "bench.msg") << "/*MESSAGE_INCLUDE 1 9 */\n/* MESSAGE_START */\n"
                                             "#define PAGES 1 /* The volume %0ws has %1d pages. */\n"
                                             "/* MESSAGE_END */\n";
        std::ofstream(path / "bench.ndx") << "bench.txt\n";
        write_keyed_messages();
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

const int comparisons[] = {
    compare("a message by its tag, with two arguments", put_message, "snprintf", print_text, 3),
    compare("loading 10,000 keyed messages", load_messages, "reading the file", read_file, 10),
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
            vzo_parse_to_kov_file(&records.emplace_back(), name.c_str());
        }
    }
    ~crowded_directory() { std::filesystem::remove_all(path); }

    // So that the next look-up has to read it again.
    void change() const {
        std::ofstream(path / "changed");
        std::filesystem::remove(path / "changed");
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }

    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("versions." + std::to_string(getpid()));
    std::vector<KovFile> records;
};

const crowded_directory &directory() {
    static const crowded_directory crowded;
    return crowded;
}

// Both begin with a directory that has just changed, and with nothing of it in the processor's caches.
template <class Work> void after_a_change(benchmark::State &state, Work work) {
    for (auto _ : state) {
        state.PauseTiming();
        directory().change();
        state.ResumeTiming();
        work();
    }
}

void look_up(benchmark::State &state) {
    after_a_change(state, [&state] {
        for (const KovFile &file : directory().records) {
            int version;
            if (vzo_get_file_vers(&file, vzo_highest_version, &version) != 0 || version != versions_of_each)
                state.SkipWithError("wrong version");
        }
    });
}
void read_once(benchmark::State &state) {
    after_a_change(state, [] {
        DIR *listing = opendir(directory().path.c_str());
        while (const dirent *entry = readdir(listing))
            benchmark::DoNotOptimize(entry->d_name);
        closedir(listing);
    });
}

const int comparison = compare("1,000 highest versions among 10,000 files", look_up, "one readdir pass", read_once, 2);

} // namespace versions
