#include "app/app.h"
#include "app/commanders/commanders.h"
#include "app/commands/drain.h"
#include "app/world/life_cycle.h"
#include "base/log.h"
#include "base/text.h"
#include "links/excerpt.h"
#include "support/world.h"

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/read_until.hpp>
#include <asio/write.hpp>
#include <atomic>
#include <gtest/gtest.h>
#include <random>
#include <thread>

namespace vantrel::links {
namespace {

class Module {
public:
    explicit Module(const ConnectorLink& link) {
        socket_.connect({asio::ip::address_v4::loopback(), link.port});
        socket_.set_option(asio::ip::tcp::no_delay(true));
    }

    // Empty once the game has hung up.
    std::string read() {
        std::error_code ended;
        const usize size = asio::read_until(socket_, asio::dynamic_buffer(received_), '\n', ended);
        const std::string line = received_.substr(0, size);
        received_.erase(0, size);
        return line;
    }
    void send(const std::string& line) {
        std::error_code ended;
        asio::write(socket_, asio::buffer(line + '\n'), ended);
    }

private:
    asio::io_context io_;
    asio::ip::tcp::socket socket_{io_};
    std::string received_;
};

TEST(Mailbox, AThreadThatWaitsForATurnEndsWhenItIsTold) {
    for (int round = 0; round < 1000; ++round) {
        Mailbox mailbox(Mailbox::Oldest);
        std::atomic<bool> begun = false;
        const std::jthread link([&](const std::stop_token& stop) {
            begun = true;
            EXPECT_FALSE(mailbox.next_turn(stop));
        });
        while (!begun) std::this_thread::yield();
    }
}

bool contains(std::string_view text, std::string_view piece) { return text.find(piece) != text.npos; }

class Connector : public testing::Test {
protected:
    void start_small_world() {
        Simulation sim = test::empty_world();
        for (const Side side : BOTH_SIDES) {
            test::add_robots(sim, 3, test::at(2000 * side, 0), side);
            test::add_building(sim, BuildingKind::RoboFactory, test::at(2000 * side, 60), side);
        }
        test::add_deposit(sim, test::at(2000, 200));
        app.world = std::make_unique<World>(std::move(sim));
    }

    App app;
    ConnectorLink& link = *app.commanders->modules.emplace_back(std::move(*listen_for_module("0", 1)));
};

TEST_F(Connector, APortThatCannotBeOpenedIsAnError) {
    EXPECT_FALSE(listen_for_module(std::to_string(link.port), 0));
    EXPECT_FALSE(listen_for_module("65536", 0));
}

TEST_F(Connector, ALineAboveTheLimitEndsTheModuleAndTheNextIsServed) {
    for (const usize size : {(1 << 20) + 1, 1 << 20}) {
        Module module(link);
        link.mailbox.offer({});
        ASSERT_NE(module.read(), "");
        const std::string order = R"({"commands":[{"op":"move"}]})";
        module.send(order + std::string(size - order.size(), ' '));
        if (size > 1 << 20) {
            EXPECT_EQ(module.read(), "");
        }
        link.mailbox.wait_for_answer();
        EXPECT_EQ(link.mailbox.take_commands().size(), size == 1 << 20);
    }
}

TEST_F(Connector, EndsWhileAModuleIsSilent) {
    Module module(link);
    serve_modules(app);
    EXPECT_PRED2(contains, module.read(), R"("tick":0,"my_faction":1,"units":[],)");
    app.commanders->modules.clear();
    EXPECT_EQ(module.read(), "");
}

TEST_F(Connector, InANetworkMatchItPlaysThisMachinesSide) {
    start_small_world();
    test::run_ticks(*app.world->host.held(), 15);
    app.world->snapshot = app.world->host.latest_snapshot();
    app.world->match.emplace();
    app.commanders->patient = true;
    Module module(link);
    module.send(R"({"commands":[{"op":"select","ids":[0,3]},{"op":"move"}]})");
    serve_modules(app);
    const std::string seen = module.read();
    EXPECT_TRUE(contains(seen, R"("my_faction":0,"units":[[0,)") && !contains(seen, "[3,")) << seen;
    EXPECT_EQ(to_text(app.bus.pending.at(0).command), to_text(Command(cmd::MatchOrder{0, {0}, {0, 0, 1}})));
}

TEST_F(Connector, TwoModulesInAColonyMatchStartAtWar) {
    const WorldSetup match{.opponent = Opponent::ColonyMatch};
    EXPECT_FALSE(starts_at_war(*app.commanders, match));
    app.commanders->modules.push_back(std::move(*listen_for_module("0", 0)));
    EXPECT_TRUE(starts_at_war(*app.commanders, match));
    EXPECT_FALSE(starts_at_war(*app.commanders, {}));
}

std::string damaged_line(std::mt19937& random) {
    const auto any = [&](std::initializer_list<const char*> words) { return words.begin()[random() % words.size()]; };
    std::string line = R"({"commands":[{"op":")";
    line += any({"move", "select", "press", "build", "camera", "stance", "gather", "produce", "demolish",
                 "hopper_board", "hopper_launch", "hopper_unload"});
    line += R"(","kind":"Reactor")";
    for (const char* key : {"lon", "lat", "ids", "id", "focus", "altitude_m", "faction", "deposit", "count", "pad_idx"})
        if (random() % 2)
            line +=
                fmt::format(R"(,"{}":{})", key,
                            any({"0", "1", "-1", "255", "20.01", "15.007", "1e308", "-1e308", "1e-320", "4294967295",
                                 "18446744073709551615", "null", "{}", "\"HudToggle\"", "[3,4,5]", "[1e308,90]"}));
    line += "}]}";
    for (u32 blows = random() % 3 ? 0 : 1 + random() % 9; blows > 0; --blows) {
        const usize place = random() % line.size();
        line[place] = char(random());
    }
    if (random() % 10 == 0) line.resize(random() % line.size());
    if (random() % 5000 == 0) line.insert(0, 30'000, '[');
    std::erase(line, '\n');
    return line;
}

TEST_F(Connector, TheGameOutlivesAHundredThousandDamagedLines) {
    log::set_default_level(log::Level::Error);
    start_small_world();
    Module module(link);
    std::mt19937 random(1);
    usize commands = 0;
    for (int line = 0; line < 100'000; ++line) {
        const std::string sent = damaged_line(random);
        Orders orders;
        // What a line says means nothing to the socket, and under Wine each exchange costs milliseconds.
        if (line % 50 == 0) {
            module.send(sent);
            link.mailbox.offer({});
            ASSERT_NE(module.read(), "");
            link.mailbox.wait_for_answer();
            orders.commands = link.mailbox.take_commands();
        } else {
            orders = read_module_line(sent);
            for (const std::string& warning : orders.warnings) ASSERT_TRUE(text::is_utf8(excerpt(warning)));
        }
        push_for_seat(app.bus, link.seat, std::move(orders.commands), *app.world->snapshot);
        commands += app.bus.pending.size();
        drain_bus(app);
        if (line % 100 == 0) test::run_ticks(*app.world->host.held(), 1);
    }
    log::set_default_level(log::Level::Info);
    EXPECT_GT(commands, 30'000);
    EXPECT_NEAR(length(app.view.camera.focus), 1, 1e-9);
    for (const DVec3 place : app.world->host.held()->unit_pos) EXPECT_NEAR(length(place), 1, 1e-6);
}

} // namespace
} // namespace vantrel::links
