#include "app/input/touch_gesture.h"

#include "bus/command.h"

#include <algorithm>
#include <utility>

namespace vantrel {
namespace {

constexpr f64 LONGEST_TAP_S = 0.3;
constexpr f32 LEAST_SPREAD_NDC = 1e-4f;
constexpr f32 PLACEMENT_SLOPS = 1.5f;
constexpr CommandOrigin TOUCH{CommandOrigin::Mobile};

bool lift(std::vector<Finger>& fingers, u64 id) {
    return std::erase_if(fingers, [id](const Finger& finger) { return finger.id == id; }) > 0;
}

} // namespace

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
