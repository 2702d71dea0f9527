#pragma once

#include "audio/cues.h"
#include "audio/switches.h"
#include "settings/settings.h"

// Sound in four layers, none of which knows the next. The generators (effects, machines, music/) make samples. The
// mixer adds them up for the device. The cues say what there is to hear in a snapshot. The engine, on the main thread,
// turns cues and volumes into the mixer's controls and one-shots.
namespace vantrel::audio {

class AudioEngine {
public:
    // Without an output it follows the game all the same, and nothing is mixed.
    AudioEngine(const AudioSwitches& switches, const Settings& settings, bool has_output);

    // For the device to fill from; null without an output.
    Mixer* mixer() const { return mixer_.get(); }

    void set_volumes(const Settings& settings);
    void set_muted(bool muted) { muted_ = muted; }

    // Once a frame. Without cues no game runs: the world falls silent and the music goes on.
    void update(const Cues* cues, f64 camera_altitude_m, f32 dt);

    const Controls& controls() const { return controls_; }

private:
    struct StepStats {
        u32 steps = 0, deck_steps = 0;
        Footstep last;
    };

    void slew_gains(const Cues* cues, f32 dt);
    void play(const OneShot& shot);
    void play_effect(const Cue& cue);
    void play_step(const Footstep& step);
    void update_music(const MusicSituation& situation, f32 dt);
    void send_track(MusicTheme theme);
    void log_buffers() const;
    void log_levels(const Cues& cues, f64 camera_altitude_m);

    AudioSwitches switches_;
    Sounds sounds_;
    std::unique_ptr<Mixer> mixer_;
    f32 music_volume_ = 0, wind_volume_ = 0, steps_volume_ = 0, fx_volume_ = 0;
    bool muted_ = false;
    Controls controls_;
    MusicDirector director_;
    std::array<u8, THEME_COUNT> theme_plays_{};
    f32 debug_timer_ = 0;
    StepStats step_stats_;
};

} // namespace vantrel::audio
