// Runs a test with exactly these memory switches set, whatever the switches of the test run are.
#pragma once
#include "base/memory_blocks.h"
#include "base/slot_pools.h"

#include <cstdlib>
#include <initializer_list>
#include <map>
#include <string>

struct memory_setting {
    const char *variable, *value;
};

// Every request is a block of its own.
constexpr memory_setting only_blocks = {"CLUMP_MODE_OFF", "TRUE"};

class memory_settings {
public:
    memory_settings(std::initializer_list<memory_setting> wanted) {
        const std::map<std::string, std::string> usual = take_environment();
        for (auto [variable, value] : wanted)
            setenv(variable, value, 1);
        init_clump_params();
        take_environment();
        for (const auto &[variable, value] : usual)
            setenv(variable.c_str(), value.c_str(), 1);
    }
    memory_settings(const memory_settings &) = delete;
    memory_settings &operator=(const memory_settings &) = delete;
    ~memory_settings() { init_clump_params(); }

private:
    static std::map<std::string, std::string> take_environment() {
        std::map<std::string, std::string> values;
        for (const char *variable : {"IGNORE_XAR_EXT", "IGNORE_XAR_RELOC_CNT", "CLUMP_SIZE", "CLUMP_MODE_OFF",
                                     "AUTO_CLUMPS_ON", "FORCE_MEM_REALLOCATION"}) {
            if (const char *value = std::getenv(variable)) values[variable] = value;
            unsetenv(variable);
        }
        return values;
    }
};

// Compared before and after, this shows what stayed behind.
inline std::int64_t live_blocks() {
    std::int64_t blocks;
    get_memory_usage(&blocks, nullptr, nullptr, nullptr);
    return blocks;
}
