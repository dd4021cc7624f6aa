/*
 * Times parts of the interface toolkit without showing anything: reading resource files, calling
 * callbacks, building graphs, opening trees and replaying trails. Each namespace sets up its data,
 * defines our side and a rival, and registers the two through the initialiser of a constant. The
 * rivals are plain standard containers and streams, except for the tree, which is measured against
 * smaller trees of its own kind. Where a result can be counted, the function counts it and reports
 * an error if something is missing. The component classes are shared by the whole program, so
 * whoever needs them first initialises them.
 */
#include "base/memory_blocks.h"
#include "compare.h"
#include "files/search/installation.h"
#include "uif/application.h"
#include "uif/attributes.h"
#include "uif/callbacks.h"
#include "uif/calls.h"
#include "uif/class_operations.h"
#include "uif/classes/graph/graph_model.h"
#include "uif/classes/tree/tree_model.h"
#include "uif/component_life.h"
#include "uif/entities.h"
#include "uif/graph_calls.h"
#include "uif/trail.h"
#include "uif/vocabulary.h"
#include "uif/windows.h"

#include <algorithm>
#include <fcntl.h>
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

// Writes the files when constructed and removes them when destroyed. The heading and 29 fields
// make the 30 lines of each. The process number in the directory's name keeps runs at the same
// time apart.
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

// The files are written at the first call and stay until the program ends, so both sides read the
// same ones.
const std::vector<std::string> &file_names() {
    static const files_on_disk files;
    return files.names;
}

// Goes down to the children first, because the information freed after the loop is what leads to
// them. The entity itself goes last, after everything that is reached through it.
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
        // Clearing up is left out of the time. Without it the next round would meet entities of
        // the same names in the database.
        state.PauseTiming();
        for (uif_component *const entity : entities) {
            // Must come before free_entity, which releases the name that the database is searched
            // for.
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
                // Splits at white space and knows nothing of quotes, so "Field 3:" becomes two
                // words.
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

// The counter arrives as the word that was given when the callback was added, here the address of
// an int.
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
        // The button stands alone, without a window around it, and so is its own top window.
        button->top_window = button;
        // Three reasons are registered but only activate is called, so that a call has to find its
        // own among several.
        for (const int reason : {reason::arm, reason::disarm, reason::activate})
            uif_id_add_callback(button, reason, count_press, &pressed);
        components.push_back(button);
    }
    // One iteration is 1,000 rounds over 100 buttons, 100,000 calls.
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
        // The function holds a reference to pressed, which outlives the map. Each press below
        // looks its function up by name again.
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

