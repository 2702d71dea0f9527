#include "app/input/clicks.h"

#include "app/app.h"
#include "app/commands/drain.h"
#include "app/world/world.h"
#include "bus/command.h"

#include <algorithm>

namespace vantrel {
namespace {

// A player who only watches may not press these.
bool commands_the_side(UiButton button) {
    using enum UiButton::Code;
    constexpr UiButton::Code BESIDES_BUILDING[] = {FirstPersonToggle,
                                                   FpFire,
                                                   FpExit,
                                                   HopperRcsUp,
                                                   HopperRcsDown,
                                                   HopperRollLeft,
                                                   HopperRollRight,
                                                   BuildPanelToggle,
                                                   Demolish,
                                                   OrderVantrel,
                                                   WorkshopToggle,
                                                   PadBoard,
                                                   PadFly,
                                                   PadUnload,
                                                   PadCockpit,
                                                   HopperThrottle,
                                                   HopperAutoTrim,
                                                   HopperAutoLand,
                                                   WorkshopWorkerAdd,
                                                   WorkshopWorkerSub,
                                                   ExtractorWorkerAdd,
                                                   ExtractorWorkerSub,
                                                   DebugSpawn,
                                                   FactoryRallySet,
                                                   FactoryRallyClear};
    return (button.code >= BuildMainBase && button.code <= BuildSabatier) ||
           std::ranges::count(BESIDES_BUILDING, button.code) > 0;
}

void click_element(App& app, Vec2 ndc, CommandOrigin origin) {
    const UiLayout& layout = app.menu.layout;
    const UiButton button = layout.hit_test(ndc);
    if (button == UiButton::None || (app.world && app.world->observer && commands_the_side(button))) return;
    if (button == UiButton::HopperThrottle)
        return app.bus.push(cmd::UiValue{button, layout.share_below(*layout.find(button), ndc)}, origin);
    app.menu.press(button);
    app.bus.push(cmd::UiPress{button}, origin);
}

} // namespace

void handle_click(App& app, const PointerClick& click, CommandOrigin origin) {
    if (click.kind == PointerClick::UiPoint) return click_element(app, click.point, origin);
    if (!app.world) return;
    PointerClick meant = click;
    if (click.kind != PointerClick::DragEnd)
        meant.point = app.menu.layout.meant_point(click.point, click.kind == PointerClick::SecondaryClick);
    handle_world_click(app, meant, origin);
}

bool ui_press(App& app, UiButton button) {
    const UiHitRect* rect = app.menu.layout.find(button);
    if (!rect) return false;
    click_element(app, app.menu.layout.centre_of(*rect), {CommandOrigin::System});
    drain_bus(app);
    return true;
}

} // namespace vantrel
