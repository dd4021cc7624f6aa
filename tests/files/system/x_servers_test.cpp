/*
 * Maps the vendor string of an X server to a type by the words it contains, wherever they stand,
 * and the type to a short name; unknown and empty vendors are generic.
 */
#include "files/system/x_servers.h"

#include <gtest/gtest.h>

TEST(XServers, AreKnownByTheirVendor) {
    const struct {
        const char *vendor;
        int type;
    } cases[] = {
        {"Hewlett-Packard Company", server::hp},
        {"Sun Microsystems, Inc. X11R6", server::sun},
        {"X11/NeWS - Sun Microsystems Inc.", server::sun},
        {"DECWINDOWS DigitalEquipment", server::dec},
        {"Digital Equipment Corporation", server::dec},
        {"The X.Org Foundation", server::generic},
        {"", server::generic},
    };
    for (const auto &[vendor, type] : cases)
        EXPECT_EQ(x_server_type_of(vendor), type) << vendor;
    EXPECT_STREQ(x_short_name_of_server(server::hitachi), "hitachi");
    // The generic type has no short name, so callers must be ready for null.
    EXPECT_EQ(x_short_name_of_server(server::generic), nullptr);
}
