// Random drawings, recorded into display lists under one view and shown under another one, beside the same drawings as
// they are drawn directly.
#pragma once
#include "graphics/displaylist/clumps.h"
#include "graphics/input.h"
#include "graphics/picture_device.h"
#include "graphics/random_drawing.h"

#include <gmock/gmock.h>

// Each check builds a view, records into lists, changes the view and then compares pictures. The
// three kinds of show functions leave their results in direct, listed and names, from which
// expect_same_pictures judges them. Nearly everything random comes from one generator that is
// seeded anew for each seed, but the size of the window carries over from one seed to the next.
class random_lists {
public:
    // take() answers what was drawn since it was called last.
    random_lists(graph_window *window, bool has_fonts, std::function<picture()> take)
        : window(window), has_fonts(has_fonts), take(std::move(take)) {
        get_current_view_and_object(&shown, nullptr);
    }

    // One drawing for each seed. Wide curves may have another border.
    void expect_same_pictures(int first_seed, int count) {
        constexpr int tolerance = 200; // in pixels that have no counterpart in the other picture
        for (int seed = first_seed; seed < first_seed + count; ++seed) {
            random.seed(seed);
            // The seed picks the kind by its remainder: 6 shows a list, 7 one from all sides, 8
            // entities. It must not be negative.
            constexpr void (random_lists::*kinds[])(int) = {
                &random_lists::show_list, &random_lists::show_from_all_sides, &random_lists::show_entities};
            (this->*kinds[seed % 3])(seed);
            // Both directions are needed. A thin line that is missing in one picture leaves
            // background there, which has background close by in the other one too; only the
            // pixels of the line itself find no counterpart.
            EXPECT_LE(strange_pixels(direct, listed) + strange_pixels(listed, direct), tolerance)
                << "seed " << seed << ": " << names;
        }
        window_reset_pz_matrix();
    }

    // Who erases an entity draws it once more where its list has shown it. Lists and clumps were recorded in other
    // views; in those and in parts of the model, rounding may move a pixel.
    void expect_nothing_left_of_arcs(int first_seed, int count) {
        constexpr int tolerance = 3;
        // The first call throws away what was drawn before, the second answers a picture without
        // anything in it. It stays comparable because look_from_anywhere doesn't resize the
        // window.
        const picture empty = (take(), take());
        for (int seed = first_seed; seed < first_seed + count; ++seed) {
            random.seed(seed);
            // Two of three seeds use a list from all sides with arcs in space, the others a clump
            // with flat ones.
            const bool is_deep = seed % 3;
            const random_drawing arcs = random_drawing::of_arcs(seed, 1 + random() % 3, is_deep);
            look_from_anywhere(is_deep);
            is_deep ? record(arcs, dl_kind::from_all_sides) : record_in_clump(arcs);
            look_from_anywhere(is_deep);
            // Drops what recording may have drawn. From here to the comparison nothing is taken,
            // so that the list and its erasing meet in the same picture.
            take();
            is_deep ? kov_dl_display(id, 0, shown, shown->view_matrix) : entity_disp_list_playback(shown, 0);
            {
                const pushed_view_matrix in_view(window, shown->view_matrix);
                draw_mode(draw_modes::erase);
                arcs.draw(window);
                draw_mode(draw_modes::copy);
            }
            EXPECT_LE(different_pixels(take(), empty), tolerance) << "seed " << seed << ": " << arcs.names();
        }
        kov_dl_delete(dl_id::highlighted, 0, shown);
        window_reset_pz_matrix();
    }

private:
    static constexpr int id = 2;

    // One of 1001 evenly spaced values, both ends included: between(0.5, 1.5) gives 0.75 for a
    // remainder of 250.
    double between(double low, double high) { return low + (high - low) * (random() % 1001) / 1000; }

