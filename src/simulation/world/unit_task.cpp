#include "simulation/world/unit_task.h"

namespace vantrel::simulation {
namespace {

void end_carrier_jobs(Robots& robots, RobotIndex unit) {
    if (robots.unit_workshop_slot[unit] || robots.unit_haul_job[unit] || is_substance(robots.unit_load_kind[unit]))
        robots.unit_load[unit] = 0;
    robots.unit_workshop_slot[unit] = NO_INDEX;
    robots.unit_haul_job[unit] = NO_INDEX;
    robots.unit_isru_job[unit] = NO_INDEX;
    robots.isru_target[unit] = NO_INDEX;
    robots.isru_substance[unit] = Substance::None;
    robots.unit_dest_kind[unit] = Job::None;
    robots.unit_dest_index[unit] = NO_INDEX;
}

} // namespace

void end_port_visit(Robots& robots, RobotIndex unit) {
    if (robots.service[unit] != 0) robots.service_end[unit] = ServiceEnd::TaskReset;
    robots.service[unit] = 0;
    robots.endpoint[unit] = NO_INDEX;
    robots.unit_port_slot[unit] = 0;
    robots.port_hold[unit] = false;
    robots.detour_port[unit] = NO_INDEX;
    robots.phase[unit] = 0;
    robots.exiting[unit] = false;
    robots.exit_port[unit] = NO_INDEX;
    robots.unit_retry_ticks[unit] = 0;
    robots.unit_retry_reason[unit] = KeptBy::Nothing;
}

void reset_unit_task(Robots& robots, RobotIndex unit) {
    robots.unit_guard[unit] = false;
    robots.leave_after_delivery[unit] = false;
    robots.unit_deposit[unit] = NO_INDEX;
    robots.unit_build_site[unit] = NO_INDEX;
    robots.unit_attack_target[unit] = NO_INDEX;
    robots.unit_attack_building[unit] = NO_INDEX;
    end_carrier_jobs(robots, unit);
    end_port_visit(robots, unit);
}

void take_over_unit(Robots& robots, RobotIndex unit) {
    reset_unit_task(robots, unit);
    robots.unit_group_id[unit] = 0;
    robots.recruit_cooldown[unit] = 0;
    robots.has_move[unit] = false;
}

void stop_gathering(Robots& robots, RobotIndex unit) {
    robots.unit_deposit[unit] = NO_INDEX;
    robots.unit_has_load[unit] = false;
}

} // namespace vantrel::simulation
