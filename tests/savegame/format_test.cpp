#include "base/log.h"
#include "base/parallel.h"
#include "worlds.h"

#include <atomic>
#include <bit>
#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

using namespace savegame;

SaveGame one_robot() {
    SaveGame save;
    save.units.push_back({.pos = at(0, 0), .heading = {1, 0, 0}});
    return save;
}

TEST(SaveFormat, RecordsHaveTheirKnownSizes) {
    SaveGame save;
    save.name = "база";
    EXPECT_EQ(encode_save(save).size(), 288u + 8);
    save = one_robot();
    EXPECT_EQ(encode_save(save).size(), 288u + 98);
    save.units[0].deposit_cell.emplace();
    EXPECT_EQ(encode_save(save).size(), 288u + 106);
}

// Spells a file out field by field, apart from the lists that the reader and the writer share.
struct OldFile {
    u32 version = 0;
    std::vector<u8> bytes;

    template <class... Fields>
    void since(u32 first_version, Fields... fields) {
        const auto put = [&](auto field) {
            for (const u8 byte : std::bit_cast<std::array<u8, sizeof field>>(field)) bytes.push_back(byte);
        };
        if (version >= first_version) (put(fields), ...);
    }
};

std::vector<u8> file_of_version(u32 version) {
    const DVec3 up{0, 0, 1}, east{1, 0, 0};
    const std::string magic = fmt::format("VSAVE{:03}", version);
    OldFile file{version, {magic.begin(), magic.end()}};
    file.since(1, 1, 'x', u64{5}, u64{900}, u64{42}, false, up, up, 400.0, true);
    file.since(1, 1, up, east, u8{1}, 66.0f, 0.5f, 7);
    file.since(3, 12.0f, u8{1});
    file.since(4, 2, u8{3}, 2, 9);
    file.since(10, u8{1}, 1312, -986);
    file.since(4, 4, true);
    file.since(5, 5);
    file.since(7, 6, 7, u8{2});
    file.since(1, 1, u8{5}, up, east, u8{0}, 1.0f, 800.0f, true, 3, u8{2}, east, 10.0f);
    file.since(6, 11.0f);
    file.since(7, 12.0f, 13.0f);
    file.since(1, 7);
    file.since(8, 4);
    for (const f32 metal : {20.0f, 21.0f}) {
        file.since(1, metal, 2.0f, 3.0f, 4.0f, 5, 0.5f, 6, 1, 8.0f, 9.0f);
        file.since(3, true, up, east, true);
    }
    file.since(1, 1, 3, 4, 50.0f, u64{800});
    file.since(1, true, u64{99}, up, up, up, 1.3f, true, true, u64{70}, 0, 1, up, east, u64{60}, u8{4});
    file.since(8, false);
    file.since(2, 1, u8{1}, up, 2.6, u8{2}, 900.0f, 0.0f, 1, 0, up, up, 1.0, 2.0, east, 0.1, 0.2f, DVec3{}, true);
    file.since(3, 3.0);
    file.since(12, 0.25f, 0.75f);
    file.since(2, 1, true, 1, -1);
    file.since(11, 1, true);
    return file.bytes;
}

TEST(SaveFormat, EveryVersionIsReadWithDefaultsForWhatItLacks) {
    for (u32 v = 1; v <= 12; ++v) {
        SCOPED_TRACE(v);
        std::vector<u8> file = file_of_version(v);
        const SaveGame save = decode_save(file).value();
        EXPECT_EQ(save.units.at(0).load, v >= 3 ? 12 : 0);
        EXPECT_EQ(save.units[0].build_site, v >= 4 ? 4 : -1);
        EXPECT_EQ(save.units[0].isru_target, v >= 7 ? 7 : -1);
        EXPECT_EQ(save.units[0].deposit_cell.has_value(), v >= 10);
        EXPECT_EQ(save.buildings.at(0).stores[SECOND_OUTPUT], v >= 6 ? 11 : 0);
        EXPECT_EQ(save.buildings[0].colony, 7u);
        EXPECT_EQ(save.sides[1].metal, 21);
        EXPECT_EQ(save.ai_commanders[1].value().colonies.at(0).given_up, 4);
        EXPECT_EQ(v >= 2 ? save.hoppers.at(0).ramp : 1, v == 12 ? 0.25f : 1);
        EXPECT_EQ(save.unit_in_hopper_zone.size(), v >= 11);
        file.pop_back();
        EXPECT_FALSE(decode_save(file)) << "the file was not read to its end";
    }
    EXPECT_FALSE(decode_save(file_of_version(0)));
    EXPECT_FALSE(decode_save(file_of_version(13)));
}

TEST(SaveFormat, WhatNoWorldCanHaveWrittenIsDamage) {
    void (*const damages[])(SaveGame&) = {
        [](SaveGame& s) { s.units[0].side = 2; },
        [](SaveGame& s) { s.units[0].pos = {}; },
        [](SaveGame& s) { s.units[0].heading.x = INF; },
        [](SaveGame& s) { s.units[0].dest_kind = Job{11}; },
        [](SaveGame& s) {
            s.camera.focus = {1e200, 0, 0};
        },
        [](SaveGame& s) {
            s.unit_aboard = {0, 0};
        },
        [](SaveGame& s) { s.ai_commanders[0].emplace().home = {}; },
        [](SaveGame& s) { s.hoppers[0].altitude_m = -1e8; },
        [](SaveGame& s) { s.hoppers[0].flight_time = 1e38; },
        [](SaveGame& s) { s.units.resize(2001, s.units.back()); },
    };
    SaveGame sound = one_robot();
    const DVec3 here = at(0, 0);
    sound.hoppers.push_back({.pos = here, .launch_from = here, .launch_to = here, .heading = {1, 0, 0}});
    ASSERT_TRUE(decode_save(encode_save(sound)));
    for (const auto& damage : damages) {
        SaveGame save = sound;
        damage(save);
        EXPECT_FALSE(decode_save(encode_save(save))) << &damage - damages;
    }
}

