// A common word is found many thousand times. So the texts of a volume's matches stand one behind the other in a single
// string, and a match itself takes little room.
#include "browser/search/match_store.h"

namespace {

struct stored_match {
    std::size_t text_place;
    std::uint32_t text_length, reference_length;
    match_kind kind;
    int page, x, y;
};

struct volume_matches {
    std::wstring title, texts;
    std::vector<stored_match> matches;
};
std::vector<volume_matches> volumes;

} // namespace

void reset_match_list() {
    volumes = {};
}

void add_match_ref(const std::wstring &volume_title, const match_ref &match) {
    if (volumes.empty() || volumes.back().title != volume_title) volumes.push_back({volume_title, {}, {}});
    volume_matches &volume = volumes.back();
    volume.matches.push_back({volume.texts.size(), static_cast<std::uint32_t>(match.text.size()),
                              static_cast<std::uint32_t>(match.reference.size()), match.kind, match.page, match.x,
                              match.y});
    volume.texts.append(match.text).append(match.reference);
}

std::vector<std::wstring> get_match_list() {
    std::vector<std::wstring> titles;
    for (const volume_matches &volume : volumes)
        titles.push_back(volume.title);
    return titles;
}

int get_match_count(int volume) {
    return volume >= 0 && volume < std::ssize(volumes) ? static_cast<int>(volumes[volume].matches.size()) : 0;
}

std::optional<match_ref> get_match_ref(int volume, int number) {
    if (number < 0 || number >= get_match_count(volume)) return {};
    const stored_match &match = volumes[volume].matches[number];
    const std::wstring_view texts = volumes[volume].texts;
    return match_ref{match.kind,
                     texts.substr(match.text_place, match.text_length),
                     texts.substr(match.text_place + match.text_length, match.reference_length),
                     match.page,
                     match.x,
                     match.y};
}
