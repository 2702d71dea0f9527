#include "links/http.h"

#include "base/log.h"
#include "base/text.h"
#include "platform/platform.h"

#include <algorithm>
#include <curl/curl.h>
#include <memory>

namespace vantrel::http {
namespace {

using Clock = std::chrono::steady_clock;

constexpr std::string_view LOG = "qorv::llm_link";
constexpr int MAX_REDIRECTS = 5;

template <auto FREE>
struct Freeing {
    void operator()(auto* handle) const { FREE(handle); }
};
template <class T, auto FREE>
using Owned = std::unique_ptr<T, Freeing<FREE>>;

// Scheme, host and port, in lower case.
std::string origin_of(std::string_view url) {
    const usize scheme = url.find("://");
    return scheme == url.npos ? "" : text::ascii_lower(url.substr(0, url.find_first_of("/?#", scheme + 3)));
}

bool is_this_machine(std::string_view origin) {
    const std::string_view authority = origin.substr(origin.find("://") + 3);
    const std::string_view host = authority.substr(0, authority.find(':'));
    return host == "localhost" || host == "127.0.0.1" || authority == "[::1]" || authority.starts_with("[::1]:");
}

std::string without_user_part(std::string_view proxy) {
    const usize at = proxy.rfind('@');
    if (at == proxy.npos) return std::string(proxy);
    const usize scheme = proxy.find("://");
    return std::string(proxy.substr(0, scheme < at ? scheme + 3 : 0)).append(proxy.substr(at + 1));
}

bool is_usable_proxy(const std::string& proxy) {
    const Owned<CURLU, curl_url_cleanup> url(curl_url());
    const std::string origin = origin_of(proxy);
    return (origin.empty() || origin.starts_with("http") || origin.starts_with("socks")) &&
           curl_url_set(url.get(), CURLUPART_URL, proxy.c_str(), CURLU_NON_SUPPORT_SCHEME | CURLU_GUESS_SCHEME) ==
               CURLUE_OK;
}

// Empty for a direct connection.
std::string proxy_for(std::string_view url) {
    if (is_this_machine(origin_of(url))) return "";
    static const std::optional<std::string> proxy = discover_proxy();
    return proxy && is_usable_proxy(*proxy) ? *proxy : "";
}

struct Answer {
    Reply reply;
    usize max_bytes = 0;
    std::string redirect;
};

usize take_bytes(char* bytes, usize, usize count, void* target) {
    Answer& answer = *static_cast<Answer*>(target);
    answer.reply.too_large = count > answer.max_bytes - answer.reply.body.size();
    if (answer.reply.too_large) return 0;
    answer.reply.body.append(bytes, count);
    return count;
}

// The multi interface, because only it can be woken from another thread.
CURLcode perform(CURL* transfer, const std::stop_token& stop) {
    const Owned<CURLM, curl_multi_cleanup> multi(curl_multi_init());
    if (!multi || curl_multi_add_handle(multi.get(), transfer) != CURLM_OK) return CURLE_FAILED_INIT;
    const std::stop_callback wake(stop, [&] { curl_multi_wakeup(multi.get()); });
    int running = 0;
    while (!stop.stop_requested() && curl_multi_perform(multi.get(), &running) == CURLM_OK && running > 0)
        curl_multi_poll(multi.get(), nullptr, 0, 1000, nullptr);
    int left = 0;
    const CURLMsg* const done = curl_multi_info_read(multi.get(), &left);
    const CURLcode code = done ? done->data.result : CURLE_ABORTED_BY_CALLBACK;
    curl_multi_remove_handle(multi.get(), transfer);
    return code;
}

Result<Answer> ask_once(const Request& request, Clock::time_point deadline, const std::stop_token& stop) {
    static const bool started = curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
    Answer answer{{}, request.max_bytes, {}};
    char failure[CURL_ERROR_SIZE] = "";
    Owned<curl_slist, curl_slist_free_all> headers;
    const Owned<CURL, curl_easy_cleanup> transfer(started ? curl_easy_init() : nullptr);
    if (!transfer) return Error{curl_easy_strerror(CURLE_FAILED_INIT), {}};

    const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(transfer.get(), option, value); };
    const auto add = [&](const std::string& line) {
        headers.reset(curl_slist_append(headers.release(), line.c_str()));
    };
    if (!request.bearer.empty()) add("Authorization: Bearer " + request.bearer);
    std::ranges::for_each(request.headers, add);
    if (request.json) {
        add("Content-Type: application/json");
        add("Expect:");
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.json->size()));
        set(CURLOPT_POSTFIELDS, request.json->c_str());
    }
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - Clock::now());
    set(CURLOPT_URL, request.url.c_str());
    set(CURLOPT_HTTPHEADER, headers.get());
    set(CURLOPT_PROXY, proxy_for(request.url).c_str());
    set(CURLOPT_TIMEOUT_MS, std::max(static_cast<long>(left.count()), 1L));
    set(CURLOPT_BUFFERSIZE, 512 * 1024L); // a large file takes fewer turns
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_ACCEPT_ENCODING, ""); // all that curl can unpack, since some services pack what they send unasked
    set(CURLOPT_QUICK_EXIT, 1L);      // a stop does not wait for a name to be resolved
    set(CURLOPT_ERRORBUFFER, &failure[0]);
    set(CURLOPT_WRITEFUNCTION, &take_bytes);
    set(CURLOPT_WRITEDATA, &answer);
    if (!request.trusted_certificates.empty()) set(CURLOPT_CAINFO, request.trusted_certificates.c_str());

    const CURLcode code = perform(transfer.get(), stop);
    if (code != CURLE_OK && !answer.reply.too_large) return Error{failure[0] ? failure : curl_easy_strerror(code), {}};
    long status = 0;
    const char* redirect = nullptr;
    curl_easy_getinfo(transfer.get(), CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(transfer.get(), CURLINFO_REDIRECT_URL, &redirect);
    curl_off_t retry_after_s = 0;
    curl_easy_getinfo(transfer.get(), CURLINFO_RETRY_AFTER, &retry_after_s);
    answer.reply.status = static_cast<int>(status);
    answer.reply.retry_after = std::chrono::seconds(retry_after_s);
    if (redirect) answer.redirect = redirect;
    return answer;
}

} // namespace

