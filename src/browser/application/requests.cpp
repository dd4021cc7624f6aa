/*
 * Serves a modeller that asks for help pages over the partner channel. A timeout runs
 * look_for_request, which reads one message, has parse_request split it, and passes it to
 * process_request; that finds the product and goes on to a reference or a mode. The handler then
 * sets the next timeout itself, until the channel fails and end_with_modeller leads into lmx_exit.
 * The pointer modeller is shared by these steps and also tells whether the program is in server
 * mode, so lmx_init_daemon has to come before the first look.
 */
#include "browser/application/requests.h"

#include "base/diagnostics.h"
#include "base/text_conversions.h"
#include "browser/application/exit.h"
#include "browser/bookmarks/bookmarks.h"
#include "browser/dialogs/bookmark_dialogs.h"
#include "browser/dialogs/search_dialogs.h"
#include "browser/dialogs/select_volume.h"
#include "browser/documents/products.h"
#include "browser/documents/references.h"
#include "browser/documents/volume.h"
#include "browser/documents/volume_list.h"
#include "browser/text/text_case.h"
#include "browser/view/document_window.h"
#include "browser/view/help_volume.h"
#include "browser/windows/window.h"
#include "files/channel/partner_process.h"
#include "uif/application.h"
#include "uif/calls.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>

constexpr int longest_request = 256;
constexpr int pause_between_looks = 1000; // milliseconds

static kov_process *modeller = nullptr;

int lmx_init_daemon() {
    return kov_process_init(&modeller) == kov_process_ok;
}

int lmx_get_server_mode() {
    return modeller != nullptr;
}

