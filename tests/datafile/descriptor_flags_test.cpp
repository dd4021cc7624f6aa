#include "data_files.h"

#include <gmock/gmock.h>

#include <cstring>
#include <vector>

using testing::ElementsAre;

namespace {

struct task {
    int priority;
    int secret;
    int estimate;
    int alias;
    task *next;
};
int outside = 6;
std::vector<std::string> events;

void note(const char *event, const dd_entry *descriptor, int level) {
    events.push_back(event + std::string(" ") + descriptor->name + " " + std::to_string(level));
}
void add_line(void *, dd_entry *descriptor, ugc_file *file, int level) {
    note("before", descriptor, level);
    if (file->buffer) ugc_puts(file, "extra 1", level);
}
void set_alias(void *value, void *, dd_entry *field, dd_entry *descriptor, ugc_file *, int) {
    *static_cast<int *>(value) += 100;
    events.push_back(std::string(field->name) + " of " + descriptor->name);
}

dd_entry alias = {
    .name = "alias", .flags = dd_integer | dd_hooked, .value_hook = set_alias, .offset = offsetof(task, alias)};

dd_entry fields[] = {
    {.name = "priority", .flags = dd_integer, .offset = offsetof(task, priority)},
    {.name = "secret", .flags = dd_integer | dd_skipped, .offset = offsetof(task, secret)},
    {.name = "estimate",
     .flags = dd_integer | dd_conditional,
     .default_text = "-1",
     .condition_hook = [](void *record) { return int{static_cast<task *>(record)->estimate >= 0}; },
     .offset = offsetof(task, estimate)},
    {.name = "alias", .value_hook = set_alias},
    {.name = "outside", .flags = dd_integer | dd_outside, .outside_address = &outside},
    {},
};
dd_entry record = {.name = "Task",
                   .flags = dd_pointer,
                   .defaulted_hook = [](void *, dd_entry *d, ugc_file *, int level) { note("defaulted", d, level); },
                   .read_hook = [](void *, dd_entry *d, ugc_file *, int level) { note("read", d, level); },
                   .before_children_hook = add_line,
                   .after_children_hook = [](void *, dd_entry *d, ugc_file *, int level) { note("after", d, level); },
                   .size = sizeof(task),
                   .sub_table = fields,
                   .sub_count = std::size(fields),
                   .initialise_hook = [](dd_entry *d, ugc_file *, int, int mode) { note("initialise", d, mode); }};

class Descriptors : public testing::Test {
protected:
    Descriptors() {
        fields[5] = {.name = "next",
                     .flags = dd_pointer | dd_chain | dd_conditional,
                     .size = sizeof(task),
                     .sub_table = fields,
                     .sub_count = std::size(fields),
                     .offset = offsetof(task, next)};
        ugc_load_entry(&record, "alias", &alias);
        events.clear();
    }
    temporary_directory dir;
    const expected_leaks of_the_defaults; // which the descriptors keep
};

} // namespace

TEST_F(Descriptors, DecideWhatIsWrittenAndRead) {
    task second = {2, 5, 3, 8, nullptr}, first = {1, 5, -1, 7, &second};
    EXPECT_EQ(write_record(L"a.lsl", {0, 1}, &record, &first), 0);
    EXPECT_THAT(events, ElementsAre("initialise Task 1", "before Task 1", "after Task 1"));
    const std::string text = read_file("a.lsl.1");
    EXPECT_EQ(text.substr(text.find("0 Task")), "0 Task ->\n1 extra 1\n1 priority 1\n1 alias 7\n1 outside 6\n"
                                                "0 next ->\n1 priority 2\n1 estimate 3\n1 alias 8\n1 outside 6\n"
                                                "#END_OF_UGC\n");
    events.clear();
    outside = 0;
    task *read;
    EXPECT_EQ(read_record(L"a.lsl", &record, &read), 0);
    EXPECT_THAT(events,
                ElementsAre("initialise Task 0", "defaulted Task 1", "alias of Task", "read Task 1", "alias of next"));
    EXPECT_EQ(read->secret, 0);
    EXPECT_EQ(read->estimate, -1);
    EXPECT_EQ(read->alias, 107);
    EXPECT_EQ(outside, 6);
    ASSERT_TRUE(read->next);
    EXPECT_EQ(read->next->estimate, 3);
    EXPECT_EQ(read->next->next, nullptr);
}

