#include "ai_commander/expansion/hopper_trip.h"

#include "vocabulary/hopper.h"

#include <algorithm>

namespace vantrel::ai_commander {
namespace {

constexpr u64 STAGE_LIMIT_TICKS = 7'200;
constexpr f64 BOARDING_M = 45;
constexpr f64 LANDED_NEAR_M = 120;
constexpr f64 CAMERA_MARGIN_M = 60;

const AiVisibleHopper* own_hopper(const AiWorldView& view) {
    const auto hopper = std::ranges::find(view.hoppers, view.faction, &AiVisibleHopper::faction);
    return hopper == view.hoppers.end() ? nullptr : &*hopper;
}

bool is_flying(const AiVisibleHopper* hopper) { return hopper && hopper->state == HopperState::Flying; }

void enter(HopperTrip& trip, HopperTripStage stage, const AiWorldView& view) {
    trip.stage = stage;
    trip.stage_tick = view.tick;
}

// Passengers are let out when their trip is given up.
Order let_out(const AiWorldView& view, const AiVisibleHopper* hopper) {
    if (!hopper || is_flying(hopper) || hopper->passengers == 0) return {};
    return cmd::HopperUnload{.faction = view.faction};
}

// A save keeps the passengers but not their trip, and a war can leave a side no others. Those who have just landed for
// the first time leave by themselves once the ramp is down.
Order without_trip(const AiWorldView& view, const AiVisibleHopper* hopper) {
    return hopper && (hopper->ramp_open || hopper->passengers < view.vantrel_alive) ? let_out(view, hopper) : Order{};
}

Order cancel(Decision& d, const AiVisibleHopper* hopper) {
    constexpr std::string_view STAGES[] = {"ToPad", "Board", "Launch", "Unload"};
    const std::string_view stage = STAGES[static_cast<usize>(d.ai.hopper_trip->stage)];
    d.note("ИИ: рейс хоппера отменён по таймауту стадии {}", stage);
    if (d.ai.hopper_trip->olympus) {
        d.ai.olympus = HopperTripState::Idle;
        log::print("OLYMPUS_MISSION сторона {}: рейс сорван на стадии {} (тик {}) — попытка будет повторена",
                   d.view.faction, stage, d.view.tick);
    }
    d.ai.hopper_trip.reset();
    return let_out(d.view, hopper);
}

Order board(Decision& d, HopperTrip& trip) {
    if (!camera_over(d.view, trip.pad_point, CAMERA_MARGIN_M)) {
        return look_at(d, trip.pad_point, COLONY_ALTITUDE_M);
    }
    RobotList boarders;
    for (const AiVisibleUnit& unit : d.view.units) {
        if (unit.faction == d.view.faction && closer_than(unit.normal, trip.pad_point, BOARDING_M) &&
            std::ranges::count(trip.passengers, RobotIndex(unit.id)) > 0) {
            boarders.push_back(unit.id);
        }
    }
    if (boarders.empty()) return {};
    trip.passengers = boarders;
    enter(trip, HopperTripStage::Board, d.view);
    d.note("ИИ: погрузка {} основателей в хоппер", boarders.size());
    return cmd::HopperBoard{.faction = d.view.faction, .pad_idx = trip.pad_index, .ids = std::move(boarders)};
}

Order launch(Decision& d, HopperTrip& trip, const AiVisibleHopper& hopper) {
    if (hopper.passengers == 0) return {};
    enter(trip, HopperTripStage::Launch, d.view);
    d.note("ИИ: старт хоппера с {} на борту, дальность {:.0f} м", hopper.passengers,
           distance_m(trip.pad_point, trip.destination));
    return cmd::HopperLaunch{.faction = d.view.faction, .target = trip.destination};
}

Order await_landing(Decision& d, HopperTrip& trip, const AiVisibleHopper& hopper) {
    if (is_flying(&hopper)) return {}; // a flight can take ten minutes, and the colonies need the camera
    if (no_farther_than(hopper.normal, trip.destination, LANDED_NEAR_M)) {
        enter(trip, HopperTripStage::Unload, d.view);
        return cmd::HopperUnload{.faction = d.view.faction};
    }
    if (camera_over(d.view, trip.destination, CAMERA_MARGIN_M)) return {};
    return look_at(d, trip.destination, COLONY_ALTITUDE_M);
}

Order hand_over(Decision& d) {
    const HopperTrip trip = *std::exchange(d.ai.hopper_trip, std::nullopt);
    d.ai.expeditions.push_back({trip.passengers, trip.destination, trip.deposit, d.view.tick});
    if (trip.olympus) {
        d.ai.olympus = HopperTripState::Done;
        log::print("OLYMPUS_RESULT сторона {}: тик {} — {} вантрел высажены на склоне Олимпа, основание "
                   "колонии начато",
                   d.view.faction, d.view.tick, trip.passengers.size());
    }
    d.note("ИИ: экипаж высажен, колония будет основана на месте посадки");
    return look_at(d, trip.destination, COLONY_ALTITUDE_M);
}

} // namespace

const AiVisibleHopper* ready_hopper(const AiWorldView& view) {
    const AiVisibleHopper* hopper = own_hopper(view);
    return hopper && hopper->state == HopperState::Ready ? hopper : nullptr;
}

bool can_reach(const AiVisibleHopper& hopper, f64 metres, u32 boarders) {
    return metres <= simulation::hopper_range_m(hopper.fuel_kg, hopper.passengers + boarders);
}

f32 fuel_needed_kg(f64 metres, u32 passengers) {
    f32 too_little = 0;
    f32 enough = HOPPER_TANK_KG;
    while (enough - too_little > 0.1f) {
        const f32 fuel = (too_little + enough) / 2;
        (simulation::hopper_range_m(fuel, passengers) >= metres ? enough : too_little) = fuel;
    }
    return enough;
}

WorldCommand begin_trip(Decision& d, const AiVisibleHopper& hopper, HopperTrip trip) {
    trip.pad_point = hopper.normal;
    trip.pad_index = *hopper.pad_idx;
    enter(trip, HopperTripStage::ToPad, d.view);
    d.ai.hopper_trip = std::move(trip);
    return march(d, d.ai.hopper_trip->passengers, hopper.normal);
}

Order step_hopper_trip(Decision& d) {
    const AiVisibleHopper* hopper = own_hopper(d.view);
    if (!d.ai.hopper_trip) return without_trip(d.view, hopper);
    HopperTrip& trip = *d.ai.hopper_trip;
    if (is_flying(hopper)) trip.stage_tick = d.view.tick; // time in flight does not count toward the trip's timeout
    if (ticks_since(trip.stage_tick, d.view) > STAGE_LIMIT_TICKS) return cancel(d, hopper);

    switch (trip.stage) {
    case HopperTripStage::ToPad: return board(d, trip);
    case HopperTripStage::Board: return hopper ? launch(d, trip, *hopper) : Order{};
    case HopperTripStage::Launch: return hopper ? await_landing(d, trip, *hopper) : Order{};
    case HopperTripStage::Unload: return hand_over(d);
    }
    return {};
}

} // namespace vantrel::ai_commander
