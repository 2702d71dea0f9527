#pragma once

#include "base/types.h"

#include <cstring>
#include <span>

namespace vantrel {

inline constexpr u64 GOLDEN_GAMMA = 0x9e3779b97f4a7c15;

constexpr u64 splitmix_finalize(u64 z) {
    z = (z ^ z >> 30) * 0xbf58476d1ce4e5b9;
    z = (z ^ z >> 27) * 0x94d049bb133111eb;
    return z ^ z >> 31;
}

// In [0, 1), from the top 53 bits.
constexpr f64 fraction_of(u64 bits) { return static_cast<f64>(static_cast<i64>(bits >> 11)) * 0x1p-53; }

// A running fingerprint, to tell two states apart. It does not resist forgery.
constexpr u64 hash_word(u64 hash, u64 word) { return splitmix_finalize((hash + GOLDEN_GAMMA) ^ word); }

inline u64 hash_bytes(u64 hash, std::span<const u8> bytes) {
    for (usize at = 0; at < bytes.size(); at += 8) {
        u64 word = 0;
        std::memcpy(&word, &bytes[at], bytes.size() - at < 8 ? bytes.size() - at : 8);
        hash = hash_word(hash, word);
    }
    return hash_word(hash, bytes.size());
}

} // namespace vantrel
