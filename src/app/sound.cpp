#include "app/sound.h"

#include "app/app.h"
#include "app/pilot/pilot.h"
#include "app/world/world.h"
#include "base/log.h"
#include "scene/sky/sky_params.h"

#define SDL_MAIN_HANDLED
#include <SDL.h>

namespace vantrel {
namespace {

constexpr u16 FRAMES_A_CALL = 1024;

// SDL converts to whatever the device wants.
u32 open_device(SDL_AudioCallback fill, void* owner) {
    const SDL_AudioSpec format{.freq = audio::OUTPUT_RATE,
                               .format = AUDIO_F32SYS,
                               .channels = 2,
                               .samples = FRAMES_A_CALL,
                               .callback = fill,
                               .userdata = owner};
    const u32 device =
        SDL_InitSubSystem(SDL_INIT_AUDIO) == 0 ? SDL_OpenAudioDevice(nullptr, 0, &format, nullptr, 0) : 0;
    if (device == 0) log::warn("qorv::audio", "Аудио недоступно ({}) — игра идёт без звука", SDL_GetError());
    return device;
}

audio::Listener listener_of(const App& app) {
    const World& world = *app.world;
    const OrbitCamera& camera = app.view.camera;
    const f64 time_s = mars_time_s(app.switches, world.snapshot->tick, world.match.has_value());
    const Vec3 sun = sky::sun_direction(time_s, longitude_of(world.start_point));
    const IntroFilm* const film = world.pilot->in<IntroFilm>();
    return {.eye = camera.eye(),
            .focus = camera.focus,
            .altitude_m = camera.altitude_m,
            .hoppers = world.motion.poses.hoppers,
            .side = world.local_side,
            .in_cabin = app.view.mode == ViewMode::Cockpit || (film && !film->outside),
            .first_person = app.view.mode == ViewMode::FirstPerson || app.view.mode == ViewMode::Cockpit,
            .night = dot(to_f64(sun), camera.focus) < 0};
}

} // namespace

Sound::Sound(const audio::AudioSwitches& switches, const Settings& settings, bool wants_device)
    : device_(wants_device && !switches.silent ? open_device(fill, this) : 0),
      engine_(switches, settings, device_ != 0) {
    if (device_ != 0) SDL_PauseAudioDevice(device_, 0);
}

Sound::~Sound() {
    if (device_ != 0) SDL_CloseAudioDevice(device_);
}

void Sound::fill(void* sound, u8* bytes, int size) {
    static_cast<Sound*>(sound)->engine_.mixer()->fill(
        {reinterpret_cast<audio::Stereo*>(bytes), usize(size) / sizeof(audio::Stereo)});
}

void Sound::follow(App& app) {
    const bool running = is_game_running(app);
    if (running) audio::listen(*app.world->snapshot, listener_of(app), app.clock.dt, app.world->heard, cues_);
    engine_.set_volumes(app.settings);
    engine_.set_muted(app.minimised);
    engine_.update(running ? &cues_ : nullptr, app.view.camera.altitude_m, app.clock.dt);
}

} // namespace vantrel