lmx_request parse_request(std::string_view text) {
    lmx_request request;
    const auto marks = std::ranges::count(text, '!');
    // The number of marks decides the kind: "!kov!file@open!file@!" has four and is a reference,
    // "!kov!search!" has three and is a mode. Other counts, or a text that doesn't begin with a
    // mark, stay unknown and have no fields.
    if (!text.starts_with('!') || (marks != 4 && marks != 3)) return request;
    request.kind = marks == 4 ? lmx_request::reference : lmx_request::mode;
    while (!text.empty()) {
        // Without a further mark, find gives npos, and min turns that into the rest of the text.
        // Since empty fields are skipped, later ones move up: "!kov!!file@!" gives kov and file@,
        // so the second key is looked up as the first.
        const std::size_t end = std::min(text.find('!'), text.size());
        if (end > 0) request.fields.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return request;
}

// --- what requests do ---

static int lmx_process_reference(const std::string &product, const std::wstring &key, const std::wstring &other_key) {
    product_visit visit(product);
    const auto find = [&](const std::wstring &wanted) {
        return visit.has_volumes && !wanted.empty() ? find_reference(wanted) : nullptr;
    };
    const reference_target *target = find(key);
    // The other key is a fallback, and the note about a failure names the first key alone.
    if (!target) target = find(other_key);
    if (!target) {
        if (get_run_mode())
            std::fprintf(stderr, "No match found for application %s help_key %s\n", product.c_str(),
                         to_narrow(key.c_str()).c_str());
        show_note(message::no_reference, key.c_str());
        return 0;
    }
    // Copied before the volume is loaded, so that the page id doesn't depend on what loading does
    // to the data behind target.
    const std::wstring page_id = target->page_id;
    // lmx_exit may have hidden the program in server mode.
    uif_map_application(1);
    if (!load_listed_volume(target->volume)) return 0;
    // Page 3 at a height of 1000 gives 3000. Page 0 and a negative page number both end up as -1.
    const int y = get_volume_page_num(page_id) * get_volume_height();
    if (!open_document(y > 0 ? y : -1)) return 0;
    lmx_select();
    return visit.keep();
}

static int lmx_process_mode(const std::string &product, std::string_view mode) {
    product_visit visit(product);
    if (mode == "search") {
        uif_raise_application(); // the user types next
        lmx_search();
    } else if (mode == "help") {
        uif_map_application(1);
        lmx_help();
        lmx_select();
        if (!help_mode()) uif_raise_application(); // with the message that there is none
    } else {
        if (get_run_mode()) std::fprintf(stderr, "Invalid mode >%s<\n", std::string(mode).c_str());
        show_note(message::no_reference, to_wide(std::string(mode).c_str()).c_str());
        return 0;
    }
    return visit.keep();
}

// 0 when nothing shows but what the main window says.
static int process_request(const lmx_request &request) {
    // A missing field reads as an empty string, so a short request ends in one of the notes below
    // and not in an access past the fields.
    const auto field = [&](std::size_t i) { return i < request.fields.size() ? request.fields[i] : std::string(); };
    const std::string name = field(0) + "_v";
    const std::string product = lmx_find_product(name);
    if (product.empty()) {
        if (get_run_mode()) std::fprintf(stderr, "Cannot find Product >%s<\n", name.c_str());
        show_note(message::no_reference, to_wide(field(0).c_str()).c_str());
        return 0;
    }
    if (request.kind == lmx_request::reference) {
        if (get_run_mode())
            std::fprintf(stderr, "Processing ref app >%s< help_key >%s< alt_help_key >%s<\n", product.c_str(),
                         field(1).c_str(), field(2).c_str());
        return lmx_process_reference(product, to_wide(field(1).c_str()), to_wide(field(2).c_str()));
    }
    if (get_run_mode()) std::fprintf(stderr, "Processing ref app >%s< mode >%s<\n", product.c_str(), field(1).c_str());
    return lmx_process_mode(product, field(1));
}

// --- looking for requests ---

// What the modeller sent while it waited for an answer is out of date.
static void drop_waiting_requests() {
    std::array<char, longest_request> buffer;
    int length = 0;
    // Stops at the first read that fails or brings nothing.
    while (kov_process_get(modeller, buffer.data(), longest_request, 0, &length) == kov_process_ok && length > 0) {
    }
}

static void end_with_modeller() {
    if (get_run_mode()) std::printf("Broken pipe - Exiting\n");
    kov_process_free(modeller);
    // Must come before lmx_exit, which would otherwise still see server mode and hide the window
    // where it should end the program.
    modeller = nullptr;
    if (asks_to_save_bookmarks()) bookmark_ask_again(); // nobody has answered yet
    lmx_exit();
}

static int look_for_request(void *) {
    // Every other status leads to a read, whose code then tells a message from a broken channel.
    if (kov_process_status(modeller) != kov_process_nothing_sent) {
        std::array<char, longest_request> buffer;
        int length = 0;
        const int code = kov_process_get(modeller, buffer.data(), longest_request, 0, &length);
        if (code != kov_process_ok && code != kov_process_nothing_sent) {
            end_with_modeller();
            // Returning here sets no new timeout, as there is no modeller left to ask.
            return 0;
        }
        // The text ends at the first null character or after length characters, so a message
        // without a terminator is read correctly too.
        const std::string_view text(buffer.data(), strnlen(buffer.data(), static_cast<std::size_t>(length)));
        const lmx_request request = parse_request(text);
        if (request.kind != lmx_request::unknown) {
            // The note about the failure stands in the main window, which has to come to the front
            // to be seen.
            if (!process_request(request)) uif_raise_application();
            drop_waiting_requests();
        } else if (code == kov_process_ok && get_run_mode()) {
            std::fprintf(stderr, "Error bad line >%.*s<\n", static_cast<int>(text.size()), text.data());
            std::printf("Unknown pipe data type >%.*s<\n", static_cast<int>(text.size()), text.data());
        }
    }
    uif_add_timeout(look_for_request, nullptr, pause_between_looks, 0);
    return 0;
}

int setup_reference_timeout_CB() {
    uif_add_timeout(look_for_request, nullptr, 0, 0);
    return 1;
}
