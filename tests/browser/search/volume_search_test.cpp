#include "browser/search/volume_search.h"

#include "../documentation.h"
#include "browser/search/match_store.h"

#include <gmock/gmock.h>

#include <thread>

namespace {

using testing::ElementsAre;

// Hears of searches, and can stop one at a volume.
struct listener {
    search_progress progress{
        [this] { begun++; },
        [this](const std::wstring &title, int) { return title != last_title; },
        [this] { ended++; },
    };
    std::wstring last_title;
    int begun = 0, ended = 0;
};

std::vector<std::wstring> found() {
    std::vector<std::wstring> all;
    const std::vector<std::wstring> titles = get_match_list();
    for (int volume = 0; volume < std::ssize(titles); volume++)
        for (int k = 0; k < get_match_count(volume); k++) {
            const match_ref match = *get_match_ref(volume, k);
            const std::wstring place =
                match.kind == match_kind::heading ? std::wstring(match.reference) : std::to_wstring(match.page);
            all.push_back(titles[volume] + L": " + std::wstring(match.text) + L", " + place);
        }
    return all;
}

const std::string text =
    "%!PS\n%%LUMDX\n%%LUMDX\n(The Surface) 72 700 T\n%%LUMDX\n(a surface) 72 690 T\n(edges) 72 80 T\n";

documentation two_volumes() {
    return {
        {"a.vol", "title Surfaces\npsfile A/pages.ps\ncontent a.con\nindex a.idx\npage 1 0 a\n"},
        {"A/pages.ps", text},
        {"a.con", "P 1 1 1 1 1 All Surfaces\nT 1 1 1 1 1 1-1\nT 1 1 1 1 1 1-2\nP 1 1 1 1 1 Edges\nT 1 1 1 1 1 2-1\n"},
        {"a.idx", "P 1 1 1 1 1 surface\nT 1 1 1 1 1 7\n"},
        {"b.vol", "title The other\npsfile B/pages.ps\npage 1 0 a\n"},
        {"B/pages.ps", "(surface) 1 2 T\n"},
        {"B/search.txt", "text\n%%LUMDX\n%%LUMDX\n(Faces of a surface) 1 2 T\n"}};
}

constexpr search_kinds titles{true, false, false, false}, everything{true, true, true, true};

} // namespace

TEST(VolumeSearch, FindsAllKindsOfMatches) {
    const documentation docs = two_volumes();
    make_volume_list();
    set_search_list({L"Surfaces", L"The other", L"Lost volume"});
    listener dialog;
    EXPECT_EQ(search_volumes(L"surface", false, everything, dialog.progress), 7);
    EXPECT_THAT(found(), ElementsAre(L"Surfaces: Surfaces, 0", L"Surfaces: surface, 7", L"Surfaces: All Surfaces, 1-1",
                                     L"Surfaces: All Surfaces, 1-2", L"Surfaces: Surface, 0", L"Surfaces: surface, 1",
                                     L"The other: surface, 0"));
    EXPECT_EQ(get_match_ref(0, 4)->y, 700);
    EXPECT_EQ(get_match_ref(0, 6), std::nullopt);
    EXPECT_EQ(get_match_count(2), 0);
    EXPECT_EQ(search_volumes(L"Surface", true, {false, false, false, true}, dialog.progress), 1);
    EXPECT_EQ(dialog.begun, 2);
    EXPECT_EQ(dialog.ended, 2);
}

TEST(VolumeSearch, ATextThatCannotBeReadHasNoMatches) {
    const documentation docs = {{"a.vol", "title Surfaces\npsfile pages.ps\npage 1 0 a\n"},
                                {"pages.ps/surface", "(a surface) 72 690 T\n"}}; // a directory opens, and then fails
    make_volume_list();
    set_search_list({L"Surfaces"});
    listener dialog;
    EXPECT_EQ(search_volumes(L"surface", false, {false, false, false, true}, dialog.progress), 0);
}

TEST(VolumeSearch, BadPatternsMatchNothing) {
    const documentation docs = two_volumes();
    make_volume_list();
    set_search_list({L"Surfaces"});
    listener dialog;
    EXPECT_EQ(search_volumes(L"[abc", false, everything, dialog.progress), -1);
    EXPECT_EQ(get_match_count(0), 0);
}

TEST(VolumeSearch, StopsWhenAskedAndKeepsWhatItHas) {
    const documentation docs = two_volumes();
    make_volume_list();
    set_search_list({L"Surfaces", L"The other"});
    listener dialog;
    dialog.last_title = L"The other";
    EXPECT_EQ(search_volumes(L"surface", false, everything, dialog.progress), 6);
    EXPECT_EQ(dialog.ended, 1);
}

TEST(VolumeSearch, StopsWithinALongText) {
    std::string lines = "%!PS\n";
    while (lines.size() < 4'000'000)
        lines += "(a surface) 72 700 T\n";
    const documentation docs = {{"a.vol", "title Surfaces\npsfile a.ps\npage 1 0 a\n"}, {"a.ps", lines}};
    make_volume_list();
    set_search_list({L"Surfaces"});
    int reports = 0;
    const auto stop_once = [&reports](const std::wstring &, int) {
        std::this_thread::sleep_for(std::chrono::milliseconds(100)); // so that each piece of the text is reported
        return ++reports != 2;
    };
    search_volumes(L"s*e", true, {false, false, false, true}, {[] {}, stop_once, [] {}});
    EXPECT_EQ(reports, 2);
}

TEST(VolumeSearch, OnlyLongSearchesShowThemselves) {
    listener dialog;
    set_search_list({L"a", L"b", L"c"});
    EXPECT_EQ(search_volumes(L"b", false, titles, dialog.progress), 1);
    EXPECT_EQ(dialog.begun, 0);
    set_search_list({L"a", L"b", L"c", L"d"});
    search_volumes(L"b", false, titles, dialog.progress);
    EXPECT_EQ(dialog.begun, 1);
    reset_search_list();
    EXPECT_EQ(search_volumes(L"b", false, everything, dialog.progress), 0);
}
