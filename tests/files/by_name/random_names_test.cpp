// Files are saved, opened, renamed and deleted under random names, and a plain model says what the directory should
// hold, and which text each name should give.
#include "base/growable_array.h"
#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "files/by_name/versioned_files.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <array>
#include <cstdlib>
#include <map>
#include <random>

namespace {

std::string in_lower_case(std::string text) {
    convert_to_lower(text.c_str(), text.data());
    return text;
}

// Names and texts, and the rules of stored_names.h and versioned_files.h in their plainest form.
struct plain_directory {
    std::map<std::string, std::string> files;

    static std::string versioned(const std::string &name, int version) { return name + "." + std::to_string(version); }

    // 0 when the file is none of the name.
    static int version_of(const std::string &file, const std::string &name) {
        if (file == name) return 1;
        const int version = file.size() > name.size() + 1 ? std::atoi(file.c_str() + name.size() + 1) : 0;
        return version > 0 && file == versioned(name, version) ? version : 0;
    }

    // With the names of objects, files in lower case come before all others.
    int highest(const std::string &name) const {
        int in_lower = 0, in_any = 0;
        for (const auto &[file, text] : files) {
            in_lower = std::max(in_lower, version_of(file, in_lower_case(name)));
            in_any = std::max(in_any, version_of(in_lower_case(file), in_lower_case(name)));
        }
        return in_lower && in_lower_case(name).ends_with(".prt") ? in_lower : in_any;
    }

    // The file of the first spelling that is there, else one that differs from one of them only in case.
    std::string find_first(const std::vector<std::string> &spellings) const {
        for (const std::string &spelling : spellings)
            if (files.contains(spelling)) return spelling;
        for (const std::string &spelling : spellings)
            for (const auto &[file, text] : files)
                if (in_lower_case(file) == in_lower_case(spelling)) return file;
        return "";
    }

    std::string find(const std::string &name, int version) const {
        const std::string spelled = versioned(name, version);
        if (version > 1) return find_first({spelled, in_lower_case(spelled)});
        return find_first({spelled, in_lower_case(spelled), name, in_lower_case(name)});
    }

    std::string text_of(const std::string &name, int version = 0) const {
        const auto file = files.find(find(name, version ? version : highest(name)));
        return file == files.end() ? "none" : file->second;
    }

    void save(const std::string &name, const std::string &text) {
        int last = 0;
        for (const auto &[file, old] : files)
            last = std::max(last, version_of(in_lower_case(file), in_lower_case(name)));
        files[in_lower_case(versioned(name, last + 1))] = text;
    }

    bool rename_one(const std::string &source, const std::string &to) {
        if (source.empty()) return false;
        const std::string target = files.contains(to) ? to : in_lower_case(to);
        auto moved = files.extract(source);
        moved.key() = target;
        files.erase(target);
        files.insert(std::move(moved));
        return true;
    }

    bool rename_all(const std::string &from, const std::string &to) {
        const int last = highest(from);
        std::vector<std::string> sources(last + 1);
        for (int version = 1; version <= last; version++)
            sources[version] = find(from, version);
        for (int version = 1; version <= last; version++)
            rename_one(sources[version], versioned(to, version));
        return last > 0;
    }

