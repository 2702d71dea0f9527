#pragma once

#include "base/result.h"
#include "links/commander/orders.h"

#include <span>

// What is said between the game and a model, without the network.
namespace vantrel::links {

extern const std::string_view SYSTEM_PROMPT;
extern const std::string_view TOOL_LIST; // JSON

struct Message {
    std::string json;
    bool is_observation = false;
};

// The messages after the system prompt, which never changes. Strict services want it to begin with an observation, a
// model's message after each observation and after the answers to its calls, and no observation without a reply.
using History = std::vector<Message>;

// Forgets the oldest messages, so that a request has twelve at most. `png` may be empty.
void add_observation(History& history, std::string_view text, std::span<const u8> png = {});

// Some models refuse every temperature but their own.
std::string chat_request(const History& history, std::string_view model, bool with_temperature = true);

struct Answer {
    Orders orders;
    std::vector<std::string> log_lines;
};

// Adds the model's message and an answer to each of its calls. An error if the model has said nothing.
Result<Answer> add_reply(History& history, const nlohmann::json& reply);

// What some services say with status 200, in place of an answer or beside it.
struct ServiceError {
    int status = 400; // unless it names another
    std::string message;
};

std::optional<ServiceError> error_in(const nlohmann::json& reply);

} // namespace vantrel::links