TEST(SaveFormat, AHugeProgressMakesNoFloodOfRobots) {
    const log::Capture quiet;
    SaveGame save = one_robot();
    save.sides[0].queue_count = 1000;
    save.sides[0].queue_progress = save.sides[0].factory_metal = 1e30f;
    Simulation sim = loaded(encode_save(save));
    run_ticks(sim, 1);
    EXPECT_EQ(sim.sides[0].queue_count, 998u);
}

TEST(SaveFormat, AWorldWithAbsurdStocksCanBeSavedAgain) {
    const log::Capture quiet;
    constexpr f32 ABSURD = 3.4e38f;
    SaveGame save = simulation::to_save_game(busy_world());
    for (SavedBuilding& building : save.buildings) building.stores.fill(ABSURD);
    for (SavedSide& side : save.sides) side.metal = side.regolith = side.water = side.factory_metal = ABSURD;
    Simulation sim = loaded(encode_save(save));
    run_ticks(sim, 100);
    EXPECT_TRUE(decode_save(file_of(sim)));
}

TEST(SaveFormat, ALongNameIsCutBetweenLettersAndStaysReadable) {
    SaveGame save;
    save.name = std::string(4095, 'a') + "яя";
    std::vector<u8> file = encode_save(save);
    file.resize(MAX_HEADER_BYTES);
    EXPECT_EQ(read_header(file).value().name, std::string(4095, 'a'));
    file[12] = 0xff;
    EXPECT_FALSE(read_header(file));
}

TEST(SaveFormat, AFileCutAnywhereIsRefused) {
    const log::Capture quiet;
    const std::vector<u8> file = file_of(busy_world());
    for (usize size = 0; size < file.size(); ++size) ASSERT_FALSE(decode_save(std::span(file).first(size))) << size;
}

// Random changes never hit these: each number is sound, but together they leave no direction to work with.
TEST(SaveFormat, ADegenerateWorldRunsAndCanBeSavedAgain) {
    void (*const oddities[])(SaveGame&) = {
        [](SaveGame& s) {
            for (SavedUnit& unit : s.units) unit.heading = unit.pos;
        },
        [](SaveGame& s) {
            for (SavedBuilding& building : s.buildings) building.rally = building.heading = building.pos;
        },
        [](SaveGame& s) {
            for (SavedUnit& unit : s.units) unit.pos = {0, 1, 0};
            for (SavedBuilding& building : s.buildings) building.pos = {0, 1, 0};
        },
        [](SaveGame& s) {
            for (SavedUnit& unit : s.units) unit.pos = -s.buildings[0].pos;
        },
        [](SaveGame& s) { s.hoppers[0].heading = s.hoppers[0].pos; },
        [](SaveGame& s) { s.hoppers[0].launch_to = s.hoppers[0].pos; },
        [](SaveGame& s) { s.hoppers[0].launch_to = -s.hoppers[0].pos; },
        [](SaveGame& s) { s.tick = ~u64{0} - 50; },
    };
    const log::Capture quiet;
    const SaveGame honest = simulation::to_save_game(busy_world());
    for (const auto& oddity : oddities) {
        for (u8 state = 0; state <= static_cast<u8>(HopperState::Crashed); ++state) {
            SaveGame save = honest;
            save.hoppers[0].state = HopperState{state};
            save.hoppers[0].altitude_m = 300;
            oddity(save);
            Simulation sim = loaded(encode_save(save));
            run_ticks(sim, 200);
            EXPECT_TRUE(decode_save(file_of(sim))) << &oddity - oddities << ", hopper state " << +state;
        }
    }
}

void change_at_random(std::vector<u8>& file, Pcg rng) {
    for (u32 changes = 1 + next_u32(rng) % 4; changes > 0; --changes) {
        const usize place = next_u32(rng) % (file.size() - 4);
        const u32 value = next_u32(rng);
        if (value % 4 == 0)
            std::fill_n(&file[place], 4, value & 4 ? 0xff : 0);
        else
            file[place] = static_cast<u8>(value % 4 == 1 ? value >> 29 : value >> 8);
    }
}

TEST(SaveFormat, AChangedFileIsRefusedOrGivesAWorldThatRuns) {
    log::set_default_level(log::Level::Off);
    const std::vector<u8> honest = file_of(busy_world());
    constexpr usize ROUNDS = 100'000;
    std::atomic<usize> accepted = 0;
    parallel_for(ROUNDS, 1, [&](usize round, usize) {
        std::vector<u8> file = honest;
        change_at_random(file, {round});
        const auto save = decode_save(file);
        if (!save) return;
        Simulation sim = loaded(*save);
        run_ticks(sim, round % 64 == 0 ? 150 : 3);
        ++accepted;
    });
    EXPECT_GT(accepted, ROUNDS / 4);
}

} // namespace
} // namespace vantrel::test
