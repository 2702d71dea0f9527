// Each .game file is a command file of `simulate`. Its first line tells how to play it and its second the hash at
// which it must end, in every build and on every machine. When rules change on purpose, run tools/rerecord.

#include "base/env.h"
#include "base/files.h"
#include "base/log.h"
#include "runner/replay/command_file.h"
#include "runner/replay/replay.h"
#include "simulation/world/fingerprint.h"
#include "support/paths.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel {
namespace {

std::filesystem::path games_folder() { return test::source_dir() / "tests" / "recorded_games"; }

std::vector<std::string> game_names() {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(games_folder()))
        if (entry.path().extension() == ".game") names.push_back(files::to_utf8(entry.path().stem()));
    std::ranges::sort(names);
    return names;
}

// From a line such as "# QORV_NOENEMY=1 simulate --ticks 900".
Result<RunOptions> options_of(std::string_view line) {
    const std::vector<std::string_view> words = text::split(text::trim(line), ' ');
    const auto program = std::ranges::find(words, "simulate");
    if (program == words.end()) return Error{"the first line does not call simulate"};
    RunOptions options;
    const auto is_set = [&](const char* name) {
        return std::count(words.begin(), program, name + std::string("=1")) > 0;
    };
    simulation::apply_start_switches(options.setup, is_set);
    return parse_run_options(std::vector<std::string>(program + 1, words.end()), options);
}

Result<u64> play(std::string_view first_line, std::string_view content, u32 parallel_from) {
    const auto options = options_of(first_line);
    if (!options) return options.error();
    const auto commands = parse_command_file(content);
    if (!commands) return commands.error();
    auto replay = start_replay(options->setup, *commands);
    if (!replay) return replay.error();
    replay->sim.config.parallel_from = parallel_from;
    while (replay->sim.tick < options->ticks) advance(*replay);
    return simulation::world_hash(replay->sim);
}

void expect_recorded_hash(const std::string& game, u32 parallel_from) {
    const log::Capture quiet;
    const auto path = games_folder() / files::path_from_utf8(game + ".game");
    auto content = files::read_text(path);
    ASSERT_TRUE(content) << to_string(content.error());
    const std::vector<std::string_view> lines = text::split(*content, '\n');
    ASSERT_TRUE(lines.size() > 1 && lines[1].starts_with("# hash="));

    const Result<u64> hash = play(lines[0], *content, parallel_from);
    ASSERT_TRUE(hash) << to_string(hash.error());
    const std::string hash_line = fmt::format("# hash={:016x}", *hash);
    if (env::is_set("VANTREL_RERECORD"))
        ASSERT_TRUE(files::write_text(path, content->replace(lines[0].size() + 1, lines[1].size(), hash_line)));
    else
        EXPECT_EQ(hash_line, text::trim(lines[1]));
}

class RecordedGame : public testing::TestWithParam<std::string> {};

TEST_P(RecordedGame, EndsAtItsHash) { expect_recorded_hash(GetParam(), SimConfig{}.parallel_from); }

// No recorded game has robots enough to get there by itself.
TEST_P(RecordedGame, EndsThereTooWhenThreadsShareItsLoops) {
    if (!env::is_set("VANTREL_RERECORD")) expect_recorded_hash(GetParam(), 0);
}

INSTANTIATE_TEST_SUITE_P(, RecordedGame, testing::ValuesIn(game_names()), [](const auto& game) { return game.param; });

} // namespace
} // namespace vantrel
