#include "runner/replay/replay.h"

#include "base/text.h"
#include "runner/start/ground.h"
#include "simulation/step.h"

namespace vantrel {
namespace {

constexpr u64 MOST_PER_SIDE = 20'000;
constexpr u64 MOST_WATCH_MINUTES = 1'000;

Status read_number(std::string_view value, u64& number, u64 most = UINT64_MAX) {
    const auto parsed = text::parse<u64>(value);
    if (!parsed) return Error{"\"" + std::string(value) + "\" is not a whole number of 0 or more"};
    if (*parsed > most) return Error{"at most " + std::to_string(most)};
    number = *parsed;
    return Ok{};
}

Status read_mode(std::string_view value, GameMode& mode) {
    if (value != "ordinary" && value != "aivsai") return Error{"either ordinary or aivsai"};
    mode = value == "aivsai" ? GameMode::AiVsAi : GameMode::Ordinary;
    return Ok{};
}

Status read_opponent(std::string_view value, Opponent& opponent) {
    if (value != "commander" && value != "scripted") return Error{"either commander or scripted"};
    opponent = value == "scripted" ? Opponent::ScriptedBase : Opponent::ByGameMode;
    return Ok{};
}

Status read_player(std::string_view value, bool& by_chance) {
    if (value != "chance") return Error{"only chance"};
    by_chance = true;
    return Ok{};
}

Status read_path(std::string_view value, std::string& path) {
    if (value.empty()) return Error{"needs a file"};
    path = value;
    return Ok{};
}

Status read_option(RunOptions& options, std::string_view name, std::string_view value) {
    if (name == "--seed") return read_number(value, options.setup.params.seed);
    if (name == "--ticks") return read_number(value, options.ticks);
    if (name == "--until-robots") return read_number(value, options.until_robots);
    if (name == "--per-side") return read_number(value, options.setup.params.per_side, MOST_PER_SIDE);
    if (name == "--hash-every") return read_number(value, options.hash_every);
    if (name == "--watch") return read_number(value, options.watch_minutes, MOST_WATCH_MINUTES);
    if (name == "--mode") return read_mode(value, options.setup.mode);
    if (name == "--opponent") return read_opponent(value, options.setup.opponent);
    if (name == "--player") return read_player(value, options.chance_player);
    if (name == "--commands") return read_path(value, options.command_file);
    if (name == "--dump") return read_path(value, options.dump_file);
    if (name == "--load") return read_path(value, options.load_file);
    if (name == "--save") return read_path(value, options.save_file);
    return Error{"unknown option"};
}

} // namespace

Result<RunOptions> parse_run_options(std::span<const std::string> arguments, RunOptions options) {
    for (usize k = 0; k < arguments.size(); k += 2) {
        const Status status = read_option(options, arguments[k], k + 1 < arguments.size() ? arguments[k + 1] : "");
        if (!status) return with_context(arguments[k], status.error());
    }
    return options;
}

Result<Replay> start_replay(const WorldSetup& setup, std::vector<TimedCommand> commands) {
    const auto ground = make_ground(setup.params);
    if (!ground) return ground.error();
    StartedWorld world = simulation::start_world(setup, ground->terrain);
    Replay replay{std::move(world.sim)};
    for (WorldCommand& command : world.commands) replay.schedule.file({{std::move(command)}});
    replay.schedule.file(std::move(commands));
    return replay;
}

void advance(Replay& replay) {
    replay.schedule.apply_until(replay.sim, replay.sim.tick);
    simulation::step(replay.sim);
}

} // namespace vantrel
