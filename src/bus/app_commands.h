#pragma once

#include "base/vec.h"
#include "bus/ui_button.h"
#include "models/building_kind.h"
#include "vocabulary/fields.h"
#include "vocabulary/indices.h"

#include <optional>
#include <string>

// The commands that the application executes, at once. Screen points run from -1 to 1, y upwards.
namespace vantrel::cmd {

struct DemolishAt {
    Side faction{};
    DVec3 normal{};
    VANTREL_FIELDS(faction, normal)
};
// Field 1 is the provider's address, 2 the model search, any other the access key.
struct LlmInput {
    u8 field{};
    std::string text{};
    VANTREL_FIELDS(field, text)
};
struct CameraPanBegin {
    Vec2 ndc{};
    VANTREL_FIELDS(ndc)
};
struct CameraPanDrag {
    Vec2 ndc{};
    VANTREL_FIELDS(ndc)
};
struct CameraPanEnd {};
struct CameraZoom {
    f64 factor{};
    VANTREL_FIELDS(factor)
};
struct CameraFocus {
    DVec3 normal{};
    VANTREL_FIELDS(normal)
};
struct CameraSetAltitude {
    f64 meters{};
    VANTREL_FIELDS(meters)
};
struct UiPress {
    UiButton id{};
    VANTREL_FIELDS(id)
};
struct UiValue {
    UiButton id{};
    f32 value{};
    VANTREL_FIELDS(id, value)
};
struct ViewerOpen {
    std::string kind{};
    VANTREL_FIELDS(kind)
};
struct ViewerOrbit {
    f32 azimuth_deg{};
    f32 elevation_deg{};
    VANTREL_FIELDS(azimuth_deg, elevation_deg)
};
struct ViewerZoom {
    f32 distance_m{};
    VANTREL_FIELDS(distance_m)
};
struct ViewerPhase {
    std::string name{};
    f32 t{};
    VANTREL_FIELDS(name, t)
};
struct ViewerLayer {
    std::string name{};
    bool on{};
    VANTREL_FIELDS(name, on)
};
struct ViewerParam {
    std::string key{};
    f32 value{};
    VANTREL_FIELDS(key, value)
};
struct ViewerParamsReset {};
struct ViewerShapes {
    bool on{};
    std::string kind{};
    std::string layers{};
    bool under{};
    f32 phase_doors{};
    f32 phase_ramp{};
    f32 phase_build{};
    VANTREL_FIELDS(on, kind, layers, under, phase_doors, phase_ramp, phase_build)
};
struct OpenUrl {
    std::string url{};
    VANTREL_FIELDS(url)
};
struct CopyText {
    std::string text{};
    VANTREL_FIELDS(text)
};
struct SelectBuilding {
    std::optional<BuildingIndex> idx{};
    VANTREL_FIELDS(idx)
};
struct SelectDeposit {
    std::optional<DepositIndex> idx{};
    VANTREL_FIELDS(idx)
};
struct BuildBegin {
    BuildingKind kind{};
    VANTREL_FIELDS(kind)
};
struct BuildMove {
    Vec2 ndc{};
    VANTREL_FIELDS(ndc)
};
struct BuildConfirm {};
struct BuildCancel {};
struct BuildAt {
    Side faction{};
    BuildingKind kind{};
    DVec3 normal{};
    VANTREL_FIELDS(faction, kind, normal)
};

} // namespace vantrel::cmd
