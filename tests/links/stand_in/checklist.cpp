#include "checklist.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace stand_in {
namespace {

constexpr double RADIANS = std::numbers::pi / 180, METRES_PER_DEGREE = 3'389'500 * RADIANS;
constexpr double TURN_PER_ATTEMPT = 2.4;
constexpr int TURNS_TO_SHOW = 3, TURNS_BEFORE_LAUNCH = 2;

struct Place {
    double lon = 0, lat = 0;

    double east_scale() const { return METRES_PER_DEGREE * std::cos(lat * RADIANS); }
    double metres_to(Place to) const {
        return std::hypot((to.lon - lon) * east_scale(), (to.lat - lat) * METRES_PER_DEGREE);
    }
    double angle_to(Place to) const {
        return std::atan2((to.lat - lat) * METRES_PER_DEGREE, (to.lon - lon) * east_scale());
    }
    Json beside(double metres, double angle) const {
        return {{"lon", lon + metres * std::cos(angle) / east_scale()},
                {"lat", lat + metres * std::sin(angle) / METRES_PER_DEGREE}};
    }
};

Json call(const char* name, const Json& arguments) { return {{"name", name}, {"arguments", arguments.dump()}}; }

const Json* find_row(const Json& rows, int column, const std::string& word) {
    const auto row = std::find_if(rows.begin(), rows.end(), [&](const Json& one) { return one.at(column) == word; });
    return row == rows.end() ? nullptr : &*row;
}

} // namespace

Json Player::fly(const Json& seen) {
    for (const Json& hopper : seen.at("hoppers")) {
        const Json& boardable = seen.at("hopper_boardable_ids");
        const bool loaded = hopper.at("passengers") > 0;
        if (hopper.at("state") == 2 && loaded) return Json::array({call("hopper_unload", Json::object())});
        if (hopper.at("state") != 0 || hopper.at("pad_idx").is_null()) continue;
        if (!loaded && boardable.size() >= 3) {
            turns_aboard_ = 0;
            return Json::array({call("select", {{"ids", {boardable[0], boardable[1], boardable[2]}}}),
                                call("hopper_board", {{"pad_idx", hopper.at("pad_idx")}})});
        }
        if (!loaded) continue;
        if (turns_aboard_++ != TURNS_BEFORE_LAUNCH) return Json::array();
        const double lon = std::remainder(hopper.at("lon").get<double>() + 2, 360);
        return Json::array({call("hopper_launch", {{"lon", lon}, {"lat", hopper.at("lat")}})});
    }
    return nullptr;
}

Json Player::build(const Json& seen, const std::string& kind) {
    const Json* const regolith = find_row(seen.at("deposits"), 3, "Regolith");
    if (!regolith) return Json::array();
    const Place deposit{regolith->at(1), regolith->at(2)}, robots{seen.at("my_centroid")[0], seen.at("my_centroid")[1]};
    const int attempt = attempts_[kind == "MainBase" ? kind : ""]++;
    turns_to_wait_ = TURNS_TO_SHOW;

    Json order = deposit.beside(0, 0);
    if (kind == "MainBase") {
        if (robots.metres_to(deposit) > 400) {
            attempts_.clear();
            turns_to_wait_ = 60;
            return Json::array({call("select", {{"ids", seen.at("my_ids")}}),
                                call("move_to", deposit.beside(150, deposit.angle_to(robots)))});
        }
        order = deposit.beside(130, deposit.angle_to(robots) + TURN_PER_ATTEMPT * attempt);
    } else if (kind != "Extractor") {
        const Json& base = *find_row(seen.at("my_buildings"), 0, "MainBase");
        order = Place{base.at(1), base.at(2)}.beside(45 + attempt % 24, TURN_PER_ATTEMPT * attempt);
    }
    order["kind"] = kind;
    return Json::array({call("build", order)});
}

Json Player::turn(const Json& seen) {
    if (first_count_ == 0) first_count_ = seen.at("my_count");
    if (Json calls = fly(seen); !calls.is_null()) return calls;
    if (turns_to_wait_ > 0) return --turns_to_wait_, Json::array();
    for (const char* kind : {"MainBase", "Reactor", "Extractor", "Fabricator", "RoboFactory"}) {
        const Json* const building = find_row(seen.at("my_buildings"), 0, kind);
        if (!building) return build(seen, kind);
        if (building->at(3) == 0) return Json::array();
    }
    has_colony |= seen.at("my_count") > first_count_;
    if (seen.at("queue") >= 2) return Json::array();
    turns_to_wait_ = TURNS_TO_SHOW;
    return Json::array({call("produce", {{"count", 4}})});
}

} // namespace stand_in
