#include "scene/overlays/caption_layout.h"

#include <algorithm>
#include <span>
#include <tuple>

namespace vantrel::bubbles {
namespace {

constexpr usize MOST_ALIKE = 3;
// In heights of a caption.
constexpr f32 GAP = 0.3f, ALIKE_APART = 16;
// A new caption needs more room than one that stays, or two robots at the limit would make it blink.
constexpr f32 NEWCOMER_ROOM = 1.4f;

bool has_room(const Request& request, std::span<const Request> placed) {
    const f32 unit = 2 * request.half_size.y * (request.is_new ? NEWCOMER_ROOM : 1);
    const f32 gap = unit * (request.is_new ? 3 * GAP : GAP);
    usize alike = 0;
    for (const Request& other : placed) {
        const Vec2 apart = other.centre - request.centre, touching = other.half_size + request.half_size;
        if (std::abs(apart.x) < touching.x + gap && std::abs(apart.y) < touching.y + gap) return false;
        if (other.activity != request.activity) continue;
        if (++alike == MOST_ALIKE || length_squared(apart) < square(ALIKE_APART * unit)) return false;
    }
    return true;
}

} // namespace

Urgency urgency_of(Activity activity, bool selected) {
    if (selected) return Urgency::Selected;
    switch (activity) {
    case Activity::WaitingForRegolith:
    case Activity::WorkshopFull:
    case Activity::WarehouseFull:
    case Activity::PathBlocked:
    case Activity::WaitingForFuel:
    case Activity::BreakingFree: return Urgency::Trouble;
    default: return Urgency::Routine;
    }
}

void thin_out(std::vector<Request>& requests) {
    std::ranges::sort(requests, {}, [](const Request& r) { return std::tuple(r.urgency, r.is_new, r.unit); });
    usize kept = 0;
    for (usize i = 0; i < requests.size() && kept < MOST_CAPTIONS; ++i)
        if (has_room(requests[i], std::span(requests).first(kept))) requests[kept++] = requests[i];
    requests.resize(kept);
}

} // namespace vantrel::bubbles
