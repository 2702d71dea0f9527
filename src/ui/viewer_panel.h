#pragma once

#include "bus/viewer_params.h"
#include "ui/canvas.h"

#include <array>

namespace vantrel::menu {

// All that lies over the inspection stand.
struct ViewerPanelView {
    std::string_view name;
    f32 length_m = 0, width_m = 0, height_m = 0;
    u64 vertex_count = 0;
    f64 distance_m = 0, azimuth_deg = 0, elevation_deg = 0;
    std::array<f32, 4> phases{}; // doors, ramp, legs, construction
    u8 selected_phase = 0;
    std::array<bool, 5> layers{}; // in the order of their buttons
    bool editor_shown = false;
    u8 tab = 0;
    bool edited = false;
    std::vector<ViewerParamRow> rows; // of both tabs
};

inline constexpr std::string_view VIEWER_LAYER_LABELS[] = {"ФОРМЫ", "ГАБАРИТ", "ПОРТЫ", "НАВ-ЗОНА", "ОБСТАНОВКА"};

void draw_viewer_panel(Canvas& canvas, const ViewerPanelView& view);

} // namespace vantrel::menu
