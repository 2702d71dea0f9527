#include "allocations.h"

#include <atomic>
#include <cstdlib>
#include <new>

namespace {

std::atomic<vantrel::u64> allocations{0};
thread_local vantrel::u64 own_allocations = 0;

} // namespace

vantrel::u64 vantrel::allocations_so_far() { return allocations; }
vantrel::u64 vantrel::allocations_of_this_thread() { return own_allocations; }

void* operator new(std::size_t size) {
    allocations.fetch_add(1, std::memory_order_relaxed);
    ++own_allocations;
    if (void* memory = std::malloc(size == 0 ? 1 : size)) return memory;
    throw std::bad_alloc();
}

void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