// 50,000 nodes with 100,000 links: built, walked, deleted.
namespace graphs {

constexpr int nodes = 50'000, links_each = 2;

// Spreads the links so that they look random but repeat exactly. Node 0 leads to 1 and to 104,730
// % 50,000 = 4,730. As 7919 shares no factor with 50,000, each node is the target of exactly one
// link of either number, and the two links of a node never meet in the same target. A node may
// link to itself, as 16,765 does with its second link.
int target_of(int node, int link) {
    return static_cast<int>((node * 7919L + link * 104'729L + 1) % nodes);
}

void in_a_graph(benchmark::State &state) {
    std::vector<std::string> names;
    for (int i = 0; i < nodes; i++)
        names.push_back("node" + std::to_string(i));
    for (auto _ : state) {
        uifGraphTop graph;
        graph.is_suspended = true;
        for (const std::string &name : names)
            _uif_graph_add_node(&graph, name.c_str(), nullptr, nullptr, nullptr, 0);
        // Nodes are found by name for every link, as the map on the other side does it too.
        for (int i = 0; i < nodes; i++)
            for (int link = 0; link < links_each; link++)
                _uif_graph_add_link(&graph, nullptr, nullptr, _uif_graph_find_node(&graph, names[i].c_str()),
                                    _uif_graph_find_node(&graph, names[target_of(i, link)].c_str()), nullptr, 0);
        // A node's list holds the links that end at it as well as those that start there, which is
        // why next_link needs to know the node. Counting only where the node is the parent takes
        // each link once.
        long walked = 0;
        for (const uifGraphNode *node : graph.nodes)
            for (uifGraphLink *link = node->first_link; link; link = next_link(link, node))
                walked += link->parent == node;
        if (walked != static_cast<long>(nodes) * links_each) state.SkipWithError("links are missing");
        // Only nodes are deleted here; the check after the loop expects their links to have gone
        // with them.
        for (const std::string &name : names)
            _uif_graph_delete_node(&graph, _uif_graph_find_node(&graph, name.c_str()));
        if (graph.nodes.count || graph.link_count) state.SkipWithError("something is left");
    }
}

// The pointers lead to values inside the map. An unordered_map never moves its elements, even when
// it grows, so they hold until the element itself is erased.
struct plain_node {
    std::string name;
    std::vector<plain_node *> children, parents;
};

void in_a_map(benchmark::State &state) {
    std::vector<std::string> names;
    for (int i = 0; i < nodes; i++)
        names.push_back("node" + std::to_string(i));
    for (auto _ : state) {
        std::unordered_map<std::string, plain_node> graph;
        for (const std::string &name : names)
            graph.try_emplace(name).first->second.name = name;
        for (int i = 0; i < nodes; i++)
            for (int link = 0; link < links_each; link++) {
                plain_node &parent = graph.find(names[i])->second;
                plain_node &child = graph.find(names[target_of(i, link)])->second;
                // Keeps a child from being entered twice. The targets above never repeat, so
                // nothing is skipped here, but the search belongs to the work that is timed.
                if (std::ranges::count(parent.children, &child)) continue;
                parent.children.push_back(&child);
                child.parents.push_back(&parent);
            }
        long walked = 0;
        for (const auto &[name, node] : graph)
            walked += static_cast<long>(node.children.size());
        if (walked != static_cast<long>(nodes) * links_each) state.SkipWithError("links are missing");
        for (const std::string &name : names) {
            const auto found = graph.find(name);
            plain_node *const node = &found->second;
            // Before a node is erased, its neighbours must forget it, or they would keep pointers
            // to freed memory. A node that links to itself is left out: erasing from its own list
            // would change the vector that the loop is walking through.
            for (plain_node *child : node->children)
                if (child != node) std::erase(child->parents, node);
            for (plain_node *parent : node->parents)
                if (parent != node) std::erase(parent->children, node);
            graph.erase(found);
        }
    }
}

[[maybe_unused]] const int registered =
    compare("build and delete a graph of 50,000 nodes", in_a_graph, "unordered_map and vector", in_a_map, 1.5);

} // namespace graphs

// A tree whose every node has ten children, opened and closed as a whole.
namespace trees {

// A graph and the tree laid over it, each holding the other's address, so an open_tree must stay
// where it was constructed. Only the root is visible at first. The graph is suspended while the
// nodes are added and resumed when the tree has its root.
class open_tree {
public:
    explicit open_tree(int count) {
        tree.graph = &graph;
        graph.tree = &tree;
        graph.node_width = graph.node_height = 20;
        graph.hooks.free_tree_data = [](uifGraphTop *, uifGraphNode *) {};
        _uif_tree_set_root_position(&tree, 1);
        graph.is_suspended = true;
        std::vector<uifGraphNode *> nodes;
        for (int i = 0; i < count; i++) {
            const uif_attr hidden{attribute::visible, i == 0, 0};
            nodes.push_back(_uif_graph_add_node(&graph, std::to_string(i).c_str(), nullptr, nullptr, &hidden, 1));
            // Node i hangs under (i - 1) / 10: 1 to 10 under 0, 11 to 20 under 1, and 37 under 3.
            // The parent's number is always the smaller, so it exists already.
            if (i) _uif_graph_add_link(&graph, nullptr, nullptr, nodes[(i - 1) / 10], nodes[i], nullptr, 0);
        }
        tree.root = nodes[0];
        const uif_attr resume{graph_attribute::suspended, 0, 0};
        _uif_graph_modify(&graph, &resume, 1);
    }
    // Closing again brings the tree back to where it started, so that every iteration does the
    // same work.
    void open_and_close() {
        _uif_tree_expand_node(&tree, tree.root, 1);
        _uif_tree_collapse_node(&tree, tree.root);
    }

private:
    uifGraphTop graph;
    uifTreeData tree;
};

void large(benchmark::State &state) {
    open_tree tree(50'000);
    for (auto _ : state)
        tree.open_and_close();
}

// Ten times 5,000 nodes are as many as the large tree has, so the two times differ only by what
// depends on the size of a tree.
void ten_small(benchmark::State &state) {
    open_tree tree(5'000);
    for (auto _ : state)
        for (int i = 0; i < 10; i++)
            tree.open_and_close();
}

[[maybe_unused]] const int registered =
    compare("open and close a tree of 50,000 nodes", large, "ten times one of 5,000", ten_small, 1.2);

} // namespace trees

// A trail of 10,000 events, in which a dialog is filled in again and again. It is replayed without a screen.
namespace trails {

namespace fs = std::filesystem;

// Each round has four events, modify, select, on and pick, which makes 10,000 in all.
constexpr int rounds = 2500;
constexpr char form[] =
    "Popup OkButton\nname \"Name\" InputPanel\nkind \"Kind\" List items ( One \"Two words\" Three )\n"
    "grid \"Grid\" CheckButton\npress \"Press\" PushButton\n";
// The seven lines of one round. Those that begin with an exclamation mark are not among the events
// counted above.
constexpr char actions[] = "# modify \"trailform\" \"name\" \n  \"Ann\" \n"
                           "# select \"trailform\" \"kind\" \n  \"Two words\" \"Two words\" \n"
                           "# on \"trailform\" \"grid\" \n"
                           "! Button Pick \"Press\"\n# pick \"trailform\" \"press\" \n";

class trail_on_disk {
public:
    trail_on_disk() {
        fs::create_directory(directory);
        std::ofstream(directory / "trailform.res.1") << form;
        // The file on disk carries a version, while name is kept without it, as uif_set_trail_file
        // is given it.
        std::ofstream file(name + ".1");
        file << "! Trail file version No. 4 1 bench\n! Bench\n";
        for (int i = 0; i < rounds; i++)
            file << actions;
    }
    ~trail_on_disk() { fs::remove_all(directory); }

    const fs::path directory = fs::temp_directory_path() / ("trail_bench." + std::to_string(getpid()));
    const std::string name = directory / "form.txt";
};

const trail_on_disk &files() {
    static const trail_on_disk files;
    return files;
}

uif_word count_press(uif_word counter, uif_word, uif_callback_info *) {
    return ++*word_as<int *>(counter);
}

// Each replay reports its end on standard error.
class silent_errors {
public:
    // The usual descriptor has been duplicated by its member initialiser before this body runs, so
    // the destructor can put it back. After dup2 the first descriptor is no longer needed.
    silent_errors() {
        const int nowhere = open("/dev/null", O_WRONLY);
        dup2(nowhere, STDERR_FILENO);
        close(nowhere);
    }
    ~silent_errors() {
        dup2(usual, STDERR_FILENO);
        close(usual);
    }

private:
    const int usual = dup(STDERR_FILENO);
};

void replayed(benchmark::State &state) {
    Initialize_Toolkit_File_Man("lumidex", "/");
    if (!kovuif_get_num_classes()) init_classes();
    // Static because the callback keeps its address: the dialog is set up by the first call only
    // and is used again by later ones.
    static int pressed;
    if (!uif_is_component("trailform", "press")) {
        kovuif_get_resources_of((files().directory / "trailform.res.1").c_str());
        uif_popup_window("trailform", "trailform");
        uif_process_create_list();
        uif_set_callback("trailform", "press", count_press, &pressed);
    }
    const std::wstring name(files().name.begin(), files().name.end());
    const silent_errors silence;
    for (auto _ : state) {
        pressed = 0;
        // Opens the trail from its beginning for each run; the mode ends with the trail, and with
        // it the loop.
        uif_set_trail_file(name.c_str(), "bench", 4);
        while (uif_trail_mode())
            uif_do_trail_event();
        // Every round picks the button once, so the count shows whether the replay came through to
        // the end.
        if (pressed != rounds) state.SkipWithError("not everything was replayed");
    }
}

void read_by_lines(benchmark::State &state) {
    for (auto _ : state) {
        std::ifstream file(files().name + ".1");
        int lines = 0;
        for (std::string line; std::getline(file, line);)
            lines++;
        // Seven lines a round and two of heading: 7 * 2500 + 2 = 17,502.
        if (lines != 7 * rounds + 2) state.SkipWithError("lines are missing");
    }
}

[[maybe_unused]] const int registered =
    compare("replay 10,000 events", replayed, "reading the trail by lines", read_by_lines, 10);

} // namespace trails
