#pragma once

#include "gpu/buffer.h"
#include "scene/globe/cap_mesh.h"

#include <future>
#include <memory>

namespace vantrel::globe {

// The cap mesh on the GPU. It follows the camera; a worker builds the next one while this one is drawn.
class Cap {
public:
    // True when the terrain is another than before.
    bool update(const std::shared_ptr<const Terrain>& terrain, const CapView& wanted);
    bool is_settled() const { return !next_.valid(); }

    std::optional<CapMesh> mesh; // none before the first update
    gpu::Buffer vertices = gpu::make_buffer("globe-v");
    gpu::Buffer indices = gpu::make_buffer("globe-i", cap_indices());

private:
    void show(CapMesh built);

    std::weak_ptr<const Terrain> terrain_;
    CapView view_; // of the cap in the making, or else of the one shown
    std::future<CapMesh> next_;
};

} // namespace vantrel::globe