    // Up to a version, and the "a.txt" that an "a.txt.1" hides.
    void remove(const std::string &name, int last) {
        const std::string first = find(name, 1);
        if (first.size() > name.size()) files.erase(first.substr(0, name.size()));
        for (int version = 1; version <= last; version++)
            files.erase(find(name, version));
    }
};

std::string read_text(std::FILE *file) {
    char text[20] = "none";
    if (file && !std::fgets(text, sizeof text, file)) *text = '\0';
    if (file) std::fclose(file);
    return text;
}

std::string text_of_found_version(const wchar_t *name) {
    wchar_t found[100];
    return kov_get_version_name(name, found, false) > 0 ? read_text(qel_fopen(found, "r")) : "none";
}

std::map<std::string, std::string> files_here() {
    std::map<std::string, std::string> files;
    for (const std::string &name : names_in())
        files[name] = read_file(name.c_str());
    return files;
}

// Returns what was done, for the message of a failure.
std::string work_on(plain_directory &model, std::mt19937 &random) {
    static const std::array<std::string, 10> names = {"part.prt",
                                                      "notes",
                                                      "notes.2024",
                                                      "my plan.txt",
                                                      "\xC3\xBC"
                                                      "ber.doc",
                                                      "x.3dm",
                                                      "north.plant.vol",
                                                      ".rc",
                                                      "a..b",
                                                      "run.txt"};
    const auto number = [&random](int most) { return static_cast<int>(random() % (most + 1u)); };
    const auto any_name = [&] {
        std::string name = names[number(names.size() - 1)];
        const std::size_t capitals = std::array{0u, 0u, 1u, 100u}[number(3)];
        for (std::size_t i = 0; i < name.size() && i < capitals; i++)
            name[i] = static_cast<char>(uppercase(name[i]));
        return name;
    };
    const std::string name = any_name(), other = any_name(), text = std::to_string(random());
    const std::wstring wide_name = to_wide(name.c_str()), wide_other = to_wide(other.c_str());
    const int highest = model.highest(name);
    switch (number(9)) {
    case 0: { // somebody else leaves a file
        const std::string file = number(1) ? name : plain_directory::versioned(name, 1 + number(3));
        if (highest) return "";
        write_file(file.c_str(), text);
        model.files[file] = text;
        return "leave " + file;
    }
    case 1:
        model.remove(name, highest - 1);
        EXPECT_TRUE(purge_name(wide_name.c_str(), nullptr));
        return "purge " + name;
    case 2:
        model.remove(name, highest);
        EXPECT_TRUE(delete_all_files(wide_name.c_str(), nullptr));
        return "delete all of " + name;
    case 3:
        model.files.erase(model.find(name, highest));
        kov_delete_file(name.c_str(), 0);
        return "delete " + name;
    case 4:
        EXPECT_EQ(file_rename(wide_name.c_str(), wide_other.c_str()),
                  model.rename_one(model.find_first({name, in_lower_case(name)}), other));
        return "rename the one " + name + " to " + other;
    case 5:
        EXPECT_EQ(file_rename((wide_name + L".*").c_str(), (wide_other + L".*").c_str()),
                  model.rename_all(name, other));
        return "rename " + name + " to " + other;
    default: {
        std::FILE *file = kov_qel_fopen(wide_name.c_str(), 0, "w");
        EXPECT_NE(file, nullptr);
        if (file) std::fputs(text.c_str(), file), std::fclose(file);
        model.save(name, text);
        EXPECT_EQ(read_text(kov_qel_fopen(wide_name.c_str(), 0, "r")), text) << "saved as " << name;
        return "save " + name;
    }
    }
}

} // namespace

TEST(RandomNames, GiveTheTextsThatAPlainModelExpects) {
    const char *const chosen = std::getenv("SEED");
    for (unsigned seed = chosen ? std::atoi(chosen) : 1, last = seed + (chosen ? 0 : 2); seed <= last; seed++) {
        const temporary_directory here;
        plain_directory model;
        std::mt19937 random(seed);
        std::string done;
        for (int step = 0; step < 60 && !testing::Test::HasFailure(); step++) {
            done += work_on(model, random) + "\n";
            EXPECT_EQ(files_here(), model.files);
            for (const char *name :
                 {"part.prt", "Part.prt", "notes", "notes.2024", "MY PLAN.TXT", "x.3DM", "run.txt"}) {
                const std::wstring wide_name = to_wide(name);
                const int highest = model.highest(name);
                EXPECT_EQ(kov_file_highest_version(name), highest) << name;
                EXPECT_EQ(text_of_found_version(wide_name.c_str()), model.text_of(name)) << name;
                EXPECT_EQ(read_text(kov_qel_fopen(wide_name.c_str(), 0, "r")), model.text_of(name)) << name;
            }
        }
        ASSERT_FALSE(testing::Test::HasFailure()) << "seed " << seed << ":\n" << done;
    }
}
