#pragma once

#include "base/result.h"
#include "models/mesh/mesh.h"

#include <nlohmann/json_fwd.hpp>

// Model files: {"version": 1, "verts": [13 numbers a vertex], "indices": [...], "ports": [...]}.
namespace vantrel::mesh_import {

inline constexpr usize MAX_VERTICES = 500'000;

// Where a model's author put a door. Only counted: the doors in use are those of `PORT_STUBS`.
struct ModelPort {
    std::string name;
    Vec3 pos;
    Vec3 dir;
};

struct Model {
    Mesh mesh;
    std::vector<ModelPort> ports;
};

// What is not a non-negative integer becomes an index that no mesh has.
std::vector<u32> index_list(const nlohmann::json& elements);
std::optional<ModelPort> read_port(const nlohmann::json& element);
std::vector<ModelPort> port_list(const nlohmann::json& elements);
Result<Model> parse_model(std::string_view text);

// The asset "models/NAME.json". None when it is missing, or when it is broken, which the log tells.
std::optional<Mesh> load_model(std::string_view name);
// The same, but never from the disk.
std::optional<Mesh> load_embedded_model(std::string_view name);

} // namespace vantrel::mesh_import
