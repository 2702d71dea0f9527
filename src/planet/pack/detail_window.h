#pragma once

#include "planet/pack/bakes.h"
#include "planet/pack/page_cache.h"

#include <future>

namespace vantrel {

// Keeps a picture of the ground around the camera as sharp as the camera sees it and the pack allows. One is built at
// a time, in the background, when the camera has left the middle of the last or zoomed far from its scale.
class DetailWindow {
public:
    explicit DetailWindow(std::shared_ptr<const MarsPack> pack) : pack_(std::move(pack)) {}
    // Waits for no more than a row of a build.
    ~DetailWindow() { stop_.request_stop(); }

    // Once a frame; never waits. Gives a window that has just been finished.
    std::optional<DetailWindowImage> poll(DVec3 focus, f64 metres_per_pixel, f64 now_s);
    bool is_busy() const { return build_.valid(); }

private:
    bool fits(DVec3 focus, f64 metres_per_pixel) const;
    bool is_due(DVec3 focus, f64 metres_per_pixel, f64 now_s);

    std::shared_ptr<const MarsPack> pack_;
    PageCache cache_{256 * MIB};
    std::optional<WindowPlacement> placement_;
    f64 last_request_s_ = -INF;
    f64 left_since_s_ = INF; // while the window fits
    std::stop_source stop_;
    std::future<DetailWindowImage> build_; // last, so that it is joined first
};

} // namespace vantrel
