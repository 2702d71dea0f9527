#include "planet/pack/detail_window.h"

#include "base/sphere.h"
#include "platform/platform.h"

#include <chrono>

namespace vantrel {
namespace {

constexpr f64 HIGHEST_LATITUDE = radians(80.0);
constexpr f64 MIDDLE_SHARE = 0.22; // of the window's width, from its centre
constexpr f64 LEAST_ZOOM = 0.62, MOST_ZOOM = 1.6;
constexpr f64 BETWEEN_REQUESTS_S = 0.7, AWAY_S = 0.3;

} // namespace

bool DetailWindow::fits(DVec3 focus, f64 metres_per_pixel) const {
    if (!placement_) return false;
    const f64 width = placement_->u_span * TAU * planet_lod::east_west_share(placement_->center);
    const f64 zoom = max(metres_per_pixel, planet_lod::finest_scale(*pack_)) / placement_->metres_per_pixel;
    return chord(focus, placement_->center) <= width * MIDDLE_SHARE && zoom >= LEAST_ZOOM && zoom <= MOST_ZOOM;
}

bool DetailWindow::is_due(DVec3 focus, f64 metres_per_pixel, f64 now_s) {
    if (std::abs(latitude_of(focus)) > HIGHEST_LATITUDE) return false;
    left_since_s_ = fits(focus, metres_per_pixel) ? INF : min(left_since_s_, now_s);
    return now_s - last_request_s_ > BETWEEN_REQUESTS_S && (!placement_ || now_s - left_since_s_ > AWAY_S);
}

std::optional<DetailWindowImage> DetailWindow::poll(DVec3 focus, f64 metres_per_pixel, f64 now_s) {
    std::optional<DetailWindowImage> finished;
    if (is_busy() && build_.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
        finished = build_.get();
        placement_ = finished->placement;
    }
    if (!is_due(focus, metres_per_pixel, now_s) || is_busy()) return finished;
    last_request_s_ = now_s;
    left_since_s_ = INF;
    build_ = std::async(std::launch::async, [this, focus, metres_per_pixel] {
        platform::name_this_thread("detail-window");
        platform::lower_this_thread_priority();
        return planet_lod::build_detail_window(*pack_, cache_, focus, metres_per_pixel, stop_.get_token());
    });
    return finished;
}

} // namespace vantrel
