// How a display list is stored: a header, and a chain of tokens, one for each item, in blocks of memory. A token is a
// dl_token with its data right behind it. What the data are, the structs below say; where a kind has none of its own,
// the comment beside it in display_lists.h holds, with floats in the place of doubles.
//
// All points have passed the recording matrix, unless the comment says otherwise.
#pragma once
#include "base/zones.h"
#include "graphics/display_lists.h"
#include "graphics/draw_primitives.h"

#include <cstddef>
#include <cstdint>
#include <span>

struct dl_clump_ref;

struct alignas(8) dl_token {
    std::int16_t kind;  // a dl_item_kind; 0 ends the chain
    std::int16_t count; // of the elements behind the head of the data
    std::int32_t size;  // bytes, with this header
    dl_token *next;

    template <class Data> Data *data() { return reinterpret_cast<Data *>(this + 1); }
    template <class Data> const Data *data() const { return reinterpret_cast<const Data *>(this + 1); }
};

enum dl_state {
    dl_recording = 1,
    dl_complete = 3,
    dl_played_nested = 4, // never recorded into
};

struct disp_list {
    int valid; // 0: what it shows has changed since
    int state; // a dl_state
    int generation;
    block_list *blocks;
    dl_token *last_token;
    int pending; // 1: may be played as it is although it isn't valid
    matrix4 view_matrix;
    outline box;        // of all that was recorded; upside down while there is nothing
    double pixel_reach; // how far beyond it there may be something that keeps its size; infinite for what isn't known
    int block_size;
    int lock; // not 0: can't be invalidated

    int holders;     // views that show it
    int users;       // who records or plays it just now
    int is_given_up; // to be released by the last of them

    // Lists of entities keep the tokens of each entity together in a clump.
    dl_clump_ref **clump_index; // growable array
    dl_token *first_clump, *last_clump;
    dl_token *free_clumps;
};

constexpr int dl_block_size = 8192, dl_3d_block_size = 32768;
constexpr int dl_most_elements = 32767;

disp_list *init_dl_list(disp_list *list, int valid, int state, int generation, int block_size);
disp_list *restart_dl_list(disp_list *list); // empties it for a new recording
void release_disp_list(disp_list *list);     // with all its tokens
void give_up_list(disp_list **list);         // releases it with its header, as soon as nobody uses it
int set_disp_list_version_(disp_list *list, int generation);
disp_list *invalidate_disp_list_(disp_list *list); // unless it is locked; it isn't pending either then

// A list that is recorded or played stays there until the end of this object, whatever the functions of applications do
// that are called meanwhile.
class list_in_use {
public:
    explicit list_in_use(disp_list *list) : list(list) { ++list->users; }
    ~list_in_use() {
        if (--list->users == 0 && list->is_given_up) give_up_list(&list);
    }
    list_in_use(const list_in_use &) = delete;

private:
    disp_list *list;
};

// The same for a list that is played: it isn't recorded into.
class list_played_now {
public:
    explicit list_played_now(disp_list *list) : use(list), list(list), state(list->state) {
        list->state = dl_played_nested;
    }
    ~list_played_now() { list->state = state; }
    list_played_now(const list_played_now &) = delete;

private:
    list_in_use use;
    disp_list *list;
    int state;
};

dl_token *first_token(const disp_list *list); // null for an empty list
void *disp_list_getmem(disp_list *list, int n);

// Append a token whose data are a head, which may be empty, and elements behind it. Data that aren't given are left as
// zeros. Null when there are too many elements or when a token doesn't fit a block; the list is then as it was.
dl_token *dl_append_token_with_head(disp_list *list, dl_item_kind kind, int head_size, const void *head, int count,
                                    int element_size, const void *elements);
dl_token *dl_append_token(disp_list *list, dl_item_kind kind, int count, int element_size, const void *elements);

