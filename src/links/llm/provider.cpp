#include "links/llm/provider.h"

#include "base/text.h"

namespace vantrel::links {

std::string plain_base_url(std::string_view typed) {
    typed = text::trim(typed);
    return std::string(typed.substr(0, typed.find_last_not_of('/') + 1));
}

http::Request request_to(const Provider& provider, std::string_view path, std::chrono::milliseconds timeout) {
    return {.url = plain_base_url(provider.base_url).append(path),
            .headers = {"User-Agent: Mozilla/5.0 (compatible; Vantrel/0.6)", "HTTP-Referer: https://vantrel.example",
                        "X-Title: Vantrel"},
            .bearer = std::string(text::trim(provider.key)),
            .timeout = timeout};
}

Result<http::Reply> ask_provider(const http::Request& request, std::stop_token stop) {
    Result<http::Reply> reply = http::fetch(request, std::move(stop));
    if (reply && reply->too_large) return Error{"ответ больше 16 МиБ"};
    return reply;
}

} // namespace vantrel::links
