#include "graphics/draw_primitives.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit_windows.h"

namespace {

class DeviceTexts : public ToolkitWindows {
protected:
    static inline std::wstring written;
    static inline float x;
    graph_window *window = (use_device(), get_current_window_address()); // whose other texts are made of strokes

    DeviceTexts() {
        put_char_params(13, 2, 10);
        written = L"nothing";
        window->functions.horchar = [](graph_window *, const float *position, const wchar_t *text) {
            written = text;
            x = position[0];
            return 0;
        };
    }
    void write_at_pixel(double pixel) {
        const vector point = {(pixel - window->pan_zoom_pixel[12]) / window->pan_zoom_pixel[0], 100, 0};
        horwchar_(window, point, L"measure", 10);
    }
};

TEST_F(DeviceTexts, LoseTheCharactersLeftOfTheWindow) {
    constexpr int pitch = 10;
    write_at_pixel(-2.5 * pitch);
    EXPECT_EQ(written, L"sure");
    EXPECT_NEAR(x, 0.5 * pitch, 1e-3);
    write_at_pixel(-100 * pitch);
    EXPECT_EQ(written, L"");
}

TEST_F(DeviceTexts, AreExportedInInterfaceMode) {
    window->text_parameters.interface_mode = 1;
    write_at_pixel(10);
    EXPECT_EQ(written, L"nothing");
}

} // namespace
