// Records that stay where they are and are used again. They come in blocks, each twice as large as the one before, up
// to 64 KB.
#pragma once
#include <algorithm>
#include <memory>
#include <vector>

template <class T> class record_pool {
public:
    T *take() {
        if (free.empty()) add_block();
        T *const record = free.back();
        free.pop_back();
        return record;
    }
    void give_back(T *record) {
        *record = T();
        free.push_back(record);
    }

private:
    void add_block() {
        blocks.push_back(std::make_unique<T[]>(size));
        for (std::size_t i = size; i-- > 0;)
            free.push_back(&blocks.back()[i]);
        size = std::min(2 * size, largest);
    }

    static constexpr std::size_t largest = 0x10000 / sizeof(T);
    std::size_t size = 32; // of the next block
    std::vector<std::unique_ptr<T[]>> blocks;
    std::vector<T *> free;
};
