#include "browser/start/startup_volume.h"

#include "browser/documents/references.h"
#include "browser/start/config.h"

namespace {

struct wanted_reference {
    std::wstring menu, pick;
};

// The command line may name a second one, for when the first is unknown.
wanted_reference take_reference(std::string_view menu_key, std::string_view pick_key) {
    wanted_reference reference;
    get_reset_config_key_value(menu_key, reference.menu);
    get_reset_config_key_value(pick_key, reference.pick);
    return reference;
}

bool prepare_page(const wanted_reference &reference) {
    std::wstring title, page_id;
    if (!find_volume_reference(reference.menu, reference.pick, title, page_id)) return false;
    set_config_key_value("title", title);
    set_config_key_value("page_id", page_id);
    return true;
}

bool prepare_text(const wanted_reference &reference) {
    std::string path;
    if (!find_fullhelp_reference(reference.menu, reference.pick, path)) return false;
    set_config_key_value("text", path);
    set_config_key_value("start_mode", std::string("text"));
    return true;
}

} // namespace

int setup_reference_volume(const startup_steps &steps) {
    const wanted_reference first = take_reference("menu", "pick"), second = take_reference("alt_menu", "alt_pick");
    if (prepare_page(first) || prepare_page(second) || prepare_text(first) || prepare_text(second)) return 1;
    set_config_key_value("start_mode", std::string());
    steps.no_reference(first.menu + L"@" + first.pick);
    return 0;
}

int setup_text_volume() {
    std::wstring text;
    get_config_key_value("text", text);
    return !text.empty();
}

int setup_startup_volume(const startup_steps &steps) {
    std::string mode;
    get_config_key_value("start_mode", mode);
    if (mode == "ref") return setup_reference_volume(steps);
    if (mode == "text" || mode == "tmptext") return setup_text_volume();
    if (mode == "help") return steps.wait_for_requests();
    return 1;
}
