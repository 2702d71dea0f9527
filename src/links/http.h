#pragma once

#include "base/result.h"
#include "base/types.h"

#include <chrono>
#include <stop_token>
#include <vector>

// The game's only way onto the web. Certificates are verified, and every address, also that of a redirect, must pass
// `address_allowed`.
namespace vantrel::http {

// HTTPS to any host, plain HTTP only to this machine; no blanks, control characters or user part.
bool address_allowed(std::string_view url);

// A control character would let it add headers.
bool bearer_allowed(std::string_view bearer);

struct Request {
    std::string url{};
    std::vector<std::string> headers{};        // "Name: value"
    std::string bearer{};                      // never follows a redirect to another host
    std::optional<std::string> json{};         // makes it a POST
    std::chrono::milliseconds timeout{30'000}; // for all of it, redirects included
    usize max_bytes = 16 << 20;
    std::string trusted_certificates{}; // a PEM file in place of the system's
};

struct Reply {
    int status = 0;
    std::string body;
    bool too_large = false;             // the transfer was broken off, and the body is only its start
    std::chrono::seconds retry_after{}; // how long the service wants to be left alone

    bool ok() const { return status >= 200 && status < 300; }
};

// Blocks, and returns at once when asked to stop. An error means that no whole answer came; an error status is a reply.
Result<Reply> fetch(const Request& request, std::stop_token stop = {});

// From the environment, else from the system's settings; logs what it finds. `fetch` asks once per run.
std::optional<std::string> discover_proxy();

// Windows keeps either one address or a list such as "http=a:1;https=b:2".
std::optional<std::string> proxy_of_system_setting(std::string_view setting);

} // namespace vantrel::http
