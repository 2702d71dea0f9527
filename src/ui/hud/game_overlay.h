// All that lies over a running game seen from above. Marks that belong to places on the ground come first; then the
// top bar, the column of toggles at the left, the build panel at the bottom, and last the selection's card at the
// right.
#pragma once

#include "models/objects.h"
#include "ui/hud/info_panel.h"

#include <optional>

namespace vantrel::menu {

struct SideSummary {
    Text name = "";
    f32 metal = 0, regolith = 0, energy = 0, water = 0, power_balance = 0;
    u32 robots = 0;
};

struct SelectionRing {
    Vec2 centre;
    f32 radius = 0;
    Rgba colour;
};

// Where a side is at home: a headquarters or, before it has one, its first robot.
struct HqMarker {
    Vec2 place;
    bool own = true, is_robot = false;
    f32 height = 0; // of the flag's tip above the place, in pixels
};

struct RouteLabel {
    Vec2 place;
    u32 seconds = 0;
};

// In pixels.
struct GroundMarks {
    std::optional<SelectionRing> ring;
    std::vector<Vec2> unpowered; // buildings
    std::vector<HqMarker> headquarters;
    std::vector<RouteLabel> routes;
};

enum class Follow : u8 { Off, On, Unavailable };

struct GameOverlayView {
    SideSummary own, other;
    std::optional<u32> ping_ms;
    std::optional<f32> wave_in_s;

    bool hud_open = false, build_panel_open = false, bubbles = true, bars = true;
    Follow follow = Follow::Off;
    // A button that would do nothing now is dimmed, and keeps its place.
    bool commands = true, anything_selected = false, robot_selected = false, can_drive = false, can_demolish = false;
    bool in_match = false; // what a network match has no order for is not offered

    std::span<const BuildingSpec> specs = objects::BUILDING_SPECS;
    std::optional<BuildingKind> placing;

    GroundMarks marks;
    const InfoPanel* panel = nullptr;
    f32 time_s = 0;
};

void draw_game_overlay(Canvas& canvas, const GameOverlayView& view);

// The room below the top bar that the overlay leaves to the figures of hud_block.h while they are open.
Rect hud_block_rect(const Canvas& canvas);

// "950", "12K": never more than four characters.
std::string short_amount(f32 amount);

} // namespace vantrel::menu
