#include "uif/classes/simple/option_selection.h"

#include "base/wide_strings.h"
#include "uif/class_operations.h"
#include "uif/classes/item_texts.h"
#include "uif/trail.h"
#include "uif/warning.h"

#include <algorithm>
#include <cwctype>

static bool says_name(const option_request &request) {
    return request.replayed && replayed_trail_version() > 2;
}

static bool has_option(const OptionButtonData &options, int index) {
    return index >= 0 && index < static_cast<int>(options.names.size());
}

// The option that the request means, -1 for none.
static int requested_option(OptionButtonData *options, const option_request &request) {
    const int severity = request.replayed ? warning_type::trail_error : warning_type::error;
    if (!request.choice && !request.name) {
        if (has_option(*options, request.index)) return request.index;
        uif_warning(severity, "Option Menu: invalid default (%d of %d)", request.index, options->names.size());
        return -1;
    }
    if (request.choice && !says_name(request)) {
        option_choice *choice = request.choice;
        if (!has_option(*options, choice->index)) {
            uif_warning(severity, "Option Menu: invalid selection (%d)", choice->index);
            return -1;
        }
        choice->name = options->names[choice->index].data();
        return choice->index;
    }
    const wchar_t *name = request.choice ? request.choice->name : request.name;
    // Trails tell options of one name apart by their positions.
    if (request.choice && name && has_option(*options, request.choice->index) &&
        options->names[request.choice->index] == name)
        return request.choice->index;
    const int index = option_of_name(*options, name);
    if (index < 0) uif_warning(severity, "Option Menu: invalid selection (%ws)", name ? name : L"");
    if (index >= 0 && request.choice) request.choice->index = index;
    return index;
}

bool select_option(OptionButtonData *options, const option_request &request) {
    if (options->names.empty()) {
        options->selection = options->highlighted = -1;
        uif_warning(warning_type::warning, "Option Menu: empty option list");
        return true;
    }
    const int index = requested_option(options, request);
    if (index < 0) return false;
    options->selection = options->highlighted = index;
    return true;
}

int _uifOptionButtonKeyToIndex(wchar_t character, const OptionButtonData *options, int step) {
    if (!options || !std::iswprint(character)) return -1;
    const int count = options->keys.size();
    for (int i = 0; i < count; i++) {
        const int index = (std::max(options->highlighted, 0) + step + i) % count;
        if (options->keys[index] == wlowercase(character)) return index;
    }
    return -1;
}
