#pragma once

namespace vantrel::audio {

struct AudioSwitches {
    bool silent = false;      // no device is opened
    bool old_music = false;   // one loop of four chords
    bool synth_music = false; // even where there are tracks
    bool debug = false;
    bool music_debug = false;
};

} // namespace vantrel::audio
