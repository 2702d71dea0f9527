#pragma once

#include "audio/engine.h"

namespace vantrel {

struct App;

// The sound device with the engine that feeds it. It must end before the window does, which takes SDL with it.
class Sound {
public:
    // Without a device, or when none is wanted, the game runs silently.
    Sound(const audio::AudioSwitches& switches, const Settings& settings, bool wants_device);
    ~Sound();

    // Once in every frame, also of the menus.
    void follow(App& app);

    const audio::Controls& controls() const { return engine_.controls(); }

private:
    static void fill(void* sound, u8* bytes, int size);

    u32 device_; // 0 for none; it starts paused, so nothing is asked of the engine before that is there
    audio::AudioEngine engine_;
    audio::Cues cues_;
};

} // namespace vantrel
