#include "links/llm/provider.h"

#include "base/text.h"

#include <condition_variable>
#include <fmt/core.h>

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

std::string describe_refusal(int status) {
    const std::string_view hint = status == 401 || status == 403 ? " - ПРОВЕРЬ КЛЮЧ"
                                  : status == 402                ? " - НА СЧЁТЕ НЕТ СРЕДСТВ"
                                  : status == 404                ? " - ПРОВЕРЬ АДРЕС И МОДЕЛЬ"
                                  : status == 429                ? " - ЛИМИТ ЗАПРОСОВ, ПОВТОРИ"
                                                                 : "";
    return fmt::format("HTTP {}{}", status, hint);
}

Result<http::Reply> ask_provider(const http::Request& request, std::stop_token stop) {
    Result<http::Reply> reply = http::fetch(request, std::move(stop));
    if (reply && reply->too_large) return Error{"ответ больше 16 МиБ"};
    return reply;
}

bool rest(std::chrono::milliseconds pause, const std::stop_token& stop) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    return !std::condition_variable_any().wait_for(lock, stop, pause, [&] { return stop.stop_requested(); });
}

} // namespace vantrel::links
