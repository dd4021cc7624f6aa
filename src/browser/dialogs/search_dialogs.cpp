#include "browser/dialogs/search_dialogs.h"

#include "browser/dialogs/select_volume.h"
#include "browser/dialogs/selection_dialog.h"
#include "browser/documents/volume.h"
#include "browser/documents/volume_list.h"
#include "browser/search/match_store.h"
#include "browser/search/volume_search.h"
#include "browser/view/canvas.h"
#include "browser/view/document_window.h"
#include "browser/view/help_volume.h"
#include "uif/xp_app.h"

#include <algorithm>
#include <chrono>
#include <optional>
#include <utility>

static constexpr char search_dialog[] = "search_window";
static constexpr char volumes_dialog[] = "select_s_volumes_window";
static constexpr char matches_dialog[] = "select_search_match_window";
static constexpr char match_display[] = "search_display_window";

static struct {
    int has_selection = 0; // of volumes, made since the search dialog was opened last
    int volume = 0;        // in the match list
    int match = 0;         // of this volume
    int y = 0;             // where the view stands that shows the match
    int mark_y = -1;       // of the line under it; -1 for none
} state;

static void lmx_search_match();

// --- progress ---

// Most searches end before anybody could read how far they are, and a window that comes and goes at once leaves it to
// chance who gets the focus.
static search_progress working_dialog() {
    using clock = std::chrono::steady_clock;
    static int total, last;
    static bool is_open;
    static std::optional<clock::time_point> opening; // none for a search that takes no time: it only reports
    const auto begin = [] {
        total = last = 0;
        opening = clock::now() + std::chrono::milliseconds(300);
    };
    const auto report = [](const std::wstring &title, int matches) {
        if (matches) total += matches - last;
        last = matches;
        if (!is_open) {
            if (!opening || clock::now() < *opening) return true;
            constexpr int text_columns = 40;
            uif_attr columns = attr(attribute::working_text_columns, text_columns);
            uif_working_dialog("working", &columns, 1);
            is_open = true;
        }
        const std::wstring text = title + L" : " + std::to_wstring(matches) + L" (" + std::to_wstring(total) + L")";
        return uif_check_working("working", text.c_str(), 0) != 0;
    };
    const auto end = [] {
        if (std::exchange(is_open, false)) uif_remove_working("working");
        opening.reset();
    };
    return {begin, report, end};
}

// --- one match after the other ---

static const volume_reset_hook when_volume_goes([] { set_mark_layer(mark_layer::match, nullptr); });

static void show_match_page() {
    constexpr int left = 50, width = 600, thickness = 2;
    page_reset();
    set_mark_layer(mark_layer::match, [y = state.mark_y](int) { page_hilite(1, left, y, width, thickness); });
    reset_volume_y(state.y);
    uif_set_value(match_display, "page", get_volume_page_id(get_current_page()).c_str());
    XpFocusTopShell(); // a new document window has taken it from the buttons that lead to the other matches
}

static int show_search_match() {
    const std::vector<std::wstring> titles = get_match_list();
    const std::optional<match_ref> match = get_match_ref(state.volume, state.match);
    if (!match) return 0;
    if (!load_listed_volume(get_vols_num(titles[state.volume]))) return 0;

    const int page = match->reference.empty() ? match->page : get_volume_page_num(match->reference);
    state.y = std::max(0, page) * get_volume_height();
    state.mark_y = -1;
    if (match->y > 0) {
        constexpr int below_text = 2;
        state.mark_y = state.y += volume_transform_y(match->y) + below_text;
    }
    uif_set_value(match_display, "string", std::wstring(match->text).c_str());
    return open_document_window(get_volume_title(), show_match_page);
}

static void step(int direction) {
    const int match = state.match + direction;
    if (match < 0 || match >= get_match_count(state.volume)) return show_error(message::no_further_match);
    state.match = match;
    show_search_match();
}

static void show_next_match() {
    step(1);
}

static void show_previous_match() {
    step(-1);
}

// --- the volumes with matches ---

constexpr std::size_t most_listed_volumes = 50;

static std::vector<std::wstring> match_entries() {
    std::vector<std::wstring> entries = get_match_list();
    if (entries.size() > most_listed_volumes) entries.resize(most_listed_volumes);
    for (int volume = 0; std::wstring & entry : entries)
        entry += L" (" + std::to_wstring(get_match_count(volume++)) + L")";
    return entries;
}

static void lmx_search_display() {
    static constexpr binding bindings[] = {
        {"next", calls<show_next_match>}, {"prev", calls<show_previous_match>}, {"cancel", calls<lmx_search_match>}};
    const std::wstring chosen = field_text(matches_dialog, "sel");
    if (chosen.empty()) return show_error(message::no_volume_chosen);
    const std::vector<std::wstring> entries = match_entries();
    const auto entry = std::ranges::find(entries, chosen);
    if (entry == entries.end()) return show_error(message::no_volume_chosen);
    state.volume = static_cast<int>(entry - entries.begin());
    state.match = 0;

    show_dialog(match_display, "lmxschds", bindings);
    uif_set_value(match_display, "title", chosen.c_str());
    uif_set_value(match_display, "search", field_text(search_dialog, "pattern").c_str());
    show_search_match();
}