    void change_view(bool is_tilted) {
        double *const m = shown->view_matrix;
        const int turn = random() % 6;
        // Half of the views aren't turned, a third are turned by up to half a radian, and a sixth
        // by whole quarters.
        get_transform_matrix4(m, turn < 3 ? 0 : turn < 5 ? between(-0.5, 0.5) : random() % 4 * std::numbers::pi / 2);
        const double scale = between(0.5, 1.5);
        // Scales the three axes and leaves the shift in 12 to 14 alone, which is set below.
        for (int i = 0; i < 12; ++i)
            m[i] *= scale;
        if (random() % 6 == 0)
            for (int i = 0; i < 3; ++i)
                m[i] = -m[i]; // mirrored
        constexpr vector middle = {450, 400, 0};
        vector moved;
        map_point(m, middle, moved);
        // Brings the middle of the area where random points lie back to within 200 pixels of
        // itself. Otherwise turning, scaling or mirroring about the origin could move the drawing
        // out of the window, and two empty pictures would agree.
        for (int axis = 0; axis < 2; ++axis)
            m[12 + axis] += middle[axis] - moved[axis] + between(-200, 200);
        if (is_tilted) {
            const vector axis = {between(-1, 1), 1, 0};
            const double angle = between(-1, 1);
            matrix4 tilt;
            rotate_vector_matrix4(axis, std::sin(angle), std::cos(angle), tilt);
            matrix4_x_matrix4(tilt, m, m);
            // Comes after the shift was worked out, so that the mapping of the middle above has no
            // perspective in it.
            if (random() % 2) m[11] = -0.0005; // perspective
        }
        if (random() % 4 == 0) {
            const int width = 400 + random() % 600, height = 400 + random() % 400;
            const resize_record request{.id = window->id, .kind = 2, .width = double(width), .height = double(height)};
            resize_window(&request);
        }
        window_reset_pz_matrix();
        window_zoom(between(0.3, 3));
        update_window_zoom_params(window);
    }

    // Unlike change_view this keeps the size of the window and puts the origin at a fixed point,
    // as the arcs stand around the origin. A flat view replaces the random place by a turn,
    // mirrored one time in three.
    void look_from_anywhere(bool tilts) {
        double *const m = shown->view_matrix;
        std::ranges::copy(random_place(random), m);
        if (!tilts) {
            get_transform_matrix4(m, random() % 2 ? between(0, 6) : random() % 4 * std::numbers::pi / 2);
            if (random() % 3 == 0)
                for (int i = 0; i < 3; ++i)
                    m[i] = -m[i]; // mirrored
        }
        shown->view_matrix[12] = 500;
        shown->view_matrix[13] = 400;
        window_reset_pz_matrix();
        window_zoom(random() % 2 ? 1 : between(0.3, 3));
        update_window_zoom_params(window);
    }

    // Attributes outlast a drawing, so each one begins from the same state; otherwise its look
    // would depend on what was drawn before. It is static because the callback in record has no
    // object to call it on.
    static void draw(const random_drawing &things) {
        set_color(color_white);
        set_text_color(color_white);
        set_line_type(SOLIDFONT);
        kov_set_line_width(0);
        things.draw(get_current_window_address());
    }
    void draw_directly(const std::vector<random_drawing> &drawings) {
        // Drops earlier drawing, and with a picture_device also begins a picture in the present
        // size of the window.
        take();
        {
            const pushed_view_matrix in_view(window, shown->view_matrix);
            for (const random_drawing &one : drawings)
                draw(one);
        }
        direct = take();
    }

    void record(const random_drawing &things, int kind) {
        // The callback is a plain function without captures, so the drawing travels as an address
        // in an integer. It has to live as long as the list may call for it.
        const dl_display_call call{.function = [](std::intptr_t drawn, std::intptr_t, std::intptr_t, std::intptr_t,
                                                  std::intptr_t, std::intptr_t) -> std::intptr_t {
                                       draw(*reinterpret_cast<const random_drawing *>(drawn));
                                       return 1;
                                   },
                                   .user_data = reinterpret_cast<std::intptr_t>(&things),
                                   .arguments = {}};
        kov_dl_delete(id, 0, shown);
        kov_dl_create(shown->view_matrix, shown, id, kind, 0, &call);
    }

    // In a list that has the view of an earlier clump.
    void record_in_clump(const random_drawing &things) {
        kov_dl_delete(dl_id::highlighted, 0, shown);
        dl_clump_ref *earlier = start_clump(shown, 0, 1, 0, 0, 0);
        end_clump(&earlier);
        // The view changes between the two clumps, so that the second is recorded under another
        // view than the one its list began with.
        look_from_anywhere(false);
        dl_clump_ref *clump = start_clump(shown, 0, 2, 0, 0, 0);
        {
            const pushed_view_matrix in_view(window, shown->view_matrix);
            draw(things);
        }
        end_clump(&clump);
    }

