#include "base/pointer_lists.h"

#include <gmock/gmock.h>

#include <string>

using testing::ElementsAre;

namespace {

char *letter(char ch) {
    char *block = static_cast<char *>(getmem(1));
    *block = ch;
    return block;
}

int released;

int count_release(char **element) {
    released++;
    return relmem(element);
}

std::intptr_t twice(std::intptr_t argument) {
    return 2 * argument;
}

} // namespace

TEST(PointerLists, ReleaseWhatTheyOwn) {
    released = 0;
    char *const letters[] = {letter('a'), nullptr, letter('b'), letter('c')};
    char **list = array_to_xarray(letters, 4, 1);
    xar_ptr_delete(&list, 1, 2, count_release);
    EXPECT_EQ(released, 1);
    EXPECT_THAT(xar_elements(list), ElementsAre(letters[0], letters[3]));
    xar_ptr_free(&list, count_release);
    EXPECT_EQ(released, 3);
    EXPECT_EQ(list, nullptr);
}

TEST(PointerLists, HandOverElements) {
    char a = 'a', b = 'b';
    char *const elements[] = {&a, nullptr, &b};
    char **list = array_to_xarray(elements, 3, 1);
    std::string seen;
    release_pointer_xar(&list, [&](char *element) { seen += *element; });
    EXPECT_EQ(seen, "ab");
    EXPECT_EQ(list, nullptr);
}

TEST(PointerLists, CopyWhatTheyOwn) {
    char *const letters[] = {letter('a'), nullptr};
    char **list = array_to_xarray(letters, 2, 1), **copy = xar_pblock_copy(list, 1);
    ASSERT_EQ(xar_count_func(&copy), 2);
    EXPECT_NE(copy[0], list[0]);
    EXPECT_EQ(*copy[0], 'a');
    EXPECT_EQ(copy[1], nullptr);
    xar_pblock_free(&list);
    xar_pblock_free(&copy);
}

TEST(PointerLists, DropWhatIsMissingOrRepeated) {
    int numbers[3];
    int *const with_gaps[] = {nullptr, numbers + 2, nullptr, numbers, numbers + 2, nullptr};
    int **list = array_to_xarray(with_gaps, 6, 1);
    EXPECT_EQ(compress_pointer_array(&list), 3);
    EXPECT_THAT(xar_elements(list), ElementsAre(numbers + 2, numbers, numbers + 2));
    EXPECT_EQ(uniquify_pointer_array(&list, compare_ptrs), 2);
    EXPECT_THAT(xar_elements(list), ElementsAre(numbers, numbers + 2));
    EXPECT_EQ(find_ptr_in_array(list, numbers + 2, 2), 1);
    EXPECT_EQ(find_ptr_in_array(list, numbers + 1, 2), -1);
    xar_free(&list);
}

TEST(FunctionTables, GiveTheFunctionOfAKey) {
    const function_row table[] = {{4, functab_null_func}, {7, twice}, {7, functab_null_func}, {0, nullptr}};
    EXPECT_EQ(find_func_in_functab_by_key(table, 7), twice);
    EXPECT_EQ(find_func_in_functab_by_key(table, 4), nullptr);
    EXPECT_EQ(find_func_in_functab_by_key(table, 0), nullptr);
    EXPECT_EQ(find_func_in_functab_by_key(nullptr, 7), nullptr);
    function_row *copy = functab_to_xarray(table);
    EXPECT_EQ(xar_count_func(&copy), 4);
    EXPECT_EQ(find_func_in_functab_by_key(copy, 7)(21), 42);
    xar_free(&copy);
}

TEST(FunctionTables, CallAFunctionWithItsData) {
    function_and_data record = {nullptr, {1, 2, 3, 4, 5, std::intptr_t{6} << 40}};
    EXPECT_EQ(func_data_call(nullptr), 0);
    EXPECT_EQ(func_data_call(&record), 0);
    record.function = [](std::intptr_t a, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t f) {
        return f + a;
    };
    EXPECT_EQ(func_data_call(&record), (std::intptr_t{6} << 40) + 1);
}
