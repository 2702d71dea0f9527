#include "app/commands/drain.h"

#include "app/app.h"

namespace vantrel {

void drain_bus(App& app) {
    const u64 tick = app.world ? app.world->snapshot->tick + 2 : 0;
    std::vector<TimedCommand> batch;
    for (auto& [command, origin] : std::exchange(app.bus.pending, {})) {
        if (is_world_command(command))
            batch.push_back({std::move(command), tick, origin});
        else if (const auto* focus = std::get_if<cmd::CameraFocus>(&command))
            app.view.camera.set_focus(focus->normal);
        else if (const auto* altitude = std::get_if<cmd::CameraSetAltitude>(&command))
            app.view.camera.set_altitude(altitude->meters);
    }
    if (app.world) app.world->host.send(std::move(batch));
}

} // namespace vantrel
