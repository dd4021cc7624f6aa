/*
 * Tests a table that binds names to functions. kov_call does not run anything but returns the
 * function bound to a name, or a default one that answers zero, and kov_call_as gives it its real
 * type back. The main table is shared by the whole process, so each test uses names of its own.
 * The last test works on a separate table through the lower-level calls.
 */
#include "base/function_registry.h"

#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "support/captured_output.h"

namespace {

int one() {
    return 1;
}
int add(int a, int b) {
    return a + b;
}

} // namespace

TEST(FunctionRegistry, FindsFunctionsWithoutRegardToCase) {
    EXPECT_EQ(kov_is_bound("registry_add"), 0);
    EXPECT_EQ(kov_bind("registry_add", add), 1);
    EXPECT_EQ(kov_is_bound("REGISTRY_ADD"), 1);
    EXPECT_EQ(kov_call_as<int(int, int)>("Registry_Add")(2, 3), 5);
}

TEST(FunctionRegistry, SecondBindingIsRefusedAloud) {
    kov_bind("registry_twice", one);
    EXPECT_EQ(printed_by([] { EXPECT_EQ(kov_bind("registry_twice", add), 0); }),
              "W : kov_bind : attempt to bind function \"registry_twice\" , which is already bound\n");
    // The refused binding leaves the first function in place.
    EXPECT_EQ(kov_call("registry_twice"), as_bound_function(one));
}

TEST(FunctionRegistry, RebindingReturnsTheOldFunction) {
    // Starts with a real function so that the null written for a name without an earlier binding
    // can be seen.
    bound_function old = kov_call_default_func;
    EXPECT_EQ(printed_by([&] { EXPECT_EQ(kov_rebind("registry_again", one, &old), 1); }), "");
    EXPECT_EQ(old, nullptr);
    EXPECT_EQ(kov_rebind("registry_again", add, &old), 1);
    EXPECT_EQ(old, as_bound_function(one));
    EXPECT_EQ(kov_call("registry_again"), as_bound_function(add));
}

TEST(FunctionRegistry, UnboundNameAnswersZero) {
    // The default function is called here through the type char *(int), and its zero arrives as a
    // null pointer.
    const auto call = [] { EXPECT_EQ(kov_call_as<char *(int)>("registry_nobody")(5), nullptr); };
    EXPECT_EQ(printed_by(call), "");
    set_run_mode(trace_unbound_names);
    EXPECT_EQ(printed_by(call), "W : kov_call : attempt to use  function \"registry_nobody\" , which wasn't bound\n");
    EXPECT_EQ(printed_by([] { kov_rebind("registry_late", one); }),
              "W : kov_rebind :  function \"registry_late\" , which wasn't bound is rebound\n");
    set_run_mode(0);
    // A name bound to null counts as unbound for the caller, who gets the default function and
    // never a null pointer.
    kov_bind("registry_null", nullptr);
    EXPECT_EQ(kov_call("registry_null"), kov_call_default_func);
}

TEST(FunctionRegistry, KeepsThirtyNineCharactersOfAName) {
    const std::string name(45, 'n');
    kov_bind(name.c_str(), one);
    // The name is stored with 39 characters but looked up with all 45, so only its shortened form
    // is found.
    EXPECT_EQ(kov_is_bound(name.c_str()), 0);
    EXPECT_EQ(kov_is_bound(name.substr(0, 39).c_str()), 1);
}

TEST(FunctionRegistry, FindsEachOfManyNames) {
    const auto name = [](int k) { return "registry_many_" + std::to_string(k); };
    constexpr int count = 1000;
    const std::string long_name(45, 'm');
    kov_bind(long_name.c_str(), one);
    kov_bind(long_name.c_str(), add); // not found, and kept under the same 39 characters
    // Even numbers get add and odd ones get one, so that a mix-up of neighbouring names shows.
    for (int k = 0; k < count; k++)
        kov_bind(name(k).c_str(), k % 2 ? as_bound_function(one) : as_bound_function(add));
    for (int k = 0; k < count; k++)
        EXPECT_EQ(kov_call(name(k).c_str()), k % 2 ? as_bound_function(one) : as_bound_function(add));
    EXPECT_EQ(kov_is_bound(name(count).c_str()), 0);
    // Of the two entries with equal names the first is still the one found, after a thousand
    // others have joined the table.
    EXPECT_EQ(kov_call(long_name.substr(0, 39).c_str()), as_bound_function(one));
}

TEST(FunctionRegistry, OtherTablesHaveTwoFunctionsForAName) {
    bind_table *table = nullptr;
    int was_bound = 7;
    bound_function old, *found;
    // The two functions of a name are chosen by slot 0 or 1. With replace 0 an existing function
    // stays, and with create 0 an unknown name is not added.
    const auto bind = [&](int slot, int replace, int create) {
        return kov_bind_tool(&table, "notify", slot, as_bound_function(one), replace, create, &was_bound, &old);
    };
    // Neither call may leave a trace: the first must not create the name, the second asks for a
    // slot that does not exist.
    EXPECT_EQ(bind(0, 1, 0), 0);
    EXPECT_EQ(bind(2, 1, 1), 0);
    EXPECT_EQ(table, nullptr);
    EXPECT_EQ(bind(1, 0, 1), 1);
    EXPECT_EQ(was_bound, 0);
    // The refusal still reports what is there, through was_bound and old.
    EXPECT_EQ(bind(1, 0, 1), 0);
    EXPECT_EQ(was_bound, 1);
    EXPECT_EQ(old, as_bound_function(one));

    EXPECT_EQ(kov_is_bound_(&table, "notify", 0), 0);
    EXPECT_EQ(kov_is_bound_(&table, "notify", 1), 1);
    EXPECT_EQ(kov_is_bound_(&table, "notify", -1), 0);
    // The name is known, so the call succeeds although its slot 0 is empty. Success alone does not
    // mean that *found is a function.
    EXPECT_EQ(kov_call_tool(&table, "notify", 0, &found), 1);
    EXPECT_EQ(*found, nullptr);
    EXPECT_EQ(kov_call_tool(&table, "notify", 2, &found), 0);
    EXPECT_EQ(found, nullptr);

    const std::string line = printed_by([&] { EXPECT_EQ(kov_print_bind_table_(&table), 1); });
    // Only the beginning is compared, since the address that follows differs from run to run.
    EXPECT_EQ(line.find("  \"notify\" - PRIMARY NOT LOADED  at addr 0x0 , SECONDARY LOADED at addr 0x"), 0u) << line;
    xar_free(&table);
}
