// The leak check at the end of the tests, with the address sanitizer, and what it shall pass over.
#pragma once
#include <vector>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#else
inline void __lsan_do_leak_check() {}
inline void __lsan_disable() {}
inline void __lsan_enable() {}
#endif

// A block that stays until the end. The check finds it, and all that it leads to.
template <class T> T *kept(T *block) {
    static std::vector<T *> blocks;
    blocks.push_back(block);
    return block;
}

// Until the end of this object, what is lost is lost on purpose.
struct expected_leaks {
    expected_leaks() { __lsan_disable(); }
    ~expected_leaks() { __lsan_enable(); }
    expected_leaks(const expected_leaks &) = delete;
};
