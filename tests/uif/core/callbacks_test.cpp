#include "uif/callbacks.h"

#include "uif/core/noted_calls.h"
#include "uif/core/running_application.h"
#include "uif/instances.h"
#include "uif/table_calls.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

class Callbacks : public running_application {
protected:
    Callbacks() { called.clear(); }
};

const uif_attr for_arming = attr(attribute::callback_reason, reason::arm);

} // namespace

TEST_F(Callbacks, AnApplicationsCallbackTakesThePlaceOfItsOwn) {
    open_popup("replace", "Popup OkButton\na \"A\" RadioButton\nb \"B\" RadioButton\ngo \"Go\" PushButton\n");
    EXPECT_EQ(uif_set_callback("replace", "go", note, "first"), 1);
    EXPECT_EQ(uif_set_callback("replace", "go", note, "second"), 1);
    EXPECT_EQ(uif_set_callback("replace", "go", note, "armed", 0, &for_arming, 1), 1);
    null_widgets::press("replace", "go");
    EXPECT_THAT(called, ElementsAre("second"));

    // That of the framework, which switches the other buttons off, stays.
    EXPECT_EQ(uif_set_callback("replace", "b", note, "b"), 1);
    null_widgets::press("replace", "b");
    EXPECT_THAT(called, ElementsAre("second", "b"));
    EXPECT_STREQ(uif_radio_get_selection("replace", "replace"), "b");
}

TEST_F(Callbacks, WaitForTheirWindow) {
    EXPECT_THAT(reported_by([] {
                    EXPECT_EQ(uif_set_callback("waiting", "ok", note, "ok"), -1);
                    EXPECT_EQ(uif_set_callback("waiting", "go", note, "go"), -1);
                    EXPECT_EQ(uif_set_callback("waiting", "go", note, "armed", 0, &for_arming, 1), -1);
                }),
                HasSubstr("Unresolved callback for device waiting, component ok"));
    EXPECT_TRUE(_uif_has_unresolved_callback("waiting", "go"));
    open_popup("waiting", "Popup OkButton\ngo \"Go\" PushButton\n");
    EXPECT_THAT(reported, HasSubstr("Removing unresolved callback for device waiting component ok"));
    EXPECT_FALSE(_uif_has_unresolved_callback("waiting", "go"));
    null_widgets::press("waiting", "go");
    uif_callback("waiting", "go", reason::arm);
    null_widgets::press("waiting", "ok");
    EXPECT_THAT(called, ElementsAre("go", "armed", "ok"));
}

TEST_F(Callbacks, AreRefusedWhereTheyMakeNoSense) {
    open_popup("refuse", "Popup OkButton\ntext \"T\" Label\ngo \"Go\" PushButton\nown \"O\" PushButton\n");
    _uif_id_set_uif_defined(live("refuse", "own"), 1);
    const uif_attr for_selection = attr(attribute::callback_reason, reason::select);
    const struct {
        const char *component;
        const uif_attr *options;
        int result;
        const char *message;
    } cases[] = {
        {"text", nullptr, -1, "No default callback for device refuse, component text"},
        {"own", nullptr, -1, "Uif-defined device refuse, component own"},
        {"none", nullptr, -1, "Unable to find component none in device refuse"},
        {"go", &for_selection, 0, "Invalid callback type 3 for component go"},
    };
    for (const auto &expected : cases) {
        const std::string message = reported_by([&] {
            EXPECT_EQ(uif_set_callback("refuse", expected.component, note, "", 0, expected.options,
                                       expected.options != nullptr),
                      expected.result);
        });
        EXPECT_THAT(message, HasSubstr(expected.message));
    }
}

TEST_F(Callbacks, PopupsCloseAfterOkAndCancel) {
    const struct {
        const char *button;
        uif_callback_fn callback;
        bool stays;
    } cases[] = {
        {"ok", note, false},
        {"ok", [](uif_word, uif_word, uif_callback_info *) -> uif_word { return uif_set_exception(1), 0; }, true},
        {"cancel", [](uif_word, uif_word, uif_callback_info *) -> uif_word { return uif_set_exception(1), 0; }, false},
        {"apply", note, true},
    };
    for (const auto &expected : cases) {
        open_popup("closing", "Popup OkButton CancelButton ApplyButton\n");
        uif_set_callback("closing", expected.button, expected.callback, "");
        uif_component *const popup = live("closing", "closing");
        uif_id_callback(live("closing", expected.button), reason::activate);
        EXPECT_EQ(null_widgets::is_managed(popup), expected.stays) << expected.button;
        EXPECT_EQ(live("closing", "closing") != nullptr, expected.stays) << expected.button;
        if (expected.stays) uif_destroy_entity("closing");
    }
}

TEST_F(Callbacks, OnlyCancelWorksWhenItIsInactive) {
    open_popup("inactive", "Popup OkButton CancelButton\n");
    for (const char *button : {"ok", "cancel"})
        live("inactive", button)->sensitive = 0;
    EXPECT_THAT(reported_by([] { EXPECT_EQ(uif_callback("inactive", "ok", reason::activate), 0); }),
                HasSubstr("Component is either not sensitive or not visible (ok@inactive)"));
    EXPECT_TRUE(live("inactive", "inactive"));
    uif_callback("inactive", "cancel", reason::activate);
    EXPECT_FALSE(live("inactive", "inactive"));
}

