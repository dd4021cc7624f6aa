// Components of the class Command have no widget: their record stands in its place.
#include "base/memory_blocks.h"
#include "uif/attributes.h"
#include "uif/commands.h"
#include "uif/texts.h"

Widget _uifCommandCreateOld(Widget, const char *, uif_component *command, uif_attr *, int) {
    const auto text_of = [&](int id) { return copy_of_ws(resource_as<const wchar_t *>(command, id)); };
    auto *const record = new uif_old_command{text_of(attribute::label), text_of(attribute::action), nullptr};
    command->class_data = record;
    return reinterpret_cast<Widget>(record);
}

int _uifCommandDestroyOld(Widget, uif_component *command) {
    const auto *const record = class_data_of<uif_old_command>(command);
    if (!record) return 1;
    rlsmem(record->label);
    rlsmem(record->action);
    delete record;
    command->class_data = nullptr;
    return 1;
}
