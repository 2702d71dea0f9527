#include "vocabulary/config.h"

#include "base/env.h"

#include <utility>

namespace vantrel::simulation {

SimConfig config_from_env() {
    constexpr std::pair<const char*, bool SimConfig::*> FLAGS[] = {
        {"QORV_NOFLOW", &SimConfig::noflow},         {"QORV_NOSYNC", &SimConfig::nosync},
        {"QORV_ROUNDNAV", &SimConfig::roundnav},     {"QORV_SCALECMP", &SimConfig::scale_freeze},
        {"QORV_AIDBG", &SimConfig::aidbg},           {"QORV_COLONYRANGE", &SimConfig::colonyrange},
        {"QORV_FLIPDBG", &SimConfig::flipdbg},       {"QORV_FOOTWATCH", &SimConfig::footwatch},
        {"QORV_HAULDBG", &SimConfig::hauldbg},       {"QORV_ISRUDBG", &SimConfig::isrudbg},
        {"QORV_JAMDBG", &SimConfig::jamdbg},         {"QORV_LOGDBG", &SimConfig::logdbg},
        {"QORV_MOVEDBG", &SimConfig::movedbg},       {"QORV_QUEUEDBG", &SimConfig::queuedbg},
        {"QORV_ROLEDBG", &SimConfig::roledbg},       {"QORV_STUCKDBG", &SimConfig::stuckdbg},
        {"QORV_TOWDBG", &SimConfig::towdbg},         {"QORV_STARTDBG", &SimConfig::startdbg},
        {"QORV_NOPROSPECT", &SimConfig::noprospect},
    };
    SimConfig config;
    for (const auto& [name, flag] : FLAGS) config.*flag = env::is_set(name);
    config.ship_solid = env::get("QORV_SHIPSOLID") != "0" && env::get("QORV_SHIPLEGS") != "0";
    config.match_limit = env::number<u64>("QORV_MATCH_LIMIT").value_or(config.match_limit);
    config.olympus_at = env::number<u64>("QORV_OLYMPUS_AT").value_or(config.olympus_at);
    config.olympus_units = env::number<u32>("QORV_OLYMPUS_UNITS").value_or(config.olympus_units);
    return config;
}

} // namespace vantrel::simulation
