// A widget layer without a screen, for tests of all that stands above it. Its widgets keep what they are told, tests
// see what was asked of it, and act as the user:
//
//     uif_popup_window("who", "who");
//     uif_process_create_list();
//     null_widgets::type("who", "name", L"Ann");
//     null_widgets::press("who", "ok");
#pragma once
#include "uif/types.h"

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace null_widgets {

// What a piece of work asks of the widget layer, such as "create who", "manage who", "modify name Columns 20" or
// "modify on 13 0" for an attribute without a name. With verbs, only what begins with one of them.
std::vector<std::string> calls_of(const std::function<void()> &work,
                                  std::initializer_list<std::string_view> verbs = {});

// What shows.
bool is_managed(const uif_component *component);
std::wstring text_of(const uif_component *component, int attribute); // empty for none
uif_component *menu_of(const uif_component *cascade);                // null for none

// What the user does. Selecting is for lists, whose selection it becomes, and for option buttons.
void press(const char *window, const char *component);
void type(const char *window, const char *component, const wchar_t *text);
void press_return(const char *window, const char *panel);
void select(const char *window, const char *component, std::vector<int> positions);

// Events of the main loop. They come, one after the other, when the program waits for the user; what another program
// sends with uif_notify arrives as soon as the program looks for events.
void later(std::function<void()> event);
void run_main_loop(); // until nothing comes any more

// What the user will choose in the dialog of a replay that goes step by step; afterwards step_choice::go_on.
void choose_steps(std::vector<int> choices);

} // namespace null_widgets
