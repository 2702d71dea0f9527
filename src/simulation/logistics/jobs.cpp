#include "simulation/logistics/jobs.h"

#include "simulation/logistics/port_walks.h"

namespace vantrel::simulation {
namespace {

constexpr bool FETCH = false;
constexpr bool DELIVER = true;
constexpr i16 RESERVATION_TICKS = 360;

using enum Activity;

// In the order of `Job`.
// clang-format off
constexpr JobRule JOB_RULES[] = {
    {},
    {Place::BestStore,     FETCH,   LoadKind::Regolith,       FULL_LOAD, FetchingCargo,    KeptBy::MissingRegolith},
    {Place::Workshop,      DELIVER, LoadKind::Regolith,       0,         CarryingRegolith, KeptBy::FullWorkshop},
    {Place::Workshop,      FETCH,   LoadKind::WorkshopMetal,  FULL_LOAD, FetchingCargo,    KeptBy::Nothing},
    {Place::Factory,       DELIVER, LoadKind::StoreMetal,     0,         CarryingMetal,    KeptBy::FullStore},
    {Place::BestStore,     DELIVER, LoadKind::WorkshopMetal,  0,         CarryingMetal,    KeptBy::FullStore},
    {Place::GivenStore,    FETCH,   LoadKind::StoreMetal,     FULL_LOAD, FetchingCargo,    KeptBy::FullStore},
    {Place::FuelPlant,     FETCH,   LoadKind::Fuel,           380,       FetchingCargo,    KeptBy::MissingFuel},
    {Place::Pad,           DELIVER, LoadKind::Fuel,           0,         CarryingFuel,     KeptBy::FullStore},
    {Place::ChainBuilding, FETCH,   LoadKind::FirstSubstance, 150,       FetchingCargo,    KeptBy::MissingFuel},
    {Place::ChainBuilding, DELIVER, LoadKind::FirstSubstance, 0,         CarryingFuel,     KeptBy::FullStore},
    {Place::FuelPlant,     DELIVER, LoadKind::Fuel,           0,         CarryingFuel,     KeptBy::FullStore},
};
// clang-format on
static_assert(std::size(JOB_RULES) == static_cast<usize>(Job::ReturnFuel) + 1);

} // namespace

const JobRule& rule_of(Job job) { return JOB_RULES[static_cast<usize>(job)]; }

void set_unit_job(Simulation& sim, RobotIndex unit, Job job, i32 target) {
    if (job != Job::None) {
        sim.staff_idle_ticks[unit] = 0;
        if (sim.service[unit] != 0) return;
    }
    if (sim.unit_dest_kind[unit] == job && sim.unit_dest_index[unit] == target) return;
    sim.unit_dest_kind[unit] = job;
    sim.unit_dest_index[unit] = target;
    clear_port_timer(sim, unit, ServiceEnd::JobChanged);
    end_port_detour(sim, unit);
}

void reserve_store(Simulation& sim, RobotIndex unit, StoreIndex store) {
    sim.reserved_store[unit] = store.value;
    sim.reserve_ticks[unit] = RESERVATION_TICKS;
}

} // namespace vantrel::simulation
