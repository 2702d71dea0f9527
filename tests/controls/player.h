#pragma once

#include "app/app.h"
#include "app/commands/drain.h"
#include "app/event_handling.h"
#include "app/world/intake.h"
#include "app/world/world.h"
#include "bus/command.h"
#include "support/world.h"

#include <gtest/gtest.h>

namespace vantrel::test {

using Lines = std::vector<std::string>;

// An application without a display, 400 m above an empty plain, and a hand on its mouse.
class Player : public testing::Test {
protected:
    static constexpr auto LEFT = event::MouseButton::Primary, RIGHT = event::MouseButton::Secondary;

    Player() {
        app.world = std::make_unique<World>(empty_world());
        app.view.camera.set_focus(at(0, 0));
        app.view.camera.set_altitude(400);
        app.clock.now_s = 0;
    }

    Simulation& sim() { return *app.world->host.held(); }

    void catch_up() { take_in(*app.world, app.world->host.latest_snapshot(), app.notice); }

    Vec2 pixel_of(DVec3 place) const {
        const DVec2 ndc = *app.view.camera.project_ground(app.view.aspect(), place, app.world->terrain());
        const auto [width, height] = app.view.viewport;
        return {f32((1 + ndc.x) * width / 2), f32((1 - ndc.y) * height / 2)};
    }

    void play(std::initializer_list<WindowEvent> events) {
        for (const WindowEvent& happened : events) handle_event(app, happened);
    }

    void drag(event::MouseButton::Which button, Vec2 from, Vec2 to) {
        play({event::CursorMoved{from}, event::MouseButton{button, true, from}});
        if (to != from) play({event::CursorMoved{to}});
        play({event::MouseButton{button, false, to}});
    }

    void click(event::MouseButton::Which button, DVec3 place) { drag(button, pixel_of(place), pixel_of(place)); }

    void tap(DVec3 place) {
        play({event::Touch{event::Touch::Started, 1, pixel_of(place)}, event::Touch{event::Touch::Ended, 1, {}, 0.1}});
    }

    void order(Command command) {
        app.bus.push(std::move(command), {CommandOrigin::Replay});
        drain_bus(app);
    }

    // Drains the bus and tells what was on it.
    Lines drain() {
        Lines lines;
        for (const BusCommand& pushed : app.bus.pending) lines.push_back(to_text(pushed.command));
        drain_bus(app);
        return lines;
    }

    // The same without the pan that every press of the primary button makes.
    Lines drain_orders() {
        Lines lines = drain();
        std::erase_if(lines, [](const std::string& line) { return line.starts_with("CameraPan"); });
        return lines;
    }

    App app;
};

inline Lines texts(std::initializer_list<Command> commands) {
    Lines lines;
    for (const Command& command : commands) lines.push_back(to_text(command));
    return lines;
}

} // namespace vantrel::test
