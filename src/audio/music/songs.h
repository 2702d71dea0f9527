#pragma once

#include "audio/music/theme.h"

#include <optional>
#include <vector>

// A song is a few lines of data, compiled once into a list of notes. Notes are MIDI numbers; a bar has four beats.
namespace vantrel::audio {

// clang-format off
enum class Program : u8 {
    SawPad, PulsePad, VowelPad, PartialPad, SawLead, FmLead, Pluck, VowelLead, PulseArp, RingArp, BellArp, DriveBass,
    KickSound, SnareSound, ClosedHatSound, OpenHatSound, ClickSound, TomSound
};
enum class Chord : u8 {
    Minor, Major, Minor7, Major7, Seventh, Sus2, Sus4, Add9, MinorAdd9, Minor9, Major9, Minor6, Major6, HalfDiminished,
    SeventhSus4, Fourths
};
// clang-format on
enum class Scale : u8 { Ionian, Dorian, Phrygian, Lydian, Mixolydian, Aeolian, HarmonicMinor };
enum class Drums : u8 { None, Ticking, Steady, Driving, Running, Heartbeat, Toms };
enum class BassLine : u8 { Held, Syncopated, Quarters, Pairs, Eighths };
enum class Instrument : u8 { Pad, Arp, Bass, Melody, Kick, Snare, ClosedHat, OpenHat, Click, Tom };

struct ChordStep {
    u32 bars;
    f32 root;
    Chord quality;
};

struct MelodyNote {
    f32 beat;
    i32 degree;
    f32 length;
};

struct SongDef {
    std::string_view title;
    f32 tempo;
    u32 bars;
    f32 centre; // of the chords; melody and drone are counted from it
    Scale mode;
    std::vector<ChordStep> progression;
    Program pad_program;
    f32 pad_cutoff;

    std::vector<MelodyNote> melody;
    f32 phrase_beats;
    f32 melody_transpose;
    Program melody_program;
    f32 melody_cutoff;

    std::string_view arp_pattern; // for each step the chord's note from below, or a dash; empty for no arpeggio
    u32 arp_step = 4;             // in sixteenths
    u32 arp_accent = 1;           // every so many steps
    f32 arp_octave = 0;
    Program arp_program = Program::PulseArp;

    BassLine bass_pattern;
    f32 bass_cutoff;
    f32 bass_drive;
    Drums drum_pattern;

    f32 drone_level;
    f32 wind_level;
    std::optional<f32> whistle_note;
    f32 reverb_feedback;

    f32 seconds_per_beat() const { return 60 / tempo; }
};

struct NoteEvent {
    u32 start = 0; // in samples
    f32 note = 0;
    f32 length = 0; // seconds
    f32 gain = 0;
    Instrument instrument = Instrument::Pad;
};

struct CompiledSong {
    const SongDef* def = nullptr;
    std::vector<NoteEvent> events; // by start
    u32 length = 0;                // in samples
};

const SongDef& song_of(MusicTheme theme);
CompiledSong compile_song(const SongDef& song);

} // namespace vantrel::audio
