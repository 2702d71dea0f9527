#include "screen_walk.h"
#include "ui/viewer_panel.h"

namespace vantrel::test {
namespace {

menu::ViewerPanelView panel_of(std::string_view name) {
    return {name, 31.4f, 18.2f, 12.5f, 48'210, 36, 135, 22, {1, 0.5f, 0, 1}, 1, {true, false, true}, true};
}

// Every kind's title and rows, on both tabs.
const bool BUILDINGS = [] {
    for (const BuildingSpec& spec : objects::BUILDING_SPECS)
        for (const u8 tab : {0, 1})
            add_screen(
                {"stand-" + std::string(name_of(spec.kind)) + std::to_string(tab), [&spec, tab](menu::Canvas& c) {
                     menu::ViewerPanelView view = panel_of(spec.title);
                     view.tab = tab;
                     view.rows = viewer_params_for_kind(*objects::built_in_specs(), spec.kind);
                     view.rows[0].value += 0.5f;
                     view.edited = true;
                     draw_viewer_panel(c, view);
                 }});
    return true;
}();

const Screens OTHERS{{"stand-robot", [](menu::Canvas& c) { draw_viewer_panel(c, panel_of("ВАНТРЕЛА")); }},
                     {"stand-hopper", [](menu::Canvas& c) { draw_viewer_panel(c, panel_of("ХОППЕР")); }},
                     {"stand-rock", [](menu::Canvas& c) { draw_viewer_panel(c, panel_of("КАМЕНЬ")); }}};

} // namespace
} // namespace vantrel::test
