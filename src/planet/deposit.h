#pragma once

#include "base/vec.h"

#include <compare>
#include <vector>

namespace vantrel {

enum class DepositKind : u8 { Regolith, Ore, Ice };

// A cell of the 900 m deposit lattice. It names a deposit for good; its place in a list does not.
struct DepositCell {
    i32 lon = 0;
    i32 lat = 0;

    auto operator<=>(const DepositCell&) const = default;
};

struct SurfaceClass {
    f32 buildability = 1.0f;
    f32 ice_probability = 0.0f;
    u8 material_id = 0; // geological unit 1 to 21; 0 is no data
};

// Lets a map of the surface shape the deposits; without one only latitude does.
class SurfaceClassifier {
public:
    virtual ~SurfaceClassifier() = default;
    virtual SurfaceClass classify(DVec3 dir) const = 0;
};

struct Deposit {
    DVec3 normal;
    f64 radius_m = 0.0;
    DepositKind kind = DepositKind::Regolith;
    f32 max = 0.0f;
    f32 amount = 0.0f;
    DepositCell cell;

    // The full deposits within the angle `reach` of `centre`, west to east and then south to north.
    static std::vector<Deposit> generate_near(u64 seed, DVec3 centre, f64 reach,
                                              const SurfaceClassifier* classifier = nullptr);
};

} // namespace vantrel
