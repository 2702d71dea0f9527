#pragma once

#include "ai_commander/memory.h"
#include "base/random.h"

#include <optional>
#include <string>
#include <vector>

namespace vantrel {

using RobotList = std::vector<RobotIndex>;

struct AiColony {
    DVec3 centre;
    DVec3 deposit_centre;
    u64 founded_tick = 0;
    u8 given_up = 0; // bit (kind mod 8): the last three kinds share the bits of the first three

    // Not saved.
    u64 kinds_seen_tick = 0;
    u32 failures = 0;
    u16 kinds_present = 0; // bit k: an operational building of kind k at `kinds_seen_tick`
    u8 refusals = 0;

    VANTREL_FIELDS(centre, deposit_centre, founded_tick, given_up, kinds_seen_tick, failures, kinds_present, refusals)
};

// The long-lived part of a commander, in the order of the save file.
struct SavedCommander {
    Pcg rng;
    DVec3 home = UNSET_PLACE;
    DVec3 start_point = UNSET_PLACE;
    DVec3 home_copy = UNSET_PLACE; // where the camera is put after a load
    f32 war_threshold = 0;
    bool strike_all = false;
    std::optional<u64> first_arrival_tick;
    u32 colony_cursor = 0;
    std::vector<AiColony> colonies;

    VANTREL_FIELDS(rng, home, start_point, home_copy, war_threshold, strike_all, first_arrival_tick, colony_cursor,
                   colonies)
};

// With `Colony` the commander attends to the colony at `colony_cursor`.
enum class AiPhase : u8 { Start, Colony, Expansion, Prospect, Survey, StrikeCollect, StrikeTarget };

struct Expedition {
    RobotList crew;
    DVec3 goal;
    DVec3 deposit_centre;
    u64 started_tick = 0;

    VANTREL_FIELDS(crew, goal, deposit_centre, started_tick)
};

enum class HopperTripStage : u8 { ToPad, Board, Launch, Unload };
enum class HopperTripState : u8 { Idle, InFlight, Done };

struct HopperTrip {
    RobotList passengers;
    DVec3 destination;
    DVec3 deposit;
    DVec3 pad_point;
    u32 pad_index = 0;
    u64 stage_tick = 0;
    bool olympus = false;
    HopperTripStage stage = HopperTripStage::ToPad;

    VANTREL_FIELDS(passengers, destination, deposit, pad_point, pad_index, stage_tick, olympus, stage)
};

struct PendingBuild {
    u32 index = 0;
    u64 tick = 0; // when the site was last seen to grow
    f32 progress = 0;

    VANTREL_FIELDS(index, tick, progress)
};

// From here on a field named `..._tick` is, unless it says otherwise, the first tick at which its action is due again.
struct AiAttention {
    AiMemory memory;
    AiPhase phase = AiPhase::Start;
    std::string branch_label = "-";
    u64 next_decision_tick = 0;
    u64 camera_cooldown_tick = 0;
    u64 pulse_log_tick = 0;

    VANTREL_FIELDS(memory, phase, branch_label, next_decision_tick, camera_cooldown_tick, pulse_log_tick)
};

struct AiColonyCare {
    std::optional<PendingBuild> pending_build;
    std::optional<u64> deny_seen_tick; // of the last refusal handled
    std::optional<DVec3> last_placement;
    std::vector<DVec3> refused_spots;
    u64 carrier_tick = 0;
    u64 staffing_tick = 0;
    u64 reinforce_tick = 0;
    u64 rescue_tick = 0;
    u64 recall_tick = 0;
    u64 rotate_tick = 0;
    u64 reset_tick = 0;
    u64 dev_log_tick = 0;
    u32 gather_counter = 0;
    bool rotation_hurried = false;

    VANTREL_FIELDS(pending_build, deny_seen_tick, last_placement, refused_spots, carrier_tick, staffing_tick,
                   reinforce_tick, rescue_tick, recall_tick, rotate_tick, reset_tick, dev_log_tick, gather_counter,
                   rotation_hurried)
};

struct AiExpansion {
    std::vector<Expedition> expeditions;
    std::optional<HopperTrip> hopper_trip;
    std::optional<u32> last_expedition_robot;
    u64 arrival_look_tick = 0;
    u64 dry_tick = 0; // of the last attempt that found no site
    u64 expansion_hold_tick = 0;
    u64 expansion_retry_tick = 0;
    u32 look_around = 0;
    u32 dry_laps = 0;

    VANTREL_FIELDS(expeditions, hopper_trip, last_expedition_robot, arrival_look_tick, dry_tick, expansion_hold_tick,
                   expansion_retry_tick, look_around, dry_laps)
};

struct AiProspecting {
    std::optional<DVec3> prospect_target;
    u64 prospect_tick = 0;
    u32 prospect_count = 0;
    u32 prospect_scans = 0;
    u32 prospect_free = 0;

    VANTREL_FIELDS(prospect_target, prospect_tick, prospect_count, prospect_scans, prospect_free)
};

struct AiWar {
    std::optional<DVec3> survey_target;
    u64 survey_started_tick = 0; // 0: no survey is being timed
    u64 survey_block_tick = 0;
    u64 scout_tick = 600;
    u64 assess_tick = 900;
    u32 scout_rounds = 0;
    u8 war_confirmations = 0;
    std::optional<DVec3> strike_rally;
    RobotList strike_group;
    u64 strike_tick = 0;
    u64 strike_colony = 0;
    u64 guard_tick = 0;

    VANTREL_FIELDS(survey_target, survey_started_tick, survey_block_tick, scout_tick, assess_tick, scout_rounds,
                   war_confirmations, strike_rally, strike_group, strike_tick, strike_colony, guard_tick)
};

struct AiOlympusMission {
    HopperTripState olympus = HopperTripState::Idle;
    u64 olympus_scan_until = 0;
    u64 olympus_scan_resume = 0;
    u64 olympus_log_tick = 0;
    u64 olympus_pad_look_tick = 0;
    u32 olympus_ring = 0;

    VANTREL_FIELDS(olympus, olympus_scan_until, olympus_scan_resume, olympus_log_tick, olympus_pad_look_tick,
                   olympus_ring)
};

// The whole mind of one side's computer commander.
struct AiCommander : SavedCommander, AiAttention, AiColonyCare, AiExpansion, AiProspecting, AiWar, AiOlympusMission {
    VANTREL_FIELD_GROUPS(SavedCommander, AiAttention, AiColonyCare, AiExpansion, AiProspecting, AiWar, AiOlympusMission)
};

namespace ai_commander {

// The world seed and the side decide its temper.
AiCommander create(u64 world_seed, Side side);

// Draws a home 4.5 to 7 km from the centre, and returns it.
DVec3 scatter_home(AiCommander& ai, DVec3 centre);

void set_home(AiCommander& ai, DVec3 site);

inline SavedCommander save_state(const AiCommander& ai) { return ai; }

// False when a record read from a file has a zero or non-finite number where none can be.
bool is_sound(const SavedCommander& saved);

// A commander with an empty memory that resumes shortly after `tick`.
AiCommander restore(SavedCommander saved, u64 tick);

} // namespace ai_commander
} // namespace vantrel
