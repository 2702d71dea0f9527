#pragma once

#include "ui/hud/game_overlay.h"
#include "ui/hud/hud_block.h"

namespace vantrel {
struct App;
struct World;
struct ViewState;
} // namespace vantrel

// Fills the views of ui/hud from a running game. All of it needs a world.
namespace vantrel::hud {

// The overlay and the figures that it opens.
void lay_out_game(App& app, menu::Canvas& canvas);
// Over that: the result of a local game, or else the one banner that is most pressing.
void lay_out_messages(App& app, menu::Canvas& canvas);

std::optional<menu::InfoPanel> selection_panel(const World& world);
menu::GroundMarks ground_marks(const World& world, const ViewState& view);
menu::HudOverlay hud_digits(const App& app);

} // namespace vantrel::hud
