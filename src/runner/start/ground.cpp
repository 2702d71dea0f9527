#include "runner/start/ground.h"

#include "base/env.h"
#include "base/files.h"
#include "base/log.h"
#include "planet/pack/bakes.h"
#include "planet/pack/mars_pack.h"

namespace vantrel {

Result<Ground> make_ground(const WorldParams& params, std::shared_ptr<const MarsPack> pack,
                           const BuiltinRelief& builtin) {
    if (params.pack && !pack)
        log::warn("qorv", "Рельеф: QORV_TERRAIN_BACKEND=pack, но пак не открыт (см. QORV_PACK_PATH) — fallback legacy");
    if (params.pack && pack) {
        auto relief = terrain::from_pack(params.focus, pack, params.seed, params.shaping);
        if (relief) {
            log::info("qorv", "Рельеф: MarsPack «{}» (научные высоты HRSC/MOLA)", pack->stem);
            return Ground{std::make_shared<const Terrain>(std::move(*relief)), std::move(pack)};
        }
        log::warn("qorv", "Рельеф: MarsPack не прочитался ({}) — fallback legacy", to_string(relief.error()));
    }
    auto relief = builtin(params);
    if (!relief) return relief.error();
    return Ground{std::move(*relief)};
}

Result<Ground> make_ground(const WorldParams& params) {
    return make_ground(params, params.pack ? open_planet_pack(pack_folder_from_env()) : nullptr);
}

std::optional<std::string> pack_folder_from_env() { return env::get("QORV_PACK_PATH"); }

std::shared_ptr<const MarsPack> open_planet_pack(const std::optional<std::string>& folder) {
    if (!folder) return nullptr;
    const auto opened = MarsPack::open(files::path_from_utf8(*folder));
    if (!opened) {
        log::warn("qorv",
                  "MarsPack: пак карт Марса не открыт ({}). Игра идёт на legacy-ассетах. Положи папку пака по пути {} "
                  "или задай QORV_PACK_PATH.",
                  to_string(opened.error()), *folder);
        return nullptr;
    }
    const MarsPack& pack = **opened;
    log::info("qorv", "MarsPack: открыт «{}» из {} ({} страниц, height {}..{} м)", pack.stem, *folder,
              pack.page_count(), pack.min_m, pack.max_m);
    return *opened;
}

} // namespace vantrel
