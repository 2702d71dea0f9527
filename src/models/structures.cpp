#include "models/structures.h"

#include "models/mesh/port_stubs.h"
#include "models/mesh_import.h"

namespace vantrel::structures {
namespace {

struct Source {
    std::string_view model_name;
    Mesh (*built_in)();
};

constexpr auto SOURCES = row_per_kind<Source>({
    {"mainbase", mesh::mainbase_mesh},
    {"reactor", mesh::reactor_mesh},
    {"extractor", mesh::extractor_mesh},
    {"fabricator", mesh::fabricator_mesh},
    {"robofactory", mesh::robofactory_mesh},
    {"warehouse", mesh::warehouse_mesh},
    {"landing_pad", mesh::landing_pad_mesh},
    {"fuel_plant", mesh::fuel_plant_mesh},
    {"compressor", mesh::compressor_mesh},
    {"electrolyzer", mesh::electrolyzer_mesh},
    {"sabatier", mesh::sabatier_mesh},
});

Mesh building_mesh(BuildingKind kind, std::optional<Mesh> (*load)(std::string_view)) {
    if (index_of(kind) >= BUILDING_KIND_COUNT) kind = BuildingKind::MainBase;
    const Source& source = SOURCES[index_of(kind)];
    std::optional<Mesh> model = load(source.model_name);
    if (!model) return source.built_in();
    for (const PortStub& door : mesh::port_stubs_for_kind(kind)) mesh::add_port_stub(*model, door);
    return std::move(*model);
}

} // namespace

Mesh build_building_mesh(BuildingKind kind) { return building_mesh(kind, mesh_import::load_model); }

Mesh shipped_building_mesh(BuildingKind kind) { return building_mesh(kind, mesh_import::load_embedded_model); }

} // namespace vantrel::structures
