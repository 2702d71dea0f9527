#pragma once

#include "links/llm/provider.h"

#include <future>
#include <span>
#include <thread>

namespace vantrel::links {

struct ModelInfo {
    std::string id;
    u64 context_length = 0;
    bool free = false;
    bool vision = false;

    // Without the maker, who stands before it in most catalogues.
    std::string_view short_name() const { return std::string_view(id).substr(id.rfind('/') + 1); }
};

// The longest context first; never empty.
using ModelList = Result<std::vector<ModelInfo>>;

// A provider's models, fetched in the background with three attempts. Destroying it breaks the fetch off.
class ModelCatalog {
public:
    explicit ModelCatalog(Provider provider, std::chrono::milliseconds pause = std::chrono::seconds(2));
    // Ready at once.
    explicit ModelCatalog(std::vector<ModelInfo> models);

    // Null while it is loading.
    const ModelList* outcome() const;
    void wait() const { outcome_.wait(); }

private:
    std::shared_future<ModelList> outcome_;
    std::jthread thread_;
};

// The search text is in lower case.
std::vector<const ModelInfo*> filter_model_catalogue(std::span<const ModelInfo> models, std::string_view search,
                                                     bool free_only);

} // namespace vantrel::links
