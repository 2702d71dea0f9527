#pragma once

#include "ui/widgets.h"

#include <optional>
#include <string>
#include <vector>

// The card at the right edge that describes the selection. Its texts are still to be translated.
namespace vantrel::menu {

struct InfoRow {
    std::string_view label;
    std::string value;
    Rgba colour;
    std::optional<Pictogram> icon = {};
};

struct InfoSection {
    std::string_view title;
    std::vector<InfoRow> rows;
};

struct InfoGauge {
    std::string_view label;
    Rgba colour;
    f32 current = 0, total = 0;
};

struct InfoStepper {
    std::string_view label;
    std::string value;
    Rgba colour;
    UiButton dec_button, inc_button; // without the first, neither is drawn
    bool only_more = false;          // shows "+" even without "-"
};

struct InfoButton {
    std::string_view label;
    UiButton button;
    Rgba colour;
};

struct InfoPanel {
    std::string_view title, description;
    Rgba accent = palette::ACCENT;
    Pictogram icon = Pictogram::Building;
    std::vector<InfoSection> sections = {};
    std::string_view gauges_title = {};
    std::vector<InfoGauge> gauges = {};
    std::vector<InfoStepper> steppers = {};
    std::vector<InfoButton> buttons = {};
};

// Where the card may lie, whatever it holds.
Rect info_panel_room(const Canvas& canvas);

// Too much content shrinks, then loses lines of its description, then rows; steppers and buttons always stay.
// The card ends above `floor_y`, if that is given. Gives its rectangle.
Rect draw_info_panel(Canvas& canvas, const InfoPanel& panel, std::optional<f32> floor_y = {});

Pictogram gauge_pictogram(std::string_view untranslated_label);

} // namespace vantrel::menu
