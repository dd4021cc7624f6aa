// The screen itself, with a window of a few lines.
#include "support/test_screen.h"

#include <Xm/PushB.h>
#include <Xm/RowColumn.h>
#include <Xm/TextF.h>
#include <cstdlib>

namespace {

void end_program(Widget, XtPointer, XtPointer) {
    // A code of its own shows the test that the button ended the program, and not an error or a
    // plain return.
    std::exit(3);
}

void print_text(Widget field, XtPointer, XtPointer) {
    char *text = XmTextFieldGetString(field);
    std::printf("%s\n", text);
    // XmTextFieldGetString hands out a copy that belongs to the caller.
    XtFree(text);
    std::fflush(stdout);
}

int show_window() {
    int count = 1;
    char name[] = "window", *arguments[] = {name, nullptr};
    XtAppContext context;
    // The variable arguments need a null pointer at their end, and a bare nullptr or 0 is not sure
    // to be read as a char *.
    Widget shell = XtVaAppInitialize(&context, "Window", nullptr, 0, &count, arguments, nullptr, XmNtitle, "A window",
                                     static_cast<char *>(nullptr));
    Widget column = XmCreateRowColumn(shell, name, nullptr, 0);
    Widget field = XmCreateTextField(column, name, nullptr, 0), button = XmCreatePushButton(column, name, nullptr, 0);
    XtAddCallback(field, XmNactivateCallback, print_text, nullptr);
    XtAddCallback(button, XmNactivateCallback, end_program, nullptr);
    // The children are managed before their column, so it is laid out once with both in it.
    for (Widget widget : {field, button, column})
        XtManageChild(widget);
    XtRealizeWidget(shell);
    XtAppMainLoop(context);
    return 0;
}

} // namespace

TEST(Screen, ProgramIsUsedLikeByAPerson) {
    test_screen display;
    program &shown = display.start(show_window);
    const window_id window = display.wait_for_window("^A window$");
    // The column puts the field above the button: y 20 hits the field and gives it the keyboard, y
    // 50 hits the button.
    display.click(window, 20, 20);
    display.type("Some -text");
    display.press("Return");
    display.click(window, 20, 50);
    EXPECT_EQ(shown.wait_for_end(), 3);
    EXPECT_EQ(shown.output(), "Some -text\n");
}
