#include "files/compress/lzw_decoder.h"
#include "files/compress/lzw_encoder.h"

#include "support/captured_output.h"
#include "support/temporary_directory.h"

#include <cstdlib>
#include <random>

namespace {

std::string compressed(const std::string &text, std::size_t chunk = 1 << 20) {
    char *bytes = nullptr;
    std::size_t length = 0;
    std::FILE *out = open_memstream(&bytes, &length);
    compress_state *state = nullptr;
    std::size_t done = 0;
    do {
        const std::size_t count = std::min(chunk, text.size() - done);
        EXPECT_EQ(compress_buffer_output(out, &state, text.data() + done, static_cast<int>(count)), 1);
        done += count;
    } while (done < text.size());
    EXPECT_EQ(compress_done(out, &state), 1);
    EXPECT_EQ(state, nullptr);
    std::fclose(out);
    const std::string stream(bytes, length);
    std::free(bytes);
    return stream;
}

struct outcome {
    int result;
    std::string text;
};
outcome uncompressed(std::string stream) {
    char *bytes = nullptr;
    std::size_t length = 0;
    std::FILE *in = fmemopen(stream.data(), stream.size(), "r"), *out = open_memstream(&bytes, &length);
    const int result = uncompress_fp(in, out);
    std::fclose(in);
    std::fclose(out);
    const std::string text(bytes, length);
    std::free(bytes);
    return {result, text};
}

// Words that repeat, so that strings grow long and all codes are taken, and then other words, so that they wear out.
std::string long_text(std::size_t size) {
    std::mt19937 random(1);
    std::string text;
    while (text.size() < size) {
        const unsigned vocabulary = text.size() / 700000 + 1;
        text += "word" + std::to_string(vocabulary * 1000 + random() % 900) + (random() % 12 ? " " : ".\n");
    }
    return text;
}

std::string noise(std::size_t size) {
    std::mt19937 random(2);
    std::string bytes(size, '\0');
    for (char &byte : bytes)
        byte = static_cast<char>(random());
    return bytes;
}

} // namespace

TEST(LzwStreams, LookLikeThis) {
    EXPECT_EQ(compressed("abc"), "\x1F\x9D\x90\x61\xC4\x8C\x01");
    EXPECT_EQ(compressed(""), "\x1F\x9D\x90");
}

TEST(LzwStreams, OtherProgramsReadThemAndWeReadTheirs) {
    temporary_directory dir;
    for (const std::string &text : {std::string("a"), std::string(300000, 'x'), long_text(4000000), noise(400000)}) {
        const std::string stream = compressed(text);
        EXPECT_EQ(compressed(text, 997), stream);
        EXPECT_TRUE(uncompressed(stream).text == text);

        write_file("text", text);
        write_file("ours.Z", stream);
        ASSERT_EQ(std::system("gzip -dc <ours.Z >back"), 0);
        EXPECT_TRUE(read_file("back") == text);

        for (const char *options : {"-b 16", "-b 12", "-b 10"}) {
            // It answers 2 when the text gets no smaller.
            ASSERT_NE(std::system(("compress " + std::string(options) + " -c <text >theirs.Z").c_str()), 127 << 8);
            const outcome theirs = uncompressed(read_file("theirs.Z"));
            EXPECT_EQ(theirs.result, 1);
            EXPECT_TRUE(theirs.text == text) << options;
        }
    }
}

// The string of a code then has more than 14000 bytes.
TEST(LzwStreams, HoldRunsOfAnyLength) {
    const std::string run(100000000, '\0');
    EXPECT_TRUE(uncompressed(compressed(run)).text == run);
}

TEST(LzwStreams, MayFollowPlainText) {
    const std::string stream = compressed("the body");
    for (const std::string &plain : {std::string("#Kov/header\n"), std::string(0xFFFF, 'x'), std::string("\x1F\x1F")}) {
        EXPECT_EQ(uncompressed(plain + stream).result, 1);
        EXPECT_TRUE(uncompressed(plain + stream).text == plain + "the body");
        EXPECT_EQ(uncompressed(plain).result, 1);
        EXPECT_TRUE(uncompressed(plain).text == plain);
    }
    EXPECT_EQ(uncompressed("").result, 1);
    EXPECT_EQ(uncompressed(stream.substr(0, 3)).result, 1); // nothing, compressed
}

