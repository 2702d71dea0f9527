#include "scene/things/model.h"

namespace vantrel {

gpu::Range join(Mesh& whole, const Mesh& part) {
    const gpu::Range range{u32(whole.indices.size()), u32(part.indices.size())};
    for (const u32 index : part.indices) whole.indices.push_back(u32(whole.vertices.size()) + index);
    whole.vertices.insert(whole.vertices.end(), part.vertices.begin(), part.vertices.end());
    return range;
}

} // namespace vantrel
