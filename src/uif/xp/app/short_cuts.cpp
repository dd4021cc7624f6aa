#include "uif/xp/app/short_cuts.h"

#include "base/narrow_strings.h"
#include "uif/vocabulary.h"
#include "uif/warning.h"
#include "uif/xp_app.h"
#include "uif/xp_drawing.h"
#include "uif/xp_menus.h"

#include <X11/keysym.h>

#include <cstring>

static std::string key_name(const char *key, bool has_f1) {
    if (upper_strncmp(key, "del", 3) == 0) return "Delete";
    if (upper_strncmp(key, "ins", 3) == 0) return "Insert";
    if (std::strcmp(key, "F1") == 0 && !has_f1) return "Help";
    return key;
}

std::string xp_accelerator_text(const char *key, bool shift, bool ctrl, bool alt, bool has_f1) {
    return std::string(ctrl ? "Ctrl " : "") + (alt ? "Alt " : "") + (shift ? "Shift " : "") + "<Key>" +
           key_name(key, has_f1);
}

int XpSetAccelarator(Widget button, const char *key, int shift, int ctrl, int alt) {
    Display *display = XtDisplay(button);
    const bool has_f1 = XpServerType(display) != server::sun || XKeysymToKeycode(display, XK_F1) != 0;
    xp_set(button, {{XmNaccelerator, xp_accelerator_text(key, shift, ctrl, alt, has_f1).c_str()}});
    return 1;
}

int XpSetAccelaratorText(Widget button, const char *text) {
    const xp_string string(XmStringCreateLtoR(const_cast<char *>(text), const_cast<char *>(XmFONTLIST_DEFAULT_TAG)));
    xp_set(button, {{XmNacceleratorText, string.get()}});
    return 1;
}

// Takes the marks out of the label. Those that were doubled leave one.
static std::wstring without_marks(const wchar_t *label, char *mnemonic) {
    std::wstring text;
    *mnemonic = 0;
    bool marked = false;
    for (const wchar_t *c = label; *c; c++) {
        if (*c != L'&') {
            text += *c;
        } else if (c[1] == L'&') {
            text += *c++;
        } else if (!marked) {
            marked = true;
            *mnemonic = static_cast<char>(c[1]);
        } else {
            uif_warning(warning_type::error, "Multiply defined mnemonic in label: %ws.", label);
            text += *c;
        }
    }
    return text;
}

xp_string XpGetMnemonic(uif_component *component, const wchar_t *label, char *mnemonic) {
    if (!label || !_uif_can_have_mnemonic(component->parent, component->class_id)) return wstrtoXpString(label);
    return wstrtoXpString(without_marks(label, mnemonic).c_str());
}
