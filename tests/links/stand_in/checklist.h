#pragma once

#include <map>
#include <nlohmann/json.hpp>
#include <string>

namespace stand_in {

using Json = nlohmann::json;

// Plays one side by the checklist of the system prompt.
class Player {
public:
    // The tool calls for this observation, each as {name, arguments}.
    Json turn(const Json& seen);

    bool has_colony = false; // a finished RoboFactory, and a robot more than at the start

private:
    Json fly(const Json& seen);
    Json build(const Json& seen, const std::string& kind);

    int turns_to_wait_ = 0; // an order shows only two observations later
    int turns_aboard_ = 0;
    int first_count_ = 0;
    std::map<std::string, int> attempts_;
};

} // namespace stand_in
