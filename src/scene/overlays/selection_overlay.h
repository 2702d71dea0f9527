#pragma once

#include "scene/frame.h"

namespace vantrel {
struct MenuBatch;
} // namespace vantrel

namespace vantrel::picking {

// The rectangle that the player drags around robots.
struct SelectionOverlay {
    void update(const Frame& frame) { box = frame.drag_box; }
    void draw(MenuBatch& batch) const;

    std::optional<DragBox> box;
};

} // namespace vantrel::picking
