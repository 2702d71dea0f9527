#pragma once

#include "planet/pack/pack_format.h"

#include <map>
#include <memory>
#include <mutex>
#include <vector>

namespace vantrel {

// Stays whole for whoever holds it, also when the cache has let it go.
using SharedPage = std::shared_ptr<const std::vector<u8>>;

inline constexpr usize MIB = 1 << 20;

// The decoded pages of one pack that were used last, for any number of threads. Each kind of work has a cache of its
// own, so that a bake cannot push out the pages of another.
class PageCache {
public:
    explicit PageCache(usize budget_bytes) : budget_(budget_bytes) {}

    SharedPage get(const MarsTileKey& key);
    // The new page stays, even when it alone is over the budget.
    SharedPage insert(const MarsTileKey& key, std::vector<u8> bytes);

private:
    struct Entry {
        SharedPage page;
        u64 last_use = 0;
    };

    std::mutex mutex_;
    std::map<MarsTileKey, Entry> entries_;
    usize budget_ = 0, bytes_ = 0;
    u64 tick_ = 0;
};

} // namespace vantrel
