// The match server on real sockets, under as many matches as one process is meant to carry. Every player sends each
// bucket by TCP and by UDP, as the game does, and one list in ten holds an order. The relay delay runs from the moment
// a bucket's second list is sent until the other player has both.
#ifdef __linux__

#include "base/clock.h"
#include "base/log.h"
#include "net/listener.h"
#include "platform/platform.h"

#include <algorithm>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/ip/udp.hpp>
#include <asio/write.hpp>
#include <benchmark/benchmark.h>
#include <ctime>
#include <deque>
#include <malloc.h>
#include <thread>

namespace vantrel::net {
namespace {

using asio::ip::tcp;
using asio::ip::udp;

constexpr u64 BUCKETS = 100;
constexpr std::string_view ORDER = R"([{"op":"move","ids":[3,17,18,19,20,21,22,23],"lon":20.000000,"lat":-4.500000}])";

struct Player {
    Player(asio::io_context& io, const tcp::endpoint& server) : stream(io), datagrams(io) {
        stream.connect(server);
        stream.set_option(tcp::no_delay(true));
        datagrams.connect({server.address(), server.port()});
        say("HELLO player\n");
    }

    void say(std::string_view text) { asio::write(stream, asio::buffer(text)); }

    std::string await(std::string_view word) {
        for (;; lines.append({buffer.data(), stream.read_some(asio::buffer(buffer))}))
            while (const auto line = lines.next_line())
                if (line->starts_with(word)) return std::string(line->substr(word.size()));
    }

    void send_bucket(u64 bucket, u8 side) {
        const std::string_view list = (bucket + seed) % 10 == 0 ? ORDER : NO_ORDERS;
        say(fmt::format("B {} {}\n", bucket, list));
        datagrams.send(asio::buffer(to_text({seed, side, bucket, bucket, {list}})));
    }

    void time_relays(std::vector<f64>& delays_ms) {
        stream.async_read_some(asio::buffer(buffer), [&](asio::error_code error, usize size) {
            if (error) return;
            lines.append({buffer.data(), size});
            while (const auto line = lines.next_line())
                if (line->starts_with(fmt::format("C {} 1", relayed)))
                    delays_ms.push_back(steady_clock_ms() - completed_ms[relayed++]);
            time_relays(delays_ms);
        });
    }

    tcp::socket stream;
    udp::socket datagrams;
    LineBuffer lines;
    std::array<char, 512> buffer;
    u64 seed = 0, relayed = 0;
    std::array<f64, BUCKETS> completed_ms{};
};

f64 own_cpu_s() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return f64(time.tv_sec) + 1e-9 * f64(time.tv_nsec);
}

void play(std::deque<Player>& players, asio::io_context& io, std::vector<f64>& delays_ms) {
    const usize matches = players.size() / 2;
    for (usize match = 0; match < matches; ++match) players[2 * match].time_relays(delays_ms);
    const auto begun = std::chrono::steady_clock::now();
    for (u64 turn = 0; turn < BUCKETS * matches; ++turn) {
        const u64 bucket = turn / matches;
        Player &host = players[2 * (turn % matches)], &guest = players[2 * (turn % matches) + 1];
        io.poll();
        io.run_until(begun + std::chrono::microseconds(100'000 * turn / matches));
        host.send_bucket(bucket, 0);
        host.completed_ms[bucket] = steady_clock_ms();
        guest.send_bucket(bucket, 1);
    }
    io.run_for(std::chrono::milliseconds(500));
}

void match_server(benchmark::State& state) {
    const auto matches = usize(state.range(0));
    platform::allow_many_sockets();
    auto listener = std::move(*Listener::open(Address{"127.0.0.1", 0}));
    const tcp::endpoint server(asio::ip::address_v4::loopback(), parse_address(listener->address())->port);
    f64 server_cpu_s = 0;
    std::thread serving([&] {
        const log::Capture quiet;
        listener->run();
        server_cpu_s = own_cpu_s();
    });

    asio::io_context io{1};
    std::deque<Player> players;
    for (usize match = 0; match < matches; ++match) {
        Player &host = players.emplace_back(io, server), &guest = players.emplace_back(io, server);
        host.say("HOST\n");
        guest.say("JOIN " + host.await("HOSTED ") + "\nREADY\n");
        host.seed = guest.seed = std::stoull(host.await("START "));
        host.say("READY\n");
        host.await("GO");
    }
    std::vector<f64> delays_ms;
    for (auto _ : state) play(players, io, delays_ms);

    listener->stop();
    serving.join();
    const usize heap_with_server = mallinfo2().uordblks;
    listener.reset();
    state.counters["bytes_per_match"] = f64(heap_with_server - mallinfo2().uordblks) / f64(matches);
    if (delays_ms.size() != matches * BUCKETS) return state.SkipWithError("not every bucket was relayed");
    std::ranges::sort(delays_ms);
    state.counters["median_ms"] = delays_ms[delays_ms.size() / 2];
    state.counters["p99_ms"] = delays_ms[delays_ms.size() * 99 / 100];
    state.counters["share_of_core"] = server_cpu_s / (BUCKETS * BUCKET_S);
}
BENCHMARK(match_server)->Arg(1000)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

} // namespace
} // namespace vantrel::net

#endif
