#pragma once

#include "base/random.h"
#include "net/connection.h"
#include "net/server.h"

#include <map>

namespace vantrel::test {

// The server's rules and any number of wires to them, on one virtual clock.
class SimulatedNetwork : net::Outlet {
public:
    struct Weather {
        f64 most_delay_s = 0;
        f32 datagrams_lost = 0, datagrams_doubled = 0; // shares
    };
    // Who learns that a connection is gone. Whatever is under way is lost.
    enum class Cut { BothKnow, ClientKnows, ServerKnows, NobodyKnows };

    SimulatedNetwork(u64 seed, Weather weather);

    // Each wire is a host of its own, counted from 0. It must not outlive the network.
    std::unique_ptr<net::Wire> make_wire();
    void cut(usize wire, Cut how);
    // Nothing passes for so long, and the stream goes on only later, with its next attempt.
    void interrupt(usize wire, f64 for_s, f64 stream_for_s);
    bool is_connected(usize wire) const;
    void advance_to(f64 time_s);

    f64 now_s = 0;
    bool reachable = true;
    net::Server server;

private:
    class End;
    struct Link {
        net::Host host{};
        net::ClientId id = 0;
        bool alive = true;
        f64 up_free_s = 0, down_free_s = 0; // a stream keeps its order
        f64 datagrams_from_s = 0;
        std::vector<net::Wire::Event> arrived;
    };
    using LinkPtr = std::shared_ptr<Link>;

    usize send(net::ClientId client, std::string_view bytes) override;
    void close(net::ClientId client) override;

    void by_stream(const LinkPtr& link, f64& free_s, std::function<void()> arrive);
    void by_datagram(const LinkPtr& link, const std::function<void()>& arrive);
    f64 arrival_s();

    Pcg rng_;
    Weather weather_;
    std::multimap<f64, std::function<void()>> under_way_;
    std::vector<LinkPtr> of_wire_;
    std::map<net::ClientId, LinkPtr> of_client_;
};

} // namespace vantrel::test
