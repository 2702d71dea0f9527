#include "simulation/world/scratch.h"

#include <atomic>

namespace vantrel {

std::size_t Scratch::claim_slot() {
    static std::atomic<std::size_t> claimed{0};
    return claimed++;
}

} // namespace vantrel
