#include "ui/ui_layout.h"

#include <algorithm>
#include <fmt/ranges.h>
#include <ranges>

namespace vantrel {
namespace {

auto holds(Vec2 p) {
    return [p](const UiHitRect& r) { return p.x >= r.x0 && p.x <= r.x1 && p.y >= r.y0 && p.y <= r.y1; };
}

} // namespace

// Compared as screen points, so that a pointer on an edge is rounded exactly as the edge is.
UiButton UiLayout::hit_test(Vec2 ndc) const {
    for (const UiHitRect& rect : rects) {
        const Vec2 low = to_ndc({rect.x0, rect.y1}, viewport), high = to_ndc({rect.x1, rect.y0}, viewport);
        if (ndc.x >= low.x && ndc.x <= high.x && ndc.y >= low.y && ndc.y <= high.y) return rect.button;
    }
    return UiButton::None;
}

bool UiLayout::is_shielded(Vec2 ndc) const { return std::ranges::any_of(shields, holds(to_pixel(ndc, viewport))); }

Vec2 UiLayout::meant_point(Vec2 ndc, bool is_order) const {
    const auto front_first = flags | std::views::reverse;
    const auto is_meant = [&, holds_point = holds(to_pixel(ndc, viewport))](const UiFlag& flag) {
        return (flag.hostile || !is_order) && holds_point(flag);
    };
    const auto flag = std::ranges::find_if(front_first, is_meant);
    return flag == front_first.end() ? ndc : to_ndc(flag->place, viewport);
}

bool UiLayout::covers(Vec2 low, Vec2 high) const {
    const auto meets = [&](const UiHitRect& r) {
        return low.x < r.x1 && low.y < r.y1 && high.x > r.x0 && high.y > r.y0;
    };
    return std::ranges::any_of(rects, meets) || std::ranges::any_of(shields, meets) ||
           std::ranges::any_of(flags, meets);
}

const UiHitRect* UiLayout::find(UiButton button) const {
    const auto found = std::ranges::find(rects, button, &UiHitRect::button);
    return found == rects.end() ? nullptr : &*found;
}

Vec2 UiLayout::centre_of(const UiHitRect& rect) const {
    return to_ndc(Vec2{rect.x0 + rect.x1, rect.y0 + rect.y1} / 2, viewport);
}

f32 UiLayout::share_below(const UiHitRect& rect, Vec2 ndc) const {
    const f32 y = (0.5f - 0.5f * ndc.y) * viewport.y;
    return clamp((rect.y1 - y) / max(rect.y1 - rect.y0, 1.0f), 0.0f, 1.0f);
}

std::string to_json(const UiLayout& layout) {
    std::vector<std::string> entries;
    for (const UiHitRect& rect : layout.rects)
        entries.push_back(fmt::format(R"({{"id":"{}","x0":{},"y0":{},"x1":{},"y1":{}}})", to_text(rect.button), rect.x0,
                                      rect.y0, rect.x1, rect.y1));
    return fmt::format("[{}]", fmt::join(entries, ","));
}

} // namespace vantrel
