#include "simulation/commanders/turns.h"

#include "ai_commander/camera.h"
#include "ai_commander/pulse.h"
#include "simulation/commanders/screen.h"
#include "simulation/commands/apply.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

constexpr u64 KEPT_VIEW_TICKS = 15;

const AiWorldView& keep_view(Simulation& sim, Side side) {
    sim.kept_ai_views[side] = std::make_shared<const AiWorldView>(ai_screen(sim, side));
    return *sim.kept_ai_views[side];
}

void take_turn(Simulation& sim, Side side) {
    const f64 began = sim.profiling_clock_ms();
    const AiWorldView& view = keep_view(sim, side);
    const f64 looked = sim.profiling_clock_ms();
    std::vector<IssuedCommand> commands;
    for (WorldCommand& command : ai_commander::pulse(*sim.ai_commanders[side], view, *sim.specs, sim.config))
        commands.push_back({std::move(command), {CommandOrigin::Ai, side}});
    if (side == 1) {
        sim.tick_timing.ai_screen_ms = static_cast<f32>(looked - began);
        sim.tick_timing.ai_pulse_ms = static_cast<f32>(sim.profiling_clock_ms() - looked);
    }
    simulation::apply(sim, commands);
}

} // namespace

void glide_ai_cameras(Simulation& sim, f32 dt) {
    for (AiCamera& camera : sim.ai_cameras) ai_commander::glide(camera, sim.tick, dt);
}

void take_commander_turns(Simulation& sim) {
    for (const Side side : {1, 0})
        if (sim.ai_commanders[side] && sim.tick >= sim.ai_commanders[side]->next_decision_tick) take_turn(sim, side);
}

void refresh_kept_views(Simulation& sim) {
    if (sim.tick % KEPT_VIEW_TICKS != 0) return;
    if (sim.ai_view_wanted[0]) keep_view(sim, 0);
    if (sim.ai_view_wanted[1] && !sim.ai_commanders[1]) keep_view(sim, 1);
}

} // namespace vantrel::simulation
