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

void answer_call(History& history, Answer& answer, const Json& call) {
    const Json& function = member(call, "function");
    const std::string_view name = text_of(member(function, "name"));
    Result<Json> arguments = parse(text_of(member(function, "arguments")));
    if (!arguments) arguments = Json();
    answer.log_lines.push_back(fmt::format("  TOOL: {} {}", name, write(*arguments)));
    read_tool_call(answer.orders, name, *arguments);
    history.push_back({fmt::format(R"({{"content":"{}","role":"tool","tool_call_id":{}}})", CALL_ANSWER,
                                   json_text::quoted(text_of(member(call, "id")))),
                       true});
}

} // namespace

void add_observation(History& history, std::string_view text, std::span<const u8> png) {
    std::string content = json_text::quoted(text);
    if (!png.empty())
        content = fmt::format(
            R"([{{"text":{},"type":"text"}},{{"image_url":{{"url":"data:image/png;base64,{}"}},"type":"image_url"}}])",
            content, base64(png));
    history.push_back({fmt::format(R"({{"content":{},"role":"user"}})", content)});

    auto first = history.end() - std::ptrdiff_t(std::min(history.size(), MOST_MESSAGES - 1));
    while (first->answers_call) ++first;
    history.erase(history.begin(), first);
}

std::string chat_request(const History& history, std::string_view model) {
    static const std::string tools = write(*parse(TOOL_LIST));
    std::string body =
        fmt::format(R"({{"messages":[{{"content":{},"role":"system"}})", json_text::quoted(SYSTEM_PROMPT));
    for (const Message& message : history) body.append(",").append(message.json);
    return body += fmt::format(R"(],"model":{},"temperature":0.2,"tools":{}}})", json_text::quoted(model), tools);
}

Answer add_reply(History& history, const Json& reply) {
    Answer answer;
    if (const Json& error = member(member(reply, "error"), "message"); error.is_string())
        answer.service_error = text_of(error);
    const Json& choices = member(reply, "choices");
    if (!choices.is_array() || choices.empty()) return answer;
    const Json& message = member(choices[0], "message");
    if (!message.is_object()) return answer;

    if (const std::string_view said = text::trim(text_of(member(message, "content"))); !said.empty())
        answer.log_lines.push_back(fmt::format("  SAY: {}", said));
    history.push_back({write(message)});
    if (const Json& calls = member(message, "tool_calls"); calls.is_array())
        for (const Json& call : calls) answer_call(history, answer, call);
    return answer;
}

} // namespace vantrel::links
