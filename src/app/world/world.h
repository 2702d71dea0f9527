#pragma once

#include "app/build_mode/build_mode.h"
#include "app/frame/blend_report.h"
#include "app/world/autosave.h"
#include "app/world/selection.h"
#include "audio/cues.h"
#include "bus/match_orders.h"
#include "runner/referee.h"
#include "scene/frame.h"
#include "ui/hud/selection_record.h"
#include "vocabulary/command_fwd.h"

#include <deque>
#include <variant>

namespace vantrel {

class SimThread;
struct WorldPack;
struct Pilot;
struct Spectator;

// Where the simulation lives: held here at first, on its own thread once it has been handed off.
class WorldHost {
public:
    explicit WorldHost(Simulation sim);
    ~WorldHost();

    // Exactly one of the two is there.
    Simulation* held() const;
    SimThread* worker() const;
    void hand_off(u64 horizon = UINT64_MAX);
    // To a worker without a thread, which moves only in advance_to().
    void hand_off_stepped(f64 now_s, u64 horizon = UINT64_MAX);
    void advance_to(f64 now_s);

    SnapshotPtr latest_snapshot() const;
    // A held world takes the commands at once, whatever their ticks.
    void send(std::vector<TimedCommand> batch);

private:
    std::variant<std::unique_ptr<Simulation>, std::unique_ptr<SimThread>> place_;
};

// Where the camera was when the deposits were last generated around it.
struct DepositArea {
    DVec3 focus;
    f64 altitude_m = 1;
};

// The selection's card, and what it was written from. Snapshots are used again, so the tick counts too.
struct KeptCard {
    std::optional<menu::InfoPanel> panel;
    std::weak_ptr<const SimSnapshot> snapshot;
    u64 tick = 0;
    menu::Selected selected;
};

// All that belongs to one world and ends with it.
struct World {
    explicit World(Simulation sim);
    ~World();

    const Terrain& terrain() const { return *snapshot->terrain; }

    WorldHost host;
    SnapshotPtr snapshot; // the one that this frame shows; never null
    bool paused = false;  // as the host was last told
    SpecTablePtr specs;
    std::optional<u64> rock_field;
    std::unique_ptr<WorldPack> pack; // only if its ground came from one

    DVec3 start_point;
    std::optional<DVec3> opponent_start;
    Side local_side = 0;
    bool observer = false;            // computers play both sides
    std::optional<MatchOrders> match; // only in a network match
    simulation::Referee referee;      // of a local game

    // Gathered during a drain and sent at its end. If the world is unloaded before that, they end with it.
    std::vector<TimedCommand> batch;

    std::unique_ptr<Pilot> pilot;         // never null
    std::unique_ptr<Spectator> spectator; // only of a game between computers
    Selection selection;
    std::optional<BuildMode> build_mode;
    PerSide<Refusal> refusals; // of each side's last BuildAt or DemolishAt that was turned down

    RobotMotion motion;
    ShownBuildings buildings;       // with their doors
    std::vector<PlacedBody> bodies; // of the buildings and landed hoppers near the camera
    BlendReport blend_report;
    DepositArea deposit_area;
    Autosave autosave;
    std::deque<Notice> news; // of this world
    KeptCard card;
    audio::CueMemory heard;
    u64 shown_refusal_tick = 0;
    u32 shown_freed_robots = 0;
    bool knows_of_war = false; // the player has been told, or began at war
};

} // namespace vantrel
