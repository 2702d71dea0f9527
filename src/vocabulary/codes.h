#pragma once

#include "base/types.h"

// The numbers of these codes are stored in saved games and printed in statistics.
namespace vantrel {

enum class UnitState : u8 { Idle, Walking, Fighting, Dead };

// What a robot's status caption says in this tick. It is there to be read by people: no rule depends on it.
enum class Activity : u8 {
    None,
    CalculatingRoute,
    WaitingForRegolith,
    WorkshopFull,
    WarehouseFull,
    GoingToBuild,
    Building,
    GoingToDeposit,
    Digging,
    CarryingToWarehouse,
    CarryingRegolith,
    CarryingMetal,
    FetchingCargo,
    InQueue,
    Scouting,
    PathBlocked,
    QueueForLoading,
    QueueForUnloading,
    Loading,
    Unloading,
    AwaitingOrders,
    ExecutingOrder,
    Attacking,
    ManualControl,
    Guarding,
    TowingHopper,
    CarryingFuel,
    WaitingForFuel,
    BreakingFree,
    Reserve,
};
inline constexpr int ACTIVITY_COUNT = 30;

// What keeps a robot in place in this tick although it has work. Whoever makes it stand says so.
enum class KeptBy : u8 {
    Nothing,
    LoadingQueue,
    UnloadingQueue,
    Loading,
    Unloading,
    MissingRegolith,
    MissingFuel,
    FullWorkshop,
    FullStore,
    Digging,
    Building,
};

// The errand of a carrier at a port.
enum class Job : u8 {
    None,
    FetchRegolith,
    DeliverRegolith,
    FetchWorkshopMetal,
    DeliverFactoryMetal,
    DeliverStoreMetal,
    FetchStoreMetal,
    FetchFuel,
    DeliverFuel,
    FetchSubstance,
    DeliverSubstance,
    ReturnFuel,
};

enum class Substance : u8 { None, CO2, H2, O2, CH4, Water };

// Kinds from FirstSubstance on are that number plus a Substance.
enum class LoadKind : u8 { Regolith, WorkshopMetal, Water, StoreMetal, Fuel, FirstSubstance = 10 };

constexpr LoadKind load_kind_of(Substance substance) {
    return static_cast<LoadKind>(static_cast<u8>(LoadKind::FirstSubstance) + static_cast<u8>(substance));
}

constexpr bool is_metal(LoadKind kind) { return kind == LoadKind::WorkshopMetal || kind == LoadKind::StoreMetal; }

constexpr bool is_substance(LoadKind kind) { return kind >= LoadKind::FirstSubstance; }

// Why a robot's stay at a port ended. Kept for whoever reads a dump; no rule depends on it.
enum class ServiceEnd : u16 {
    None,
    TaskReset,
    LeftPort,
    JobChanged,
    PortWaitExpired = 5,
    WaitsForRoom,
    JobDropped,
    LostFirstPlace,
    NothingToDo,
    HandedOver,
    ExtractorExhausted,
    PickUpQueue,
    ExtractorNotReady,
    Loaded,
    WaitsForStoreRoom,
    DeliveryQueue,
    StoreFull,
    DeliveryPortBusy,
    Unloaded,
    PortVanished = 200,
};

// A ghost exists only in the application's build mode, never in the world.
enum class BuildingState : u8 { Ghost, UnderConstruction, Operational };

enum class HopperState : u8 { Ready, Flying, LandedWild, Manual, Crashed };

enum class FlightPhase : u8 { Climb, Boost, Descent };

// What a commander is told a robot does.
enum class UnitRole : u8 { Free, Moving, Gathering, Carrier, Building, Fighting, Avatar };

// The places in a building's four `stores`. Those of a MainBase or a Warehouse:
inline constexpr usize STORED_REGOLITH = 0;
inline constexpr usize STORED_METAL = 2;
inline constexpr usize STORED_WATER = 3;
// Those of a building that makes something. A LandingPad keeps its fuel as its main output.
inline constexpr usize MAIN_OUTPUT = 0;
inline constexpr usize SECOND_OUTPUT = 1;
inline constexpr usize FIRST_INPUT = 2;
inline constexpr usize SECOND_INPUT = 3;

} // namespace vantrel
