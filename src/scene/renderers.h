#pragma once

#include "scene/effects/dust_renderer.h"
#include "scene/effects/laser_renderer.h"
#include "scene/effects/tracks_renderer.h"
#include "scene/globe/globe_renderer.h"
#include "scene/ground/deposit_renderer.h"
#include "scene/ground/obstacle_renderer.h"
#include "scene/ground/rock_renderer.h"
#include "scene/light/night_lamps.h"
#include "scene/noise_table.h"
#include "scene/overlays/bars_renderer.h"
#include "scene/overlays/bubble_renderer.h"
#include "scene/overlays/marker_renderer.h"
#include "scene/overlays/shapes_view.h"
#include "scene/overlays/site_map_renderer.h"
#include "scene/shadows/shadow_casters.h"
#include "scene/shadows/shadow_maps.h"
#include "scene/sky/sky_renderer.h"
#include "scene/things/hopper_renderer.h"
#include "scene/things/structure_renderer.h"
#include "scene/things/unit_renderer.h"

namespace vantrel {

struct Renderers {
    explicit Renderers(const SceneSwitches& chosen) : switches(chosen) {}

    const SceneSwitches switches;
    NoiseTable noise;

    // The ground, the sky and the light
    GlobeRenderer globe{switches};
    sky::SkyRenderer sky;
    scatter::RockRenderer rocks;
    obstacles::ObstacleRenderer obstacles;
    deposits_render::DepositRenderer deposits;
    lights::NightLamps lamps;

    // The things that stand and move
    units::UnitRenderer units{switches.robot_cargo};
    structures::StructureRenderer structures;
    hoppers::HopperRenderer hoppers;
    ShadowMaps shadow_maps{switches};
    Shadows shadows{switches.shadow_capacity};

    // What is drawn over them
    lasers::LaserRenderer lasers;
    dust::DustRenderer dust;
    tracks::TracksRenderer tracks;
    markers::MarkerRenderer markers;
    sitemap::SiteMapRenderer site_map;
    shapes_view::ShapesView shapes{switches.shapes};
    bars::BarsRenderer bars;
    bubbles::BubbleRenderer bubbles;
};

} // namespace vantrel
