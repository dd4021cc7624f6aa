/*
 * Reads volumes, contents, references and bookmarks after random changes and checks that whatever
 * the readers accept obeys their rules. damage starts from the sound text each time and calls a
 * lambda, which writes the result to a file, reads it and looks at the outcome. A failed ASSERT
 * leaves that lambda only, and the next text still follows.
 */
#include "../documentation.h"
#include "browser/bookmarks/bookmark_file.h"
#include "browser/documents/contents.h"
#include "browser/documents/references.h"
#include "browser/editor/edit_volume.h"
#include "support/captured_output.h"

#include <functional>
#include <random>

// In the headers of these samples the second number is the kind of the file: 1 a volume, 3
// contents, 0 references, 4 bookmarks.
static const std::string volume_lines = "#Lumidex 1 1\ntitle User Guide\nlength 4\nwidth 500\nheight 800\nindex_d ix\n"
                                        "content_d toc\npspage 612 792 -20 -30\nf_offset 5\ncontent a.con\n"
                                        "page toc-1 0 a.img\npage 1-1 12 b.img\npage none 0 c.img\npage ix-1 0 d.img\n";
static const std::string contents_lines = "#Lumidex 1 3\nP 1 68 124 420 18 Getting started\nT 1 86 148 420 18 1-1\n"
                                          "P 2 68 124 420 18 Files\nT 2 86 148 420 18 ix-1\n";
static const std::string reference_lines = "#Lumidex 1 0\nfile@open!User Guide!1-1\nfile@save!1-2\n";
static const std::string bookmark_lines = "#Lumidex 1 4\nT Opening\nB 72 850 300 40\nV User Guide\nN text\nL usascii\n"
                                          "P kov_v\nN see also\nT Second\nC xxx\n";

// Hands over the text with one to three random changes, a thousand times, and always with the same ones.
static void damage(const std::string &text, const std::function<void(const std::string &damaged)> &read) {
    constexpr std::string_view characters = "0123456789- !@#\n\r\tTPBVN\0\xFF\xC3";
    std::mt19937 random(1);
    const auto below = [&](std::size_t limit) { return random() % limit; };
    for (int i = 0; i < 1000; i++) {
        std::string damaged = text;
        for (std::size_t changes = 1 + below(3); changes > 0; changes--) {
            // The place may be the very end, which erase and insert allow; the 1 also keeps below
            // from dividing by zero once the text is empty.
            const std::size_t place = below(damaged.size() + 1);
            switch (below(5)) {
            case 0:
                damaged.resize(place);
                break;
            case 1:
                damaged.erase(place, below(9));
                break;
            case 2:
                // One to twelve times the same digit, so that a small number can grow beyond what
                // an int holds.
                damaged.insert(place, 1 + below(12), characters[below(10)]);
                break;
            case 3:
                damaged.insert(place, damaged.substr(below(damaged.size() + 1), below(2000)));
                break;
            default:
                damaged.insert(place, 1, characters[below(characters.size())]);
            }
        }
        read(damaged);
    }
}

// File systems may take long to write over a file.
static void write_anew(const char *name, const std::string &text) {
    std::filesystem::remove(name);
    write_file(name, text);
}

static void visit_current_volume() {
    const int pages = get_volume_max_page();
    // Goes one page too far at both ends.
    for (int page = -1; page <= pages; page++) {
        const std::wstring id = get_volume_page_id(page);
        // A repeated id may lead to an earlier page, so the number may be smaller than page, but
        // not larger.
        ASSERT_LE(get_volume_page_num(id), page);
        ASSERT_EQ(get_volume_page_name(page).empty(), page < 0 || page >= pages);
    }
    volume_transform_x(1 << 30);
    volume_transform_y(1 << 30);
    // Set because the return value is ignored: the check below has to hold without contents pages
    // too.
    int first = 0, last = 0;
    get_volume_contents_pages(&first, &last);
    ASSERT_TRUE(0 <= first && first <= last && last <= std::max(pages, 0));
}

TEST(DamagedDocumentation, AVolumeIsSoundOrRefused) {
    const documentation docs{{"a.con", contents_lines}};
    int sound = 0;
    reported_by([&] {
        damage(volume_lines, [&](const std::string &damaged) {
            write_anew("a.vol", damaged);
            sound += read_volume_data("./a.vol", "");
            // A refused volume must leave a message and no current volume, an accepted one the
            // opposite.
            ASSERT_EQ(is_volume_current(), get_volume_error().empty());
            visit_current_volume();
        });
    });
    // Were nearly all texts refused or nearly all accepted, one side of the check above would
    // hardly be tried.
    EXPECT_GT(sound, 100);
    EXPECT_LT(sound, 900);
}

