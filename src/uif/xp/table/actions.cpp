/*
 * Makes the action procedures of the table known to Xt under the names that translation tables use
 * for them.
 */
#include "uif/xp/table/input.h"

#include "uif/xp_app.h"

void xp_register_table_actions() {
    // Xt's record wants a non-const String for the name, hence the casts on the literals.
    static XtActionsRec actions[] = {
        {const_cast<char *>("XpTableTraversalAction"), XpTableTraversalAction},
        {const_cast<char *>("XpTableKeypressAction"), XpTableKeypressAction},
        {const_cast<char *>("XpTableFocusInOut"), XpTableFocusInOut},
        {const_cast<char *>("XpTablePopupPress"), XpTablePopupPress},
        {const_cast<char *>("XpTablePopupRelease"), XpTablePopupRelease},
        {const_cast<char *>("XpTableUpDownNavAction"), XpTableUpDownNavAction},
        {const_cast<char *>("XpTableLeftRightNavAction"), XpTableLeftRightNavAction},
        {const_cast<char *>("XpTableToggleLeft"), XpTableToggleLeft},
        {const_cast<char *>("XpTableOptionBtnCancel"), XpTableOptionBtnCancel},
        {const_cast<char *>("XpTableTextPopupCancel"), XpTableTextPopupCancel},
        {const_cast<char *>("dummy_tab"), dummy_tab},
    };
    // The initializer of a static local runs on the first call only, so later calls add nothing;
    // the application context must exist by then.
    static const bool registered = [] {
        XtAppAddActions(XpgetAppContext(), actions, XtNumber(actions));
        return true;
    }();
    (void)registered;
}
