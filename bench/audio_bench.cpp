#include "allocations.h"
#include "audio/engine.h"
#include "support/world.h"

#include <algorithm>
#include <benchmark/benchmark.h>

namespace vantrel::audio {
namespace {

// One second of sound: the busiest song fades into War under all machines, shots and steps.
void a_second_of_battle(benchmark::State& state) {
    const Sounds sounds;
    std::vector<Stereo> frames(OUTPUT_RATE / 14);
    u64 allocations = 0;
    for (auto _ : state) {
        state.PauseTiming();
        const Mood before{MusicTheme::Flight, 1};
        auto music = std::make_unique<MusicSource>(before);
        for (int i = 0; i < 6 * RATE; ++i) music->next(before);
        const auto mixer = std::make_unique<Mixer>(sounds, std::move(music));
        mixer->steer({1, {MusicTheme::War, 1}, {1, 1, 1, 1, 1}});
        state.ResumeTiming();
        allocations -= allocations_of_this_thread();
        for (int step = 0; step < 14; ++step) {
            mixer->play({sounds.effects[usize(step) % EFFECT_COUNT]});
            for (const f32 delay_s : {0.0f, 0.02f}) mixer->play({sounds.step_banks[0][0], 1, delay_s, 1.02f, 4000});
            mixer->fill(frames);
        }
        allocations += allocations_of_this_thread();
    }
    state.counters["allocations"] = f64(allocations);
}
BENCHMARK(a_second_of_battle)->Unit(benchmark::kMillisecond)->Iterations(10);

void building_the_audio_engine(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(std::make_unique<AudioEngine>(AudioSwitches{}, Settings{}, true));
}
BENCHMARK(building_the_audio_engine)->Unit(benchmark::kMillisecond);

void cues_of_10000_robots(benchmark::State& state) {
    Simulation sim = test::empty_world();
    for (const Side side : BOTH_SIDES) test::add_robots(sim, 5000, test::at(0, 0), side);
    SimSnapshot world;
    simulation::write_snapshot(sim, world);
    std::ranges::fill(world.gait_speed, 1.0f);
    CueMemory memory;
    Cues cues;
    for (auto _ : state) listen(world, {.focus = test::at(0, 0), .altitude_m = 50}, 0.016f, memory, cues);
}
BENCHMARK(cues_of_10000_robots)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace vantrel::audio
