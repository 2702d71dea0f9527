#include "audio/cues.h"
#include "planet/terrain.h"
#include "support/world.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel::audio {
namespace {

using test::at;

struct Ear {
    explicit Ear(u32 robots = 0) {
        Simulation sim = test::empty_world();
        test::add_robots(sim, robots, at(0, 0));
        simulation::write_snapshot(sim, world);
        listener.eye = at(0, 0) * (PLANET_RADIUS_M + world.terrain->height_at(at(0, 0)));
    }

    const Cues& hear(f32 dt = 0.05f) {
        listener.hoppers = drawn.empty() ? world.hoppers : drawn;
        listen(world, listener, dt, memory, cues);
        return cues;
    }
    f32 gain_of(Effect effect, f32 dt = 0.05f) {
        hear(dt);
        const auto cue = std::ranges::find(cues.effects, effect, &Cue::effect);
        return cue == cues.effects.end() ? 0 : cue->gain;
    }
    void walk(f32 cycles, f32 tempo = 1) {
        std::ranges::fill(world.unit_phase, cycles * TAU_F);
        std::ranges::fill(world.gait_speed, tempo);
    }

    SimSnapshot world;
    std::vector<HopperView> drawn; // unless they are where the snapshot has them
    Listener listener{.focus = at(0, 0), .altitude_m = 50};
    CueMemory memory;
    Cues cues;
};

TEST(Cues, AStepFallsAtEachHalfCycleWithinEarshot) {
    struct Case {
        f32 from, to, tempo;
        f64 distance_m, altitude_m;
        f32 gain;
    };
    const Case CASES[] = {{0.45f, 0.55f, 1, 0, 50, 1},     {0.95f, 0.05f, 1, 0, 50, 1},    {0.55f, 0.9f, 1, 0, 50, 0},
                          {0.45f, 0.55f, 0.15f, 0, 50, 0}, {0.4f, 0.1f, 1, 425, 70, 0.5f}, {0.4f, 0.1f, 1, 560, 70, 0},
                          {0.4f, 0.1f, 1, 0, 140, 0.5f},   {0.4f, 0.1f, 1, 0, 600, 0}};
    for (const Case& c : CASES) {
        Ear ear(1);
        ear.world.unit_pos[0] = at(c.distance_m, 0);
        ear.listener.altitude_m = c.altitude_m;
        ear.walk(c.from, c.tempo);
        EXPECT_TRUE(ear.hear().steps.empty());
        ear.walk(c.to, c.tempo);
        EXPECT_NEAR(ear.hear().steps.empty() ? 0 : ear.cues.steps[0].gain, c.gain, 0.001) << &c - CASES;
    }
}

TEST(Cues, ACrowdHasABudgetOfSteps) {
    Ear ear(30);
    ear.hear(1);
    usize steps = 0;
    for (int frame = 0; frame < 200; ++frame) {
        ear.walk(frame % 2 == 0 ? 0.6f : 0.1f);
        EXPECT_LE(ear.hear().steps.size(), frame == 0 ? 5u : 1u);
        steps += ear.cues.steps.size();
    }
    EXPECT_NEAR(f64(steps), 5 + 14 * 10, 2);
    EXPECT_GT(ear.cues.levels[CROWD], 0);
    std::fill(ear.world.unit_state.begin() + 7, ear.world.unit_state.end(), UnitState::Dead);
    EXPECT_EQ(ear.hear().levels[CROWD], 0);
    EXPECT_GT(ear.cues.levels[MOTORS], 0);
}

TEST(Cues, PortsAndLasersSoundWhenTheyBeginAndNotTooOften) {
    Ear ear(2);
    ear.world.buildings = {{.kind = BuildingKind::Warehouse, .pos = at(10, 0)}};
    bool& unloading = ear.world.buildings[0].activity.port_unload_transfer_active;
    const auto unload = [&](bool now, f32 dt) { return unloading = now, ear.gain_of(Effect::RegolithUnload, dt); };
    EXPECT_EQ(unload(true, 0.1f), 1);
    unload(false, 0.1f);
    EXPECT_EQ(unload(true, 0.1f), 0);
    EXPECT_EQ(unload(true, 1), 0);
    unload(false, 0.1f);
    EXPECT_EQ(unload(true, 0.1f), 1);

    ear.world.buildings = {{.kind = BuildingKind::RoboFactory, .side = 1, .pos = at(10, 0)}};
    ++ear.world.vantrel_built[0];
    EXPECT_EQ(ear.gain_of(Effect::WorkshopGate), 0);
    ++ear.world.vantrel_built[1];
    EXPECT_EQ(ear.gain_of(Effect::WorkshopGate), 1);

    ear.world.laser_pairs = {{0u, 1u}};
    EXPECT_EQ(ear.gain_of(Effect::Zap), 1);
    EXPECT_EQ(ear.gain_of(Effect::Zap, 1), 0);
}

TEST(Cues, AHopperIsHeardByDistanceOrFromInside) {
    Ear ear;
    ear.world.hoppers = {{.state = HopperState::Flying, .pos = at(0, 0), .altitude_m = 810, .throttle = 1}};
    EXPECT_NEAR(ear.hear().levels[HOPPER_ENGINE], 0.5 * 0.655, 0.001);
    EXPECT_NEAR(ear.cues.timbres[HOPPER_ENGINE].distance, 0.54, 0.001);
    ear.drawn = ear.world.hoppers;
    ear.world.hoppers[0].altitude_m = 5000;
    EXPECT_NEAR(ear.hear().levels[HOPPER_ENGINE], 0.5 * 0.655, 0.001);
    ear.drawn.clear();
    ear.listener.in_cabin = true;
    EXPECT_NEAR(ear.hear().levels[HOPPER_ENGINE], 0.655, 0.001);

    ear.world.hoppers = {{.pos = at(0, 0)}};
    EXPECT_EQ(ear.hear().levels[HOPPER_ENGINE], 0);
    ear.world.hoppers[0].ramp = 0.004f;
    EXPECT_EQ(ear.gain_of(Effect::RampClunk), 1);
    ear.world.hoppers[0].ramp = 0.014f;
    EXPECT_EQ(ear.gain_of(Effect::RampClunk, 1 / 30.0f), 0);
    EXPECT_EQ(ear.hear(0.15f).timbres[RAMP_DRIVE].load, 1);
    EXPECT_EQ(ear.hear(0.1f).levels[RAMP_DRIVE], 0);
    ear.world.hoppers[0].ramp = 1;
    EXPECT_EQ(ear.gain_of(Effect::RampTouchdown), 1);
    EXPECT_EQ(ear.gain_of(Effect::RampTouchdown, 1), 0);
}

TEST(Cues, TheEnemyIsWhoeverTheListenerIsNot) {
    Ear ear(3);
    EXPECT_EQ(ear.hear().situation.contacts, 0u);
    ear.listener.side = 1;
    EXPECT_EQ(ear.hear().situation.contacts, 3u);
}

TEST(Director, FollowsAGame) {
    using enum MusicTheme;
    struct Stretch {
        f32 seconds;
        MusicSituation situation;
        MusicTheme theme;
    };
    const Stretch STORY[] = {
        {39, {}, Menu},
        {2, {}, SolZero},
        {45, {.buildings = 3}, Day},
        {290, {.buildings = 3}, Day},
        {10, {.buildings = 3}, Foundry}, // in turn, for a change
        {40, {.buildings = 3, .workshop = true}, Foundry},
        {1.5f, {.danger = 1, .buildings = 3}, Foundry},
        {1, {.buildings = 3, .workshop = true}, Foundry},
        {2.5f, {.danger = 0.7f, .buildings = 3}, ThinIce},
        {60, {.danger = 0.5f, .buildings = 3}, ThinIce},
        {3, {.danger = 0.4f, .buildings = 3, .night = true}, Night},
        {0.25f, {.contacts = 2, .buildings = 3, .combat = true}, War},
        {45, {.buildings = 3, .first_person = true, .flight = true}, Flight},
    };
    MusicDirector director;
    for (const Stretch& stretch : STORY) {
        for (f32 s = 0; s < stretch.seconds; s += 0.25f) direct_music(director, stretch.situation, 0.25f);
        ASSERT_EQ(director.mood.theme, stretch.theme) << &stretch - STORY;
    }
    EXPECT_EQ(director.mood.intensity, 0.85f);
}

} // namespace
} // namespace vantrel::audio
