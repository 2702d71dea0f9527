#include "models/interior.h"

namespace vantrel::interior {

// A floor lies on top of whatever foundation the building's mesh has under its hall.
std::optional<Hall> hall(BuildingKind kind) {
    switch (kind) {
    case BuildingKind::MainBase: return Hall{3.4f, 2.5f, 0.8f, 2.7f};
    case BuildingKind::Extractor: return Hall{1.18f, 3.4f, 0.71f, 3.8f};
    case BuildingKind::Fabricator: return Hall{1.18f, 2.9f, 0.72f, 3.6f};
    case BuildingKind::RoboFactory: return Hall{5, 3.8f, 0.6f, 6.2f};
    case BuildingKind::Warehouse: return Hall{6.8f, 3.5f, 0.56f, 4.4f};
    case BuildingKind::FuelPlant: return Hall{1.35f, 5.3f, 0.58f, 2.6f};
    case BuildingKind::Compressor:
    case BuildingKind::Electrolyzer:
    case BuildingKind::Sabatier: return Hall{1.15f, 2.5f, 0.55f, 2.5f};
    default: return std::nullopt;
    }
}

} // namespace vantrel::interior
