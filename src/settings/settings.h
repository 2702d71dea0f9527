#pragma once

#include "base/types.h"

#include <optional>
#include <string>

namespace vantrel {

enum class Language : u8 { Auto, Russian, English };

struct Settings {
    std::string nickname;
    std::optional<std::string> pack_path;
    u32 longpress_ms = 350;
    bool quality = false; // maps from the planet map pack
    bool vsync = false;
    Language language = Language::Auto;
    // Percent.
    u8 music_vol = 40, wind_vol = 10, steps_vol = 60, fx_vol = 60;
    u8 shadows = 2;                   // 0 off, 1 blobs, 2 full
    u8 pan_inertia_near = 0;          // percent
    u8 render_scale = 0;              // percent; 0 is automatic
    u8 bump_detail = 0;               // 0 full, 1 light, 2 minimal
    std::optional<bool> files_access; // none until the player was asked
    bool file_unread = false;         // there is a settings file, but nobody could read it

    bool operator==(const Settings&) const = default;
};

namespace settings {

// Whatever cannot be used gives its default. A file from before version 1 is brought up to date.
Settings load();
// A file that could not be read is renamed, not replaced. A failure is logged, and gives false.
bool save(Settings& settings);

} // namespace settings
} // namespace vantrel
