#include "app/world/world.h"

#include "app/pilot/pilot.h"
#include "app/spectator/spectator.h"
#include "app/world/planet_pack.h"
#include "runner/worker/sim_thread.h"
#include "simulation/commands/apply.h"
#include "simulation/world/simulation.h"

namespace vantrel {

WorldHost::WorldHost(Simulation sim) : place_(std::make_unique<Simulation>(std::move(sim))) {}
WorldHost::~WorldHost() = default;

Simulation* WorldHost::held() const { return place_.index() == 0 ? std::get<0>(place_).get() : nullptr; }
SimThread* WorldHost::worker() const { return place_.index() == 1 ? std::get<1>(place_).get() : nullptr; }

void WorldHost::hand_off(u64 horizon) {
    if (held()) place_ = std::make_unique<SimThread>(std::move(*held()), horizon);
}

void WorldHost::hand_off_stepped(f64 now_s, u64 horizon) {
    if (held()) place_ = std::make_unique<SimThread>(std::move(*held()), Stepped{now_s}, horizon);
}

void WorldHost::advance_to(f64 now_s) {
    if (worker()) worker()->advance_to(now_s);
}

SnapshotPtr WorldHost::latest_snapshot() const { return held() ? simulation::snapshot(*held()) : worker()->snapshot(); }

void WorldHost::send(std::vector<TimedCommand> batch) {
    if (batch.empty()) return;
    if (worker()) return worker()->send_commands(std::move(batch));
    std::vector<IssuedCommand> commands;
    for (TimedCommand& timed : batch) commands.push_back({std::move(timed.command), timed.origin});
    simulation::apply(*held(), commands);
}

World::~World() = default;

World::World(Simulation sim)
    : host(std::move(sim)), snapshot(host.latest_snapshot()), specs(host.held()->specs),
      rock_field(host.held()->rock_field), pilot(std::make_unique<Pilot>()), knows_of_war(snapshot->at_war) {}

} // namespace vantrel