TEST_F(Descriptors, MayPutListsAtTheLevelOfTheFields) {
    record.same_level_chain = fields[5].same_level_chain = 1;
    for (const char *body : {"0 Task ->\n1 priority 1\n1 next ->\n1 priority 2\n1 next ->\n1 priority 3\n1 next NULL\n",
                             "0 Task ->\n1 priority 1\n1 next ->\n2 priority 2\n2 next ->\n3 priority 3\n",
                             "0 Task ->\n1 priority 1\n0 next ->\n1 priority 2\n0 next ->\n1 priority 3\n"}) {
        write_data_file("a.lsl", 887, body);
        task *read;
        EXPECT_EQ(read_record(L"a.lsl", &record, &read), 0) << body;
        int priority = 0;
        for (; read; read = read->next)
            EXPECT_EQ(read->priority, ++priority) << body;
        EXPECT_EQ(priority, 3);
    }
    record.same_level_chain = 0;
}

// What isn't written, because there is none or nothing is selected for it, holds its place.
TEST_F(Descriptors, KeepSelectedRecordsInTheirPlaces) {
    struct box {
        int size;
    };
    static dd_entry size = {.name = "size", .flags = dd_integer};
    static dd_entry chosen = {
        .name = "(box)", .flags = dd_pointer, .size = sizeof(box), .sub_table = &size, .sub_count = 1};
    dd_entry boxes = {
        .name = "boxes",
        .flags = dd_pointer | dd_fixed | dd_selected,
        .dimensions = {4},
        .sub_table = &chosen,
        .sub_count = 1,
        .select_hook = [](void *record, void *) { return static_cast<box *>(record)->size > 0 ? &chosen : nullptr; }};
    dd_entry shelf = {
        .name = "Shelf", .flags = dd_pointer, .size = 4 * sizeof(box *), .sub_table = &boxes, .sub_count = 1};
    box one = {1}, unseen = {-1}, four = {4}, *written[] = {&one, nullptr, &unseen, &four}, **read;
    for (const int compact : {0, 1}) {
        EXPECT_EQ(write_record(L"a.lsl", {compact, 1}, &shelf, written), 0);
        EXPECT_EQ(read_record(L"a.lsl", &shelf, &read), 0);
        EXPECT_TRUE(read[0] && !read[1] && !read[2] && read[3] && read[3]->size == 4) << compact;
    }
}

TEST_F(Descriptors, CanBeReplaced) {
    const dd_entry old = fields[0];
    const dd_entry wider = {.name = "other", .flags = dd_double, .default_text = "1.5"};
    EXPECT_EQ(ugc_replace_entry(&record, "none", &wider, nullptr), nullptr);
    dd_entry *replaced = ugc_replace_entry(&record, "priority", &wider, "urgency");
    ASSERT_EQ(replaced, &fields[0]);
    EXPECT_EQ(ugc_find_dd_entry(&record, "urgency"), replaced);
    EXPECT_EQ(ugc_find_dd_entry(&record, "priority"), nullptr);
    EXPECT_EQ(replaced->offset, offsetof(task, priority));
    EXPECT_EQ(ugc_replace_entry_and_offset(&record, "urgency", &wider, "priority", 8)->offset, 8);
    fields[0] = old;
}

TEST_F(Descriptors, GiveTheirDefaultToEveryElementOfAFixedArray) {
    dd_entry counts = {.name = "counts",
                       .flags = dd_integer | dd_fixed,
                       .default_text = "7",
                       .dimensions = {2, 2},
                       .offset = sizeof(int)};
    dd_entry box = {.name = "Box", .flags = dd_pointer, .sub_table = &counts, .sub_count = 1};
    int values[6] = {};
    ugc_set_defaults(&box, values);
    EXPECT_THAT(values, ElementsAre(0, 7, 7, 7, 7, 0));
}
