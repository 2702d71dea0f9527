#pragma once

#include "planet/pack/detail_window.h"
#include "planet/pack/layer_sampler.h"

namespace vantrel {

struct App;
struct WorldSetup;

// What a world on a pack's ground keeps of it. The player may choose another pack meanwhile; that is for the next
// world.
struct WorldPack {
    explicit WorldPack(std::shared_ptr<const MarsPack> used) : pack(std::move(used)) {}
    // Does not wait for colours that nobody will see.
    ~WorldPack() { stop.request_stop(); }

    std::shared_ptr<const MarsPack> pack;
    PageCache cache{16 * MIB};
    LayerSampler sampler{*pack, cache}; // for queries
    std::optional<DetailWindow> window;
    std::stop_source stop;
    std::future<Result<RgbaImage>> coming_colours; // last, so that it is joined first
};

// Sets `app.pack`: that of QORV_PACK_PATH, else the player's if the settings ask for the pack's quality.
void open_chosen_pack(App& app);

// A game that was saved on a pack's ground gets any pack that opens, whatever the quality.
std::shared_ptr<const MarsPack> pack_for(const App& app, const WorldSetup& setup);

// For a world that has just begun on this pack's ground: its colours, its micro-relief and its detail window. The
// colours take seconds, and the ground shows the built-in ones until then.
void take_up_pack(App& app, std::shared_ptr<const MarsPack> pack);

// In every frame on the screen.
void refresh_pack_maps(App& app);
// For a picture that is taken without frames.
void finish_pack_maps(App& app);

} // namespace vantrel
