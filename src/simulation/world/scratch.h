#pragma once

#include <cstddef>
#include <memory>
#include <vector>

namespace vantrel {

// Buffers and caches, one value of each type, made on first use: an area declares its own struct
// and asks for it. Nothing here is hashed, saved or copied with the world, so no result may depend
// on what an earlier tick left behind. Fetch a value before a loop, never from a parallel one.
class Scratch {
public:
    Scratch() = default;
    Scratch(const Scratch&) {}
    Scratch(Scratch&&) noexcept = default;
    Scratch& operator=(const Scratch&) { return *this = Scratch(); }
    Scratch& operator=(Scratch&&) noexcept = default;

    template <class T>
    T& get() const {
        static const std::size_t slot = claim_slot();
        if (slot >= values_.size()) values_.resize(slot + 1);
        if (!values_[slot]) values_[slot] = std::make_shared<T>();
        return *static_cast<T*>(values_[slot].get());
    }

private:
    static std::size_t claim_slot();

    mutable std::vector<std::shared_ptr<void>> values_;
};

} // namespace vantrel
