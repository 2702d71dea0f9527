#include "net/connection.h"

#include <asio/connect.hpp>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/ip/udp.hpp>
#include <utility>

namespace vantrel::net {
namespace {

using asio::ip::tcp;
using asio::ip::udp;

constexpr int READS_PER_POLL = 64; // a flood must not hold up the frame

// One attempt to connect, and the connection that comes of it. Handlers keep it alive after the wire has let it go.
struct Sockets {
    explicit Sockets(asio::io_context& io) : resolver(io), stream(io), datagrams(io) {}

    tcp::resolver resolver;
    tcp::socket stream;
    udp::socket datagrams;
    bool open = false, abandoned = false;
    std::string unsent;
    std::vector<Wire::Event> events;
};

void finish_opening(Sockets& sockets, const tcp::endpoint& server) {
    asio::error_code ignored;
    sockets.stream.set_option(tcp::no_delay(true), ignored);
    sockets.stream.non_blocking(true, ignored);
    // The server takes datagrams only from the host of the stream, so they go the same way. Without them TCP will do.
    sockets.datagrams.connect({server.address(), server.port()}, ignored);
    sockets.datagrams.non_blocking(true, ignored);
    sockets.open = true;
    sockets.events.push_back({Wire::Event::Opened});
}

void connect(const std::shared_ptr<Sockets>& sockets, const tcp::resolver::results_type& addresses) {
    if (sockets->abandoned) return;
    if (addresses.empty()) return sockets->events.push_back({Wire::Event::NotOpened, "адрес не разрешился"});
    asio::async_connect(sockets->stream, addresses, [sockets](asio::error_code error, const tcp::endpoint& server) {
        if (error) return sockets->events.push_back({Wire::Event::NotOpened, error.message()});
        if (!sockets->abandoned) finish_opening(*sockets, server);
    });
}

class SocketWire final : public Wire {
public:
    ~SocketWire() override { close(); }

    void open(const std::string& server) override {
        close();
        sockets_ = std::make_shared<Sockets>(io_);
        const std::optional<Address> address = parse_address(server);
        if (!address) return connect(sockets_, {});
        sockets_->resolver.async_resolve(
            address->host, std::to_string(address->port), tcp::resolver::numeric_service,
            [sockets = sockets_](asio::error_code, const auto& addresses) { connect(sockets, addresses); });
    }

    void close() override {
        const std::shared_ptr<Sockets> sockets = std::exchange(sockets_, nullptr);
        if (!sockets) return;
        asio::error_code ignored;
        sockets->abandoned = true;
        sockets->stream.shutdown(tcp::socket::shutdown_both, ignored);
        sockets->stream.close(ignored);
    }

    void send(std::string_view bytes) override {
        if (!is_open()) return;
        sockets_->unsent += bytes;
        flush();
    }

    void send_datagram(std::string_view bytes) override {
        asio::error_code ignored;
        if (is_open()) sockets_->datagrams.send(asio::buffer(bytes), 0, ignored);
    }

    std::vector<Event> poll() override {
        io_.restart();
        io_.poll();
        if (is_open()) {
            flush();
            read_datagrams();
            read_stream();
        }
        return sockets_ ? std::exchange(sockets_->events, {}) : std::vector<Event>{};
    }

private:
    bool is_open() const { return sockets_ && sockets_->open; }

    void flush() {
        asio::error_code ignored;
        std::string& unsent = sockets_->unsent;
        if (!unsent.empty()) unsent.erase(0, sockets_->stream.write_some(asio::buffer(unsent), ignored));
    }

    void read_datagrams() {
        asio::error_code error;
        for (int read = 0; read < READS_PER_POLL; ++read) {
            const usize size = sockets_->datagrams.receive(asio::buffer(buffer_), 0, error);
            if (error) return;
            // A longer one would have been cut, and its last line with it.
            if (size <= LONGEST_DATAGRAM) sockets_->events.push_back({Event::Datagram, {buffer_.data(), size}});
        }
    }

    void read_stream() {
        asio::error_code error;
        for (int read = 0; read < READS_PER_POLL && !error; ++read)
            if (const usize size = sockets_->stream.read_some(asio::buffer(buffer_), error))
                sockets_->events.push_back({Event::Bytes, {buffer_.data(), size}});
        if (!error || error == asio::error::would_block) return;
        sockets_->open = false;
        sockets_->events.push_back({error == asio::error::eof ? Event::Ended : Event::Broken,
                                    error == asio::error::timed_out ? "таймаут чтения" : "ошибка чтения сокета"});
    }

    asio::io_context io_;
    std::shared_ptr<Sockets> sockets_;
    std::array<char, 8192> buffer_;
};

} // namespace

std::unique_ptr<Wire> make_socket_wire() { return std::make_unique<SocketWire>(); }

} // namespace vantrel::net