bool address_allowed(std::string_view url) {
    url = text::trim(url);
    if (text::has_blank_or_control(url) || url.find('@') != url.npos) return false;
    const std::string origin = origin_of(url);
    return origin.starts_with("https://") || (origin.starts_with("http://") && is_this_machine(origin));
}

bool bearer_allowed(std::string_view bearer) { return std::ranges::none_of(bearer, text::is_control); }

Result<Reply> fetch(const Request& first, std::stop_token stop) {
    if (!bearer_allowed(first.bearer)) return Error{"в ключе есть управляющий символ", {}};
    const Clock::time_point deadline = Clock::now() + first.timeout;
    Request request = first;
    request.url = text::trim(first.url);
    for (int redirects = 0; redirects <= MAX_REDIRECTS; ++redirects) {
        if (!address_allowed(request.url)) return Error{"адрес заблокирован: нужен HTTPS или локальный HTTP", {}};
        Result<Answer> answer = ask_once(request, deadline, stop);
        if (!answer) return answer.error();
        if (answer->redirect.empty()) return std::move(answer->reply);
        if (origin_of(answer->redirect) != origin_of(request.url)) request.bearer.clear();
        if (answer->reply.status != 307 && answer->reply.status != 308) request.json.reset();
        request.url = answer->redirect;
    }
    return Error{"слишком много перенаправлений", {}};
}

std::optional<std::string> discover_proxy() {
    for (const char* name : {"HTTPS_PROXY", "https_proxy", "HTTP_PROXY", "http_proxy", "ALL_PROXY"}) {
        std::string proxy(text::trim(platform::environment_variable(name).value_or("")));
        if (proxy.empty() || !text::is_utf8(proxy)) continue;
        log::info(LOG, "LLM: прокси из {}: {}", name, without_user_part(proxy));
        return proxy;
    }
    std::optional<std::string> proxy = proxy_of_system_setting(platform::system_proxy());
    if (proxy) log::info(LOG, "LLM: системный прокси Windows: {}", without_user_part(*proxy));
    return proxy;
}

std::optional<std::string> proxy_of_system_setting(std::string_view setting) {
    const auto entry_of = [&](std::string_view prefix) -> std::optional<std::string_view> {
        for (const std::string_view entry : text::split(setting, ';'))
            if (entry.starts_with(prefix) && entry != prefix) return text::split(entry, '=')[1];
        return std::nullopt;
    };
    const bool is_list = setting.find('=') != setting.npos;
    const std::string proxy(is_list ? entry_of("https=").value_or(entry_of("http=").value_or("")) : setting);
    if (proxy.empty()) return std::nullopt;
    return proxy.find("://") == proxy.npos ? "http://" + proxy : proxy;
}

} // namespace vantrel::http
