// A text of several lines that knows which of them the user has changed.
#pragma once
#include "uif/xp/app/motif.h"
#include "uif/xp_classes.h"

#include <set>

// The user data of the form.
struct xp_text_area {
    Widget text = nullptr;
    Widget label = nullptr; // null for none
};

// The user data of the text. Lines count from 0.
struct xp_text_block {
    int first_changed_line = -1; // it and all lines behind it have changed; -1 for none
    std::set<int> changed_lines; // single ones
};

int XpTextFieldModify(uif_component *component, Widget text, uif_attr *attributes, int n);
int XpTextFieldAreaInquire(uif_component *component, Widget text, uif_attr *attributes, int n);
int XpTextFieldAreaDestroy(Widget text);
int XpTextAreaRetrieveLine(Widget text, int line, wchar_t **out); // the line lives until the next call
void XpResetTextBlock(xp_text_block *block);

// While one lives, the program itself sets texts: no callback reports that as a change of the user.
class xp_text_change {
public:
    xp_text_change();
    ~xp_text_change();
    xp_text_change(const xp_text_change &) = delete;
    xp_text_change &operator=(const xp_text_change &) = delete;
    static bool is_under_way();
};
