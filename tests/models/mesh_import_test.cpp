#include "base/files.h"
#include "base/log.h"
#include "models/mesh_import.h"
#include "models/structures.h"
#include "support/paths.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

namespace vantrel::mesh_import {
namespace {

using nlohmann::json;

constexpr std::string_view VERTEX = "1,2,3, 0,1,0, 0.5,0.5,0.5, -1,0.25,0,0";

std::string model_text(std::string_view version, std::string_view verts, std::string_view indices) {
    return fmt::format(R"({{"version": {}, "verts": [{}], "indices": [{}]}})", version, verts, indices);
}

TEST(MeshImport, RejectsBrokenModels) {
    const std::pair<std::string, std::string_view> cases[] = {
        {"", "JSON"},
        {std::string(100'000, '['), "JSON"},
        {R"({"version": 1})", "verts"},
        {model_text("2", VERTEX, "0,0,0"), "версия"},
        {model_text("1", "1,2,3", ""), "кратна 13"},
        {model_text("1", "1e60,2,3, 0,1,0, 0,0,0, -1,0,0,0", ""), "число"},
        {model_text("1", "null,2,3, 0,1,0, 0,0,0, -1,0,0,0", ""), "число"},
        {model_text("1", VERTEX, "0,0"), "кратна 3"},
        {model_text("1", VERTEX, "0,0,1"), "диапазон"},
        {model_text("1", VERTEX, "0,0.0,0"), "диапазон"},
        {model_text("1", VERTEX, "0,-1,0"), "диапазон"},
    };
    for (const auto& [text, reason] : cases) {
        const Result<Model> model = parse_model(text);
        EXPECT_FALSE(model) << text.substr(0, 100);
        EXPECT_NE(model.error().message.find(reason), std::string::npos) << model.error().message;
    }
}

TEST(MeshImport, SkipsMalformedPorts) {
    const std::vector<ModelPort> ports = port_list(json::parse(R"([
        {"name": "a", "pos": [0, 0.55, 3.55], "dir": [0, 0, 1]},
        {"name": "b", "pos": [0, 0, 0]},
        {"name": "c", "pos": [0, 0], "dir": [0, 0, 1]},
        {"name": 4, "pos": [0, 0, 0], "dir": [0, 0, 1]},
        7,
        {"name": "d", "pos": [1, 2, 3, 4], "dir": [0, 0, -1]}])"));
    ASSERT_EQ(ports.size(), 2u);
    EXPECT_EQ(ports[0].pos, (Vec3{0, 0.55f, 3.55f}));
    EXPECT_EQ(ports[1].name, "d");
}

class ModelOnDisk : public testing::Test {
protected:
    ModelOnDisk() {
        std::filesystem::create_directories(folder.path / "assets/models");
        std::filesystem::current_path(folder.path);
    }
    ~ModelOnDisk() override { std::filesystem::current_path(previous); }

    static Mesh extractor_from(const std::string& text) {
        EXPECT_TRUE(files::write_text("assets/models/extractor.json", text));
        return structures::build_building_mesh(BuildingKind::Extractor);
    }

    std::filesystem::path previous = std::filesystem::current_path();
    test::TempDir folder;
    log::Capture log;
};

TEST_F(ModelOnDisk, GetsItsRampAndChangesTheLookAlone) {
    const Mesh look = extractor_from(model_text("1", VERTEX, "0,0,0"));
    ASSERT_EQ(look.vertices.size(), 1u + 192u);
    EXPECT_EQ(look.vertices[0].position, (Vec3{1, 2, 3}));
    EXPECT_EQ(look.vertices[0].anim, (Anim{-1, 0.25f}));
    EXPECT_EQ(structures::shipped_building_mesh(BuildingKind::Extractor).indices, mesh::extractor_mesh().indices);
}

TEST_F(ModelOnDisk, WhenBrokenIsLoggedAndReplacedByTheBuiltInMesh) {
    EXPECT_EQ(extractor_from(model_text("1", VERTEX, "0,0,5")).indices, mesh::extractor_mesh().indices);
    EXPECT_TRUE(log.contains("МОДЕЛЬ extractor"));
}

} // namespace
} // namespace vantrel::mesh_import
