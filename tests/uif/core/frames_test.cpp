#include "uif/frames.h"

#include "base/function_registry.h"
#include "uif/core/running_application.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

std::vector<int> reasons;

uif_word note_reason(uif_word, uif_word, uif_callback_info *info) {
    reasons.push_back(uif_gframe_get_CB_reason(info));
    int x = -1;
    EXPECT_EQ(uif_gframe_get_CB_data(info, nullptr, nullptr, nullptr, &x, nullptr, nullptr, nullptr), 0);
    EXPECT_EQ(x, info->reason == reason::graphics_input ? 7 : 0);
    return 0;
}

class Frames : public running_application {};

} // namespace

TEST_F(Frames, TellWhatHappensInThem) {
    reasons.clear();
    uif_component *frame = nullptr;
    EXPECT_NE(uif_gframe_create(10, 20, 300, 200, &frame), 0u);
    ASSERT_TRUE(frame);
    EXPECT_EQ(uif_gframe_title(frame, L"Drawing"), 0);
    EXPECT_EQ(uif_gframe_set_callback(frame, graphics_kind::button_press | frame_event::activated | frame_event::closed,
                                      note_reason),
              0);
    const std::string window = frame->top_window->name;
    uif_gwindow_cb_data press{.kind = graphics_kind::button_press, .detail = 1, .x = 7.9f};
    uif_id_callback(frame, reason::graphics_input, &press);
    uif_callback(window.c_str(), window.c_str(), reason::activate);
    uif_callback(window.c_str(), "cancel", reason::activate);
    EXPECT_THAT(reasons, ElementsAre(graphics_kind::button_press, frame_event::activated, frame_event::closed));
    EXPECT_EQ(uif_gframe_delete(frame), 0);
    EXPECT_THAT(reported_by([] { EXPECT_EQ(uif_gframe_delete(nullptr), 4); }),
                HasSubstr("uif_gframe_delete: Invalid frame specified"));
}

TEST_F(Frames, PutTheirOwnWordsIntoTrails) {
    uif_component *frame = nullptr;
    uif_gframe_create(0, 0, 100, 100, &frame);
    uif_gwindow_cb_data event{.kind = graphics_kind::x_event};
    uif_callback_info info{frame, reason::graphics_event, &event};
    EXPECT_EQ(uif_gframe_put_trail(&info, L"turned"), 0);
    EXPECT_STREQ(event.trail_text, L"turned");
    relmem(&event.trail_text);
    info.reason = reason::graphics_input;
    wchar_t *text = event.trail_text;
    EXPECT_EQ(uif_gframe_get_trail(&info, &text), 4);
    EXPECT_EQ(text, nullptr);
    uif_gframe_delete(frame);
}

TEST_F(Frames, AreThereForTheGraphicsToolkit) {
    uif_component *frame = nullptr;
    const auto create =
        kov_call_as<unsigned long(int, int, int, int, uif_component **)>("toolkit_create_window_frame_func");
    EXPECT_NE(create(0, 0, 100, 100, &frame), 0u);
    EXPECT_EQ(frame->top_window->class_id, component_class::client);
    EXPECT_EQ(kov_call_as<int(uif_component *)>("toolkit_delete_window_frame_func")(frame), 0);
    EXPECT_EQ(kov_call_as<_XDisplay *()>("toolkit_get_display_func")(), uif_get_display_info());
}
