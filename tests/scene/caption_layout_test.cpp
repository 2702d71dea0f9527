#include "scene/overlays/caption_layout.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel::bubbles {
namespace {

Request request_at(u32 unit, Activity activity, Vec2 centre) {
    return {urgency_of(activity, false), true, unit, activity, centre, {50, 8}};
}

std::vector<Request> crowd(const auto& activity_of) {
    std::vector<Request> requests;
    for (u32 unit = 0; unit < 1000; ++unit)
        requests.push_back(request_at(unit, activity_of(unit), Vec2{f32(unit % 40), f32(unit / 40)} * 30));
    return requests;
}

TEST(Captions, AColonyGetsAFewThatDoNotTouch) {
    std::vector<Request> shown = crowd([](u32 unit) { return Activity(1 + unit % 29); });
    thin_out(shown);
    EXPECT_EQ(shown.size(), MOST_CAPTIONS);
    for (const Request& a : shown)
        for (const Request& b : shown)
            EXPECT_TRUE(&a == &b || std::abs(a.centre.x - b.centre.x) > 100 || std::abs(a.centre.y - b.centre.y) > 16);
}

TEST(Captions, AnArmySaysLittleButItsOneStuckRobotIsHeard) {
    std::vector<Request> shown =
        crowd([](u32 unit) { return unit == 1 ? Activity::PathBlocked : Activity::Attacking; });
    thin_out(shown);
    EXPECT_LE(shown.size(), 4u);
    EXPECT_EQ(std::ranges::count(shown, 1u, &Request::unit), 1);
}

TEST(Captions, OneThatIsShownKeepsItsPlace) {
    std::vector<Request> shown{request_at(0, Activity::Digging, {}), request_at(1, Activity::Loading, {10, 0})};
    shown[1].is_new = false;
    thin_out(shown);
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_EQ(shown[0].unit, 1u);
}

} // namespace
} // namespace vantrel::bubbles
