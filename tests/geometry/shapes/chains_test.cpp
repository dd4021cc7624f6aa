/*
 * Checks which code ents_form_loop returns for small sets of lines, first as an open chain and
 * then with a closed loop demanded. line_list makes the lines, owns them and links them in the
 * order given, and its check hands over the first one, from which the others are reached. A lone
 * circle is tested without any list.
 */
#include "geometry/records/entity_lists.h"
#include "geometry/sample_entities.h"
#include "geometry/shapes/chains.h"

#include <gmock/gmock.h>

namespace {

struct line_ends {
    point_values start, end;
};

// Lines between points, in one list.
struct line_list {
    std::vector<owned<line_ent>> lines;

    // The links are bare pointers to entities that `lines` owns, so they hold while the vector
    // grows but not once the line_list is gone.
    line_list(std::initializer_list<line_ends> ends) {
        entity *first = nullptr, *last = nullptr;
        for (const line_ends &e : ends) {
            lines.push_back(make_line(e.start, e.end));
            link_entity(&first, &last, lines.back().get(), 0);
        }
    }
    int check(int closed) const { return ents_form_loop(lines[0].get(), 0.01, closed); }
};

constexpr point_values p = {0, 0}, q = {4, 0}, r = {0, 3}, s = {9, 9};

} // namespace

TEST(Chains, JoinEndToEnd) {
    const struct {
        const char *name;
        line_list lines;
        int open, closed;
    } cases[] = {
        {"triangle", {{p, q}, {q, r}, {r, p}}, 0, 0},
        {"triangle with a line the other way round", {{p, q}, {r, q}, {r, p}}, 0, 0},
        {"open chain", {{p, q}, {q, r}, {r, s}}, 0, 23},
        {"gap", {{p, q}, {r, s}}, 26, 26},
        {"star", {{p, q}, {q, r}, {q, s}}, 25, 25},
        {"loop with a tail", {{s, p}, {p, q}, {q, r}, {r, p}}, 0, 25},
        {"there and back", {{p, q}, {q, p}}, 0, 0},
        {"single line", {{p, q}}, 0, 23},
    };
    for (const auto &one : cases) {
        SCOPED_TRACE(one.name);
        EXPECT_EQ(one.lines.check(0), one.open);
        EXPECT_EQ(one.lines.check(1), one.closed);
    }
    const owned<> circle = make_circle({0, 0}, 1);
    EXPECT_EQ(ents_form_loop(circle.get(), 0.01, 1), 0);
}
