#pragma once

#include "ui/canvas.h"

#include <optional>

namespace vantrel::menu {

enum class Tone : u8 { Alert, Positive };

// One line over whatever the canvas holds.
struct BannerView {
    std::string_view text;
    Tone tone = Tone::Positive;
    bool build_panel_open = false; // lifts the banner above the cards
    std::optional<f32> right = {}; // a long one moves aside and shrinks rather than reach beyond this
    bool in_menu = false;          // lies on the lower edge of the menus' frame, where there are no buttons
    bool in_cockpit = false;       // lies above the instruments
};
void draw(Canvas& canvas, const BannerView& view);

// The end of a match: a dialog with the one way out, to the main menu.
struct MessageView {
    std::string_view text;
    Tone tone = Tone::Alert;
};
void draw(Canvas& canvas, const MessageView& view);
Tone tone_of_verdict(std::string_view verdict);

// The two rows of build cards, whose height a banner must know. They shrink to leave the selection's card its room.
struct BuildPanelSize {
    f32 card_width = 0, card_height = 0, gap = 0;
    f32 top = 0; // of the upper row
};
BuildPanelSize build_panel_size(const Canvas& canvas);

} // namespace vantrel::menu
