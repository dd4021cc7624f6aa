#include "uif/attribute_values.h"
#include "uif/class_operations.h"
#include "uif/classes/class_record.h"
#include "uif/xp_windows.h"

#include <span>

Widget _uifPopupCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    new_class_data<PopupData>(component);
    return XpCreatePopup(parent, name, component, attributes, n);
}

int _uifPopupModify(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    auto *popup = class_data_of<PopupData>(component);
    int result = 1;
    for (const uif_attr &given : std::span(attributes, n)) {
        if (given.id != attribute::popup_reuse) continue;
        if (popup)
            popup->reuse = attr_value<int>(given);
        else
            result = 0;
    }
    return XpModifyPopup(component, widget, attributes, n) & result;
}

int _uifPopupInquire(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    const auto *popup = class_data_of<PopupData>(component);
    int result = 1;
    for (uif_attr &asked : std::span(attributes, n)) {
        if (asked.id != attribute::popup_reuse)
            result &= XpInquirePopup(component, widget, &asked, 1);
        else if (popup)
            attr_answer<int>(asked, popup->reuse);
    }
    return result;
}

int _uifPopupManage(Widget widget, uif_component *) {
    return XpManagePopup(widget);
}

int _uifPopupUnmanage(Widget widget, uif_component *) {
    return XpUnmanagePopup(widget);
}

int _uifPopupDestroy(Widget widget, uif_component *component) {
    const int result = XpDestroyPopup(widget);
    delete_class_data<PopupData>(component);
    return result;
}
