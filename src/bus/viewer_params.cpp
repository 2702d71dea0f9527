#include "bus/viewer_params.h"

#include <algorithm>
#include <cmath>

namespace vantrel {

bool ViewerParamRow::changed() const { return std::abs(value - original) > 1e-4f; }

std::vector<ViewerParamRow> viewer_params_for_kind(const SpecTable& specs, BuildingKind kind) {
    std::vector<ViewerParamRow> rows;
    for (u8 index = 0; index < std::size(VIEWER_PARAMS); ++index) {
        const ViewerParamSpec& param = VIEWER_PARAMS[index];
        const f32 original = *objects::BUILDING_SPECS[index_of(kind)].field(param.key);
        if (param.group == 0 || original != 0)
            rows.push_back({index, *objects::spec(specs, kind).field(param.key), original});
    }
    return rows;
}

bool is_edited(const SpecTable& specs, BuildingKind kind) {
    return std::ranges::any_of(VIEWER_PARAMS, [&](const ViewerParamSpec& param) {
        return objects::spec(specs, kind).field(param.key) != objects::BUILDING_SPECS[index_of(kind)].field(param.key);
    });
}

f32 stepped_param(const ViewerParamSpec& param, f32 value, int direction, u32 count) {
    const int steps = direction * (count >= 10 ? 8 : count >= 5 ? 4 : 1);
    return param.step * std::round(std::clamp(value + f32(steps) * param.step, param.min, param.max) / param.step);
}

} // namespace vantrel
