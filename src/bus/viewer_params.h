#pragma once

#include "models/objects.h"

#include <vector>

// The figures of a kind of building that the inspection stand's editor offers.
namespace vantrel {

struct ViewerParamSpec {
    std::string_view key, label, unit; // the key is that of BuildingSpec::field
    f32 step = 1, min = 0, max = 0;
    u8 group = 0; // 0: every building has it; 1: only those that use it
};

// A row's place is the index of its two buttons.
inline constexpr ViewerParamSpec VIEWER_PARAMS[] = {
    {"radius", "РАДИУС", "М", 0.5f, 2, 40, 0},
    {"height", "ВЫСОТА", "М", 0.5f, 2, 60, 0},
    {"metal", "МЕТАЛЛ", "", 10, 0, 999, 0},
    {"regolith", "РЕГОЛИТ", "", 10, 0, 999, 0},
    {"build_time", "ПОСТРОЙКА", "С", 1, 1, 300, 0},
    {"health", "ПРОЧНОСТЬ", "", 50, 50, 9999, 0},
    {"power_produce", "ВЫРАБОТКА", "/С", 5, 0, 999, 1},
    {"power_consume", "РАСХОД", "/С", 5, 0, 999, 1},
    {"capacity", "ВМЕСТИМОСТЬ", "", 50, 0, 9999, 1},
    {"regolith_produce", "ДОБЫЧА", "/С", 0.5f, 0, 99, 1},
    {"metal_produce", "ПЕРЕПЛАВКА", "/С", 0.5f, 0, 99, 1},
    {"vantrel_period", "ВАНТРЕЛА ЗА", "С", 5, 0, 600, 1},
};

struct ViewerParamRow {
    const ViewerParamSpec& spec() const { return VIEWER_PARAMS[index]; }
    bool changed() const;

    u8 index = 0;
    f32 value = 0, original = 0;
};

// The built-in figures choose the rows, so that a row does not vanish when it is set to 0.
std::vector<ViewerParamRow> viewer_params_for_kind(const SpecTable& specs, BuildingKind kind);

bool is_edited(const SpecTable& specs, BuildingKind kind);

// The value after the `count`th press in a row of one button: the steps grow from the fifth and again from the tenth.
f32 stepped_param(const ViewerParamSpec& param, f32 value, int direction, u32 count);

} // namespace vantrel
