#include "base/function_registry.h"
#include "geometry/shapes/entity_bindings.h"
#include "support/captured_output.h"

#include <gtest/gtest.h>

using namespace testing;

// A program that has bound a call of its own keeps it, and isn't warned about it.
TEST(EntityBindings, LeaveBoundNamesAlone) {
    const auto own = [](int) { return 17; };
    kov_bind("sec_ent_param", +own);
    EXPECT_EQ(printed_by([] {
                  EXPECT_EQ(bind_entutil_functions(5), 5);
                  EXPECT_EQ(bind_entutil_functions(6), 6);
              }),
              "");
    EXPECT_EQ(kov_call_as<int(int)>("sec_ent_param")(0), 17);
    EXPECT_TRUE(kov_is_bound("trim_sec_entity"));
}
