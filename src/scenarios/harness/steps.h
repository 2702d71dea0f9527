#pragma once

#include "models/building_kind.h"
#include "scenarios/harness/context.h"
#include "simulation/snapshot/snapshot.h"

#include <initializer_list>

// Steps and lookups that several stories share.
namespace vantrel::scenario {

// Gives the system's complaint, if the scenario's folder cannot be made.
std::optional<std::string> make_folder(const Context& s);
// The same, failing the script; then removes what an earlier run left under these names.
void prepare_folder(Context& s, std::initializer_list<std::string_view> old_files = {});

// Takes a picture of this frame and waits until it is written.
Script picture(Context& s, std::string file_name);

// Moves the camera in this very frame.
void show(Context& s, DVec3 focus, f64 altitude_m);
bool is_camera_at(Context& s, f64 altitude_m, f64 tolerance_m);

// Of the snapshot that is shown.
std::vector<u32> live_units(const Context& s, Side side = 0);
bool anyone_is(const Context& s, Activity activity);
const BuildingView* finished_building(const Context& s, BuildingKind kind); // side 0's first, or null
BuildingIndex index_of(const Context& s, const BuildingView* building);
const BuildingView* building_at(const Context& s, DVec3 place);

// True once in each period of the world's ticks, however many of them a frame skips.
class EveryTicks {
public:
    explicit EveryTicks(u64 period) : period_(period) {}
    bool is_due(u64 tick) { return std::exchange(last_, tick / period_) < tick / period_; }

private:
    u64 period_, last_ = 0;
};

} // namespace vantrel::scenario
