#include "base/memory_blocks.h"
#include "compare.h"
#include "files/search/installation.h"
#include "uif/attributes.h"
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/entities.h"
#include "uif/vocabulary.h"

#include <filesystem>
#include <fstream>
#include <functional>
#include <sstream>
#include <string>
#include <unistd.h>
#include <unordered_map>
#include <vector>

// 1,000 resource files of 30 lines, given by their full names, which end in a version.
namespace resource_files {

namespace fs = std::filesystem;

class files_on_disk {
public:
    files_on_disk() {
        fs::create_directory(directory);
        for (int i = 0; i < 1000; i++) {
            names.push_back(directory / ("window" + std::to_string(i) + ".res.1"));
            std::ofstream file(names.back());
            file << "Popup OkButton CancelButton Title \"Window " << i << "\"\n";
            for (int line = 0; line < 29; line++)
                file << "field" << line << " \"Field " << line << ":\" InputPanel Columns 20 AttachRightToForm\n";
        }
    }
    ~files_on_disk() { fs::remove_all(directory); }

    std::vector<std::string> names;

private:
    const fs::path directory = fs::temp_directory_path() / ("uif_bench." + std::to_string(getpid()));
};

const std::vector<std::string> &file_names() {
    static const files_on_disk files;
    return files.names;
}

void free_entity(uif_component *entity) {
    for (uif_component *const child : children_of(entity))
        free_entity(child);
    _uif_free_children_info(entity);
    _uif_free_resource_list(&entity->resources);
    rlsmem(entity->name);
    rlsmem(entity);
}

void into_entities(benchmark::State &state) {
    Initialize_Toolkit_File_Man("lumidex", "/");
    if (!kovuif_get_num_classes()) init_classes();
    std::vector<uif_component *> entities;
    for (auto _ : state) {
        for (const std::string &name : file_names())
            entities.push_back(kovuif_get_resources_of(name.c_str()));
        state.PauseTiming();
        for (uif_component *const entity : entities) {
            DbDeleteComponent(component_db::entities, entity->name);
            free_entity(entity);
        }
        entities.clear();
        state.ResumeTiming();
    }
}

void into_words(benchmark::State &state) {
    for (auto _ : state) {
        std::vector<std::vector<std::string>> lines;
        for (const std::string &name : file_names()) {
            std::ifstream file(name);
            for (std::string line, word; std::getline(file, line);) {
                lines.emplace_back();
                for (std::istringstream words(line); words >> word;)
                    lines.back().push_back(word);
            }
        }
        benchmark::DoNotOptimize(lines.data());
    }
}

[[maybe_unused]] const int registered =
    compare("read 1,000 resource files", into_entities, "getline and istringstream", into_words, 2);

} // namespace resource_files

// 100 buttons, each pressed 1,000 times.
namespace callbacks {

constexpr int buttons = 100, presses = 1000;

std::string name_of(int button) {
    return "button" + std::to_string(button);
}

uif_word count_press(uif_word counter, uif_word, uif_callback_info *) {
    return ++*word_as<int *>(counter);
}

void through_the_component(benchmark::State &state) {
    if (!kovuif_get_num_classes()) init_classes();
    int pressed = 0;
    std::vector<uif_component *> components;
    for (int i = 0; i < buttons; i++) {
        uif_component *const button =
            _uif_new_component(name_of(i).c_str(), component_class::push_button, nullptr, nullptr, nullptr, 1);
        button->top_window = button;
        for (const int reason : {reason::arm, reason::disarm, reason::activate})
            uif_id_add_callback(button, reason, count_press, &pressed);
        components.push_back(button);
    }
    for (auto _ : state)
        for (int i = 0; i < presses; i++)
            for (uif_component *const button : components)
                _uif_id_call_callbacks(button, reason::activate, nullptr, 0);
    benchmark::DoNotOptimize(pressed);
}

void through_a_map(benchmark::State &state) {
    int pressed = 0;
    std::vector<std::string> names;
    std::unordered_map<std::string, std::function<void()>> functions;
    for (int i = 0; i < buttons; i++) {
        names.push_back(name_of(i));
        functions[names.back()] = [&] { ++pressed; };
    }
    for (auto _ : state)
        for (int i = 0; i < presses; i++)
            for (const std::string &name : names)
                functions.find(name)->second();
    benchmark::DoNotOptimize(pressed);
}

[[maybe_unused]] const int registered =
    compare("call 100,000 callbacks", through_the_component, "functions in an unordered_map", through_a_map, 2);

} // namespace callbacks
