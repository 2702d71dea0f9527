#include "base/text.h"
#include "savegame/format.h"
#include "savegame/layout.h"
#include "savegame/save_game.h"
#include "simulation/movement/contact_grid.h"

#include <algorithm>
#include <cstring>

namespace vantrel::savegame {
namespace {

// Far beyond any flight, and far below what would overflow its physics.
constexpr f64 MOST_ALTITUDE_M = 1e9, MOST_SPEED_M_S = 1e6, MOST_SECONDS = 1e9;
constexpr f64 LEAST_ALTITUDE_M = -1000;
constexpr usize MOST_ROBOTS_ON_A_SPOT = 2000;

bool is_sound_unit(const SavedUnit& unit) {
    return unit.side <= 1 && is_direction(unit.pos) && is_direction(unit.heading) &&
           unit.dest_kind <= Job::DeliverSubstance && unit.isru_substance <= Substance::Water &&
           unit.load_kind <= load_kind_of(Substance::Water);
}

bool is_sound_building(const SavedBuilding& building) {
    return building.side <= 1 && is_direction(building.pos) && is_direction(building.heading) &&
           (!building.rally || is_direction(*building.rally));
}

bool is_sound_hopper(const SavedHopper& hopper) {
    for (const f64 seconds : {hopper.flight_time, hopper.flight_duration, hopper.wreck_time, f64{hopper.ramp_drive}})
        if (std::abs(seconds) > MOST_SECONDS) return false;
    return hopper.side <= 1 && hopper.state <= HopperState::Crashed && is_direction(hopper.pos) &&
           is_direction(hopper.heading) && is_direction(hopper.launch_from) && is_direction(hopper.launch_to) &&
           hopper.altitude_m >= LEAST_ALTITUDE_M && hopper.altitude_m < MOST_ALTITUDE_M &&
           length(hopper.velocity) < MOST_SPEED_M_S;
}

bool is_sound_commander(const std::optional<SavedCommander>& commander) {
    return !commander || ai_commander::is_sound(*commander);
}

// Keeping robots apart costs the square of their number in one cell, and a heap of them would stall the tick.
bool has_heap_of_robots(const SaveGame& save) {
    std::vector<DVec3> places;
    std::vector<u32> on_foot;
    for (u32 unit = 0; unit < save.units.size(); ++unit) {
        places.push_back(normalize(save.units[unit].pos));
        if (unit >= save.unit_aboard.size() || !save.unit_aboard[unit]) on_foot.push_back(unit);
    }
    if (on_foot.empty()) return false;
    ContactGrid grid;
    grid.rebuild(places[on_foot.front()], on_foot, places, on_foot.size());
    return std::ranges::any_of(on_foot, [&](u32 unit) { return grid.count_at(places[unit]) > MOST_ROBOTS_ON_A_SPOT; });
}

// Saves come from strangers too. False for values that no world can have written; indices are checked by the load.
bool is_sound(const SaveGame& save) {
    using std::ranges::all_of;
    return is_direction(save.origin.home) && is_direction(save.camera.focus) && all_of(save.units, is_sound_unit) &&
           all_of(save.buildings, is_sound_building) && all_of(save.hoppers, is_sound_hopper) &&
           all_of(save.ai_commanders, is_sound_commander) && !has_heap_of_robots(save);
}

// After a failure it reads nothing more, and every value comes out as zero.
class Reader {
public:
    explicit Reader(std::span<const u8> bytes) : rest_(bytes) {
        const std::string_view magic = take(8);
        const bool ours = magic.starts_with("VSAVE0") && magic[6] != '+';
        version_ = ours ? text::parse<u32>(magic.substr(6)).value_or(0) : 0;
        require(version_ >= 1 && version_ <= NEWEST_VERSION);
    }

    bool failed() const { return failed_; }

    void operator()(auto&&... fields) { (get(fields), ...); }
    void since(u32 version, auto&&... fields) {
        if (version_ >= version) (get(fields), ...);
    }
    void preset(f32& field, f32 value) { field = value; }

private:
    bool require(bool condition) {
        failed_ = failed_ || !condition;
        return !failed_;
    }

    std::string_view take(usize size) {
        if (!require(size <= rest_.size())) return {};
        const std::string_view taken(reinterpret_cast<const char*>(rest_.data()), size);
        rest_ = rest_.subspan(size);
        return taken;
    }

    template <class T>
    T next() {
        T value{};
        if (const std::string_view bytes = take(sizeof value); !failed_)
            std::memcpy(&value, bytes.data(), sizeof value);
        if constexpr (std::floating_point<T>) require(std::isfinite(value));
        return value;
    }

    template <class T>
    void get(T& value) {
        if constexpr (std::is_scalar_v<T>)
            value = next<T>();
        else if constexpr (IS_INDEX<T>)
            value = next<i32>();
        else
            layout(*this, value);
    }

    void get(bool& flag) { flag = next<u8>() != 0; }

    template <class T>
    void get(std::optional<T>& value) {
        const u8 mark = next<u8>();
        if (std::same_as<T, DepositCell> ? mark == 1 : mark != 0) get(value.emplace());
    }

    // The list grows with what is really there, not by what the file promises.
    template <class Items>
    void get(AtMost<Items>& list) {
        const u32 count = next<u32>();
        require(count <= list.limit);
        while (!failed_ && list.items.size() < count) get(list.items.emplace_back());
    }

    void get(std::string& name) {
        const u32 size = next<u32>();
        require(size <= MAX_NAME_BYTES);
        name = take(size);
        require(text::is_utf8(name));
    }

    std::span<const u8> rest_;
    u32 version_ = 0;
    bool failed_ = false;
};

} // namespace

std::optional<SaveGame> decode_save(std::span<const u8> bytes) {
    Reader reader(bytes);
    SaveGame save;
    reader(static_cast<SaveHeader&>(save), save);
    if (reader.failed() || !is_sound(save)) return std::nullopt;
    return save;
}

std::optional<SaveHeader> read_header(std::span<const u8> bytes) {
    Reader reader(bytes);
    SaveHeader header;
    reader(header);
    if (reader.failed()) return std::nullopt;
    return header;
}

std::optional<u64> read_seed(std::span<const u8> bytes) {
    Reader reader(bytes);
    SaveHeader header;
    u64 seed = 0;
    reader(header, seed);
    if (reader.failed()) return std::nullopt;
    return seed;
}

} // namespace vantrel::savegame
