// Functions known by name, for subsystems that must not depend on each other: one side binds a function, the other
// asks for it. Nobody needs to test for absence, because the function of an unbound name answers 0. Names are compared
// without regard to case; 39 characters of a name are kept.
#pragma once
#include <cstddef>
#include <cstdint>

using bound_function = std::intptr_t (*)(); // stands for functions of any arguments

using any_function = void (*)(); // the type through which function types convert without a warning

template <class F> bound_function as_bound_function(F *function) {
    return reinterpret_cast<bound_function>(reinterpret_cast<any_function>(function));
}
inline bound_function as_bound_function(std::nullptr_t) {
    return nullptr;
}

// Returns 0 and keeps the old function when the name is already bound. A name can be bound to null: it then answers 0.
int kov_bind_(const char *name, bound_function function);
template <class F> int kov_bind(const char *name, F function) {
    return kov_bind_(name, as_bound_function(function));
}

// Binds in any case; old_function receives the previous function or null.
int kov_rebind_(const char *name, bound_function function, bound_function *old_function);
template <class F> int kov_rebind(const char *name, F function, bound_function *old_function = nullptr) {
    return kov_rebind_(name, as_bound_function(function), old_function);
}

int kov_is_bound(const char *name);

// The function bound under name, or kov_call_default_func. Ask for it with the type it was bound with:
//     kov_call_as<int(const wchar_t *)>("toolkit_title")(title)
bound_function kov_call(const char *name);
template <class F> F *kov_call_as(const char *name) {
    return reinterpret_cast<F *>(reinterpret_cast<any_function>(kov_call(name)));
}

std::intptr_t kov_call_default_func(); // 0, whatever it is called with

// The same on a table of the caller's (null at first), with two functions for each name: slot 0 and slot 1.
struct bind_table;
int kov_bind_tool(bind_table **table, const char *name, int slot, bound_function function, int replace, int create,
                  int *was_bound, bound_function *old_function);
int kov_call_tool(bind_table **table, const char *name, int slot, bound_function **ref);
int kov_is_bound_(bind_table **table, const char *name, int slot);
int kov_print_bind_table_(bind_table **table);
