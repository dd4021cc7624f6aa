/*
 * Keeps, for a vertex, a growable list of entity ids with their ends, and the point where these
 * meet. Registering, replacing and looking up an end all go through ent_idx_in_vertex, so they
 * agree on what counts as a match. Real and dummy vertices are searched alike, but only real ones
 * take new ends or are counted. Entities are held by id, not by pointer, so an entity that gets
 * another id must be renamed here with replace_ent_in_vertex.
 */
#include "geometry/curves/vertices.h"
#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "geometry/curves/evaluation.h"
#include "geometry/records/entity_lists.h"

#include <algorithm>

namespace {

constexpr int any_end = -1;

vertex_ent *as_vertex(entity *e) {
    return is_vertex_ent(e) ? entity_as<vertex_ent>(e) : nullptr;
}

// Empty for null and for other types, so the searches below find nothing there and need no check
// of their own.
std::span<vertex_entry> entries_of(const entity *vertex) {
    if (!is_vertex_ent(vertex)) return {};
    return xar_elements(entity_as<vertex_ent>(vertex)->entries);
}

} // namespace

int is_vertex_ent(const entity *e) {
    return e && e->type == ent_vertex;
}

int is_vertex_dummy(const entity *e) {
    return is_vertex_ent(e) && entity_as<vertex_ent>(e)->flags & vertex_dummy;
}

int is_vertex_real(const entity *e) {
    return is_vertex_ent(e) && !is_vertex_dummy(e);
}

int make_vertex_dummy(entity *e, int value) {
    vertex_ent *vertex = as_vertex(e);
    if (!vertex) {
        dbg_err_crash("make_vertex_dummy", "passed entity is not a vertex");
        return 0;
    }
    // The entries stay and can still be looked up, but the vertex is no longer real, so it takes
    // no further ends.
    vertex->flags |= vertex_dummy;
    vertex->value = value;
    return 1;
}

int register_ent_with_vertex(entity *e, const entity *curve, int end) {
    if (!is_vertex_real(e)) {
        dbg_err_crash("register_ent_with_vertex", "invalid or dummy vertex");
        return ent_not_found;
    }
    if (!curve || ent_ends_on_vertex(e, curve, end)) return ent_ok;
    const vertex_entry entry = {get_entity_id(curve), end};
    vertex_ent *vertex = entity_as<vertex_ent>(e);
    xar_alloc_or_append(&vertex->entries, 1, 2, &entry);
    // Only the first end places the vertex; later ones are not compared with that position.
    if (xar_count_func(&vertex->entries) == 1) eval_ent_to_vert_pnt(e, curve, end);
    return ent_ok;
}

int eval_ent_to_vert_pnt(entity *e, const entity *curve, int end) {
    vertex_ent *vertex = as_vertex(e);
    if (!vertex || !curve) return ent_invalid;
    // End 2 is evaluated at t = 1, whatever else is passed at t = 0.
    eval_section_entity(curve, end == end_point ? 1 : 0, vertex->position, nullptr, nullptr);
    return ent_ok;
}

int replace_ent_in_vertex(entity *vertex, int old_id, int new_id, int end) {
    const int index = ent_idx_in_vertex(vertex, old_id, end);
    if (index == -1) {
        dbg_err_crash("replace_ent_in_vertex", "old ent doesn't end on vertex");
        return ent_not_found;
    }
    entries_of(vertex)[index].id = new_id;
    return ent_ok;
}

int count_ents_in_vertex(const entity *vertex) {
    if (is_vertex_real(vertex)) return static_cast<int>(entries_of(vertex).size());
    dbg_err_crash("count_ents_in_vertex", "invalid vertex");
    return 0;
}

int ent_idx_in_vertex(const entity *vertex, int id, int end) {
    // New entities share the id -1, so it must never match an entry.
    if (id == -1) return -1;
    const std::span entries = entries_of(vertex);
    const auto found = std::ranges::find_if(
        entries, [&](const vertex_entry &entry) { return entry.id == id && (end == any_end || entry.end == end); });
    return found == entries.end() ? -1 : static_cast<int>(found - entries.begin());
}

int which_ent_end_on_vertex(const entity *vertex, int id) {
    const int index = ent_idx_in_vertex(vertex, id, any_end);
    if (index != -1) return entries_of(vertex)[index].end;
    dbg_err_crash("which_ent_end_on_vertex", "ent doesn't end on vertex!");
    return -1;
}

int ent_ends_on_vertex(const entity *vertex, const entity *e, int end) {
    return ent_idx_in_vertex(vertex, get_entity_id(e), end) != -1;
}

int around_vertex_ent(const entity *vertex, int most, int *ids, int *ends) {
    if (!vertex) return -1;
    const std::span entries = entries_of(vertex);
    const int count = static_cast<int>(entries.size());
    for (int i = 0; i < std::min(count, most); ++i) {
        ids[i] = entries[i].id;
        if (ends) ends[i] = entries[i].end;
    }
    // With 3 entries and most 2, two ids have been written and the answer is still 0.
    return count > most ? 0 : count;
}

int get_first_ent_in_vertex(const entity *vertex, int *id, int *end) {
    *id = *end = -1;
    if (!vertex) return ent_not_found;
    // The answer is ignored: with several entries it is 0, yet the first one has been copied.
    // Without entries both stay -1.
    around_vertex_ent(vertex, 1, id, end);
    return ent_ok;
}