TEST(DamagedDocumentation, NoNumberRunsOver) {
    const documentation docs{
        {"a.vol", "height 1000\npage 1 2147483647 a\npage 2 -2147483647 b\n"},
    };
    ASSERT_TRUE(read_volume_data("./a.vol", "")) << get_volume_error();
    // Numbers that still fit an int are cut to the limit and keep their sign.
    EXPECT_EQ(get_volume_x_offset(0), largest_page_size);
    EXPECT_EQ(get_volume_x_offset(1), -largest_page_size);
    write_file("a.bmk", "#Lumidex 1 4\nT x\nB 2147483647 2147483647 2147483647 -2147483647\nV x\n");
    std::vector<bookmark> read;
    ASSERT_TRUE(read_bookmarks("a.bmk", read));
    EXPECT_EQ(read[0].entry, (hit_entry{L"x", farthest_place, farthest_place, farthest_place, -farthest_place}));
}

TEST(DamagedDocumentation, AnEditedVolumeIsWrittenAsItWasRead) {
    const documentation docs{};
    damage(volume_lines, [](const std::string &damaged) {
        write_anew("a.vol", damaged);
        edit_volume volume, again;
        if (!edit_volume_read(volume, "a.vol")) return;
        std::filesystem::remove("b.vol");
        ASSERT_TRUE(edit_volume_write("b.vol", volume));
        // The first writing may differ from the damaged text, so it is the measure for the second:
        // what was written must be readable and come out the same.
        const std::string written = read_file("b.vol");
        ASSERT_TRUE(edit_volume_read(again, "b.vol"));
        std::filesystem::remove("b.vol");
        ASSERT_TRUE(edit_volume_write("b.vol", again));
        ASSERT_EQ(read_file("b.vol"), written);
    });
}

TEST(DamagedDocumentation, ContentsKeepWhatStandsBeforeTheDamage) {
    const documentation docs{{"a.vol", "height 1000\npage 1 0 a\n"}};
    read_volume_data("./a.vol", "");
    damage(contents_lines, [](const std::string &damaged) {
        write_anew("a.con", damaged);
        read_hot_lines(volume_contents(), "a.con");
        for (const hit_entry &entry : volume_contents().entries) {
            hit_key_node *heading;
            hit_item *line;
            // The corner x, y is on the edge and so a hit, unless a negative size leaves the
            // rectangle empty. Another rectangle may lie over it, so which one is hit stays open.
            ASSERT_TRUE(entry.w < 0 || entry.h < 0 ||
                        hash_hit(volume_contents().table, entry.x, entry.y, &heading, &line));
        }
    });
}

TEST(DamagedDocumentation, ReferencesLeadToVolumesOfTheList) {
    const documentation docs{{"a.vol", volume_lines}};
    int found = 0;
    damage(reference_lines, [&](const std::string &damaged) {
        write_anew("a.ref", damaged);
        regenerate_volume_list();
        make_volume_list();
        std::wstring title, page;
        if (find_volume_reference(L"file", L"open", title, page)) found += get_vols_num(title) == 0;
        const reference_target *target = find_reference(L"file@open");
        // No target is fine, but one that is found must name volume 0, the only one in the list,
        // and a page.
        ASSERT_TRUE(!target || (target->volume == 0 && !target->page_id.empty()));
    });
    EXPECT_GT(found, 100);
}

TEST(DamagedDocumentation, BookmarksThatWereReadCanBeWritten) {
    const documentation docs{};
    damage(bookmark_lines, [](const std::string &damaged) {
        write_anew("a.bmk", damaged);
        std::vector<bookmark> read, again;
        // The result does not matter here: whatever was read, even nothing, must keep its number
        // of bookmarks through writing and reading.
        read_bookmarks("a.bmk", read);
        std::filesystem::remove("b.bmk");
        ASSERT_TRUE(write_bookmarks("b.bmk", read));
        ASSERT_TRUE(read_bookmarks("b.bmk", again)) << damaged;
        ASSERT_EQ(again.size(), read.size());
    });
}
