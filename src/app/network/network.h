#pragma once

#include "app/app.h"
#include "bus/match_orders.h"
#include "net/client.h"
#include "runner/referee.h"

#include <mutex>
#include <thread>

// The application's side of a network game: the lobby's buttons, and what passes between the match and its world.
namespace vantrel {

struct Terrain;

// There from the first visit to the lobby on. In a match a thread passes the client as well as the frame does, so that
// the opponent does not wait while this window is dragged or draws slowly.
struct Network {
    explicit Network(std::unique_ptr<net::Wire> wire) : client(std::move(wire)) {}

    std::mutex mutex; // around the client
    net::Client client;
    std::jthread keeper;
    std::shared_ptr<const Terrain> ready_terrain; // in place of the match's own, for tests of many matches

    struct {
        std::optional<f64> clock_zero_s;
        MatchAccord accord;
        HashedTick told; // the last that the opponent was sent
        bool warned = false;
        bool result_printed = false;
        u64 pictured_tick = 0;
        simulation::StallWatch stalls;
    } match;
};

// Once a frame, in the game and in the menus.
void serve_network(App& app);

// With the world, or from the lobby.
void leave_network(App& app);

std::optional<net::MatchPhase> match_phase(const App& app);
std::optional<u32> match_ping_ms(const App& app);

void lay_out_lobby(App& app);
// The banner or the dialog that tells how the match stands, over the game.
void lay_out_match_state(App& app);

namespace lobby {
void open(App& app, UiButton);
void connect(App& app, UiButton);
void refresh(App& app, UiButton);
void host(App& app, UiButton);
void join(App& app, UiButton button);
void back(App& app, UiButton);
void retry_at_once(App& app, UiButton);
} // namespace lobby

} // namespace vantrel
