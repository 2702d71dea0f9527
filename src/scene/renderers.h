#pragma once

#include "scene/globe/globe_renderer.h"
#include "scene/ground/deposit_renderer.h"
#include "scene/ground/rock_renderer.h"
#include "scene/light/night_lamps.h"
#include "scene/sky/sky_renderer.h"

// The things that stand and move
#include "scene/shadows/shadow_casters.h"
#include "scene/shadows/shadow_maps.h"
#include "scene/things/hopper_renderer.h"
#include "scene/things/obstacle_renderer.h"
#include "scene/things/structure_renderer.h"
#include "scene/things/unit_renderer.h"

// What is drawn over them

namespace vantrel {

struct Renderers {
    // The ground, the sky and the light
    GlobeRenderer globe;
    sky::SkyRenderer sky;
    scatter::RockRenderer rocks;
    deposits_render::DepositRenderer deposits;
    lights::NightLamps lamps;

    // The things that stand and move
    units::UnitRenderer units;
    structures::StructureRenderer structures;
    hoppers::HopperRenderer hoppers;
    obstacles::ObstacleRenderer obstacles;
    ShadowMaps shadow_maps;
    Shadows shadows;

    // What is drawn over them
};

} // namespace vantrel
