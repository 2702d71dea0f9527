#include "audio/cues.h"

#include "base/sphere.h"
#include "planet/terrain.h"
#include "vocabulary/constants.h"

#include <utility>

namespace vantrel::audio {
namespace {

// Full loudness within the first distance, none beyond the second.
struct Earshot {
    f64 full_m, none_m;

    f32 nearness(f64 distance_m) const { return f32(clamp((none_m - distance_m) / (none_m - full_m), 0.0, 1.0)); }
    f32 farness(f64 distance_m) const { return f32(min(distance_m / none_m, 1.0)); }
};

constexpr Earshot GROUND{150, 700}, ENGINE{120, 1500}, RAMP{60, 900};
constexpr f64 DEAF_FROM_ALTITUDE_M = 600, LOUD_BELOW_ALTITUDE_M = 70;
constexpr f64 CONTACT_REACH_M = 420;
constexpr f32 RAMP_TRAVEL_S = 5.5f, RAMP_HOLD_S = 0.2f;
constexpr f32 WALKING_TEMPO = 0.15f, BUSY_TEMPO = 0.5f;
constexpr f32 STEP_BURST = 5, FAINTEST_STEP = 0.3f;

// In the order of Effect.
constexpr f32 COOLDOWNS_S[EFFECT_COUNT] = {0.125f, 0.5f, 0.12f, 0.3f, 0.3f, 0.4f, 0, 0};

struct Hearing {
    const SimSnapshot& world;
    const Listener& listener;
    f32 dt;
    CueMemory& memory;
    Cues& cues;
    f32 closeness = listener.altitude_m > 0 && listener.altitude_m < DEAF_FROM_ALTITUDE_M
                        ? f32(min(LOUD_BELOW_ALTITUDE_M / listener.altitude_m, 1.0))
                        : 0;

    // Within earshot the chord is as good as the arc.
    f32 loudness_at(f64 chord_sq) const { return closeness * GROUND.nearness(std::sqrt(chord_sq) * PLANET_RADIUS_M); }
    f32 loudness_at(DVec3 place) const { return loudness_at(chord_squared(place, listener.focus)); }

    void sound(Effect effect, f32 gain) {
        f32& cooldown = memory.cooldowns[usize(effect)];
        if (gain <= 0 || cooldown > 0) return;
        cues.effects.push_back({effect, gain});
        cooldown = COOLDOWNS_S[usize(effect)];
    }

    template <class Test>
    std::pair<const HopperView*, f64> nearest_hopper(const Test& counts) const {
        std::pair<const HopperView*, f64> nearest{nullptr, INF};
        for (usize i = 0; i < min(world.hoppers.size(), listener.hoppers.size()); ++i) {
            if (!counts(world.hoppers[i])) continue;
            const HopperView& drawn = listener.hoppers[i];
            const f64 radius_m = PLANET_RADIUS_M + world.terrain->height_at(drawn.pos) + drawn.altitude_m;
            const f64 distance_m = length(drawn.pos * radius_m - listener.eye);
            if (distance_m < nearest.second) nearest = {&world.hoppers[i], distance_m};
        }
        return nearest;
    }

    void hopper_engine() {
        const auto [hopper, distance_m] = nearest_hopper([](const HopperView& one) {
            return (one.state == HopperState::Flying || one.state == HopperState::Manual) && one.throttle > 0;
        });
        cues.timbres[HOPPER_ENGINE] = {.distance = 1};
        cues.engine_distance_m.reset();
        if (!hopper) return;
        const bool inside = listener.in_cabin && hopper->side == listener.side;
        const f32 thrust = min(hopper->throttle, 1.0f);
        cues.engine_distance_m = distance_m;
        cues.engine_nearness = inside ? 1 : ENGINE.nearness(distance_m);
        cues.timbres[HOPPER_ENGINE] = {thrust, inside ? 0 : ENGINE.farness(distance_m), f32(inside)};
        cues.levels[HOPPER_ENGINE] = cues.engine_nearness * (0.62f * std::pow(thrust, 1.35f) + 0.035f);
    }

