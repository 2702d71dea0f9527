#include "app/input/gestures.h"

#include "bus/command.h"

#include <algorithm>
#include <utility>

namespace vantrel {
namespace {

constexpr f32 CLICK_SLOP_NDC = 0.012f;
constexpr CommandOrigin MOUSE{CommandOrigin::Pc};
constexpr f64 LONGEST_TAP_S = 0.3;
constexpr f32 LEAST_SPREAD_NDC = 1e-4f;
constexpr f32 PLACEMENT_SLOPS = 1.5f;
constexpr CommandOrigin TOUCH{CommandOrigin::Mobile};

bool lift(std::vector<Finger>& fingers, u64 id) {
    return std::erase_if(fingers, [id](const Finger& finger) { return finger.id == id; }) > 0;
}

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

std::optional<Vec2> PointerGesture::held() const { return primary_ ? std::optional(primary_->current) : std::nullopt; }

void TouchGesture::start(Finger finger, f64 now_s, BusQueue& bus) {
    lift(fingers_, finger.id);
    fingers_.push_back(finger);
    if (fingers_.size() == 2) bus.push(cmd::CameraPanEnd{}, TOUCH);
    if (fingers_.size() > 1) return;
    start_s_ = now_s;
    start_ = finger.ndc;
    farthest_ = 0;
    box_.reset();
    bus.push(cmd::CameraPanBegin{finger.ndc}, TOUCH);
}

void TouchGesture::move(Finger finger, BusQueue& bus) {
    const auto known = std::ranges::find(fingers_, finger.id, &Finger::id);
    if (known == fingers_.end()) return;
    const f32 spread_before = fingers_.size() > 1 ? spread() : 0;
    known->ndc = finger.ndc;
    farthest_ = max(farthest_, length(finger.ndc - start_));
    if (fingers_.size() > 1) {
        if (min(spread_before, spread()) > LEAST_SPREAD_NDC) bus.push(cmd::CameraZoom{spread_before / spread()}, TOUCH);
    } else if (box_) {
        box_->drag_end = finger.ndc;
    } else {
        bus.push(cmd::CameraPanDrag{finger.ndc}, TOUCH);
    }
}

std::optional<PointerClick> TouchGesture::end(u64 id, f64 now_s, f32 slop, BusQueue& bus) {
    if (!lift(fingers_, id) || !fingers_.empty()) return std::nullopt;
    bus.push(cmd::CameraPanEnd{}, TOUCH);
    if (box_) return std::exchange(box_, std::nullopt);
    if (now_s - start_s_ >= LONGEST_TAP_S || farthest_ >= slop) return std::nullopt;
    return PointerClick{PointerClick::Tap, start_};
}

void TouchGesture::check_long_press(f64 now_s, f64 long_press_s, f32 slop, BusQueue& bus) {
    if (fingers_.size() != 1 || box_ || farthest_ >= slop || now_s - start_s_ <= long_press_s) return;
    box_ = PointerClick{PointerClick::DragEnd, fingers_[0].ndc, fingers_[0].ndc};
    bus.push(cmd::CameraPanEnd{}, TOUCH);
}

std::optional<DragBox> TouchGesture::drag_box() const {
    if (!box_) return std::nullopt;
    return DragBox::between(box_->point, box_->drag_end);
}

void PlacementTouch::start(Finger finger) {
    armed_ = !finger_;
    if (!armed_) return;
    finger_ = finger;
    start_ = finger.ndc;
}

void PlacementTouch::move(Finger finger, f32 slop) {
    if (!finger_ || finger_->id != finger.id) return;
    finger_ = finger;
    if (length(finger.ndc - start_) > PLACEMENT_SLOPS * slop) armed_ = false;
}

std::optional<Vec2> PlacementTouch::end(u64 id) {
    if (!finger_ || finger_->id != id) return std::nullopt;
    const Vec2 point = std::exchange(finger_, std::nullopt)->ndc;
    return armed_ ? std::optional(point) : std::nullopt;
}

} // namespace vantrel
