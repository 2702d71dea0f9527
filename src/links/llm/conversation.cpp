#include "links/llm/conversation.h"

#include "base/text.h"
#include "links/json_text.h"

#include <fmt/core.h>
#include <nlohmann/json.hpp>

namespace vantrel::links {
namespace {

using namespace json_text;

constexpr usize MOST_MESSAGES = 12; // with the system prompt
constexpr std::string_view CALL_ANSWER =
    "accepted; result will be visible in the next observation (check deny for rejects)";

std::string base64(std::span<const u8> bytes) {
    constexpr std::string_view DIGITS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string text;
    for (usize at = 0; at < bytes.size(); at += 3) {
        const usize left = bytes.size() - at;
        const u32 group = bytes[at] << 16 | (left > 1 ? bytes[at + 1] << 8 : 0) | (left > 2 ? bytes[at + 2] : 0);
        for (usize k = 0; k < 4; ++k) text += k <= left ? DIGITS[group >> (18 - 6 * k) & 63] : '=';
    }
    return text;
}

// Whole, since some services sign them.
Json calls_in(const Json& message) {
    Json calls = Json::array();
    if (const Json& sent = member(message, "tool_calls"); sent.is_array())
        for (const Json& call : sent)
            if (call.is_object()) calls.push_back(call);
    return calls;
}

// Some models say nothing when they have nothing to do. A broken service may send as little, but not as a whole answer.
bool chose_to_wait(const Json& reply, const Json& choice) {
    return member(choice, "message").is_object() && text_of(member(choice, "finish_reason")) == "stop" &&
           member(reply, "error").empty() && member(choice, "error").empty();
}

void answer_call(History& history, Answer& answer, const Json& call) {
    const Json& function = member(call, "function");
    const std::string_view name = text_of(member(function, "name"));
    Result<Json> arguments = parse(text_of(member(function, "arguments")));
    if (!arguments) arguments = Json();
    answer.log_lines.push_back(fmt::format("  TOOL: {} {}", name, write(*arguments)));
    read_tool_call(answer.orders, name, std::move(*arguments));
    history.push_back({fmt::format(R"({{"content":"{}","role":"tool","tool_call_id":{}}})", CALL_ANSWER,
                                   json_text::quoted(text_of(member(call, "id"))))});
}

} // namespace

void add_observation(History& history, std::string_view text, std::span<const u8> png) {
    std::string content = json_text::quoted(text);
    if (!png.empty())
        content = fmt::format(
            R"([{{"text":{},"type":"text"}},{{"image_url":{{"url":"data:image/png;base64,{}"}},"type":"image_url"}}])",
            content, base64(png));
    history.push_back({fmt::format(R"({{"content":{},"role":"user"}})", content), true});

    auto first = history.end() - std::ptrdiff_t(std::min(history.size(), MOST_MESSAGES - 1));
    while (!first->is_observation) ++first;
    history.erase(history.begin(), first);
}

std::string chat_request(const History& history, std::string_view model, bool with_temperature) {
    static const std::string tools = write(*parse(TOOL_LIST));
    std::string body =
        fmt::format(R"({{"messages":[{{"content":{},"role":"system"}})", json_text::quoted(SYSTEM_PROMPT));
    for (const Message& message : history) body.append(",").append(message.json);
    return body += fmt::format(R"(],"model":{}{},"tools":{}}})", json_text::quoted(model),
                               with_temperature ? R"(,"temperature":0.2)" : "", tools);
}

Result<Answer> add_reply(History& history, const Json& reply) {
    Answer answer;
    const Json& choices = member(reply, "choices");
    const Json& choice = choices.is_array() && !choices.empty() ? choices[0] : choices;
    const Json& message = member(choice, "message");
    std::string_view said = text::trim(text_of(member(message, "content")));
    const std::string_view name = text_of(member(message, "name"));
    const Json calls = calls_in(message);
    if (said.empty() && calls.empty()) {
        if (!chose_to_wait(reply, choice)) return Error{"пустой ответ"};
        said = "WAIT"; // strict services refuse an empty message
    }

    // A reasoning model sends more, which strict services refuse to take back.
    Json kept{{"role", "assistant"}};
    if (!name.empty()) kept["name"] = name;
    if (!said.empty()) {
        kept["content"] = said;
        answer.log_lines.push_back(fmt::format("  SAY: {}", said));
    }
    if (!calls.empty()) kept["tool_calls"] = calls;
    history.push_back({write(kept)});
    for (const Json& call : calls) answer_call(history, answer, call);
    if (!calls.empty()) history.push_back({R"({"content":"OK","role":"assistant"})"});
    return answer;
}

std::optional<ServiceError> error_in(const Json& reply) {
    const Json& error = member(reply, "error");
    const std::string_view message = text_of(error.is_string() ? error : member(error, "message"));
    const std::optional<u64> code = count_of(member(error, "code"));
    if (message.empty() && !code) return std::nullopt;
    return ServiceError{code && *code >= 400 && *code <= 599 ? static_cast<int>(*code) : 400, std::string(message)};
}

} // namespace vantrel::links
