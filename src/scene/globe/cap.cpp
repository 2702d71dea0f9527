#include "scene/globe/cap.h"

#include <utility>

namespace vantrel::globe {

bool Cap::update(const std::shared_ptr<const Terrain>& terrain, const CapView& wanted) {
    const bool new_terrain = terrain_.lock() != terrain;
    // After a jump to another place the old cap would leave a hole, so the frame waits for the new one.
    if (new_terrain || chord(mesh->focus, wanted.focus) > mesh->cap_angle / 2) {
        next_ = {};
        terrain_ = terrain;
        view_ = wanted;
        show(build_cap_mesh(*terrain, wanted));
    }
    if (next_.valid() && next_.wait_for(std::chrono::seconds(0)) == std::future_status::ready) show(next_.get());
    if (!next_.valid() && needs_rebuild(view_, wanted)) {
        view_ = wanted;
        // The job lets go of the terrain when it is done: its result may wait here long after the world has ended.
        next_ = std::async(std::launch::async, [ground = terrain, wanted]() mutable {
            return build_cap_mesh(*std::exchange(ground, nullptr), wanted);
        });
    }
    return new_terrain;
}

void Cap::show(CapMesh built) {
    mesh = std::move(built);
    gpu::write(vertices, mesh->vertices);
}

} // namespace vantrel::globe
