// Texts of entities as lists have them. A text that was recorded with layout 1 or 2 has room for a second one, which
// can be put there later: the two are its first and its second text, and the playback shows the one that is asked for.
#pragma once
#include "geometry/entity.h"
#include "graphics/displaylist/playback_state.h"
#include "graphics/displaylist/tokens.h"
#include "graphics/stroke_text.h"

#include <string>
#include <string_view>

// One of the two, in the token's data.
struct recorded_characters {
    char *start;
    int *length; // negative: of the room for it, in bytes

    std::string_view text() const { return {start, static_cast<std::size_t>(*length > 0 ? *length : 0)}; }
};
recorded_characters first_text(dl_token *token);
recorded_characters second_text(dl_token *token);

// The text that is shown, at its place in the view. False when there is none.
bool read_recorded_text(const playback_state &play, dl_token *token, text *out);

// Gives the text to whoever copies or exports the list. A copy has the layout of the original. While a clump is copied
// because a new text didn't fit, there is room for that one, and for those that others of its texts have.
void take_recorded_text(playback_state &play, dl_token *token, const text &record, const stroke_text_entry &layout);

bool is_new_text_for(const playback_state &play, const dl_token *token); // by its position