    // The order matters: the list is recorded under one view, the view changes, and both pictures
    // are made under the second one. A list that just repeated its pixels would differ from the
    // direct drawing.
    void record_and_show(int seed, int kind) {
        const bool is_tilted = kind == dl_kind::from_all_sides;
        const random_drawing things(seed, 1 + random() % 12, is_tilted, has_fonts);
        names = things.names();
        change_view(is_tilted);
        record(things, kind);
        change_view(is_tilted);
        draw_directly({things});
        // Comes before take(), so that whatever is drawn while copying or creating doesn't get
        // into the listed picture.
        const int shown_id = show_in_other_list(kind);
        take();
        kov_dl_display(shown_id, 0, shown, shown->view_matrix);
        listed = take();
    }

    // The same once more at times, as a copy or inside another list. Lists that belong to their view stay in that one
    // when they are inside others.
    int show_in_other_list(int kind) {
        constexpr int other = id + 1;
        const dl_display_call attach{.function = [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t,
                                                    std::intptr_t, std::intptr_t) -> std::intptr_t {
                                         return kov_dl_attatch_disp_list(id, 0, nullptr, nullptr);
                                     },
                                     .user_data = 0,
                                     .arguments = {}};
        // The copy from an earlier seed must go before the number is used again.
        kov_dl_delete(other, 0, shown);
        switch (random() % 3) {
        case 0:
            names += "(copied)";
            kov_dl_copy(id, 0, shown, other, 0, shown, shown->view_matrix);
            return other;
        case 1:
            // Other kinds are shown directly here, so they are copied in one case of three and
            // never put inside another list.
            if (kind != dl_kind::from_all_sides) return id;
            names += "(inside another list)";
            kov_dl_create(shown->view_matrix, shown, other, kind, 0, &attach);
            return other;
        default:
            return id;
        }
    }

    void show_list(int seed) { record_and_show(seed, random() % 2 ? dl_kind::of_its_view : 0); }
    void show_from_all_sides(int seed) { record_and_show(seed, dl_kind::from_all_sides); }

    // Each in a clump of its own. They come and go while the view changes.
    void show_entities(int seed) {
        std::vector<random_drawing> drawings;
        std::vector<dl_clump_ref *> clumps;
        names.clear();
        kov_dl_delete(dl_id::highlighted, 0, shown);
        change_view(false);
        for (int i = 0; i < 12; ++i) {
            if (random() % 3 == 0) change_view(false);
            if (random() % 4 == 0 && !clumps.empty()) {
                const auto gone = random() % clumps.size();
                delete_clump(shown, dl_id::highlighted, &clumps[gone], 1);
                clumps.erase(clumps.begin() + gone);
                drawings.erase(drawings.begin() + gone);
            }
            // Each drawing has a seed of its own: seed 8 uses 800 to 811, which no other seed of
            // the check shares.
            drawings.emplace_back(100 * seed + i, 1 + random() % 3, false, has_fonts);
            clumps.push_back(start_clump(shown, 0, i, 0, 0, 0));
            {
                const pushed_view_matrix in_view(window, shown->view_matrix);
                draw(drawings.back());
            }
            end_clump(&clumps.back());
        }
        for (const random_drawing &one : drawings)
            names += "[" + one.names() + "] ";
        // The clumps were recorded under several views; now all that are left are shown under one
        // more, beside a direct drawing of the same ones.
        change_view(false);
        draw_directly(drawings);
        entity_disp_list_playback(shown, 0);
        listed = take();
    }

    // Counts pixels of a that have no equal among the nine around the same place in b, so a line
    // moved by one pixel counts nothing. The outermost rows and columns are skipped, as they lack
    // neighbours. b must be at least as large as a.
    static int strange_pixels(const picture &a, const picture &b) {
        int count = 0;
        for (int y = 1; y < a.height - 1; ++y)
            for (int x = 1; x < a.width - 1; ++x) {
                const auto pixel = a.at(x, y);
                bool is_found = pixel == b.at(x, y);
                for (int i = 0; i < 9 && !is_found; ++i)
                    is_found = pixel == b.at(x + i % 3 - 1, y + i / 3 - 1);
                count += !is_found;
            }
        return count;
    }

    graph_window *window;
    bool has_fonts;
    std::function<picture()> take;
    // The view that was current when this object was made. Its matrix is overwritten in place and
    // keeps the last values.
    view *shown = nullptr;
    std::mt19937 random;
    std::string names;
    picture direct, listed;
};
