#pragma once

#include "links/http.h"

namespace vantrel::links {

inline constexpr std::string_view LLM_LOG = "qorv::llm_link";
inline constexpr std::string_view DEFAULT_PROVIDER_URL = "https://openrouter.ai/api/v1";

// A service with the OpenAI chat-completions interface.
struct Provider {
    std::string base_url;
    std::string key; // never stored, logged or shown
};

// Without blanks around it and slashes at its end.
std::string plain_base_url(std::string_view typed);

http::Request request_to(const Provider& provider, std::string_view path, std::chrono::milliseconds timeout);

// For the player: the status, and what he can do about it.
std::string describe_refusal(int status);

// Like http::fetch, but a reply that is too large is no answer.
Result<http::Reply> ask_provider(const http::Request& request, std::stop_token stop);

// Before asking again. False if told to stop meanwhile.
bool rest(std::chrono::milliseconds pause, const std::stop_token& stop);

} // namespace vantrel::links
