#include "app/commanders/commanders.h"

#include "app/app.h"
#include "app/display.h"
#include "app/picture_file.h"
#include "app/world/intake.h"
#include "base/env.h"
#include "base/log.h"

#include <algorithm>
#include <fmt/core.h>

namespace vantrel {
namespace {

constexpr u64 TICKS_PER_TURN = 15;
constexpr u32 TURNS_PER_PICTURE = 4;
constexpr f32 COMPLAINT_S = 10;

// A network match has a fog of war; elsewhere a module sees what the player's screen does.
links::SideView view_for_module(const App& app, Side side) {
    const OrbitCamera& camera = app.view.camera;
    const links::Sight sight{app.world->match ? links::Sight::MatchFog : links::Sight::Camera, camera.focus,
                             least_visible_cosine(camera.altitude_m)};
    return links::view_of_side(*app.world->snapshot, side, sight, app.world->refusals[side]);
}

std::shared_ptr<const RgbaImage> picture_for_models(const App& app) {
    const OutsideCommanders& commanders = *app.commanders;
    const bool wanted =
        std::ranges::any_of(commanders.models, [](const auto& link) { return link && link->model.vision; });
    if (!wanted || commanders.model_turns % TURNS_PER_PICTURE != 0 || !app.display || app.minimised) return nullptr;
    return std::make_shared<RgbaImage>(read_picture(app.display->gpu.frame.colour));
}

} // namespace

void prepare_commanders(OutsideCommanders& commanders) {
    for (const Side side : BOTH_SIDES) {
        const auto port = env::get(side == 0 ? "QORV_CONNECT" : "QORV_CONNECT2");
        if (!port) continue;
        auto link = links::listen_for_module(*port, side);
        if (!link) {
            log::warn("qorv", "CONNECT/1: не удалось слушать 127.0.0.1:{}: {}", *port, to_string(link.error()));
            continue;
        }
        log::info("qorv", "CONNECT/1: слушаю командира стороны {} на 127.0.0.1:{}", side, (*link)->port);
        commanders.modules.push_back(std::move(*link));
    }
    if (const auto url = env::get("QORV_LLMURL")) commanders.setup.url = *url;
}

bool starts_at_war(const OutsideCommanders& commanders, const WorldSetup& setup) {
    const bool two_modules = setup.opponent == Opponent::ColonyMatch && commanders.modules.size() == 2;
    return !setup.save && !setup.network_match && (two_modules || setup.mode == GameMode::LlmVsLlm);
}

void forget_world(OutsideCommanders& commanders) {
    commanders.models = {};
    commanders.module_tick = commanders.model_tick = 0;
    for (const auto& link : commanders.modules) link->seat.selection.clear();
}

void serve_modules(App& app) {
    static const SimSnapshot NO_WORLD;
    OutsideCommanders& commanders = *app.commanders;
    const SimSnapshot& snapshot = app.world ? *app.world->snapshot : NO_WORLD;
    const bool in_game = is_game_running(app);
    const bool due = !in_game || snapshot.tick >= commanders.module_tick + TICKS_PER_TURN;
    if (due) commanders.module_tick = in_game ? snapshot.tick : 0;

    for (const auto& link : commanders.modules) {
        // In a network match the other side's fog is not ours to see through.
        const Side side = link->seat.side = app.world && app.world->match ? app.world->local_side : link->own_side;
        if (due) link->mailbox.offer({in_game ? view_for_module(app, side) : links::SideView{side}});
        if (commanders.patient) link->mailbox.wait_for_answer();
        links::push_for_seat(app.bus, link->seat, link->mailbox.take_commands(), snapshot);
    }
}

void serve_models(App& app) {
    OutsideCommanders& commanders = *app.commanders;
    const SimSnapshot& snapshot = *app.world->snapshot;
    if (!commanders.models[0] && !commanders.models[1]) return;
    // A slow screen may never show a tick that is itself a multiple.
    if (snapshot.tick / TICKS_PER_TURN == commanders.model_tick / TICKS_PER_TURN) return;
    commanders.model_tick = snapshot.tick;
    ++commanders.model_turns;

    const auto picture = picture_for_models(app);
    for (const auto& link : commanders.models) {
        if (!link) continue;
        const Side side = link->seat.side;
        link->mailbox.offer({links::view_of_side(snapshot, side, {}, app.world->refusals[side]), picture});
        if (commanders.patient) link->mailbox.wait_for_answer();
        // One after the other, since two models may fail at once.
        if (app.world->news.empty())
            if (const auto complaint = link->mailbox.take_complaint())
                add_news(app.world->news, {fmt::format("{}: {}", link->model.short_name(), *complaint), COMPLAINT_S});
        std::vector<Command> commands = link->mailbox.take_commands();
        if (commanders.on_model_command)
            for (const Command& command : commands) commanders.on_model_command(side, command);
        links::push_for_seat(app.bus, link->seat, std::move(commands), snapshot);
    }
}

} // namespace vantrel
