#include "files/messages/keyed_table.h"

#include <gtest/gtest.h>

#include <deque>

// Keys whose slots are taken stand in the next free ones, and behind the last slot comes the first. That happens in
// many of these tables.
TEST(KeyedTable, FindsKeysThatWentOnAtItsStart) {
    constexpr int tables = 200, fits_without_growing = 32, messages = 100;
    for (int number = 0; number < tables; number++) {
        keyed_table table;
        std::deque<std::string> keys;
        for (int count = 1; count <= messages; count++) {
            const std::string &key =
                keys.emplace_back("Table " + std::to_string(number) + " key " + std::to_string(count));
            EXPECT_TRUE(table.insert(key.c_str(), key.c_str()));
            if (count != fits_without_growing && count != messages) continue;
            for (const std::string &known : keys) {
                EXPECT_FALSE(table.insert(known.c_str(), "again"));
                const wchar_t *text = table.find(known.c_str());
                EXPECT_EQ(text ? text : L"", std::wstring(known.begin(), known.end()));
            }
        }
    }
}
