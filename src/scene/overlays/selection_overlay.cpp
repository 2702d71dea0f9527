#include "scene/overlays/selection_overlay.h"

#include "ui/menu_batch.h"

namespace vantrel::picking {
namespace {

constexpr Rgba FILL{0.1f, 0.9f, 0.3f, 0.035f}, EDGE{0.25f, 1, 0.35f, 0.95f}, SHADE{0, 0, 0, 0.4f};

} // namespace

void SelectionOverlay::draw(MenuBatch& batch) const {
    if (!box) return;
    const Vec2 low = to_pixel(box->low, batch.layout.viewport), high = to_pixel(box->high, batch.layout.viewport);
    const f32 left = std::round(low.x), right = std::round(high.x), top = std::round(high.y),
              bottom = std::round(low.y);
    const auto outline = [&](f32 inner, f32 outer, const Rgba& colour) {
        batch.push_rect(left - outer, top - outer, right + outer, top - inner, colour);
        batch.push_rect(left - outer, bottom + inner, right + outer, bottom + outer, colour);
        batch.push_rect(left - outer, top - inner, left - inner, bottom + inner, colour);
        batch.push_rect(right + inner, top - inner, right + outer, bottom + inner, colour);
    };
    const f32 width = max(std::round(batch.ui_scale), 1.0f);
    batch.push_rect(left, top, right, bottom, FILL);
    outline(0, width, EDGE);
    outline(width, width + 1, SHADE);
}

} // namespace vantrel::picking
