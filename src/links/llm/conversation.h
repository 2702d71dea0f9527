#pragma once

#include "links/commander/orders.h"

#include <span>

// What is said between the game and a model, without the network.
namespace vantrel::links {

extern const std::string_view SYSTEM_PROMPT;
extern const std::string_view TOOL_LIST; // JSON

struct Message {
    std::string json;
    bool answers_call = false; // a service refuses it once its call is gone
};

// The messages after the system prompt, which never changes.
using History = std::vector<Message>;

// Forgets the oldest messages, so that a request has twelve at most. `png` may be empty.
void add_observation(History& history, std::string_view text, std::span<const u8> png = {});

std::string chat_request(const History& history, std::string_view model);

struct Answer {
    Orders orders;
    std::vector<std::string> log_lines;
    std::optional<std::string> service_error;
};

// Adds the model's message and an answer to each of its calls.
Answer add_reply(History& history, const nlohmann::json& reply);

} // namespace vantrel::links
