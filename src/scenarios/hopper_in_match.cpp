// QORV_HOPNETTEST: hoppers cannot be flown in a network match. Both sides begin with a full colony; with the pad
// selected there is no hopper button, and six hopper commands on the bus leave the hopper as it stands.

#include "app/network/network.h"
#include "app/world/world.h"
#include "base/sphere.h"
#include "scenarios/colonies/test_colony.h"
#include "scenarios/harness/context.h"

namespace vantrel::scenario {
namespace {

constexpr f64 ALTITUDE_M = 300;

bool shows_pad_buttons(Context& s) { return !lacks_pad_buttons(s.ask(query::UiList{}).json); }

void try_to_fly(Context& s, const PadColony& colony) {
    const Side side = s.app.world->local_side;
    s.push(cmd::HopperBoard{side, colony.pad_idx, {}});
    s.push(cmd::HopperLaunch{side, point_beside(colony.hopper.normal, 20'000, 0)});
    s.push(cmd::HopperUnload{side});
    s.push(cmd::HopperCockpit{side});
    s.push(cmd::HopperCtl{side, 0.2f, 0.2f, 0, 1, 0});
    s.push(cmd::HopperCockpitExit{side});
    s.drain();
}

PadColony colony_afterwards(Context& s) {
    const auto check = pad_infrastructure_ready(s.state());
    if (!check.failure.empty()) s.fail("после hopper-команд: {}", check.failure);
    if (!check.ready) s.fail("после hopper-команд разрушилось предусловие полной колонии");
    return *check.ready;
}

} // namespace

Script hopper_in_match(Context& s) {
    s.fail_suffix = " BUS_ONLY=1";
    s.result_file = "hopnet_result.txt";
    co_await at(Hook::AfterLayout);
    co_await until([&] { return match_phase(s.app) > net::MatchPhase::Loading; });

    const PadColony colony =
        co_await pad_colony_ready(s, "предусловие кадра: ", ticks(90),
                                  "предусловие кадра не выполнено: нет 9 зданий, 40 вантрел или готового хоппера");
    s.push(cmd::SelectBuilding{colony.pad_idx});
    s.look_at(colony.centre, ALTITUDE_M);
    s.drain();
    s.say("HOPNETTEST 1: BUS подтвердил 9 зданий, {} вантрел, энергию {:+.0f}, воду {:.1f}; пад выбран, камера базы "
          "300 м",
          colony.alive, colony.power_balance, colony.water);
    co_await world_ticks(15);

    if (shows_pad_buttons(s)) s.fail("в сетевом матче видна хотя бы одна кнопка хоппера");
    if (std::abs(s.ask(query::CameraPose{}).altitude_m - ALTITUDE_M) > 20)
        s.fail("Query::CameraPose не подтвердил высоту базы 300 м");
    try_to_fly(s, colony);
    s.say("HOPNETTEST 2: все шесть команд хоппера поданы через BUS");
    const u64 judged_at = s.tick() + 30;
    co_await until([&] { return colony_afterwards(s).tick >= judged_at; });

    if (!colony_afterwards(s).hopper.same_flight(colony.hopper))
        s.fail("локальный sim изменился от заблокированной hopper-команды");
    if (shows_pad_buttons(s)) s.fail("кнопки хоппера появились после ожидания");
    const std::string picture = s.shot("network_hopper_blocked.png");
    co_await picture_written();
    s.pass("FULL_COLONY=1 VANTRELS=40 POWER_POSITIVE=1 UI_HIDDEN=1 COMMANDS_BLOCKED=6 CAMERA_QUERY=1 SCREENSHOT={} "
           "BUS_ONLY=1",
           picture);
}

} // namespace vantrel::scenario