    // The ramp moves only with the ticks, so its speed is held over the frames between them.
    f32 ramp_speed(f32 moved) {
        CueMemory::RampWatch& watch = memory.ramp;
        watch.since_change += dt;
        watch.hold_left -= dt;
        if (moved > 0.00001f) {
            watch.held_speed = min(moved / max(std::exchange(watch.since_change, 0) / RAMP_TRAVEL_S, 1e-6f), 1.0f);
            watch.hold_left = RAMP_HOLD_S;
        }
        return watch.hold_left > 0 ? watch.held_speed : 0;
    }

    void ramp() {
        const auto [hopper, distance_m] = nearest_hopper([](const HopperView&) { return true; });
        cues.timbres[RAMP_DRIVE] = {.distance = 1};
        if (!hopper) return;
        const usize index = usize(hopper - world.hoppers.data());
        const f32 open_before =
            std::exchange(memory.ramp.hopper, index) == index ? memory.ramp.last_open : hopper->ramp;
        memory.ramp.last_open = hopper->ramp;
        const f32 speed = ramp_speed(std::abs(hopper->ramp - open_before)), nearness = RAMP.nearness(distance_m);
        cues.timbres[RAMP_DRIVE] = {speed, RAMP.farness(distance_m)};
        if (speed > 0.02f) cues.levels[RAMP_DRIVE] = nearness * (0.05f + 0.55f * speed);
        if (hopper->ramp > 0.001f && open_before <= 0.001f) {
            sound(Effect::RampClunk, nearness);
            sound(Effect::AirlockExhale, nearness);
        }
        // The flag lasts for one tick, which a slow screen may never show.
        if (hopper->ramp_opened || (hopper->ramp >= 1 && open_before < 1)) sound(Effect::RampTouchdown, nearness);
    }

    // One shot for the whole volley, from its middle.
    void lasers() {
        if (world.laser_pairs.size() <= std::exchange(memory.beams_seen, world.laser_pairs.size())) return;
        DVec3 sum{};
        for (const LaserPair& beam : world.laser_pairs)
            sum += world.unit_pos[beam.shooter] + world.unit_pos[beam.target];
        sound(Effect::Zap, loudness_at(length(sum) > 0 ? normalize(sum) : listener.focus));
    }

    void ports() {
        memory.port_memory.resize(world.buildings.size());
        f32 gate = 0, metal = 0, regolith = 0;
        for (usize i = 0; i < world.buildings.size(); ++i) {
            const BuildingView& building = world.buildings[i];
            const auto before = std::exchange(memory.port_memory[i], {building.pos, building.side, building.activity});
            if (!has_closed_hall(building.kind)) continue; // the others have no gates to hear
            const bool same = before.side == building.side && chord_squared(before.pos, building.pos) < 1e-20;
            const auto rises = [&](bool BuildingPortFlags::*flag) {
                return building.activity.*flag && !(same && before.flags.*flag);
            };
            const bool robot_leaves = building.kind == BuildingKind::RoboFactory &&
                                      world.vantrel_built[building.side] > memory.built_seen[building.side];
            const auto hear = [&](f32& loudest, bool happens) {
                if (happens) loudest = max(loudest, loudness_at(building.pos));
            };
            hear(gate, rises(&BuildingPortFlags::port_load_active) || rises(&BuildingPortFlags::port_unload_active) ||
                           robot_leaves);
            hear(metal, rises(&BuildingPortFlags::port_load_transfer_active));
            hear(regolith, rises(&BuildingPortFlags::port_unload_transfer_active));
        }
        memory.built_seen = world.vantrel_built;
        sound(Effect::WorkshopGate, gate);
        sound(Effect::MetalLoad, metal);
        sound(Effect::RegolithUnload, regolith);
    }

