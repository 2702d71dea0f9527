#pragma once

#include "base/result.h"
#include "links/commander/mailbox.h"
#include "links/commander/orders.h"

#include <thread>

namespace vantrel::links {

// CONNECT/1: a port of 127.0.0.1 on which one outside program at a time, the module, is sent an observation and
// answers with a line of commands.
struct ConnectorLink {
    Side own_side = 0; // outside a network match
    Seat seat;
    u16 port = 0;
    Mailbox mailbox{Mailbox::Oldest};
    std::jthread thread; // last, so that it ends first
};

// Port "0" takes any free one.
Result<std::unique_ptr<ConnectorLink>> listen_for_module(std::string_view port, Side side);

} // namespace vantrel::links
