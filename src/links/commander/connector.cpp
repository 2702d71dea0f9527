#include "links/commander/connector.h"

#include "base/log.h"
#include "base/text.h"
#include "links/commander/observation.h"
#include "links/excerpt.h"
#include "platform/platform.h"

#include <asio/executor_work_guard.hpp>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/post.hpp>
#include <asio/read_until.hpp>
#include <asio/write.hpp>

namespace vantrel::links {
namespace {

using asio::ip::tcp;

constexpr std::string_view LOG = "qorv::connector";
constexpr usize MAX_LINE_BYTES = 1 << 20;
constexpr auto PAUSE_AFTER_FAILED_ACCEPT = std::chrono::milliseconds(20);

struct Sockets {
    asio::io_context io;
    // With work left it never stops, which would cost several calls into the system for each operation.
    asio::executor_work_guard<asio::io_context::executor_type> unfinished{io.get_executor()};
    tcp::acceptor listener{io};
    tcp::socket module{io};

    // Waits like a blocking call, but one that a close posted from another thread can end.
    bool complete(auto begin) {
        std::optional<std::error_code> outcome;
        begin([&outcome](std::error_code error, auto...) { outcome = error; });
        while (!outcome) io.run_one();
        return !*outcome;
    }
};

void serve_module(Sockets& net, Mailbox& mailbox, const std::stop_token& stop) {
    std::string received;
    while (const std::optional<Turn> turn = mailbox.next_turn(stop)) {
        const std::string line = module_observation(turn->view) + '\n';
        const auto write = [&](auto done) { asio::async_write(net.module, asio::buffer(line), done); };
        const auto read = [&](auto done) {
            asio::async_read_until(net.module, asio::dynamic_buffer(received, MAX_LINE_BYTES + 1), '\n', done);
        };
        if (!net.complete(write) || !net.complete(read)) return mailbox.answer({});

        const usize end = received.find('\n');
        Orders orders = read_module_line(std::string_view(received).substr(0, end));
        received.erase(0, end + 1);
        for (const std::string& warning : orders.warnings) log::warn(LOG, "{}", excerpt(warning));
        mailbox.answer(std::move(orders.commands));
    }
}

void link_loop(const std::stop_token& stop, Sockets& net, Mailbox& mailbox) {
    platform::name_this_thread("connect-ipc");
    std::error_code ignored;
    const std::stop_callback wake(stop, [&] {
        asio::post(net.io, [&] {
            net.listener.close(ignored);
            net.module.close(ignored);
        });
    });
    while (!stop.stop_requested()) {
        if (!net.complete([&](auto done) { net.listener.async_accept(net.module, done); })) {
            if (!stop.stop_requested()) std::this_thread::sleep_for(PAUSE_AFTER_FAILED_ACCEPT);
            continue;
        }
        net.module.set_option(tcp::no_delay(true), ignored);
        log::info(LOG, "CONNECT/1: модуль подключился");
        mailbox.set_left(false);
        serve_module(net, mailbox, stop);
        if (!stop.stop_requested()) log::info(LOG, "CONNECT/1: модуль отключился — жду следующего");
        mailbox.set_left(true);
        net.module.close(ignored);
    }
}

} // namespace

Result<std::unique_ptr<ConnectorLink>> listen_for_module(std::string_view port, Side side) try {
    const auto number = text::parse<u16>(port);
    if (!number) return Error{"invalid port value"};
#ifdef _WIN32
    constexpr bool REUSE_ADDRESS = false; // there it would let two games share the port
#else
    constexpr bool REUSE_ADDRESS = true;
#endif
    auto net = std::make_unique<Sockets>();
    net->listener = tcp::acceptor(net->io, {asio::ip::address_v4::loopback(), *number}, REUSE_ADDRESS);

    auto link = std::make_unique<ConnectorLink>();
    link->own_side = side;
    link->seat = {side, side + 1u};
    link->port = net->listener.local_endpoint().port();
    link->thread = std::jthread(
        [net = std::move(net), &mailbox = link->mailbox](std::stop_token stop) { link_loop(stop, *net, mailbox); });
    return link;
} catch (const std::system_error& failure) {
    return Error{failure.what()};
}

} // namespace vantrel::links
