#pragma once

#include "ui/hud/game_overlay.h"

// The overlay with fixed contents, to be looked at without playing.
namespace vantrel::menu {

InfoPanel sample_workshop_panel();
InfoPanel sample_electrolyzer_panel();
InfoPanel sample_factory_panel(const BuildingSpec& factory);

// Both sides' figures and a ring in the middle of the canvas; no panel.
GameOverlayView sample_overlay(const Canvas& canvas);

} // namespace vantrel::menu
