/*
 * Times writing and reading a large survey through the record functions of the data file library
 * against nlohmann-json. The tables of dd_entry describe the structures to the library, while the
 * JSON side names each field in code. made builds one survey that the writers share. Each reader
 * first has its file written, then builds a new survey per iteration, which release frees outside
 * the timing. The two files lie in the temporary directory and are removed at exit.
 */
#include "compare.h"
#include "datafile/datafile.h"

#include "base/chunked_array.h"
#include "base/growable_array.h"
#include "base/memory_blocks.h"

#include <nlohmann/json.hpp>

#include <cstddef>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <random>

// 100 MB of records: 570,000 measured points with their samples.
namespace records {

constexpr int count = 570'000, sample_count = 4;

struct point {
    char name[16];
    int number;
    double place[3];
    double error;
    double *samples; // an xarray
};
struct survey {
    point **points; // a har
};

// Each entry ties a name to a kind and an offset in point. Its dimensions repeat those of the
// structure, 16 characters and 3 doubles, so a change to a member has to be made here too, and in
// the two JSON functions.
dd_entry point_fields[] = {
    {.name = "name", .flags = dd_string, .dimensions = {16}, .offset = offsetof(point, name)},
    {.name = "number", .flags = dd_integer, .offset = offsetof(point, number)},
    {.name = "place", .flags = dd_double | dd_fixed, .dimensions = {3}, .offset = offsetof(point, place)},
    {.name = "error", .flags = dd_double, .offset = offsetof(point, error)},
    {.name = "samples", .flags = dd_double | dd_growable, .offset = offsetof(point, samples)},
};
// The 1000 is the same number that har_alloc gets wherever a survey is made by hand.
dd_entry survey_fields[] = {{.name = "points",
                             .flags = dd_chunked,
                             .dimensions = {1000},
                             .size = sizeof(point),
                             .sub_table = point_fields,
                             .sub_count = std::size(point_fields),
                             .offset = offsetof(survey, points)}};
// Described as a pointer to a survey: writing passes a survey *, and reading passes the address of
// one.
dd_entry survey_record = {
    .name = "Survey", .flags = dd_pointer, .size = sizeof(survey), .sub_table = survey_fields, .sub_count = 1};

// The samples go first, because they are reached through the points that har_free takes away.
void release(survey *all) {
    for (std::ptrdiff_t i = 0; i < har_total(&all->points); i++)
        xar_free(&har_access(&all->points, i)->samples);
    har_free(&all->points);
}

survey *made() {
    static survey all = [] {
        survey made = {har_alloc<point>(1000)};
        // A fixed seed, so the same numbers are written in each run of the program.
        std::mt19937 random(1);
        std::uniform_real_distribution<double> coordinate(-1000, 1000);
        for (int i = 0; i < count; i++) {
            point *added = har_inflate(&made.points);
            // The longest name, "point 569999", has 12 characters and fits the 16 with its final
            // zero.
            std::snprintf(added->name, sizeof added->name, "point %d", i);
            added->number = i;
            for (double &number : added->place)
                number = coordinate(random);
            added->error = 0.5;
            added->samples = xar_alloc<double>(sample_count, 1);
            for (int k = 0; k < sample_count; k++)
                added->samples[k] = coordinate(random);
        }
        return made;
    }();
    // The survey is built at the first call and shared afterwards. It must not go to release, as
    // later benchmarks use it again.
    return &all;
}

// The files that the benchmarks leave to each other, in whatever order they run.
class common_files {
public:
    ~common_files() {
        std::filesystem::remove(data);
        std::filesystem::remove(json);
    }
    const std::filesystem::path data = std::filesystem::temp_directory_path() / "survey.lsl.1",
                                json = std::filesystem::temp_directory_path() / "survey.json";
} const files;

void write_file(survey *all) {
    ugc_file *file = ugc_open_output(files.data.wstring().c_str(), ugc_linestyle, get_linestyle_ver());
    ugc_writestruct(file, 0, &survey_record, all);
    // A failed write stops the program, so it can't pass for a quick one.
    if (ugc_close_output(file) != 0) std::abort();
}

void write_json_file(survey *all) {
    nlohmann::json points = nlohmann::json::array();
    for (std::ptrdiff_t i = 0; i < count; i++) {
        const point *p = har_access(&all->points, i);
        points.push_back({{"name", p->name},
                          {"number", p->number},
                          {"place", p->place},
                          {"error", p->error},
                          {"samples", xar_elements(p->samples)}});
    }
    // The temporary stream is closed at the end of the statement, so flushing to the file is part
    // of the measured time.
    std::ofstream(files.json) << points;
}

survey read_file() {
    ugc_file *file = ugc_open_input(files.data.wstring().c_str(), ugc_linestyle);
    ugc_line line;
    ugc_gets(file, line, 0);
    survey all, *read;
    // read is set by ugc_readstruct, so the number of points is looked at only after that has
    // succeeded.
    if (ugc_readstruct(file, 1, &survey_record, &read) != 0 || har_total(&read->points) != count) std::abort();
    ugc_close_input(file);
    // Copies the outer structure, which is just the pointer to the points, and frees its block.
    // The points and samples now belong to the caller, who frees them with release.
    all = *read;
    relmem(&read);
    return all;
}

survey read_json_file() {
    std::ifstream file(files.json);
    const nlohmann::json points = nlohmann::json::parse(file);
    survey all = {har_alloc<point>(1000)};
    for (const nlohmann::json &from : points) {
        point *p = har_inflate(&all.points);
        // The names written by made have at most 12 characters, so strncpy fills the rest of the
        // 15 bytes with zeros and the text is terminated.
        std::strncpy(p->name, from["name"].get_ref<const std::string &>().c_str(), sizeof p->name - 1);
        p->number = from["number"];
        from["place"].get_to(p->place);
        p->error = from["error"];
        const nlohmann::json &samples = from["samples"];
        p->samples = xar_alloc<double>(static_cast<int>(samples.size()), 1);
        std::copy(samples.begin(), samples.end(), p->samples);
    }
    return all;
}

template <auto write> void writing(benchmark::State &state) {
    // Called before the loop, so building the survey isn't timed.
    survey *all = made();
    for (auto _ : state)
        write(all);
}

template <auto read, auto write> void reading(benchmark::State &state) {
    // Runs once for each pair of read and write, so a reader has its file even when a filter
    // leaves out the writing benchmark or the order is shuffled.
    static const bool is_written = (write(made()), true);
    for (auto _ : state) {
        survey all = read();
        // Freeing 570,000 sample arrays isn't reading, so the clock stands still meanwhile.
        state.PauseTiming();
        if (is_written) release(&all);
        state.ResumeTiming();
    }
}

const int comparisons[] = {
    compare("write 100 MB of records", writing<write_file>, "nlohmann-json", writing<write_json_file>, 0.5),
    compare("read 100 MB of records", reading<read_file, write_file>, "nlohmann-json",
            reading<read_json_file, write_json_file>, 0.5),
};

} // namespace records
