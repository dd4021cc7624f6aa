// Records that stay where they are and are used again. They come in blocks, each twice as large as the one before, up
// to 64 KB. A record isn't touched before it is taken.
#pragma once
#include <algorithm>
#include <memory>
#include <new>
#include <vector>

template <class T> class record_pool {
public:
    record_pool() = default;
    record_pool(const record_pool &) = delete;
    ~record_pool() {
        for (std::size_t i = 0; i < blocks.size(); i++)
            std::destroy_n(blocks[i].get(), i + 1 < blocks.size() ? size_of(i) : made);
    }

    T *take() {
        if (!free.empty()) {
            T *const record = free.back();
            free.pop_back();
            return record;
        }
        if (blocks.empty() || made == size_of(blocks.size() - 1)) add_block();
        return std::construct_at(blocks.back().get() + made++);
    }
    void give_back(T *record) {
        *record = T();
        free.push_back(record);
    }

private:
    static std::size_t size_of(std::size_t block) {
        constexpr std::size_t first = 32, largest = 0x10000 / sizeof(T);
        return block < 16 ? std::min(first << block, largest) : largest;
    }
    void add_block() {
        blocks.emplace_back(static_cast<T *>(::operator new(size_of(blocks.size()) * sizeof(T))));
        made = 0;
    }

    struct free_memory {
        void operator()(T *block) const { ::operator delete(block); }
    };
    std::vector<std::unique_ptr<T, free_memory>> blocks;
    std::size_t made = 0; // in the last block
    std::vector<T *> free;
};
