// Prints menus on standard error: a debugging aid.
#include "base/formatter.h"
#include "uif/components.h"
#include "uif/menus.h"
#include "uif/menus/cascades.h"

#include <cstdio>

// One count from 1 runs through all kinds of entries, separators included.
void _uif_dump_menu(const uif_component *menu) {
    kov_fprintf(stderr, "\nMenuData : Menu %s", menu->name);
    int number = 0;
    for (const uif_component *const entry : children_of(menu)) {
        // Each format takes a number and then a name, so one call prints them all. The class is
        // tested before uif_defined: a separator prints as such whoever defined it.
        const char *const format = entry->class_id == component_class::separator ? "\nElement %d: Separator %s"
                                   : entry->class_id == component_class::cascade_button
                                       ? "\nCascade Element %d: Name %s"
                                   : entry->uif_defined ? "\nUIF Element %d: Name %s"
                                                        : "\nUser Element %d: Name %s";
        kov_fprintf(stderr, format, ++number, entry->name);
    }
}

// A bar without cascades gets the one message, as the loop then has nothing to do. A cascade whose
// menu isn't made yet is reported under the same number as its button.
void _uif_dump_menubar(const uif_component *menu_bar) {
    if (children_of(menu_bar).empty()) kov_fprintf(stderr, "\nNo menu data");
    int number = 0;
    for (const uif_component *const cascade : children_of(menu_bar)) {
        kov_fprintf(stderr, "\nCascadeElement %d: Button %s", ++number, cascade->name);
        if (const uif_component *const menu = menu_of(cascade))
            _uif_dump_menu(menu);
        else
            kov_fprintf(stderr, "\nCascade %d : No menu", number);
    }
}