TEST(LzwStreams, DamageIsNoticed) {
    using namespace std::string_literals;
    const std::string corrupt = "The compressed file is corrupt and can not be retrieved.\n";
    struct {
        const char *what;
        std::string stream, message;
    } const cases[] = {
        {"no flags", "\x1F\x9D"s, ""},
        {"codes of 17 bits", "\x1F\x9D\x91\x61\xC4\x8C\x01"s, ""},
        {"half a code", "\x1F\x9D\x90\x61"s, corrupt},
        {"begins with a string", "\x1F\x9D\x90\x01\x01"s, corrupt},
        {"a code that no string has yet", "\x1F\x9D\x90\x61\x04\x06"s, corrupt},
        {"cut off", compressed(noise(100000)).substr(0, 0x10000), corrupt},
    };
    for (const auto &c : cases)
        EXPECT_EQ(printed_by([&] { EXPECT_EQ(uncompressed(c.stream).result, 0) << c.what; }), c.message) << c.what;
}

TEST(LzwStreams, NoDamageGoesFurtherThanTheStream) {
    std::mt19937 random(3);
    const std::string streams[] = {compressed(long_text(30000)), compressed(std::string(200000, 'x')),
                                   "\x1F\x9D\x0C" + noise(3000), "\x1F\x9D\x90" + noise(3000)};
    printed_by([&] {
        for (int round = 0; round < 4000; round++) {
            std::string stream = streams[round % std::size(streams)];
            for (int changes = random() % 8; changes >= 0; changes--)
                stream[2 + random() % (stream.size() - 2)] = static_cast<char>(random());
            stream.resize(stream.size() - random() % 20);
            const outcome damaged = uncompressed(stream);
            EXPECT_TRUE(damaged.result == 0 || damaged.result == 1);
        }
    });
}

TEST(LzwStreams, SeveralAreWrittenAtOnce) {
    const std::string texts[] = {long_text(200000), noise(200000)};
    std::FILE *files[] = {std::tmpfile(), std::tmpfile()};
    compress_state *states[2] = {};
    for (int done = 0; done < 200000; done += 1000)
        for (int k : {0, 1})
            EXPECT_EQ(compress_buffer_output(files[k], &states[k], texts[k].data() + done, 1000), 1);
    for (int k : {0, 1}) {
        EXPECT_EQ(compress_done(files[k], &states[k]), 1);
        EXPECT_EQ(compress_done(files[k], &states[k]), 0);
        std::string stream(static_cast<std::size_t>(std::ftell(files[k])), '\0');
        std::rewind(files[k]);
        EXPECT_EQ(std::fread(stream.data(), 1, stream.size(), files[k]), stream.size());
        EXPECT_TRUE(uncompressed(stream).text.starts_with(texts[k].substr(0, 200000)));
        std::fclose(files[k]);
    }
}

TEST(LzwStreams, AFullDiskIsAFailure) {
    const std::string text = noise(200000), stream = compressed(text);
    for (const int length : {10, 200000}) {
        std::FILE *full = std::fopen("/dev/full", "w");
        compress_state *state = nullptr;
        EXPECT_EQ(compress_buffer_output(full, &state, text.data(), length), length == 10);
        EXPECT_EQ(compress_done(full, &state), 0);
        EXPECT_EQ(state, nullptr);
        std::fclose(full);
    }
    for (const std::string &input : {stream, text, std::string("short")}) {
        std::FILE *full = std::fopen("/dev/full", "w"),
                  *in = fmemopen(const_cast<char *>(input.data()), input.size(), "r");
        EXPECT_EQ(uncompress_fp(in, full), 0);
        std::fclose(in);
        std::fclose(full);
    }
}
