#pragma once

#include "base/scalar.h"

#include <array>
#include <cmath>

// The small parts that every sound is made of. Phases are in cycles.
namespace vantrel::audio {

inline constexpr f32 RATE = 22'050; // of all that is synthesized

struct Stereo {
    f32 left = 0, right = 0;

    Stereo operator+(Stereo other) const { return {left + other.left, right + other.right}; }
    Stereo operator*(f32 gain) const { return {left * gain, right * gain}; }
    Stereo& operator+=(Stereo other) { return *this = *this + other; }
};

// From -1 for left alone to 1 for right alone; the middle is loud on both sides.
inline Stereo panned(f32 sample, f32 pan) { return {sample * (1 - max(pan, 0.0f)), sample * (1 + min(pan, 0.0f))}; }

inline constexpr usize SINE_STEPS = 2048;
inline const std::array<f32, SINE_STEPS + 1> SINE_TABLE = [] {
    std::array<f32, SINE_STEPS + 1> table;
    for (usize i = 0; i < table.size(); ++i) table[i] = f32(std::sin(TAU * f64(i) / SINE_STEPS));
    return table;
}();

// For a phase from 0 to 1.
inline f32 sine_in_cycle(f32 phase) {
    const f32 place = phase * SINE_STEPS;
    const int i = min(int(place), int(SINE_STEPS) - 1);
    return mix(SINE_TABLE[i], SINE_TABLE[i + 1], place - f32(i));
}

inline f32 sine_lookup(f32 phase) { return sine_in_cycle(phase - std::floor(phase)); }

// e^-x and 2^y as short polynomials, cheap enough for every sample.
inline f32 decay(f32 x) {
    if (x <= 0 || x > 18) return x <= 0 ? 1 : 0;
    const int halvings = int(x * 1.442695f);
    const f32 f = x * 1.442695f - f32(halvings);
    return (1 + f * (-0.6931472f + f * (0.2402265f + f * (-0.0555041f + f * 0.0096181f)))) / f32(1 << halvings);
}

inline f32 hertz_of_note(f32 midi_note) {
    const f32 octaves = (midi_note - 69) / 12, whole = std::floor(octaves), f = octaves - whole;
    const f32 rest = 1 + f * (0.6931472f + f * (0.2402265f + f * (0.0555041f + f * (0.0096181f + 0.0013333f * f))));
    return 440 * std::ldexp(rest, int(whole));
}

// Turns down what would be too loud for the output, and up again within about half a second, so that nothing is cut
// off.
struct Limiter {
    static constexpr f32 LOUDEST = 0.97f;

    f32 gain = 1;

    Stereo operator()(Stereo in) {
        const f32 peak = max(std::abs(in.left), std::abs(in.right));
        gain += (1 - gain) * (4 / (2 * RATE));
        if (peak * gain > LOUDEST) gain = LOUDEST / peak;
        return in * gain;
    }
};

inline f32 soft_clip(f32 x) {
    const f32 c = clamp(x, -4.0f, 4.0f);
    return c * (c * c + 27) / (9 * c * c + 27);
}

// Each call moves on by one sample and then gives the wave's value. No frequency is negative.
struct Oscillator {
    f32 phase = 0;

    f32 advance(f32 hertz) {
        phase += hertz * (1 / RATE);
        if (phase >= 1) phase -= std::floor(phase);
        return phase;
    }
    f32 sine(f32 hertz) { return sine_in_cycle(advance(hertz)); }
    f32 swell(f32 hertz) { return 0.5f + 0.5f * sine(hertz); }
    f32 triangle(f32 hertz) { return 4 * std::abs(advance(hertz) - 0.5f) - 1; }
    f32 saw(f32 hertz) {
        advance(hertz);
        return 2 * phase - 1 - blep(phase, hertz);
    }
    f32 pulse(f32 hertz, f32 width) {
        advance(hertz);
        return (phase < width ? 1.0f : -1.0f) - blep(phase, hertz) + blep(phase - width + f32(phase < width), hertz);
    }

private:
    // Rounds off a jump of the wave, which would otherwise alias.
    static f32 blep(f32 at, f32 hertz) {
        const f32 step = max(hertz * (1 / RATE), 1e-6f);
        if (at < step) return -square(at / step - 1);
        return at > 1 - step ? square((at - 1) / step + 1) : 0;
    }
};

struct LowPass {
    f32 k = 0, out = 0;

    static f32 at(f32 hertz) { return 1 - decay(TAU_F * hertz / RATE); }
    f32 operator()(f32 in) { return out += (in - out) * k; }
};

struct HighPass {
    f32 k = 0, out = 0, last_in = 0;

    static constexpr f32 at(f32 hertz) { return 1 / (1 + TAU_F * hertz / RATE); }
    f32 operator()(f32 in) {
        out = (out + in - last_in) * k;
        last_in = in;
        return out;
    }
};

// A resonant low-pass of four poles.
struct Ladder {
    std::array<f32, 4> outs{}, ins{};

    f32 operator()(f32 in, f32 cutoff_hz, f32 resonance) {
        const f32 g = clamp(cutoff_hz * (2 * 1.16f / RATE), 0.0008f, 0.88f);
        f32 x = (in - resonance * (1 - 0.15f * g * g) * outs[3]) * 0.35013f * square(g * g);
        for (usize pole = 0; pole < 4; ++pole) {
            outs[pole] = x + 0.3f * ins[pole] + (1 - g) * outs[pole];
            ins[pole] = x;
            x = outs[pole];
        }
        return outs[3] = x - x * x * x / 6;
    }
};

// The effects' noise, from -1 to 1.
struct Noise {
    u64 state = 0;

    static constexpr u64 next(u64 state) { return state * 0x5851f42d4c957f2d + 0x14057b7ef767814f; }
    f32 operator()() {
        state = next(state);
        return f32(state >> 32) * 0x1p-31f - 1;
    }
};

struct NoiseBand {
    Noise noise;
    HighPass high;
    LowPass low;

    f32 operator()() { return low(high(noise())); }
};

// The music's chance.
struct Xorshift {
    u64 state = 1;

    f32 fraction() {
        state ^= state >> 12;
        state ^= state << 25;
        state ^= state >> 27;
        return f32((state * 0x2545F4914F6CDD1D) >> 32) * 0x1p-32f;
    }
    f32 noise() { return 2 * fraction() - 1; }
};

} // namespace vantrel::audio
