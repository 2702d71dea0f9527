#include "scenarios/table.h"

// Every scenario. Each has a file of its own, which begins by telling its story.
namespace vantrel::scenario {

// clang-format off

// Seeds that any row can use, from colonies/. `test_colony` takes its size from the switches that it lists.
Seed test_colony, two_colonies, model_colony, pilot_colony, hopper_scene;

// Menus and interface
Play menu_test, language_gate;
Play ui_path;

// A whole game, controls and camera
Play first_person_test;
Play bus_test, hq_performance, language_problems, factory_ui, bars_test, pan_test, timed_shot, periodic_shots;

// Colony and economy
Play build_pad, fuel_delivery, isru_chain, workshop, gate_stand, port_watch, colony_watch, zone_watch, factory_watch;

// Hoppers
Play cockpit_test, out_and_back;

// Saves
Play save_in_flight, carrier_counts;

// Network and language models
Play llm_modes, llm_hopper;
Play hopper_in_match;

// Matches and demonstrations
Seed scale_comparison, building_row, construction_site;
Play site_demo, march, match_watch;

// Pictures and speed
Play map_flight;
Play march_cost, restless_camera, frame_cost, shadow_stress, shadow_zoom;
Play lane_probe, deck_cost;

// Stand and probes

constexpr Row ROWS[] = {
    // tag, switch, folder switch, folder, traits, script, seed

    // Menus and interface
    {"MENUTEST", "QORV_MENUTEST", "QORV_PRIVACYDIR", "screenshots/privacy", FROM_MENU, menu_test},
    {"I18NTEST", "QORV_I18NTEST", "QORV_I18NDIR", "screenshots/i18n", FROM_MENU, language_gate},
    {"UIPATH", "QORV_UIPATH", nullptr, "screenshots/uipath", FROM_MENU, ui_path},

    // A whole game, controls and camera
    {"FPTEST", "QORV_FPTEST", nullptr, "screenshots/fptest", NO_INTRO, first_person_test},
    {"BUSTEST", "QORV_BUSTEST", nullptr, "bustest", NO_OPPONENT, bus_test},
    {"HQPERF", "QORV_HQPERF", nullptr, "bustest", NO_OPPONENT | NEEDS_DISPLAY, hq_performance},
    {"I18NPROBLEMTEST", "QORV_I18NPROBLEMTEST", "QORV_I18NPROBLEMDIR", "screenshots/i18n-problemtest", FROM_MENU, language_problems},
    {"FACTORYUI", "QORV_FACTORYUI", "QORV_FACTORYUIDIR", "screenshots/factoryui", AT_ONCE | NO_INTRO, factory_ui, test_colony},
    {"BARSTEST", "QORV_BARSTEST", "QORV_BARSDIR", "screenshots/barstest", AT_ONCE | NO_INTRO | NEEDS_DISPLAY, bars_test},
    {"PANTEST", "QORV_PANTEST", nullptr, "", NO_INTRO, pan_test},
    {"F12TEST", "QORV_F12TEST", nullptr, "", NO_INTRO, timed_shot},
    {"F12_EVERY", "QORV_F12_EVERY", nullptr, "", FROM_MENU, periodic_shots},

    // Colony and economy
    {"BUILDPAD", "QORV_BUILDPADTEST", "QORV_BUILDPADDIR", "screenshots/buildpadtest", AT_ONCE | NO_OPPONENT, build_pad, test_colony},
    {"FUELTEST", "QORV_FUELTEST", "QORV_FUELDIR", "screenshots/fueltest", AT_ONCE | NO_OPPONENT, fuel_delivery, test_colony},
    {"ISRUTEST", "QORV_ISRUTEST", "QORV_ISRUDIR", "screenshots/isrutest", AT_ONCE | NO_INTRO, isru_chain, test_colony},
    {"WORKSHOPTEST", "QORV_WORKSHOPTEST", "QORV_WORKSHOPDIR", "screenshots/workshoptest", NO_OPPONENT, workshop, test_colony},
    {"GATESTAND", "QORV_GATESTAND", "QORV_GATEDIR", "screenshots/gatestand", NO_OPPONENT, gate_stand, test_colony},
    {"PORTWATCH", "QORV_PORTWATCH", "QORV_PORTWATCHDIR", "screenshots/portwatch", AT_ONCE | NO_INTRO, port_watch, test_colony},
    {"COLONYWATCH", "QORV_COLONYWATCH", "QORV_COLONYWATCHDIR", "screenshots/colonywatch", FROM_MENU, colony_watch},
    {"ZONEWATCH", "QORV_ZONEWATCH", "QORV_ZONEDIR", "screenshots/zonewatch", FROM_MENU, zone_watch},
    {"FACTORYWATCH", "QORV_FACTORYWATCH", "QORV_FACTORYDIR", "screenshots/factorywatch", FROM_MENU, factory_watch},

    // Hoppers
    {"HOPDEMO", "QORV_HOPDEMO", nullptr, "", AT_ONCE | NO_INTRO, out_and_back, hopper_scene},
    {"HOPFP", "QORV_HOPFP", "QORV_HOPFPDIR", "screenshots/hopfp", AT_ONCE | NO_INTRO, cockpit_test, pilot_colony},

    // Saves
    {"SAVETEST", "QORV_SAVETEST", "QORV_SAVEDIR", "screenshots/savetest", NO_OPPONENT, save_in_flight, test_colony},
    {"CARRIERTEST", "QORV_CARRIERTEST", nullptr, "", FROM_MENU, carrier_counts},

    // Network and language models
    {"LLMTEST", "QORV_LLMTEST", nullptr, "", NO_INTRO, llm_modes},
    {"LLMHOPTEST", "QORV_LLMHOPTEST", "QORV_LLMHOPDIR", "screenshots/llmhoptest", NO_INTRO, llm_hopper, model_colony},
    {"HOPNETTEST", "QORV_HOPNETTEST", "QORV_HOPNETDIR", "screenshots/hopnettest", FROM_MENU, hopper_in_match, two_colonies},

    // Matches and demonstrations
    {"SCALECMP", "QORV_SCALECMP", nullptr, "", NO_INTRO, nullptr, scale_comparison},
    {"BCAM", "QORV_BCAM", nullptr, "", FROM_MENU, site_demo, building_row},
    {"SITEDEMO", "QORV_SITEDEMO", nullptr, "", FROM_MENU, site_demo},
    {"BUILDDEMO", "QORV_BUILDDEMO", nullptr, "", NO_INTRO, nullptr, construction_site},
    {"CEXDEMO", "QORV_CEXDEMO", nullptr, "", NO_OPPONENT, nullptr, test_colony},
    {"LASERDEMO", "QORV_LASERDEMO", nullptr, "", SCRIPTED_BASE, nullptr},
    {"MARCHTEST", "QORV_MARCHTEST", "QORV_MARCHDIR", "screenshots/marchtest", SCRIPTED_BASE, march},
    {"MATCH", "QORV_MATCH", nullptr, "screenshots/match_live", FROM_MENU, match_watch},

    // Pictures and speed
    {"PERFTEST", "QORV_PERFTEST", nullptr, "", SCRIPTED_BASE, march_cost},
    {"AUTOPLAY", "QORV_AUTOPLAY", nullptr, "", AT_ONCE | NEEDS_DISPLAY, restless_camera},
    {"PERFSTAND", "QORV_PERFSTAND", nullptr, "", NEEDS_DISPLAY, frame_cost},
    {"MAPTEST", "QORV_MAPTEST", nullptr, "", NEEDS_DISPLAY, map_flight},
    {"SHADOWSTRESS", "QORV_SHADOWSTRESS", "QORV_SHADOWSTRESSDIR", "screenshots/shadowstress", NO_INTRO | NEEDS_DISPLAY, shadow_stress},
    {"SHADOWZOOM", "QORV_SHADOWZOOM", "QORV_SHADOWZOOMDIR", "screenshots/shadowzoom", NO_INTRO, shadow_zoom},
    {"GATEFP", "QORV_GATEFP", nullptr, "", AT_ONCE | NO_INTRO, nullptr},
    {"LATPROBE", "QORV_LATPROBE", nullptr, "", FROM_MENU, lane_probe},
    {"DECKPERF", "QORV_DECKPERF", nullptr, "", FROM_MENU, deck_cost},

    // Stand and probes
};

// clang-format on

std::span<const Row> table() { return ROWS; }

} // namespace vantrel::scenario
