#include "simulated_network.h"

#include <algorithm>
#include <utility>

namespace vantrel::test {

using Event = net::Wire::Event;

class SimulatedNetwork::End final : public net::Wire {
public:
    End(SimulatedNetwork& network, usize number) : network_(network), number_(number) {}

    void open(const std::string&) override {
        close();
        const LinkPtr link = own() = std::make_shared<Link>(Link{{u8(number_ + 1)}});
        link->alive = network_.reachable;
        network_.by_stream(link, link->up_free_s, [&network = network_, link] {
            network.of_client_[link->id = network.server.accept(link->host, network.now_s)] = link;
            network.by_stream(link, link->down_free_s, [link] { link->arrived.push_back({Event::Opened}); });
        });
    }

    void close() override {
        if (const LinkPtr link = std::exchange(own(), nullptr))
            network_.by_stream(link, link->up_free_s,
                               [&network = network_, link] { network.server.lose(link->id, true, network.now_s); });
    }

    void send(std::string_view bytes) override {
        network_.by_stream(own(), own()->up_free_s, [&network = network_, link = own(), text = std::string(bytes)] {
            network.server.receive(link->id, text, network.now_s);
        });
    }

    void send_datagram(std::string_view bytes) override {
        network_.by_datagram(own(), [&network = network_, link = own(), text = std::string(bytes)] {
            const std::string answer(network.server.receive_datagram(link->host, text, network.now_s));
            if (!answer.empty())
                network.by_datagram(link, [link, answer] { link->arrived.push_back({Event::Datagram, answer}); });
        });
    }

    std::vector<Event> poll() override { return own() ? std::exchange(own()->arrived, {}) : std::vector<Event>{}; }

private:
    LinkPtr& own() { return network_.of_wire_[number_]; }

    SimulatedNetwork& network_;
    usize number_;
};

SimulatedNetwork::SimulatedNetwork(u64 seed, Weather weather)
    : server(*this, [seed]() mutable { return seed++; }), rng_{seed}, weather_(weather) {}

std::unique_ptr<net::Wire> SimulatedNetwork::make_wire() {
    of_wire_.emplace_back();
    return std::make_unique<End>(*this, of_wire_.size() - 1);
}

bool SimulatedNetwork::is_connected(usize wire) const { return of_wire_[wire] && of_wire_[wire]->alive; }

void SimulatedNetwork::cut(usize wire, Cut how) {
    if (!is_connected(wire)) return;
    Link& link = *of_wire_[wire];
    link.alive = false;
    if (how == Cut::BothKnow || how == Cut::ClientKnows) link.arrived.push_back({Event::Broken, "cut"});
    if (how == Cut::BothKnow || how == Cut::ServerKnows) server.lose(link.id, false, now_s);
}

void SimulatedNetwork::interrupt(usize wire, f64 for_s, f64 stream_for_s) {
    if (!is_connected(wire)) return;
    Link& link = *of_wire_[wire];
    link.datagrams_from_s = now_s + for_s;
    link.up_free_s = link.down_free_s = now_s + stream_for_s;
}

void SimulatedNetwork::advance_to(f64 time_s) {
    while (!under_way_.empty() && under_way_.begin()->first <= time_s) {
        const auto next = under_way_.extract(under_way_.begin());
        now_s = next.key();
        next.mapped()();
    }
    now_s = time_s;
    server.expire(now_s);
}

// In two pieces, so that a cut can fall into the middle of a line.
usize SimulatedNetwork::send(net::ClientId client, std::string_view bytes) {
    const auto found = of_client_.find(client);
    if (found == of_client_.end()) return 0;
    const LinkPtr link = found->second;
    const usize middle = next_u32(rng_) % (bytes.size() + 1);
    for (const std::string_view piece : {bytes.substr(0, middle), bytes.substr(middle)})
        by_stream(link, link->down_free_s, [link, text = std::string(piece)] {
            link->arrived.push_back({Event::Bytes, text});
        });
    return 0;
}

void SimulatedNetwork::close(net::ClientId client) {
    const auto node = of_client_.extract(client);
    if (!node) return;
    const LinkPtr link = node.mapped();
    by_stream(link, link->down_free_s, [link] { link->arrived.push_back({Event::Ended}); });
}

f64 SimulatedNetwork::arrival_s() { return now_s + weather_.most_delay_s * next_fraction(rng_); }

void SimulatedNetwork::by_stream(const LinkPtr& link, f64& free_s, std::function<void()> arrive) {
    free_s = std::max(free_s, arrival_s());
    under_way_.emplace(free_s, [link, arrive = std::move(arrive)] {
        if (link->alive) arrive();
    });
}

// One that has left before a cut may still arrive after it.
void SimulatedNetwork::by_datagram(const LinkPtr& link, const std::function<void()>& arrive) {
    if (!link->alive || now_s < link->datagrams_from_s || next_fraction(rng_) < weather_.datagrams_lost) return;
    under_way_.emplace(arrival_s(), arrive);
    if (next_fraction(rng_) < weather_.datagrams_doubled) under_way_.emplace(arrival_s(), arrive);
}

} // namespace vantrel::test
