#include "app/switches.h"

#include "base/env.h"
#include "bus/shapes_reply.h"
#include "scene/sky/sky_params.h"
#include "ui/language.h"
#include "vocabulary/constants.h"

namespace vantrel {
namespace {

std::array<f32, 3> parse_phases(std::string_view list) {
    std::array<f32, 3> phases{};
    const auto words = text::split(list, ',');
    for (usize i = 0; i < min(words.size(), phases.size()); ++i)
        phases[i] = min(max(text::parse<f32>(text::trim(words[i])).value_or(0), 0.0f), 1.0f);
    return phases;
}

ShapesSwitches shapes_from_env() {
    ShapesSwitches switches;
    const std::string subject = env::get("QORV_SHAPES").value_or("0");
    if (subject == "0") return switches;
    switches.units = names_the_robot(subject);
    switches.hoppers = names_the_hopper(subject);
    switches.buildings = !switches.units && !switches.hoppers;
    if (switches.buildings) switches.kind = building_kind_from_name(subject);
    if (switches.buildings && !switches.kind) switches.units = switches.hoppers = true;
    switches.layers = env::get("QORV_SHAPES_LAYERS").value_or("");
    switches.under = env::get("QORV_SHAPES_UNDER") != "0";
    if (const auto list = env::get("QORV_SHAPES_PHASE")) switches.phases = parse_phases(*list);
    return switches;
}

SceneSwitches scene_from_env() {
    SceneSwitches switches;
    switches.bump_detail = env::number<u8>("QORV_BUMP");
    switches.baked_relief = !env::is_set("QORV_NOBAKE");
    switches.ground_relief = !env::is_set("QORV_NODETAIL");
    switches.ground_tones = switches.ground_relief && !env::is_set("QORV_ONLYBUMP");
    switches.cap_altitude_m = env::number<f64>("QORV_CAP_STALE");
    switches.moon_scale = env::number<f64>("QORV_MOONBIG").value_or(1);
    switches.robot_cargo = !env::is_set("QORV_NOCARGO");
    switches.shadow_capacity = env::number<u32>("QORV_SHADOWCAP");
    if (const auto extent_m = env::number<f32>("QORV_SHADOWFAR"); extent_m && *extent_m > 1)
        switches.relief_shadow_extent_m = extent_m;
    switches.rock_shadows = !env::is_set("QORV_NOROCKSHADOW");
    switches.swap_shadow_layers = env::is_set("QORV_SHADOWSWAP");
    switches.show_shadow_map = env::is_set("QORV_SHADOWVIS");
    switches.print_shadows = env::is_set("QORV_SHADOWDBG");
    switches.shapes = shapes_from_env();
    return switches;
}

std::vector<std::string> comma_list(const char* name) {
    const std::string list = env::get(name).value_or("");
    std::vector<std::string> pieces;
    for (const std::string_view piece : text::split(list, ','))
        if (!text::trim(piece).empty()) pieces.emplace_back(text::trim(piece));
    return pieces;
}

StandSwitches stand_from_env() {
    StandSwitches switches{.subject = env::get("QORV_VIEWER"),
                           .editor = env::get("QORV_VIEWERPARAMS") == "1",
                           .layers = comma_list("QORV_VIEWERLAYER")};
    std::vector<f32> numbers;
    for (const std::string& piece : comma_list("QORV_VIEWERCAM"))
        if (const auto number = text::parse<f32>(piece)) numbers.push_back(*number);
    if (numbers.size() >= 3) switches.camera = {numbers[0], numbers[1], numbers[2]};
    for (const std::string& piece : comma_list("QORV_VIEWERPHASE")) {
        const auto sides = text::split(piece, '=');
        if (const auto value = sides.size() == 2 ? text::parse<f32>(text::trim(sides[1])) : std::nullopt)
            switches.phases.emplace_back(text::trim(sides[0]), *value);
    }
    return switches;
}

} // namespace

Switches switches_from_env() {
    Switches switches;
    if (env::is_set("QORV_AISMOKE") || env::is_set("QORV_AIVSAI")) switches.mode = GameMode::AiVsAi;
    switches.unattended = switches.mode == GameMode::AiVsAi || env::is_set("QORV_MATCH");
    switches.altitude_m = env::number<f64>("QORV_ALT");
    if (const auto fov = env::number<f32>("QORV_FOV"); fov && *fov > 0 && *fov < 180) switches.fov_y = radians(*fov);
    if (env::is_set("QORV_RSCALE")) switches.render_scale = env::number<f32>("QORV_RSCALE").value_or(1);
    if (const auto mode = env::number<u8>("QORV_SHADOWS")) switches.shadow_mode = min<u8>(*mode, 3);
    if (env::is_set("QORV_NOSHADOW")) switches.shadow_mode = 0;
    switches.time_scale = max(env::number<f64>("QORV_TIMESCALE").value_or(switches.time_scale), 0.0);
    switches.time_of_day = env::number<f64>("QORV_TOD");
    switches.vsync = env::is_set("QORV_VSYNC");
    switches.full_screen = env::get("QORV_FULLSCREEN") != "0";
    switches.touch_ui = env::get("QORV_TOUCHUI") == "1";
    switches.blend_robots = !env::is_set("QORV_NOINTERP");
    switches.blend_debug = env::is_set("QORV_INTERP_DBG");
    switches.fps_log = env::is_set("QORV_FPSLOG");
    switches.audio = {.silent = env::is_set("QORV_NOAUDIO"),
                      .old_music = env::is_set("QORV_OLDMUSIC"),
                      .synth_music = env::is_set("QORV_SYNTHMUSIC"),
                      .debug = env::is_set("QORV_AUDIO_DBG"),
                      .music_debug = env::is_set("QORV_MUSICDBG")};
    switches.frame_profile = env::is_set("QORV_FRAMEPROF");
    switches.trace_unknown_texts = env::get("QORV_I18N_TRACE_UNKNOWN") == "1";
    switches.language = i18n::forced_language(env::get("QORV_LANG").value_or("auto"));
    switches.director_shots = env::get("QORV_DIRSHOTS");
    switches.hide_notices =
        env::is_set("QORV_INTROSHOTS") || env::is_set("QORV_SHADOWSTRESSDIR") || env::is_set("QORV_SHADOWSTRESS");
    switches.intro_shots = env::get("QORV_INTROSHOTS");
    switches.intro_shot_interval_s = env::number<f32>("QORV_INTROSHOT_DT").value_or(switches.intro_shot_interval_s);
    switches.intro_debug = env::is_set("QORV_INTRODBG");
    switches.pan_debug = env::is_set("QORV_PANDBG");
    switches.net_debug = env::is_set("QORV_NET_DEBUG");
    switches.net_server = env::get("QORV_NET_SERVER").value_or(switches.net_server);
    switches.net_test = env::is_set("QORV_NETTEST");
    switches.live_pictures = !env::is_set("QORV_HOPNETTEST");
    switches.backend_forced = env::is_set("QORV_TERRAIN_BACKEND");
    switches.pack_colours = env::get("QORV_SURFACE") != "legacy";
    switches.detail_window = !env::is_set("QORV_NOWIN");
    switches.scene = scene_from_env();
    switches.stand = stand_from_env();
    return switches;
}

f64 mars_time_s(const Switches& switches, u64 tick, bool in_match) {
    if (switches.time_of_day && !in_match) return (*switches.time_of_day - 0.5) * sky::SOL_S;
    return (in_match ? Switches{}.time_scale : switches.time_scale) * f64(tick) / TICKS_PER_SECOND;
}

} // namespace vantrel
