#include "graphics/draw/logged_device.h"
#include "graphics/draw_primitives.h"
#include "graphics/toolkit.h"

#include <gmock/gmock.h>

namespace {

class DeviceTexts : public LoggedDevice {
protected:
    static inline std::wstring written;
    static inline float x;

    DeviceTexts() {
        written = L"nothing";
        window->functions.horchar = [](graph_window *, const float *position, const wchar_t *text) {
            written = text;
            x = position[0];
            return 0;
        };
    }
    void write_at_pixel(double pixel, const wchar_t *text) {
        const vector point = {(pixel - window->pan_zoom_pixel[12]) / window->pan_zoom_pixel[0], 100, 0};
        horwchar_(window, point, text, 10);
    }
};

TEST_F(DeviceTexts, LoseTheCharactersLeftOfTheWindow) {
    put_char_params(13, 2, 10);
    const int pitch = static_cast<int>(get_char_pitch_(window) + 0.5);
    ASSERT_GT(pitch, 0);
    write_at_pixel(-2.5 * pitch, L"measure");
    EXPECT_EQ(written, L"sure");
    EXPECT_NEAR(x, 0.5 * pitch, 1e-3);
    write_at_pixel(-100 * pitch, L"measure");
    EXPECT_EQ(written, L"");
}

TEST_F(DeviceTexts, AreExportedInInterfaceMode) {
    window->text_parameters.interface_mode = 1;
    write_at_pixel(10, L"measure");
    EXPECT_EQ(written, L"nothing");
}

} // namespace
