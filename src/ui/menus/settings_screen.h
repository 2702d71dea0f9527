#pragma once

#include "settings/settings.h"
#include "ui/canvas.h"

#include <span>

namespace vantrel::menu {

enum class SettingsTab : u8 { General, Audio, Controls, Language, Frame, Effects, Info };

struct SettingsView {
    const Settings& settings;
    SettingsTab tab = SettingsTab::General;
    std::string_view pack_status{};
    std::span<const std::string> pack_folders{}; // up to five are shown
    f32 time_s = 0;
    std::string_view system_locale{}; // where that is what chose the language
};
void draw(Canvas& canvas, const SettingsView& view);

// A dialog over the settings.
struct PrivacyView {
    std::string_view status{};
};
void draw(Canvas& canvas, const PrivacyView& view);

} // namespace vantrel::menu
