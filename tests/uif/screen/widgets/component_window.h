// A window of components for tests. Each component prints what it reports: "fruits selected: apple cherry".
//
//     int show_button() {
//         component_window window;
//         window.add("save", component_class::push_button, {attr(attribute::label, L"Save")});
//         window.run();
//     }
//
//     used_window window(show_button);
//     window.click(20, 15);
//     window.expect("save activated\n");
#pragma once
#include "support/test_screen.h" // X's headers break what is in it, so it goes first

#include "uif/attribute_values.h"
#include "uif/class_data.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/screen/print.h"

void open_application(); // its title is "Demo"

class component_window {
public:
    component_window(); // one in a program
    uif_component *add(const char *name, int class_id, const std::vector<uif_attr> &attributes);

    void show();
    [[noreturn]] void run(); // shows it, and does what the user wants

    uif_component *window;
};

wchar_t **item_list(std::initializer_list<const wchar_t *> items); // for attribute::items

inline void modify(uif_component *component, std::vector<uif_attr> attributes) {
    uif_id_modify_component(component, attributes.data(), static_cast<int>(attributes.size()));
}

// A program that runs such a window, and its user.
class used_window {
public:
    explicit used_window(int (*work)(), const environment &variables = {});

    struct place {
        int x, y;
    };
    void click(int x, int y, int button = 1) { display.click(window, x, y, button); }
    void double_click(int x, int y) { display.double_click(window, x, y); }
    void drag(const std::vector<place> &places);
    void press(const std::string &keys) { display.press(keys); }
    void type(const std::string &text) { display.type(text); }

    // What the window has reported since it was shown.
    void expect(const std::string &lines);

    test_screen display;

private:
    program &shown;
    window_id window;
};
