#include "app/input/pointer_gesture.h"

#include "bus/command.h"

#include <utility>

namespace vantrel {
namespace {

constexpr f32 CLICK_SLOP_NDC = 0.012f;
constexpr CommandOrigin MOUSE{CommandOrigin::Pc};

} // namespace

void PointerGesture::Press::move(Vec2 ndc) {
    travelled += length(ndc - current);
    current = ndc;
}

bool PointerGesture::Press::is_drag() const { return travelled >= CLICK_SLOP_NDC; }

void PointerGesture::press_primary(Vec2 ndc, BusQueue& bus) {
    primary_ = Press{ndc, ndc};
    bus.push(cmd::CameraPanBegin{ndc}, MOUSE);
}

void PointerGesture::press_secondary(Vec2 ndc) { secondary_ = Press{ndc, ndc}; }

void PointerGesture::move(Vec2 ndc, BusQueue& bus) {
    if (secondary_) secondary_->move(ndc);
    if (!primary_) return;
    primary_->move(ndc);
    bus.push(cmd::CameraPanDrag{ndc}, MOUSE);
}

std::optional<PointerClick> PointerGesture::release_primary(BusQueue& bus) {
    const auto press = std::exchange(primary_, std::nullopt);
    if (press) bus.push(cmd::CameraPanEnd{}, MOUSE);
    if (!press || press->is_drag()) return std::nullopt;
    return PointerClick{PointerClick::Click, press->start};
}

std::optional<PointerClick> PointerGesture::release_secondary() {
    const auto press = std::exchange(secondary_, std::nullopt);
    if (!press) return std::nullopt;
    return PointerClick{press->is_drag() ? PointerClick::DragEnd : PointerClick::SecondaryClick, press->start,
                        press->current};
}

std::optional<DragBox> PointerGesture::drag_box() const {
    if (!secondary_ || !secondary_->is_drag()) return std::nullopt;
    return DragBox::between(secondary_->start, secondary_->current);
}

} // namespace vantrel