// An "ok" that shows the next step in the same window.
TEST_F(Callbacks, ACallbackMayOpenItsPopupAgain) {
    open_popup("again", "Popup OkButton\n");
    uif_set_callback("again", "ok", [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        uif_remove_window("again");
        return uif_popup_window("again", "again");
    });
    null_widgets::press("again", "ok");
    EXPECT_TRUE(null_widgets::is_managed(live("again", "again")));
}

TEST_F(Callbacks, MayRemoveThemselvesAndTheirWindow) {
    open_popup("remove", "Popup OkButton\ngo \"Go\" PushButton\n");
    uif_component *go = live("remove", "go");
    uif_id_add_callback(go, reason::activate, note, "before");
    uif_id_add_callback(go, reason::activate, [](uif_word, uif_word, uif_callback_info *info) -> uif_word {
        uif_id_reset_callbacks(info->component);
        uif_id_add_callback(info->component, reason::activate, note, "new");
        return 0;
    });
    uif_id_add_callback(go, reason::activate, note, "after");
    null_widgets::press("remove", "go");
    null_widgets::press("remove", "go");
    EXPECT_THAT(called, ElementsAre("before", "new"));

    uif_id_add_callback(go, reason::activate, [](uif_word, uif_word, uif_callback_info *info) -> uif_word {
        return uif_id_destroy_instance(info->component->top_window, component_db::instances);
    });
    uif_id_add_callback(go, reason::activate, note, "gone");
    null_widgets::press("remove", "go");
    EXPECT_THAT(called, ElementsAre("before", "new", "new"));
    EXPECT_FALSE(live("remove", "remove"));
    EXPECT_EQ(uif_get_CB_component(), nullptr);
}

// What callbacks open and close waits for the outermost one, whatever they dispatch themselves.
TEST_F(Callbacks, WindowsShowWhenAllCallbacksAreOver) {
    read_entity("late", "Popup OkButton\n");
    open_popup("early", "Popup OkButton\na \"A\" PushButton\nb \"B\" PushButton\n");
    uif_set_callback("early", "a", [](uif_word, uif_word, uif_callback_info *info) -> uif_word {
        uif_popup_window("late", "late");
        uif_callback("early", "b", reason::activate);
        EXPECT_EQ(uif_get_CB_component(), info->component);
        EXPECT_FALSE(null_widgets::is_managed(live("late", "late")));
        return 0;
    });
    null_widgets::press("early", "a");
    EXPECT_TRUE(null_widgets::is_managed(live("late", "late")));
}

TEST_F(Callbacks, TablesNavigateWhenAllCallbacksAreOver) {
    open_popup("navigate", "Popup OkButton\ngrid \"G\" InputTable\ngo \"Go\" PushButton\n");
    uif_component *grid = live("navigate", "grid");
    uif_id_add_callback(grid, reason::navigate, [](uif_word, uif_word, uif_callback_info *info) -> uif_word {
        auto *target = static_cast<table_navigation *>(info->call_data);
        called.push_back("cell " + std::to_string(target->cell.row) + "," + std::to_string(target->cell.column));
        return uif_id_callback(info->component, reason::navigate, target); // can't go on like this
    });
    uif_set_callback(
        "navigate", "go",
        [](uif_word grid, uif_word, uif_callback_info *) -> uif_word {
            table_navigation target{{3, 4}, table_navigation::by_application};
            uif_id_callback(word_as<uif_component *>(grid), reason::navigate, &target);
            called.push_back("go");
            return 0;
        },
        grid);
    EXPECT_THAT(reported_by([] { null_widgets::press("navigate", "go"); }),
                HasSubstr("Attempt to add to table navigate queue whilst processing"));
    EXPECT_THAT(called, ElementsAre("go", "cell 3,4"));
}

TEST_F(Callbacks, DrawingAreasTellOfTheEventsThatWereAskedFor) {
    open_popup("draw", "Popup OkButton\narea \"\" Graphics\n");
    const uif_attr presses = attr(attribute::event_mask, graphics_kind::button_press | graphics_kind::key_press);
    const uif_attr keys = attr(attribute::event_mask, int{graphics_kind::key_press});
    uif_set_callback("draw", "area", note, "press", 0, &presses, 1);
    uif_set_callback(
        "draw", "area",
        [](uif_word, uif_word, uif_callback_info *) -> uif_word {
            called.push_back("key");
            return 0;
        },
        0, 0, &keys, 1);
    for (const int kind : {graphics_kind::button_press, graphics_kind::key_press, graphics_kind::motion}) {
        uif_gwindow_cb_data event{.kind = kind};
        uif_callback("draw", "area", reason::graphics_input, &event);
    }
    EXPECT_THAT(called, ElementsAre("press", "key"));
}
