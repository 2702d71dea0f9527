#pragma once

#include "links/commander/mailbox.h"
#include "links/commander/orders.h"
#include "links/llm/catalogue.h"

#include <filesystem>

namespace vantrel::links {

struct ModelChoice {
    Provider provider;
    ModelInfo model;
};

struct Patience {
    std::chrono::milliseconds timeout = std::chrono::seconds(90);
    std::chrono::milliseconds first_pause = std::chrono::seconds(1); // after a failure; doubles with each further one
};

// A language model in command of a side. Its thread turns the newest observation into one chat request, and the tool
// calls of the reply into commands. It leaves when asking again is of no use. Destroying it breaks a running request
// off.
struct LlmLink {
    // The folder takes the log of the exchange and the last picture that was sent.
    LlmLink(Side side, ModelChoice choice, Patience patience = {}, std::filesystem::path folder = "works/bench");

    Seat seat;
    const ModelInfo model;
    Mailbox mailbox{Mailbox::Newest};
    std::jthread thread; // last, so that it ends first
};

} // namespace vantrel::links
