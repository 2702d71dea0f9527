#pragma once

#include "audio/switches.h"
#include "base/types.h"
#include "runner/start/world_setup.h"
#include "scene/switches.h"
#include "settings/settings.h"

#include <array>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace vantrel {

// What the inspection stand opens with. The camera, the layers and the phases are set again in every frame.
struct StandSwitches {
    std::optional<std::string> subject;
    bool editor = false;
    std::optional<std::array<f32, 3>> camera; // azimuth, elevation, distance
    std::vector<std::string> layers;
    std::vector<std::pair<std::string, f32>> phases;
};

// What the environment says when the program starts.
struct Switches {
    GameMode mode = GameMode::Ordinary;
    bool unattended = false; // nobody is there to leave a decided match
    std::optional<f64> altitude_m;
    std::optional<f32> fov_y;
    std::optional<f32> render_scale; // in place of the setting
    std::optional<u8> shadow_mode;   // likewise
    f64 time_scale = 60;             // seconds of the sky per second of the world
    std::optional<f64> time_of_day;  // stops the sky; 0.5 is noon at the start point
    bool vsync = false;              // whatever the setting
    bool full_screen = true;
    bool touch_ui = false;
    bool blend_robots = true;
    bool blend_debug = false;
    bool fps_log = false;
    bool frame_profile = false;
    Language language = Language::Auto; // any other holds over the setting
    bool trace_unknown_texts = false;
    std::optional<std::string> director_shots; // the folder for the spectator's pictures
    bool hide_notices = false;                 // they would spoil a series of pictures
    std::optional<std::string> intro_shots;    // and for a film of the intro
    f32 intro_shot_interval_s = 0.25f;
    bool intro_debug = false;
    bool pan_debug = false;
    std::string net_server = "localhost:5599";
    bool net_debug = false;
    bool net_test = false;     // the program ends soon after a match's result
    bool live_pictures = true; // of a running match, every twenty seconds
    audio::AudioSwitches audio;
    bool backend_forced = false; // the quality of the maps in the settings does not count
    bool pack_colours = true;
    bool detail_window = true;
    SceneSwitches scene;
    StandSwitches stand;
};

Switches switches_from_env();

// Both players of a match have the same sky.
f64 mars_time_s(const Switches& switches, u64 tick, bool in_match = false);

} // namespace vantrel
