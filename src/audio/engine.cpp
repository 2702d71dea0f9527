#include "audio/engine.h"

#include "base/log.h"
#include "planet/texture.h"

namespace vantrel::audio {
namespace {

constexpr const char* LOG_TARGET = "qorv::audio";
constexpr f32 INAUDIBLE = 0.001f;
constexpr f32 FAST_TEMPO = 0.72f;
constexpr f32 EXHALE_DELAY_S = 0.09f, EXHALE_GAIN = 0.8f;
constexpr f32 SECOND_FOOT_GAIN = 0.82f;

// The seconds that a gain takes over its whole range.
struct Slew {
    f32 up_s, down_s;

    f32 toward(f32 level, f32 target, f32 dt) const { return level + clamp(target - level, -dt / down_s, dt / up_s); }
};

// In the order of Bed.
constexpr Slew SLEWS[BED_COUNT] = {{0.3f, 0.3f}, {0.18f, 0.45f}, {0.12f, 0.08f}, {1 / 1.2f, 1 / 1.2f}, {0.35f, 0.35f}};

Music choose_music(const AudioSwitches& switches) {
    if (switches.old_music) return synth_old_music();
    if (!switches.synth_music) {
        auto track = texture::load_asset(THEMES[0].tracks[0]);
        if (track) return std::make_unique<TrackStream>(std::move(*track));
        log::debug(LOG_TARGET, "музыкальные ассеты недоступны ({}) — включаю синтезатор", to_string(track.error()));
    }
    return std::make_unique<MusicSource>();
}

void log_effect(const Cue& cue) {
    switch (cue.effect) {
    case Effect::WorkshopGate: return log::print("QORV_AUDIO_DBG ЦЕХ: звук открытия ворот, gain={:.2f}", cue.gain);
    case Effect::MetalLoad: return log::print("QORV_AUDIO_DBG ЦЕХ: звук загрузки металла, gain={:.2f}", cue.gain);
    case Effect::RegolithUnload: return log::print("QORV_AUDIO_DBG ЦЕХ: звук выгрузки реголита, gain={:.2f}", cue.gain);
    case Effect::RampTouchdown:
        return log::info(LOG_TARGET, "QORV_AUDIO_DBG ТРАП: касание грунта, gain={:.2f}", cue.gain);
    case Effect::AirlockExhale:
        return log::info(LOG_TARGET, "QORV_AUDIO_DBG ТРАП: замки расцеплены + шлюзовой выдох, gain={:.2f}", cue.gain);
    default: return;
    }
}

} // namespace

AudioEngine::AudioEngine(const AudioSwitches& switches, const Settings& settings, bool has_output)
    : switches_(switches), mixer_(has_output ? std::make_unique<Mixer>(sounds_, choose_music(switches)) : nullptr) {
    set_volumes(settings);
    if (switches.debug) log_buffers();
}

void AudioEngine::set_volumes(const Settings& settings) {
    music_volume_ = settings.music_vol / 100.0f;
    wind_volume_ = settings.wind_vol / 100.0f;
    steps_volume_ = settings.steps_vol / 100.0f;
    fx_volume_ = settings.fx_vol / 100.0f;
}

void AudioEngine::slew_gains(const Cues* cues, f32 dt) {
    const f32 volumes[BED_COUNT] = {steps_volume_, fx_volume_, fx_volume_, wind_volume_, steps_volume_};
    for (usize bed = 0; bed < BED_COUNT; ++bed) {
        f32& gain = controls_.gains[bed];
        gain = muted_ ? 0 : SLEWS[bed].toward(gain, cues ? cues->levels[bed] * volumes[bed] : 0, dt);
    }
    controls_.music_gain = muted_ ? 0 : music_volume_;
}

void AudioEngine::play(const OneShot& shot) {
    if (mixer_ && !muted_ && shot.gain > INAUDIBLE) mixer_->play(shot);
}

void AudioEngine::play_effect(const Cue& cue) {
    const bool exhale = cue.effect == Effect::AirlockExhale; // it follows the locks
    play({sounds_.effects[usize(cue.effect)], cue.gain * fx_volume_ * (exhale ? EXHALE_GAIN : 1),
          exhale ? EXHALE_DELAY_S : 0});
    if (switches_.debug) log_effect(cue);
}

// Two feet, a moment apart. The farther away, the duller.
void AudioEngine::play_step(const Footstep& step) {
    const std::vector<SoundBuffer>& bank = sounds_.steps(step.deck, step.tempo > FAST_TEMPO);
    const auto foot = [&](u64 seed, f32 gain, u64 delay_ms) {
        play({bank[seed % bank.size()], gain * steps_volume_, f32(delay_ms) / 1000,
              0.96f + 0.01f * f32((seed * 0x9e3779b1 >> 8) % 9), mix(550.0f, 8000.0f, step.gain)});
    };
    foot(step.seed, step.gain, 0);
    foot(step.seed ^ 0x5a, SECOND_FOOT_GAIN * step.gain, step.seed % 17 + 12);
    step_stats_ = {step_stats_.steps + 1, step_stats_.deck_steps + step.deck, step};
}

void AudioEngine::send_track(MusicTheme theme) {
    TrackStream* const stream = mixer_ ? mixer_->tracks() : nullptr;
    if (!stream) return;
    const auto& [first, second] = THEMES[usize(theme)].tracks;
    const std::string_view name = theme_plays_[usize(theme)]++ % 2 == 1 && !second.empty() ? second : first;
    auto track = texture::load_asset(name);
    if (!track) return log::warn(LOG_TARGET, "музыка: не прочитан {} ({})", name, to_string(track.error()));
    stream->play(std::move(*track));
}

void AudioEngine::update_music(const MusicSituation& situation, f32 dt) {
    const MusicTheme before = controls_.mood.theme;
    direct_music(director_, situation, dt);
    const auto [theme, intensity] = controls_.mood = director_.mood;
    if (theme == before) return;
    if (switches_.music_debug)
        log::info(LOG_TARGET, "QORV_MUSICDBG музыка: {} → {} ({}), интенсивность {:.2f}", THEMES[usize(before)].name,
                  THEMES[usize(theme)].name, is_urgent(theme) ? "срочно" : "подтверждено", intensity);
    send_track(theme);
}

void AudioEngine::update(const Cues* cues, f64 camera_altitude_m, f32 dt) {
    slew_gains(cues, dt);
    if (cues) {
        controls_.timbres = cues->timbres;
        for (const Cue& cue : cues->effects) play_effect(cue);
        for (const Footstep& step : cues->steps) play_step(step);
        update_music(cues->situation, dt);
        if (switches_.debug && (debug_timer_ += dt) >= 1) log_levels(*cues, camera_altitude_m);
    }
    if (mixer_) mixer_->steer(controls_);
}

void AudioEngine::log_buffers() const {
    const auto describe = [](const SoundBuffer& buffer) {
        return fmt::format("буфер {} сэмплов ({:.1f} мс), пик {:.3f}", buffer.size(), f32(buffer.size()) / RATE * 1000,
                           peak_of(buffer));
    };
    log::info(LOG_TARGET,
              "QORV_AUDIO_DBG музыка: буфер {} сэмплов, громкость {:.2f} | ветер: буфер {} сэмплов, громкость {:.2f} | "
              "шаг: {} | моторы: буфер 0 сэмплов (0.0 мс), пик 1.000 | толпа: {} | двигатель хоппера: {} | "
              "цикл шага: полный 0.300 с, полуцикл 0.150 с, порог толпы {} юнитов | устройство: {}",
              synth_old_music().size(), music_volume_, sounds_.wind.size(), wind_volume_,
              describe(sounds_.step_banks[0][0]), describe(sounds_.crowd), describe(synth_engine_ref()), SMALLEST_CROWD,
              mixer_ ? "ОК" : "НЕТ (no-op)");
}

void AudioEngine::log_levels(const Cues& cues, f64 camera_altitude_m) {
    const auto& gains = controls_.gains;
    log::info(
        LOG_TARGET,
        "QORV_AUDIO_DBG толпа: {} (юнитов рядом {}), gain толпы={:.2f}, gain моторов={:.2f}, gain двигателя хоппера={:.2f}",
        cues.levels[CROWD] > 0 ? "ВКЛ" : "ВЫКЛ", cues.crowd_units, gains[CROWD], gains[MOTORS], gains[HOPPER_ENGINE]);
    const auto& [steps, deck_steps, last] = step_stats_;
    log::info(
        "qorv",
        "QORV_AUDIO_DBG шаги: сыграно {:.1f}/с (одна машина даёт ~{:.1f}/с при темпе {:.2f}; потолок сцены {}/с); "
        "камера {:.0f} м, громкость события {:.2f}; по НАСТИЛУ трапа {} из {}; привод створки {:.2f}",
        f32(steps) / debug_timer_, last.tempo * 10 / 1.5f, last.tempo, MOST_STEPS_A_SECOND, camera_altitude_m,
        last.gain, deck_steps, steps, gains[RAMP_DRIVE]);
    const Timbre& engine = cues.timbres[HOPPER_ENGINE];
    if (cues.engine_distance_m)
        log::info("qorv", "QORV_AUDIO_DBG двигатель: тяга {:.2f}, до корабля {:.0f} м, громкость {:.2f}{}", engine.load,
                  *cues.engine_distance_m, cues.engine_nearness, engine.inside > 0 ? ", камера в кабине" : "");
    step_stats_ = {.last = last};
    debug_timer_ = 0;
}

} // namespace vantrel::audio
