#pragma once

#include "base/result.h"
#include "net/protocol.h"

#include <memory>

namespace vantrel::net {

// The match server on real sockets, TCP and UDP on one port, served by the one thread that calls run().
class Listener {
public:
    // Without an address, on all of this machine's. Port 0 takes any that is free.
    static Result<std::unique_ptr<Listener>> open(const std::optional<Address>& address);
    virtual ~Listener() = default;

    virtual std::string address() const = 0;
    // Until stop(), which any thread may call.
    virtual void run() = 0;
    virtual void stop() = 0;
};

} // namespace vantrel::net
