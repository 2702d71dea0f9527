#pragma once

#include "base/types.h"

#include <array>
#include <atomic>
#include <optional>

namespace vantrel::audio {

// A queue from one thread to one other, which neither locks nor allocates.
template <class T, usize CAPACITY>
class Ring {
public:
    usize room() const {
        return CAPACITY - (pushed_.load(std::memory_order_relaxed) - popped_.load(std::memory_order_acquire));
    }

    // What does not fit is dropped.
    void push(const T& item) {
        if (room() == 0) return;
        const usize count = pushed_.load(std::memory_order_relaxed);
        items_[count % CAPACITY] = item;
        pushed_.store(count + 1, std::memory_order_release);
    }

    std::optional<T> pop() {
        const usize count = popped_.load(std::memory_order_relaxed);
        if (count == pushed_.load(std::memory_order_acquire)) return std::nullopt;
        const T item = items_[count % CAPACITY];
        popped_.store(count + 1, std::memory_order_release);
        return item;
    }

private:
    std::array<T, CAPACITY> items_{};
    std::atomic<usize> pushed_ = 0, popped_ = 0;
};

} // namespace vantrel::audio
