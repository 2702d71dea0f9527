#include "net/listener.h"

#include "base/clock.h"
#include "net/server.h"

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/ip/udp.hpp>
#include <asio/ip/v6_only.hpp>
#include <asio/steady_timer.hpp>
#include <fmt/format.h>
#include <random>
#include <sstream>
#include <utility>

namespace vantrel::net {
namespace {

using asio::ip::tcp;
using asio::ip::udp;

constexpr int DATAGRAM_QUEUE_BYTES = 4 << 20;
constexpr int TRIES_FOR_A_FREE_PORT = 10;

f64 now_s() { return steady_clock_ms() / 1000; }

u64 random_seed() {
    std::random_device source;
    const u64 high = source();
    return high << 32 | source();
}

Host host_of(const asio::ip::address& address) {
    const auto full = address.is_v4() ? make_address_v6(asio::ip::v4_mapped, address.to_v4()) : address.to_v6();
    Host host = full.to_bytes();
    if (!full.is_v4_mapped() && !full.is_loopback()) std::fill(host.begin() + 8, host.end(), u8{0});
    return host;
}

// Whether there was memory for it. Whoever wants more than there is must not end the matches of the others.
bool has_memory_for(const auto& act) {
    try {
        act();
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

class SocketListener final : public Listener, Outlet {
public:
    // Throws what the system has against it.
    explicit SocketListener(const tcp::endpoint& wanted) {
        acceptor_.open(wanted.protocol());
        datagrams_.open(wanted.address().is_v6() ? udp::v6() : udp::v4());
        if (wanted.address().is_v6()) {
            acceptor_.set_option(asio::ip::v6_only(false));
            datagrams_.set_option(asio::ip::v6_only(false));
        }
#ifndef _WIN32 // where it would let a second server share the port
        acceptor_.set_option(tcp::acceptor::reuse_address(true));
#endif
        acceptor_.bind(wanted);
        acceptor_.listen();
        datagrams_.bind({wanted.address(), acceptor_.local_endpoint().port()});
        datagrams_.non_blocking(true);
        asio::error_code ignored;
        datagrams_.set_option(udp::socket::receive_buffer_size(DATAGRAM_QUEUE_BYTES), ignored);
    }

    std::string address() const override { return (std::ostringstream() << acceptor_.local_endpoint()).str(); }

    void run() override {
        keep_time();
        await_datagram();
        while (io_.run_one()) flush_all();
    }

    void stop() override { io_.stop(); }

private:
    // A read that is under way keeps it, and its buffer, after it has been closed.
    struct Stream {
        tcp::socket socket;
        std::string unsent;
        bool broken = false; // a write has taken the error, so the read will see a mere end
        std::array<char, 1024> buffer;
    };

    usize send(ClientId client, std::string_view bytes) override {
        const auto found = streams_.find(client);
        if (found == streams_.end()) return 0;
        std::string& unsent = found->second->unsent;
        const bool idle = unsent.empty();
        const bool taken = has_memory_for([&] {
            if (idle) to_flush_.push_back(client);
            unsent += bytes;
        });
        return taken ? unsent.size() : SIZE_MAX;
    }

    void close(ClientId client) override {
        const auto found = streams_.find(client);
        if (found == streams_.end()) return;
        Stream& stream = *found->second;
        asio::error_code ignored;
        stream.socket.write_some(asio::buffer(stream.unsent), ignored);
        stream.socket.shutdown(tcp::socket::shutdown_both, ignored);
        stream.socket.close(ignored);
        streams_.erase(found);
    }

    // All that one event has to say to a client leaves in one packet.
    void flush_all() {
        for (const ClientId client : to_flush_) flush(client);
        to_flush_.clear();
    }

    void flush(ClientId client) {
        const auto found = streams_.find(client);
        if (found == streams_.end()) return;
        Stream& stream = *found->second;
        asio::error_code error;
        stream.unsent.erase(0, stream.socket.write_some(asio::buffer(stream.unsent), error));
        if (error && error != asio::error::would_block) stream.broken = true;
        if (stream.unsent.empty() || stream.broken) return;
        const bool waiting = has_memory_for([&] {
            stream.socket.async_wait(tcp::socket::wait_write, [this, client](asio::error_code) { flush(client); });
        });
        if (!waiting) stream.socket.shutdown(tcp::socket::shutdown_both, error); // and the read will end him
    }

    void await_bytes(ClientId client, const std::shared_ptr<Stream>& stream) {
        stream->socket.async_read_some(asio::buffer(stream->buffer), [this, client, stream](auto error, usize size) {
            if (error) return server_.lose(client, error == asio::error::eof && !stream->broken, now_s());
            const bool served = has_memory_for([&] {
                server_.receive(client, {stream->buffer.data(), size}, now_s());
                if (stream->socket.is_open()) await_bytes(client, stream);
            });
            if (!served) server_.lose(client, false, now_s());
        });
    }

    // After a failure, such as too many open files, the next second tries again.
    void await_client() {
        accepting_ = true;
        acceptor_.async_accept(newcomer_, [this](asio::error_code error, tcp::socket socket) {
            accepting_ = false;
            if (error) return;
            socket.set_option(tcp::no_delay(true), error);
            socket.non_blocking(true, error);
            has_memory_for([&] {
                const auto stream = std::make_shared<Stream>(Stream{std::move(socket)});
                const ClientId client = server_.accept(host_of(newcomer_.address()), now_s());
                await_bytes(client, streams_[client] = stream);
            });
            await_client();
        });
    }

    void await_datagram() {
        datagrams_.async_receive_from(asio::buffer(datagram_), sender_, [this](asio::error_code error, usize size) {
            has_memory_for([&] {
                if (error || size > LONGEST_DATAGRAM) return;
                const auto answer =
                    server_.receive_datagram(host_of(sender_.address()), {datagram_.data(), size}, now_s());
                if (!answer.empty()) datagrams_.send_to(asio::buffer(answer), sender_, 0, error);
            });
            await_datagram();
        });
    }

    void keep_time() {
        has_memory_for([&] { server_.expire(now_s()); });
        if (!accepting_) await_client();
        timer_.expires_after(std::chrono::seconds(1));
        timer_.async_wait([this](asio::error_code) { keep_time(); });
    }

    asio::io_context io_{1};
    tcp::acceptor acceptor_{io_};
    udp::socket datagrams_{io_};
    asio::steady_timer timer_{io_};
    Server server_{*this, random_seed};

    std::unordered_map<ClientId, std::shared_ptr<Stream>> streams_;
    std::vector<ClientId> to_flush_;
    bool accepting_ = false;
    tcp::endpoint newcomer_;
    udp::endpoint sender_;
    std::array<char, LONGEST_DATAGRAM + 1> datagram_;
};

// A port that is free for TCP may be taken for UDP.
std::unique_ptr<Listener> listen_at(const tcp::endpoint& endpoint) {
    for (int tries = 1;; ++tries) {
        try {
            return std::make_unique<SocketListener>(endpoint);
        } catch (const std::system_error&) {
            if (endpoint.port() != 0 || tries == TRIES_FOR_A_FREE_PORT) throw;
        }
    }
}

tcp::endpoint endpoint_of(const std::optional<Address>& address) {
    asio::io_context io;
    if (address)
        return *tcp::resolver(io)
                    .resolve(address->host, std::to_string(address->port), tcp::resolver::numeric_service)
                    .begin();
    asio::error_code no_ipv6;
    tcp::socket(io).open(tcp::v6(), no_ipv6);
    return {no_ipv6 ? tcp::v4() : tcp::v6(), DEFAULT_PORT};
}

} // namespace

Result<std::unique_ptr<Listener>> Listener::open(const std::optional<Address>& address) {
    try {
        return listen_at(endpoint_of(address));
    } catch (const std::system_error& failure) {
        if (failure.code() != asio::error::address_in_use) return Error{"cannot listen", failure.what()};
        const u16 port = address ? address->port : DEFAULT_PORT;
        return Error{fmt::format("port {} is taken; perhaps a match server is running already", port)};
    }
}

} // namespace vantrel::net
