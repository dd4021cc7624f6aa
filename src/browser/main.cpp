#include "base/diagnostics.h"
#include "base/function_registry.h"
#include "base/system_info.h"
#include "browser/application/menus.h"
#include "browser/application/requests.h"
#include "browser/application/startup.h"
#include "browser/documents/installed_files.h"
#include "browser/documents/products.h"
#include "browser/documents/volume_list.h"
#include "browser/start/config.h"
#include "browser/start/startup_volume.h"
#include "browser/windows/window.h"
#include "files/messages/message_paths.h"
#include "uif/application.h"

#include <cstdio>
#include <cstring>

constexpr int failed_start = 2;

int main(int argc, char **argv) {
    if (argc > 1 && std::strcmp(argv[1], "-verify") == 0) {
        std::printf("lumidex %s\n", get_internal_version());
        return 0;
    }
    kov_bind(resource_search_name, lmx_resource_search);
    kov_bind(message_search_name, lmx_message_search);
    set_cur_lang();

    const uif_attr attributes[] = {attr(attribute::startup_function, nullptr), attr(attribute::no_trail, 0),
                                   attr(attribute::start_mapped, 0)};
    const int attribute_count = lmx_init_daemon() ? 3 : 2; // a modeller's help window shows at its first request
    const bool has_started =
        Initialize_Utility_UI(&argc, argv, "lumidex", "Lumidex ", 1, attributes, attribute_count) == 0 &&
        lmx_set_uif_callbacks();
    process_cl_args(argc, argv);
    if (!has_started) {
        if (get_run_mode()) std::fputs("ERROR: Aborting startup of Lumidex\n", stderr);
        return failed_start;
    }

    init_default_product();
    make_volume_list();
    setup_startup_volume({setup_reference_timeout_CB,
                          [](const std::wstring &reference) { show_note(message::no_reference, reference.c_str()); }});
    create_window_("empty_window", "lmxempty");
    load_startup_volume();
    uif_main_loop();
}