template <class Data> dl_token *dl_append_data(disp_list *list, dl_item_kind kind, const Data &data) {
    return dl_append_token(list, kind, 1, sizeof(Data), &data);
}
template <class Head, class Element>
dl_token *dl_append_data(disp_list *list, dl_item_kind kind, const Head &head, std::span<const Element> elements) {
    if (elements.size() > dl_most_elements) return nullptr;
    return dl_append_token_with_head(list, kind, sizeof(Head), &head, static_cast<int>(elements.size()),
                                     sizeof(Element), elements.data());
}

// The data of each kind that are more than a single number or two or three points.

struct dl_matrix_data { // viewmatrix
    float matrix[16];
};

// Another list that is played inside this one. It is given by its address, or looked up by its id and owner among the
// lists of the current view: then the function gets what was found.
struct dl_complex_entry_data {
    float transform[16];
    int (*play)(const double *transform, int list_kind, void *list, std::intptr_t user_word, std::intptr_t *owner,
                std::intptr_t first, std::intptr_t second, int id, std::intptr_t last);
    int list_kind; // 5 for a list that can be seen from all sides
    disp_list *list;
    std::intptr_t user_word;
    std::intptr_t *owner;
    std::intptr_t first, second; // second: a growable array that belongs to the list, or 0
    int id;
    std::intptr_t last;
    int lookup; // above 0, with an owner: looked up
};

struct dl_wire_color_data {
    float red, green, blue, ambient, diffuse, specular, shininess, transparency;
    int color_id, threshold;
};

struct dl_text_data {  // hortext, vertext: a head; the elements are characters with the final zero
    float position[3]; // in window coordinates
};

struct dl_line_data { // putlin, and boxes of all kinds: two corners
    float points[2][3];
};
struct dl_triangle_data {
    float points[3][3];
};
struct dl_polygon_data { // a head; the elements are points
    int fill_color, edge_color;
};

struct bounding_sphere {
    float radius, center[3];
};
struct dl_multi_line_data { // a head; the elements are points, two for each line
    bounding_sphere sphere;
};

// A head, with how many points each polyline has behind it; the elements are the points of all of them.
struct dl_multi_polyline_data {
    bounding_sphere sphere;
    int polyline_count;

    int *counts() { return reinterpret_cast<int *>(this + 1); }
    const int *counts() const { return reinterpret_cast<const int *>(this + 1); }
    const float_point *points() const { return reinterpret_cast<const float_point *>(counts() + polyline_count); }
};

// A text of an entity with the place that was measured for it. The elements are bytes: the text in the multibyte
// encoding, and room for a longer one behind it or in front of it.
struct dl_text_entity_data {
    int layout; // 0 and 1: the text comes first; 2: the room does
    unsigned flags;
    std::intptr_t value_a;
    int value_b, font_id;
    float position[3];
    float height, rotation_angle, width_factor, slant_angle, thickness;
    float box_height, cap_height;
    float corners[4][3];
    float box[6]; // minima, then maxima
    int check;
    int first_length, second_length; // of the text in bytes; negative: of the room
};

struct dl_clump_start_data {
    dl_token *last_token; // the one that ends the clump
    int physical_size;    // bytes that are reserved for it
    int used_size;        // bytes of its tokens, this one included
    int is_free;          // 1 in new space, and while it is recorded
    std::intptr_t keys[4];
    dl_token *previous, *next; // clumps
};

struct dl_ellipse_data {
    float radii[2];
    float matrix[16]; // its place
    int mark;
};

struct dl_clip_plane_data {
    int plane, value;
    vector direction;
    double offset;
};

struct dl_arc3_data {
    float radius, center[3];
    float start_angle, end_angle;
    float z_axis[3], end1[3], end2[3]; // as they were given
    float matrix[16];                  // what applies to them
};

// What an application keeps for each part of a shaded object.
struct shaded_block {
    int first, second;
    matrix place;
    outline box;
    void *triangles;
};

struct dl_triangle_block_data { // of a shaded_block
    float matrix[12];
    int second_word, first_word;
    void *triangles;
};

struct dl_zi_primitive_data {
    float point[3];
    int type; // a zi_type
    float size;
};
struct dl_zi_text_data { // a head; the elements are characters with the final zero
    float point[3];
    int type;
};

struct dl_filled_circle_data {
    float center[3];
    float radius, least_pixel_radius;
};
