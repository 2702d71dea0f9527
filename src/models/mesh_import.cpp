#include "models/mesh_import.h"

#include "base/log.h"
#include "planet/texture.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <nlohmann/json.hpp>

namespace vantrel::mesh_import {
namespace {

using nlohmann::json;

constexpr std::string_view LOG_TARGET = "qorv::mesh_import";
constexpr usize FLOATS_PER_VERTEX = sizeof(MeshVertex) / sizeof(f32);

// Null where there is no such member.
const json& member(const json& object, const char* key) {
    static const json MISSING;
    const auto found = object.find(key);
    return found == object.end() ? MISSING : *found;
}

template <usize COUNT>
std::optional<std::array<f32, COUNT>> read_floats(const json& array, usize first) {
    if (!array.is_array() || array.size() < first + COUNT) return std::nullopt;
    std::array<f32, COUNT> values{};
    for (usize i = 0; i < COUNT; ++i) {
        const json& number = array[first + i];
        if (!number.is_number() || std::abs(number.get<f64>()) > f64{std::numeric_limits<f32>::max()})
            return std::nullopt;
        values[i] = number.get<f32>();
    }
    return values;
}

Result<std::vector<MeshVertex>> read_vertices(const json& numbers) {
    if (!numbers.is_array()) return Error{"нет массива verts"};
    if (numbers.size() % FLOATS_PER_VERTEX != 0) return Error{"длина verts не кратна 13"};
    if (numbers.size() / FLOATS_PER_VERTEX > MAX_VERTICES) return Error{"слишком много вершин"};
    std::vector<MeshVertex> vertices;
    for (usize first = 0; first < numbers.size(); first += FLOATS_PER_VERTEX) {
        const auto values = read_floats<FLOATS_PER_VERTEX>(numbers, first);
        if (!values) return Error{"в verts есть негодное число"};
        vertices.push_back(std::bit_cast<MeshVertex>(*values));
    }
    return vertices;
}

Result<std::vector<u32>> read_indices(const json& elements, usize vertex_count) {
    if (!elements.is_array()) return Error{"нет массива indices"};
    if (elements.size() % 3 != 0) return Error{"длина indices не кратна 3"};
    std::vector<u32> indices = index_list(elements);
    if (std::ranges::any_of(indices, [&](u32 index) { return index >= vertex_count; }))
        return Error{"индекс вне диапазона вершин"};
    return indices;
}

std::string asset_name(std::string_view model) { return "models/" + std::string(model) + ".json"; }

std::optional<Mesh> import_model(std::string_view name, std::span<const u8> bytes) {
    Result<Model> model = parse_model({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    if (!model) {
        log::warn(LOG_TARGET, "МОДЕЛЬ {}: {} — беру встроенную", name, model.error().message);
        return std::nullopt;
    }
    log::info(LOG_TARGET, "МОДЕЛЬ {}: вершин {}, треугольников {}, портов {}", name, model->mesh.vertices.size(),
              model->mesh.indices.size() / 3, model->ports.size());
    return std::move(model->mesh);
}

} // namespace

std::vector<u32> index_list(const json& elements) {
    std::vector<u32> indices;
    for (const json& element : elements)
        indices.push_back(element.is_number_unsigned() ? static_cast<u32>(element.get<u64>())
                                                       : std::numeric_limits<u32>::max());
    return indices;
}

std::optional<ModelPort> read_port(const json& element) {
    const json& name = member(element, "name");
    const auto pos = read_floats<3>(member(element, "pos"), 0);
    const auto dir = read_floats<3>(member(element, "dir"), 0);
    if (!name.is_string() || !pos || !dir) return std::nullopt;
    return ModelPort{name.get<std::string>(), std::bit_cast<Vec3>(*pos), std::bit_cast<Vec3>(*dir)};
}

std::vector<ModelPort> port_list(const json& elements) {
    std::vector<ModelPort> ports;
    if (!elements.is_array()) return ports;
    for (const json& element : elements)
        if (auto port = read_port(element)) ports.push_back(std::move(*port));
    return ports;
}

Result<Model> parse_model(std::string_view text) {
    const json root = json::parse(text, nullptr, false);
    if (!root.is_object()) return Error{"это не объект JSON"};
    if (member(root, "version") != 1) return Error{"версия формата не 1"};
    auto vertices = read_vertices(member(root, "verts"));
    if (!vertices) return vertices.error();
    auto indices = read_indices(member(root, "indices"), vertices->size());
    if (!indices) return indices.error();
    return Model{{std::move(*vertices), std::move(*indices)}, port_list(member(root, "ports"))};
}

std::optional<Mesh> load_model(std::string_view name) {
    const auto bytes = texture::load_asset(asset_name(name));
    return bytes ? import_model(name, *bytes) : std::nullopt;
}

std::optional<Mesh> load_embedded_model(std::string_view name) {
    const auto bytes = texture::embedded_asset(asset_name(name));
    return bytes ? import_model(name, *bytes) : std::nullopt;
}

} // namespace vantrel::mesh_import
