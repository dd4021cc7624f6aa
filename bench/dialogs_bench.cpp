// Dialogs on a display of their own, from the call to the pixels and away again.
#include "compare.h"
#include "files/search/installation.h"
#include "support/virtual_display.h"
#include "uif/component_life.h"
#include "uif/uif.h"
#include "uif/xp.h"
#include "uif/xp/app/motif.h"

#include <Xm/Form.h>
#include <Xm/Label.h>
#include <Xm/PushB.h>
#include <Xm/TextF.h>
#include <Xm/ToggleB.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <string>
#include <unistd.h>

namespace {

constexpr int fields = 14, checks = 14; // and two buttons

namespace fs = std::filesystem;

// Writes the resource files, and starts an application that finds them.
class running_application {
public:
    running_application() {
        fs::create_directory(directory);
        std::ofstream(directory / "bench.res") << "Main\n";
        std::ofstream dialog(directory / "many.res");
        dialog << "Popup OkButton CancelButton\n";
        for (int i = 0; i < fields; i++)
            dialog << "field" << i << " \"Field:\" InputPanel Columns 20 AttachRightToForm\n";
        for (int i = 0; i < checks; i++)
            dialog << "check" << i << " \"Check\" CheckButton\n";
        dialog.close();

        setenv("DISPLAY", display.name().c_str(), 1);
        setenv("BENCH_RES_DIRECTORY", directory.c_str(), 1);
        Initialize_Toolkit_File_Man("bench", "/");
        int count = 1;
        char name[] = "bench", *arguments[] = {name, nullptr};
        uif_initialize(&count, arguments, "bench", "Bench", 1);
    }
    ~running_application() { fs::remove_all(directory); }

private:
    const fs::path directory = fs::temp_directory_path() / ("dialogs_bench." + std::to_string(getpid()));
    virtual_display display;
};

void work_off_events() {
    XSync(XpGetDisplay(), False);
    while (XtAppPending(XpgetAppContext()))
        XpProcessUserEvent();
}

template <class Work> void timed_on_the_screen(benchmark::State &state, Work work) {
    static const running_application application;
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        work();
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}

void of_the_framework(benchmark::State &state) {
    timed_on_the_screen(state, [] {
        const uif_attr once = attr(attribute::popup_reuse, 0);
        uif_popup_window("many", "many", &once, 1);
        uif_process_create_list();
        work_off_events();
        uif_remove_popup("many");
        uif_process_destroy_list();
        work_off_events();
    });
}

class motif_dialog {
public:
    motif_dialog() : form(XmCreateFormDialog(XpGetShellId(), const_cast<char *>("many"), nullptr, 0)) {
        for (int i = 0; i < fields; i++)
            add_field();
        for (int i = 0; i < checks; i++)
            add(XmCreateToggleButton, "Check");
        add(XmCreatePushButton, "Ok");
        add(XmCreatePushButton, "Cancel");
        XtManageChild(form);
    }
    ~motif_dialog() { XtDestroyWidget(XtParent(form)); }

private:
    using create_function = Widget (*)(Widget, String, ArgList, Cardinal);

    Widget add(create_function create, const char *name) {
        Widget widget = create(form, const_cast<char *>(name), nullptr, 0);
        xp_set(widget, {{XmNleftAttachment, XmATTACH_FORM},
                        {XmNtopAttachment, last ? XmATTACH_WIDGET : XmATTACH_FORM},
                        {XmNtopWidget, last}});
        XtManageChild(widget);
        return last = widget;
    }
    void add_field() {
        Widget line = add(XmCreateForm, "line");
        Widget label = XmCreateLabel(line, const_cast<char *>("Field:"), nullptr, 0);
        Widget text = XmCreateTextField(line, const_cast<char *>("text"), nullptr, 0);
        xp_set(label, {{XmNleftAttachment, XmATTACH_FORM}, {XmNbottomAttachment, XmATTACH_FORM}});
        xp_set(text, {{XmNcolumns, 20}, {XmNleftAttachment, XmATTACH_WIDGET}, {XmNleftWidget, label}});
        XtManageChild(label);
        XtManageChild(text);
    }

    Widget form, last = nullptr;
};

void of_motif(benchmark::State &state) {
    timed_on_the_screen(state, [] {
        {
            const motif_dialog dialog;
            work_off_events();
        }
        work_off_events();
    });
}

[[maybe_unused]] const int registered =
    compare_processes("show a dialog of 30 components", of_the_framework, "Motif", of_motif, 2);

} // namespace
