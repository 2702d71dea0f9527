#include "planet/pack/page_cache.h"

#include <algorithm>

namespace vantrel {

SharedPage PageCache::get(const MarsTileKey& key) {
    const std::lock_guard lock(mutex_);
    const auto found = entries_.find(key);
    if (found == entries_.end()) return nullptr;
    found->second.last_use = ++tick_;
    return found->second.page;
}

SharedPage PageCache::insert(const MarsTileKey& key, std::vector<u8> bytes) {
    SharedPage page = std::make_shared<const std::vector<u8>>(std::move(bytes));
    const std::lock_guard lock(mutex_);
    Entry& entry = entries_[key];
    if (entry.page) bytes_ -= entry.page->size();
    entry = {page, ++tick_};
    bytes_ += page->size();
    while (bytes_ > budget_ && entries_.size() > 1) {
        const auto oldest = std::ranges::min_element(entries_, {}, [](const auto& e) { return e.second.last_use; });
        bytes_ -= oldest->second.page->size();
        entries_.erase(oldest);
    }
    return page;
}

} // namespace vantrel