static void lmx_search_match() {
    static constexpr binding bindings[] = {
        {"vols", calls<copy_selected_item<matches_dialog>>, reason::select},
        {"vols", calls<copy_selected_item<matches_dialog>, lmx_search_display>},
        {"ok", calls<lmx_search_display>},
        {"sel", calls<lmx_search_display>},
        {"apply", calls<lmx_search>},
        {"cancel", calls<remove_window>},
    };
    show_dialog(matches_dialog, "lmxschmt", bindings);
    set_list(matches_dialog, "vols", match_entries());
    set_field(matches_dialog, "sel", L"");
}

// --- a choice of volumes to be searched ---

static std::vector<std::wstring> offered; // the titles in the dialog's list

static void offer(std::vector<std::wstring> titles, const std::vector<std::wstring> &entries) {
    offered = std::move(titles);
    set_list(volumes_dialog, "vols", entries);
}

static void offer_volumes_with_matches() {
    const std::vector<std::wstring> entries = match_entries();
    if (entries.empty()) return show_error(message::no_match);
    offer(get_match_list(), entries);
}

static void take_volumes() {
    std::vector<std::wstring> chosen;
    for (int position : selected_items(volumes_dialog, "vols"))
        if (position < static_cast<int>(offered.size())) chosen.push_back(offered[position]);
    if (chosen.empty()) {
        show_error(message::no_volume_chosen);
    } else {
        set_search_list(std::move(chosen));
        state.has_selection = 1;
    }
    lmx_search();
}

static void lmx_search_select() {
    static constexpr binding bindings[] = {
        {"ok", calls<take_volumes>}, {"match", calls<offer_volumes_with_matches>}, {"cancel", calls<lmx_search>}};
    show_dialog(volumes_dialog, "lmxschsl", bindings);
    if (make_volume_list() == 0) show_error(message::no_volumes);
    offer(readable_volume_titles(), readable_volume_titles());
}

// --- what to look for ---

// Without any, the text is switched on for the next search.
static search_kinds chosen_kinds() {
    const auto is_on = [](const char *button) { return uif_toggle_get_state(search_dialog, button) == 1; };
    const search_kinds kinds{is_on("s_titles"), is_on("s_contents"), is_on("s_indices"), is_on("s_text")};
    if (!kinds.titles && !kinds.contents && !kinds.index && !kinds.text)
        uif_toggle_set_state(search_dialog, "s_text", 1);
    return kinds;
}

static bool is_scope(const char *scope) {
    return uif_toggle_get_state(search_dialog, scope) == 1;
}

// 0 with a message when there is nothing to search.
static int fill_search_list() {
    make_volume_list();
    if (is_scope("curr_vol")) {
        renew_document(); // the list may know its volume by a new title only
        if (is_volume_current()) return set_search_list({get_volume_title()});
    } else {
        if (is_scope("sel_vol") && !get_search_list().empty()) return 1;
        std::vector<std::wstring> titles;
        for (int volume = 0; volume < get_vols_max(); volume++)
            titles.push_back(get_vols_title(volume));
        if (set_search_list(std::move(titles)) > 0) return 1;
    }
    show_error(message::no_volumes);
    return 0;
}

static void search_ok() {
    if (!fill_search_list()) return;
    const std::wstring pattern = field_text(search_dialog, "pattern");
    if (pattern.empty()) return show_error(message::no_pattern);
    const bool is_case_exact = uif_toggle_get_state(search_dialog, "ignore_case") != 1;
    const int matches = search_volumes(pattern, is_case_exact, chosen_kinds(), working_dialog());
    XpDropRepeatedReturn(); // which would show a match before one is chosen
    if (matches > 0)
        lmx_search_match();
    else
        show_error(matches < 0 ? message::bad_pattern : message::no_match);
}

static void check_current_volume() {
    if (is_volume_current()) return;
    uif_toggle_set_state(search_dialog, "all_vol", 1);
    show_error(message::no_volume_chosen);
}

void lmx_search() {
    static constexpr binding bindings[] = {
        {"sel_vol", calls<lmx_search_select>}, {"curr_vol", calls<check_current_volume>}, {"ok", calls<search_ok>},
        {"pattern", calls<search_ok>},         {"cancel", calls<remove_window>},
    };
    show_dialog(search_dialog, "lmx_srch", bindings);
    const char *scope = std::exchange(state.has_selection, 0) ? "sel_vol"
                        : is_volume_current()                 ? "curr_vol"
                                                              : "all_vol";
    uif_toggle_set_state(search_dialog, scope, 1);
    chosen_kinds();
}
