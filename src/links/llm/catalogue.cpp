#include "links/llm/catalogue.h"

#include "base/text.h"
#include "links/excerpt.h"
#include "links/json_text.h"

#include <algorithm>
#include <nlohmann/json.hpp>

namespace vantrel::links {
namespace {

using namespace json_text;

constexpr int ATTEMPTS = 3;
constexpr auto TIMEOUT = std::chrono::seconds(20);
constexpr usize SHORTEST_REAL_KEY = 12; // a local service takes any word for a key, also one that names a model

Result<Json> get_json(const http::Request& request, const std::stop_token& stop) {
    const Result<http::Reply> reply = ask_provider(request, stop);
    if (!reply) return Error{"СЕТЬ: " + excerpt(reply.error().message, request.bearer)};
    if (!reply->ok()) return Error{describe_refusal(reply->status), {}};
    Result<Json> answer = parse(reply->body);
    if (!answer) return Error{"ОТВЕТ НЕ JSON: " + excerpt(answer.error().message, request.bearer)};
    return answer;
}

ModelList read_models(const Json& data, std::string_view key) {
    std::vector<ModelInfo> models;
    for (usize i = 0; data.is_array() && i < data.size(); ++i) {
        const Json& id = member(data[i], "id");
        const std::string_view name = text_of(id),
                               modality = text_of(member(member(data[i], "architecture"), "modality"));
        if (!id.is_string() || (key.size() >= SHORTEST_REAL_KEY && name.find(key) != name.npos)) continue;
        models.push_back({std::string(name), count_of(member(data[i], "context_length")).value_or(0),
                          name.ends_with(":free"), modality.find("image") != modality.npos});
    }
    if (models.empty()) return Error{"каталог пуст"};
    std::ranges::stable_sort(models, [](const ModelInfo& a, const ModelInfo& b) {
        return std::tie(b.context_length, a.id) < std::tie(a.context_length, b.id);
    });
    return models;
}

ModelList fetch_models(const Provider& provider, std::chrono::milliseconds pause, const std::stop_token& stop) {
    http::Request request = request_to(provider, "/models", TIMEOUT);
    request.headers.emplace_back("Accept: application/json");
    for (int attempt = 1;; ++attempt) {
        const Result<Json> answer = get_json(request, stop);
        if (answer) return read_models(member(*answer, "data"), request.bearer);
        if (attempt == ATTEMPTS || !rest(pause, stop)) return answer.error();
    }
}

} // namespace

ModelCatalog::ModelCatalog(std::vector<ModelInfo> models) {
    std::promise<ModelList> promise;
    promise.set_value(std::move(models));
    outcome_ = promise.get_future();
}

ModelCatalog::ModelCatalog(Provider provider, std::chrono::milliseconds pause) {
    std::promise<ModelList> promise;
    outcome_ = promise.get_future();
    if (!http::address_allowed(provider.base_url)) {
        promise.set_value(Error{"адрес модели должен быть HTTPS; HTTP разрешён только для localhost"});
        return;
    }
    thread_ =
        std::jthread([promise = std::move(promise), provider = std::move(provider),
                      pause](std::stop_token stop) mutable { promise.set_value(fetch_models(provider, pause, stop)); });
}

const ModelList* ModelCatalog::outcome() const {
    return outcome_.wait_for(std::chrono::seconds(0)) == std::future_status::ready ? &outcome_.get() : nullptr;
}

std::vector<const ModelInfo*> filter_model_catalogue(std::span<const ModelInfo> models, std::string_view search,
                                                     bool free_only) {
    std::vector<const ModelInfo*> kept;
    for (const ModelInfo& model : models)
        if ((model.free || !free_only) && text::ascii_lower(model.id).find(search) != search.npos)
            kept.push_back(&model);
    return kept;
}

} // namespace vantrel::links