    void motors_and_builders() {
        constexpr f64 EARSHOT_SQ = square(angle_of_metres(GROUND.none_m));
        f64 nearest_walker_sq = INF, nearest_builder_sq = INF;
        f32 tempo_sum = 0;
        cues.crowd_units = 0;
        for (usize robot = 0; closeness > 0 && robot < world.unit_pos.size(); ++robot) {
            const f64 chord_sq = chord_squared(world.unit_pos[robot], listener.focus);
            if (chord_sq > EARSHOT_SQ || world.unit_state[robot] == UnitState::Dead) continue;
            if (world.unit_site_active[robot]) nearest_builder_sq = min(nearest_builder_sq, chord_sq);
            if (world.gait_speed[robot] <= BUSY_TEMPO) continue;
            nearest_walker_sq = min(nearest_walker_sq, chord_sq);
            tempo_sum += world.gait_speed[robot];
            ++cues.crowd_units;
        }
        const f32 ping = loudness_at(nearest_builder_sq);
        if (ping == 0) memory.cooldowns[usize(Effect::Ping)] = 0; // the next builder is heard at once
        sound(Effect::Ping, ping);

        cues.timbres[MOTORS].load = 0;
        if (cues.crowd_units == 0) return;
        const f32 count = f32(cues.crowd_units), size = min(std::log2(count) / 10, 1.0f);
        const f32 loudness = loudness_at(nearest_walker_sq);
        cues.timbres[MOTORS] = {min(tempo_sum / count, 1.0f), 1 - loudness};
        cues.levels[MOTORS] = (0.9f * size + 0.1f) * loudness;
        if (cues.crowd_units >= SMALLEST_CROWD) cues.levels[CROWD] = size * loudness;
    }

    // A foot comes down in the middle and at the end of each cycle.
    void footsteps() {
        if (closeness == 0) return;
        if (memory.step_phases.size() != world.unit_phase.size())
            memory.step_phases.assign(world.unit_phase.size(), -1);
        memory.step_budget = min(memory.step_budget + MOST_STEPS_A_SECOND * dt, STEP_BURST);
        for (usize robot = 0; robot < world.unit_phase.size(); ++robot) {
            const f32 now = world.unit_phase[robot] * (1 / TAU_F),
                      before = std::exchange(memory.step_phases[robot], now);
            const bool mid_cycle = before < 0.5f && now >= 0.5f;
            if (memory.step_budget < 1 || before < 0 || !(mid_cycle || now < before)) continue;
            if (world.unit_state[robot] == UnitState::Dead || world.gait_speed[robot] <= WALKING_TEMPO) continue;
            const f32 gain = loudness_at(world.unit_pos[robot]);
            if (gain < FAINTEST_STEP) continue;
            memory.step_budget -= 1;
            cues.steps.push_back({gain, world.gait_speed[robot], (world.tick >> 3) + 7 * robot + (mid_cycle ? 3 : 0),
                                  world.unit_in_hopper_zone[robot] != 0});
        }
    }

    MusicSituation situation() const {
        const Side own = listener.side;
        const f32 metal_shortage = clamp(1 - world.resources[own].metal / 60, 0.0f, 1.0f);
        MusicSituation now{.danger = world.power_balance[own] < 0 ? 1 : 0.8f * metal_shortage,
                           .game_time = f32(world.tick) / TICKS_PER_SECOND,
                           .combat = !world.laser_pairs.empty(),
                           .night = listener.night,
                           .first_person = listener.first_person,
                           .scouting = world.at_war};
        for (usize robot = 0; robot < world.unit_pos.size(); ++robot)
            now.contacts += world.unit_side[robot] != own && world.unit_health[robot] > 0 &&
                            is_within(world.unit_pos[robot], listener.focus, CONTACT_REACH_M);
        for (const BuildingView& building : world.buildings) {
            if (building.side != own || building.state != BuildingState::Operational) continue;
            ++now.buildings;
            now.workshop |= building.kind == BuildingKind::Fabricator || building.kind == BuildingKind::RoboFactory;
        }
        for (const HopperView& hopper : world.hoppers)
            now.flight |= hopper.side == own && hopper.state == HopperState::Manual;
        return now;
    }
};

} // namespace

void listen(const SimSnapshot& world, const Listener& listener, f32 dt, CueMemory& memory, Cues& cues) {
    for (f32& cooldown : memory.cooldowns) cooldown = max(cooldown - dt, 0.0f);
    cues.effects.clear();
    cues.steps.clear();
    cues.levels = {};
    cues.levels[WIND] = 1;

    Hearing hearing{world, listener, dt, memory, cues};
    hearing.hopper_engine();
    hearing.ramp();
    hearing.lasers();
    hearing.ports();
    hearing.motors_and_builders();
    hearing.footsteps();
    cues.situation = hearing.situation();
}

} // namespace vantrel::audio
