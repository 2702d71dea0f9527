#pragma once

#include "models/building_kind.h"
#include "planet/deposit.h"
#include "vocabulary/fields.h"
#include "vocabulary/indices.h"

#include <optional>
#include <vector>

// The commands that the simulation applies, at a tick.
namespace vantrel::cmd {

using RobotList = std::vector<RobotIndex>;

struct Circle {
    DVec3 centre{};
    f64 radius_m{};
    VANTREL_FIELDS(centre, radius_m)
};
struct FactoryGate {
    DVec3 gate{};
    DVec3 rally{};
    VANTREL_FIELDS(gate, rally)
};
struct WorkshopItem {
    DVec3 position{};
    bool working{};
    u32 crew{};
    VANTREL_FIELDS(position, working, crew)
};

struct Select {
    RobotList ids{};
    bool additive{};
    VANTREL_FIELDS(ids, additive)
};
struct ClearSelection {};
struct Move {
    DVec3 target{};
    VANTREL_FIELDS(target)
};
struct Attack {
    RobotIndex enemy{};
    VANTREL_FIELDS(enemy)
};
struct AttackBuilding {
    BuildingIndex building{};
    VANTREL_FIELDS(building)
};
struct DeclareWar {
    Side faction{};
    VANTREL_FIELDS(faction)
};
struct FactionStance {
    Side faction{};
    bool aggressive{};
    VANTREL_FIELDS(faction, aggressive)
};
struct SetBuildings {
    std::vector<Circle> obs{};
    VANTREL_FIELDS(obs)
};
struct SetBuildSites {
    Side faction{};
    std::vector<DVec3> sites{};
    VANTREL_FIELDS(faction, sites)
};
struct SetColonyEconomy {
    Side faction{};
    f32 e_produce{};
    f32 e_consume{};
    f32 regolith_produce{};
    f32 metal_produce{};
    f32 vantrel_rate{};
    VANTREL_FIELDS(faction, e_produce, e_consume, regolith_produce, metal_produce, vantrel_rate)
};
struct SetFactories {
    Side faction{};
    std::vector<FactoryGate> gates{};
    VANTREL_FIELDS(faction, gates)
};
// A zero gate leaves the choice of the factory to the world.
struct QueueVantrel {
    Side faction{};
    DVec3 gate{};
    DVec3 rally{};
    VANTREL_FIELDS(faction, gate, rally)
};
struct UnqueueVantrel {
    Side faction{};
    DVec3 gate{};
    VANTREL_FIELDS(faction, gate)
};
struct SetExtractors {
    Side faction{};
    std::vector<DepositIndex> deposits{};
    VANTREL_FIELDS(faction, deposits)
};
struct Gather {
    Side faction{};
    RobotList ids{};
    DepositIndex deposit{};
    VANTREL_FIELDS(faction, ids, deposit)
};
struct SetWarehouses {
    Side faction{};
    std::vector<DVec3> positions{};
    f32 capacity{};
    VANTREL_FIELDS(faction, positions, capacity)
};
struct SetDeposits {
    std::vector<Deposit> deposits{};
    VANTREL_FIELDS(deposits)
};
struct RegenDeposits {
    DVec3 focus{};
    f64 radius_m{};
    VANTREL_FIELDS(focus, radius_m)
};
struct SetWorkshops {
    Side faction{};
    std::vector<WorkshopItem> workshops{};
    VANTREL_FIELDS(faction, workshops)
};
struct SetEnemyAi {
    DVec3 gate{};
    DVec3 rally{};
    DVec3 base{};
    bool enabled{};
    VANTREL_FIELDS(gate, rally, base, enabled)
};
struct SetMatchMode {
    bool on{};
    VANTREL_FIELDS(on)
};
struct MatchOrder {
    Side faction{};
    RobotList ids{};
    DVec3 target{};
    VANTREL_FIELDS(faction, ids, target)
};
struct MatchAttack {
    Side faction{};
    RobotList ids{};
    RobotIndex enemy{};
    VANTREL_FIELDS(faction, ids, enemy)
};
struct MatchAttackBuilding {
    Side faction{};
    RobotList ids{};
    BuildingIndex building{};
    VANTREL_FIELDS(faction, ids, building)
};
struct GatherAt {
    Side faction{};
    RobotList ids{};
    DepositCell cell{};
    DVec3 normal{};
    VANTREL_FIELDS(faction, ids, cell, normal)
};
struct AiCameraLook {
    Side faction{};
    DVec3 focus{};
    f64 altitude_m{};
    VANTREL_FIELDS(faction, focus, altitude_m)
};
struct GrantResources {
    Side faction{};
    f32 metal{};
    f32 regolith{};
    f32 water{};
    VANTREL_FIELDS(faction, metal, regolith, water)
};
struct DebugSpawn {
    DVec3 center{};
    u32 count{};
    Side faction{};
    VANTREL_FIELDS(center, count, faction)
};
// Turn and pitch are increments, in radians.
struct AvatarCtl {
    RobotIndex id{};
    i8 fwd{};
    i8 strafe{};
    f32 turn{};
    f32 pitch{};
    VANTREL_FIELDS(id, fwd, strafe, turn, pitch)
};
struct AvatarFire {
    RobotIndex id{};
    VANTREL_FIELDS(id)
};
struct AvatarRelease {
    RobotIndex id{};
    VANTREL_FIELDS(id)
};
struct PlaceBuilding {
    Side faction{};
    BuildingKind kind{};
    DVec3 normal{};
    DVec3 heading{};
    VANTREL_FIELDS(faction, kind, normal, heading)
};
struct RemoveBuilding {
    Side faction{};
    BuildingIndex idx{};
    VANTREL_FIELDS(faction, idx)
};
struct HopperBoard {
    Side faction{};
    BuildingIndex pad_idx{};
    RobotList ids{};
    VANTREL_FIELDS(faction, pad_idx, ids)
};
struct HopperLaunch {
    Side faction{};
    DVec3 target{};
    VANTREL_FIELDS(faction, target)
};
struct HopperUnload {
    Side faction{};
    VANTREL_FIELDS(faction)
};
struct HopperCockpit {
    Side faction{};
    VANTREL_FIELDS(faction)
};
struct HopperCtl {
    Side faction{};
    f32 turn{};
    f32 pitch{};
    f32 roll{};
    f32 throttle{};
    f32 rcs{};
    VANTREL_FIELDS(faction, turn, pitch, roll, throttle, rcs)
};
struct HopperCockpitExit {
    Side faction{};
    VANTREL_FIELDS(faction)
};
struct HopperAutoLand {
    Side faction{};
    VANTREL_FIELDS(faction)
};
struct SetBuildingEnabled {
    Side faction{};
    BuildingIndex idx{};
    bool enabled{};
    VANTREL_FIELDS(faction, idx, enabled)
};
struct SetBuildingCarriers {
    Side faction{};
    BuildingIndex idx{};
    u32 carriers{};
    VANTREL_FIELDS(faction, idx, carriers)
};
struct AdjustBuildingCarriers {
    Side faction{};
    BuildingIndex idx{};
    i32 delta{};
    VANTREL_FIELDS(faction, idx, delta)
};
struct SetBuildingRally {
    Side faction{};
    BuildingIndex idx{};
    std::optional<DVec3> rally{};
    VANTREL_FIELDS(faction, idx, rally)
};

} // namespace vantrel::cmd
