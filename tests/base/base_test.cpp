#include "base/files.h"
#include "base/log.h"
#include "base/parallel.h"
#include "base/random.h"
#include "base/scalar.h"
#include "base/text.h"
#include "platform/platform.h"
#include "support/paths.h"

#include <csignal>
#include <fstream>
#include <gtest/gtest.h>
#include <thread>

namespace vantrel {
namespace {

constexpr f64 NOT_A_NUMBER = std::numeric_limits<f64>::quiet_NaN();

TEST(Scalar, CastsSaturateAndNanNeverWins) {
    EXPECT_EQ(saturate_cast<i32>(NOT_A_NUMBER), 0);
    EXPECT_EQ(saturate_cast<i32>(-2.9), -2);
    EXPECT_EQ(saturate_cast<i32>(0x1p31f), INT32_MAX);
    EXPECT_EQ(saturate_cast<i64>(-INF), INT64_MIN);
    EXPECT_EQ(saturate_cast<u8>(-7.0), 0);
    EXPECT_EQ(min(NOT_A_NUMBER, 1.0) + min(1.0, NOT_A_NUMBER) + max(NOT_A_NUMBER, 1.0) + max(1.0, NOT_A_NUMBER), 4);
}

TEST(Random, TheWorldOfSeed42DrawsTheKnownNumbers) {
    Pcg rng = world_rng(42);
    for (const u32 expected : {1080411614u, 1218640497u, 3811751534u}) EXPECT_EQ(next_u32(rng), expected);
}

TEST(Text, OnlyAWholeNumberInRangeParses) {
    EXPECT_EQ(text::parse<f64>("+1.5e2"), 150);
    for (const char* bad : {"", "12x", " 1", "-1", "+-0", "256"}) EXPECT_FALSE(text::parse<u8>(bad)) << bad;
}

TEST(Files, AFailedWriteIsReportedAndLeavesTheOldFile) {
    const test::TempDir dir;
    const auto path = dir.path / files::path_from_utf8("колония.txt");
    ASSERT_TRUE(files::write_text(path, "old"));
    std::filesystem::create_directory(files::temporary_name(path));
    const Status failed = files::write_text(path, "new");
    ASSERT_FALSE(failed);
    EXPECT_NE(to_string(failed.error()).find("колония.txt: "), std::string::npos);
    EXPECT_EQ(*files::read_text(path), "old");
    EXPECT_FALSE(files::read(dir.path));
}

// Windows writes over no open file. Here it is let go once the new one is seen beside it.
TEST(Files, AWriteOutlastsAnotherProgramThatHoldsTheFile) {
    const test::TempDir dir;
    const auto path = dir.path / "slot.sav";
    ASSERT_TRUE(files::write_text(path, "old"));
    std::ifstream held(path);
    const std::jthread scanner([&] {
        while (!std::filesystem::exists(files::temporary_name(path)) && files::read_text(path)->size() == 3) {
        }
        held.close();
    });
    EXPECT_TRUE(files::write_text(path, "newer"));
    EXPECT_EQ(*files::read_text(path), "newer");
}

// A scanner may hold the old file as well as the new one that is to take its place.
TEST(Files, AFileThatCannotBeMovedWhileItIsReadMayBeMovedSoon) {
    const test::TempDir dir;
    for (const char* held : {"new", "old"}) {
        for (const char* name : {"new", "old"}) ASSERT_TRUE(files::write_text(dir.path / name, name));
        const std::ifstream scanner(dir.path / held);
        std::error_code refused;
        std::filesystem::rename(dir.path / "new", dir.path / "old", refused);
        EXPECT_TRUE(!refused || platform::may_pass(refused)) << held << " is read: " << refused.message();
    }
}

#ifndef _WIN32
TEST(Platform, TheEndOfTheTerminalAsksTheProgramToEnd) {
    static volatile std::sig_atomic_t times_asked;
    const auto usual_end = std::signal(SIGTERM, [](int) { times_asked = times_asked + 1; });
    for (const auto& [before, times] : {std::pair(SIG_DFL, 1), std::pair(SIG_IGN, 0)}) { // as nohup starts it
        times_asked = 0;
        std::signal(SIGHUP, before);
        platform::prepare_process();
        std::raise(SIGHUP);
        EXPECT_EQ(times_asked, times);
    }
    std::signal(SIGHUP, SIG_DFL);
    std::signal(SIGTERM, usual_end);
}

TEST(Platform, TheGameGoesOnWhenNobodyReadsWhatItPrintsAnyMore) {
    const auto print_in_vain = [] {
        platform::prepare_process();
        std::raise(SIGPIPE);
        if (!std::freopen("/dev/full", "w", stderr)) std::exit(2);
        log::print("a line");
        log::error("base", "another");
        std::exit(EXIT_SUCCESS);
    };
    EXPECT_EXIT(print_in_vain(), testing::ExitedWithCode(EXIT_SUCCESS), "");
}
#endif

TEST(Parallel, EveryItemIsVisitedOnceWhileTwoThreadsShareThePool) {
    const auto count_visits = [] {
        std::vector<int> visits(1001);
        for (int round = 0; round < 200; ++round)
            parallel_for(visits.size(), 10, [&](usize begin, usize end) {
                for (usize i = begin; i < end; ++i) ++visits[i];
            });
        EXPECT_EQ(visits, std::vector(1001, 200));
    };
    const std::jthread other(count_visits);
    count_visits();
}

} // namespace
} // namespace vantrel
