#include "audio/engine.h"

#include <algorithm>
#include <complex>
#include <gtest/gtest.h>
#include <thread>
#include <vorbis/vorbisenc.h>

namespace vantrel::audio {
namespace {

using enum MusicTheme;

const Sounds& sounds() {
    static const Sounds made;
    return made;
}

template <class Source>
std::vector<Stereo> take(f32 seconds, f32 rate, Source&& next) {
    std::vector<Stereo> frames(usize(seconds * rate));
    std::ranges::generate(frames, next);
    return frames;
}

std::vector<Stereo> take(Mixer& mixer, f32 seconds) {
    std::vector<Stereo> frames(usize(seconds * OUTPUT_RATE));
    mixer.fill(frames);
    return frames;
}

// The amplitude of one frequency on the left.
f64 strength(std::span<const Stereo> frames, f64 hertz, f64 rate = OUTPUT_RATE) {
    std::complex<f64> sum;
    for (usize i = 0; i < frames.size(); ++i) sum += f64(frames[i].left) * std::polar(1.0, TAU * hertz * f64(i) / rate);
    return (hertz == 0 ? 1 : 2) * std::abs(sum) / f64(frames.size());
}

f32 loudest(std::span<const Stereo> frames) {
    f32 peak = 0;
    for (const Stereo frame : frames) {
        if (!std::isfinite(frame.left + frame.right)) return INF_F;
        peak = std::max({peak, std::abs(frame.left), std::abs(frame.right)});
    }
    return peak;
}

TEST(Effects, HaveTheirLengthsAndLevels) {
    const std::pair<usize, f32> NORMALISED[] = {{18'081, 0.78f}, {28'664, 0.72f}, {31'311, 0.68f},
                                                {13'230, 0.85f}, {4410, 0.6f},    {19'845, 0.55f}};
    for (usize i = 0; i < std::size(NORMALISED); ++i) {
        EXPECT_EQ(sounds().effects[2 + i].size(), NORMALISED[i].first);
        EXPECT_FLOAT_EQ(peak_of(sounds().effects[2 + i]), NORMALISED[i].second);
    }
    const std::vector<usize> STEPS[] = {{7302, 7938, 8573, 7302, 7938},
                                        {3448, 3748, 4048, 3448, 3748},
                                        {7047, 7497, 7946, 7047},
                                        {3316, 3528, 3739, 3316}};
    for (usize bank = 0; bank < 4; ++bank) {
        std::vector<usize> lengths;
        for (const SoundBuffer& step : sounds().step_banks[bank]) {
            lengths.push_back(step.size());
            EXPECT_FLOAT_EQ(peak_of(step), 0.8f);
            EXPECT_EQ(step[0], 0);
        }
        EXPECT_EQ(lengths, STEPS[bank]);
    }
}

TEST(Songs, CompileToTheirNotes) {
    const std::pair<usize, u32> EVENTS_AND_LENGTHS[THEME_COUNT] = {
        {244, 2'565'818},  {404, 2'565'818}, {2464, 3'848'727}, {228, 2'822'400}, {2776, 3'528'000},
        {1904, 3'024'000}, {804, 3'024'000}, {3168, 2'565'818}, {456, 2'352'000}, {3552, 2'565'818},
        {676, 2'016'000},  {110, 2'822'400}, {2472, 2'822'400}, {588, 1'924'363}, {1316, 3'681'391}};
    for (usize theme = 0; theme < THEME_COUNT; ++theme) {
        const CompiledSong song = compile_song(song_of(MusicTheme(theme)));
        EXPECT_EQ(std::pair(song.events.size(), song.length), EVENTS_AND_LENGTHS[theme]) << THEMES[theme].name;
    }
    const CompiledSong menu = compile_song(song_of(Menu));
    const f32 FIRST_CHORD[] = {53, 57, 60, 67};
    for (usize i = 0; i < 4; ++i) EXPECT_EQ(menu.events[i].note, FIRST_CHORD[i]);
    EXPECT_FLOAT_EQ(menu.events[0].length, 7.88f * 60 / 66);
}

TEST(Synthesizer, EveryThemeSoundsWithoutOffsetOrOverload) {
    for (usize theme = 0; theme < THEME_COUNT; ++theme) {
        const Mood mood{MusicTheme(theme), 1};
        const auto music = std::make_unique<MusicSource>(mood);
        const auto frames = take(3, RATE, [&] { return music->next(mood); });
        EXPECT_GT(loudest(frames), 0.05f) << THEMES[theme].name;
        EXPECT_LT(loudest(frames), 0.856f) << THEMES[theme].name;
        EXPECT_LT(strength(std::span(frames).last(22'050), 0), 0.01) << THEMES[theme].name;
    }
}

TEST(Synthesizer, WarBreaksInWhileOtherThemesWaitTheirTurn) {
    const auto first_seconds = [](MusicTheme wanted) {
        const auto music = std::make_unique<MusicSource>();
        return take(2, RATE, [&] { return music->next({wanted}); }).back().left;
    };
    EXPECT_EQ(first_seconds(Day), first_seconds(Menu));
    EXPECT_NE(first_seconds(War), first_seconds(Menu));
}

TEST(Mixer, DoublesTheRateWithoutAMirrorTone) {
    SoundBuffer tone(22'050);
    for (usize i = 0; i < tone.size(); ++i) tone[i] = f32(0.5 * std::sin(TAU * 6000 * f64(i) / RATE));
    const auto mixer = std::make_unique<Mixer>(sounds(), tone);
    mixer->steer({.music_gain = 1});
    take(*mixer, 0.1f);
    const auto frames = take(*mixer, 1);
    EXPECT_NEAR(strength(frames, 6000), 0.5, 0.005);
    EXPECT_LT(strength(frames, 22'050 - 6000), 0.0005);
}

TEST(Mixer, TurnsALoudToneDownWithoutOvertones) {
    SoundBuffer tone(22'050);
    for (usize i = 0; i < tone.size(); ++i) tone[i] = f32(3 * std::sin(TAU * 300 * f64(i) / RATE));
    const auto mixer = std::make_unique<Mixer>(sounds(), tone);
    mixer->steer({.music_gain = 1});
    take(*mixer, 0.1f);
    const auto frames = take(*mixer, 1);
    EXPECT_NEAR(strength(frames, 300), Limiter::LOUDEST, 0.02);
    EXPECT_LT(strength(frames, 900), 0.01); // cut off, it would be 0.3
}

TEST(Mixer, AFloodOfShotsFromAnotherThreadStaysInRangeAndEnds) {
    const auto mixer = std::make_unique<Mixer>(sounds(), SoundBuffer{0});
    std::jthread game([&] {
        for (int shot = 0; shot < 2000; ++shot) {
            mixer->play({sounds().effects[usize(Effect::RampClunk)], 1, 0.01f, 1.04f, 8000});
            mixer->steer({});
        }
    });
    const f32 meanwhile = loudest(take(*mixer, 0.3f));
    game.join();
    EXPECT_NEAR(max(meanwhile, loudest(take(*mixer, 0.3f))), Limiter::LOUDEST, 1e-6);
    EXPECT_EQ(loudest(take(*mixer, 0.1f)), 0);
}

TEST(Engine, TheWorldFallsSilentBehindAMenuAndEverythingWhenMuted) {
    const auto engine =
        std::make_unique<AudioEngine>(AudioSwitches{.synth_music = true}, Settings{.music_vol = 0}, true);
    Cues hopper;
    hopper.levels[HOPPER_ENGINE] = 1;
    const auto after_a_second = [&](const Cues* cues) {
        for (int frame = 0; frame < 10; ++frame) engine->update(cues, 50, 0.1f);
        take(*engine->mixer(), 0.2f);
        return loudest(take(*engine->mixer(), 0.2f));
    };
    EXPECT_GT(after_a_second(&hopper), 0.05f);
    EXPECT_EQ(after_a_second(nullptr), 0);
    engine->set_volumes({.music_vol = 100});
    EXPECT_GT(after_a_second(nullptr), 0.01f);
    engine->set_muted(true);
    hopper.effects = {{Effect::MetalLoad, 1}};
    EXPECT_EQ(after_a_second(&hopper), 0);
}

// Half a second of one tone.
std::vector<u8> ogg_of(f64 hertz, int channels = 2, long rate = OUTPUT_RATE) {
    vorbis_info info;
    vorbis_comment comment;
    vorbis_dsp_state encoder;
    vorbis_block block;
    ogg_stream_state stream;
    vorbis_info_init(&info);
    vorbis_encode_init_vbr(&info, channels, rate, 0.4f);
    vorbis_comment_init(&comment);
    vorbis_analysis_init(&encoder, &info);
    vorbis_block_init(&encoder, &block);
    ogg_stream_init(&stream, 1);

    std::vector<u8> bytes;
    const auto write = [&](ogg_packet& packet) {
        ogg_stream_packetin(&stream, &packet);
        for (ogg_page page; ogg_stream_flush(&stream, &page);) {
            bytes.insert(bytes.end(), page.header, page.header + page.header_len);
            bytes.insert(bytes.end(), page.body, page.body + page.body_len);
        }
    };
    ogg_packet headers[3];
    vorbis_analysis_headerout(&encoder, &comment, &headers[0], &headers[1], &headers[2]);
    for (ogg_packet& header : headers) write(header);
    const int count = int(rate / 2);
    float** const samples = vorbis_analysis_buffer(&encoder, count);
    for (int channel = 0; channel < channels; ++channel)
        for (int i = 0; i < count; ++i) samples[channel][i] = f32(0.5 * std::sin(TAU * hertz * i / f64(rate)));
    vorbis_analysis_wrote(&encoder, count);
    vorbis_analysis_wrote(&encoder, 0);
    for (ogg_packet packet; vorbis_analysis_blockout(&encoder, &block) == 1;) {
        vorbis_analysis(&block, &packet);
        write(packet);
    }
    ogg_stream_clear(&stream);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&encoder);
    vorbis_comment_clear(&comment);
    vorbis_info_clear(&info);
    return bytes;
}

TEST(Tracks, LoopAndFadeIntoEachOther) {
    FileMusicSource music;
    const auto hear = [&](f32 seconds) { return take(seconds, OUTPUT_RATE, [&] { return music.next(); }); };
    music.play(ogg_of(400));
    music.play(ogg_of(3000, 2, 48'000));
    EXPECT_NEAR(strength(hear(2), 400), 0.5, 0.02);

    music.play(ogg_of(1000, 1));
    hear(1);
    const auto halfway = hear(0.5f);
    EXPECT_NEAR(strength(halfway, 400), 0.35, 0.02);
    EXPECT_NEAR(strength(halfway, 1000), 0.35, 0.02);
    hear(1);
    EXPECT_LT(strength(hear(0.5f), 400), 0.001);
}

TEST(Tracks, DamagedOnesEndInSoundOrSilence) {
    const std::vector<u8> whole = ogg_of(400);
    Xorshift chance{7};
    const auto anywhere = [&] { return usize(chance.fraction() * f32(whole.size() - 1)); };
    for (int round = 0; round < 45; ++round) {
        std::vector<u8> bytes = whole;
        if (round % 3 == 0) bytes.resize(anywhere());
        for (int change = 0; round % 3 != 0 && change < (round % 3 == 1 ? 2 : 20'000); ++change)
            bytes[anywhere()] ^= 0x5b;
        FileMusicSource music;
        music.play(bytes);
        EXPECT_LT(loudest(take(0.6f, OUTPUT_RATE, [&] { return music.next(); })), 2);
    }
}

TEST(Tracks, ReachTheMixerFromTheirOwnThread) {
    const auto mixer = std::make_unique<Mixer>(sounds(), std::make_unique<TrackStream>(ogg_of(400)));
    mixer->steer({.music_gain = 1});
    for (int tries = 0; strength(take(*mixer, 0.05f), 400) < 0.4; ++tries) {
        ASSERT_LT(tries, 6000);
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
}

} // namespace
} // namespace vantrel::audio
