#include "screen_walk.h"
#include "simulation/snapshot/snapshot.h"
#include "ui/banners.h"
#include "ui/hud/hud_block.h"
#include "ui/hud/samples.h"
#include "ui/hud/selection_record.h"
#include "vocabulary/hopper.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel::menu {
namespace {

constexpr usize SITE = BUILDING_KIND_COUNT, ENEMY_FACTORY = SITE + 1;

// One working building of each kind, a site, an enemy's factory, the three deposits, a hopper and a selected robot.
SimSnapshot colony() {
    SimSnapshot s;
    for (const BuildingSpec& spec : objects::BUILDING_SPECS)
        s.buildings.push_back({.kind = spec.kind,
                               .health = spec.health,
                               .stores = {180, 90, 140, 35},
                               .carriers = 3,
                               .fill = 0.4f,
                               .queue = 2,
                               .powered = spec.kind != BuildingKind::Compressor,
                               .enabled = true});
    s.buildings.push_back({.state = BuildingState::UnderConstruction, .progress = 0.3f, .health = 300});
    s.buildings.push_back({.kind = BuildingKind::RoboFactory, .side = 1, .health = 900});
    for (const DepositKind kind : {DepositKind::Regolith, DepositKind::Ore, DepositKind::Ice})
        s.deposits.push_back({{0, 0, f64(kind)}, 22, kind, 419, 300, {}});
    s.hoppers.push_back({.fuel_kg = 5200, .passengers = 4});
    s.selected = {.index = 0};
    s.selected_count = 12;
    s.unit_side = {0};
    s.unit_health = {66};
    s.unit_activity = {Activity::QueueForUnloading};
    s.unit_load_class = {LoadClass::Metal};
    return s;
}

InfoPanel panel_of(const Selected& selected) {
    return *info_panel_text(colony(), *objects::built_in_specs(), selected);
}

void draw_everything(Canvas& canvas, const InfoPanel& panel) {
    GameOverlayView view = sample_overlay(canvas);
    view.hud_open = view.build_panel_open = true;
    view.placing = BuildingKind::Extractor;
    view.other = {"СЕТЕВОЙ ПРОТИВНИК", 9999, 12'500, 9999, 1000, -1500, 1000};
    view.ping_ms = 48;
    view.wave_in_s = 95;
    const Vec2 place{0.42f * canvas.width, 0.64f * canvas.height};
    view.marks.unpowered = {place};
    view.marks.headquarters = {{place + Vec2{90, 0}}, {place - Vec2{90, 0}, false, true}};
    view.marks.routes = {{place + Vec2{170, 0}, 215}};
    view.panel = &panel;
    draw_game_overlay(canvas, view);
    draw_debug_stats(canvas, colony());
    draw(canvas, HudOverlay{60, 58, 24'000'000, -179.5, -15.25});
}

const bool ADDED = [] {
    const auto add = [](const std::string& name, std::function<InfoPanel()> panel) {
        test::add_screen({"game-" + name, [panel](Canvas& c) { draw_everything(c, panel()); }, test::Backdrop::Ground});
    };
    for (const BuildingKind kind : BUILDING_KINDS)
        add(std::string(name_of(kind)), [kind] { return panel_of({.building = index_of(kind)}); });
    for (int i = 0; i < 3; ++i) add("deposit" + std::to_string(i), [i] { return panel_of({.deposit = i}); });
    add("site", [] { return panel_of({.building = SITE}); });
    add("enemy", [] { return panel_of({.building = ENEMY_FACTORY}); });
    add("robot", [] { return panel_of({}); });
    add("sample-workshop", sample_workshop_panel);
    add("sample-bars", sample_electrolyzer_panel);
    add("sample-factory", [] { return sample_factory_panel(objects::BUILDING_SPECS[4]); });
    test::add_screen({"game-bare", [](Canvas& c) { draw_game_overlay(c, sample_overlay(c)); }, test::Backdrop::Ground});
    return true;
}();

struct Card : testing::Test {
    Rect draw(const InfoPanel& panel, u32 width = 1280, u32 height = 800) {
        batch.begin(width, height);
        Canvas canvas(batch);
        return draw_info_panel(canvas, panel);
    }

    usize texts_with(std::string_view piece) const {
        return usize(std::ranges::count_if(
            batch.texts, [&](const auto& text) { return text.label.text.find(piece) != std::string_view::npos; }));
    }

    MenuBatch batch;
};

TEST_F(Card, TakesItsWidthFromTheWindowAndTheScale) {
    const Rect card = draw(sample_workshop_panel());
    EXPECT_EQ(card.x, 944);
    EXPECT_EQ(card.w, 320);
    EXPECT_EQ(draw(sample_workshop_panel(), 400, 300).w, 184);
    batch.ui_scale = 1.4f;
    EXPECT_EQ(draw(sample_workshop_panel()).w, 368);
    EXPECT_EQ(texts_with("..."), 1u);
}

TEST_F(Card, GivesAnOddButtonTheWholeRowAndLeavesOutMissingSteps) {
    InfoPanel panel = sample_factory_panel(objects::BUILDING_SPECS[4]);
    panel.steppers = {{"A", "1", {}, UiButton::None, UiButton::OrderVantrel},
                      {"B", "2", {}, UiButton::WorkshopWorkerSub, UiButton::None}};
    draw(panel);
    const auto& rects = batch.layout.rects;
    ASSERT_EQ(rects.size(), 4u);
    EXPECT_EQ(rects[0].button, UiButton::WorkshopWorkerSub);
    EXPECT_EQ(rects[1].y0, rects[2].y0);
    EXPECT_EQ(rects[3].x0, rects[1].x0);
    EXPECT_NEAR(rects[3].x1, rects[2].x1, 1);
}

TEST_F(Card, LosesRowsButNoButtonsWhenThereIsTooMuch) {
    InfoPanel panel = sample_workshop_panel();
    panel.sections[1].rows.resize(200, {"ROW", "1", {}});
    const Rect card = draw(panel);
    EXPECT_GE(card.y, 84);
    EXPECT_LE(card.bottom(), 784);
    EXPECT_LT(texts_with("ROW"), 150u);
    ASSERT_EQ(batch.layout.rects.size(), 4u);
    EXPECT_LT(batch.layout.rects.back().y1, card.bottom());
}

TEST_F(Card, CountsAGaugeInWholeNumbers) {
    draw({.gauges = {{"A", {}, 5, 0}, {"B", {}, -3, 7.9f}, {"C", {}, NAN, 1e30f}}});
    for (const char* count : {"5/0", "0/7", "0/4294967295"}) EXPECT_EQ(texts_with(count), 1u) << count;
}

TEST(BuildCards, HoldTheirNamesAndPricesInSmallWindows) {
    MenuBatch batch;
    for (const auto& [width, height] : {std::pair{1000, 560}, {1024, 600}, {1280, 720}, {1366, 768}})
        for (const bool english : {false, true}) {
            batch.english = english;
            batch.begin(u32(width), u32(height));
            Canvas canvas(batch);
            GameOverlayView view = sample_overlay(canvas);
            view.build_panel_open = true;
            draw_game_overlay(canvas, view);
            usize held = 0;
            for (const UiHitRect& card : batch.layout.rects) {
                if (card.button.code < UiButton::BuildMainBase || card.button.code > UiButton::BuildSabatier) continue;
                for (const auto& [label, x, y, px] : batch.texts) {
                    const f32 right = x + label.width(px), bottom = y + 7 * px;
                    if (right < card.x0 || x > card.x1 || bottom < card.y0 || y > card.y1) continue;
                    EXPECT_TRUE(x > card.x0 + 1 && right < card.x1 - 1 && y > card.y0 + 1 && bottom < card.y1 - 1)
                        << label.text << " in " << width << "x" << height;
                    ++held;
                }
            }
            EXPECT_GT(held, 2 * BUILDING_KIND_COUNT);
        }
}

TEST(SelectionRecord, SaysWhyAFactoryWithAnOrderStandsStill) {
    SimSnapshot s = colony();
    BuildingView &factory = s.buildings[index_of(BuildingKind::RoboFactory)],
                 &workshop = s.buildings[index_of(BuildingKind::Fabricator)];
    const auto state = [&] {
        const Selected selected{.building = index_of(BuildingKind::RoboFactory)};
        return info_panel_text(s, *objects::built_in_specs(), selected)->sections.back().rows.back().value;
    };
    EXPECT_EQ(state(), "ЖДЁТ МЕТАЛЛ");
    const BuildingView serving = workshop;
    for (const auto stop : {+[](BuildingView& w) { w.enabled = false; }, +[](BuildingView& w) { w.powered = false; },
                            +[](BuildingView& w) { w.carriers = 0; }, +[](BuildingView& w) { w.side = 1; },
                            +[](BuildingView& w) { w.state = BuildingState::UnderConstruction; }}) {
        workshop = serving;
        stop(workshop);
        EXPECT_EQ(state(), "НЕТ НОСИЛЬЩИКОВ");
    }
    s.factory_metal[0] = METAL_PER_ROBOT;
    EXPECT_EQ(state(), "СБОРКА");
    factory.powered = false;
    EXPECT_EQ(state(), "НЕТ ЭНЕРГИИ");
    factory.queue = 0;
    EXPECT_EQ(state(), "НЕТ ЗАКАЗА");
}

TEST(SelectionRecord, SaysWhyNothingIsMinedMadeOrLoaded) {
    SimSnapshot s = colony();
    const auto says = [&](BuildingKind kind, std::string_view value) {
        const InfoPanel panel = *info_panel_text(s, *objects::built_in_specs(), {.building = index_of(kind)});
        return std::ranges::any_of(panel.sections, [&](const InfoSection& section) {
            return std::ranges::count(section.rows, value, &InfoRow::value) > 0;
        });
    };
    EXPECT_TRUE(says(BuildingKind::Sabatier, "РАБОТАЕТ"));
    s.buildings[index_of(BuildingKind::Sabatier)].stores[SECOND_INPUT] = 0;
    EXPECT_TRUE(says(BuildingKind::Sabatier, "ЖДЁТ ВОДОРОД"));

    BuildingView& plant = s.buildings[index_of(BuildingKind::FuelPlant)];
    plant.stores = {};
    EXPECT_TRUE(says(BuildingKind::FuelPlant, "ЖДЁТ ВОДУ"));
    plant.works_from_methane = true;
    EXPECT_TRUE(says(BuildingKind::FuelPlant, "ЖДЁТ КИСЛОРОД"));

    BuildingView& mine = s.buildings[index_of(BuildingKind::Extractor)];
    mine.pos = s.deposits[0].normal = DVec3{0, 0, 1};
    mine.mined_per_s = 6;
    EXPECT_TRUE(says(BuildingKind::Extractor, "6 ЕД/С"));
    s.deposits[0].amount = 0;
    mine.mined_per_s = 0.8f;
    EXPECT_TRUE(says(BuildingKind::Extractor, "0.8 ЕД/С"));
    EXPECT_FALSE(says(BuildingKind::Extractor, "ИСЧЕРПАНА"));
    mine.mined_per_s = 0;
    EXPECT_TRUE(says(BuildingKind::Extractor, "0 ЕД/С"));
    EXPECT_TRUE(says(BuildingKind::Extractor, "ИСЧЕРПАНА"));
}

TEST(SelectionRecord, LeadsToAHopperThatStandsElsewhere) {
    using enum HopperState;
    struct Case {
        HopperState state;
        f32 fuel_kg;
        f64 metres, altitude_m;
        std::string_view way; // none to one that flies or stands on this pad
        bool needs_pad;
        usize buttons = 4;
    };
    const Case cases[] = {
        {Ready, 5200, 20, 0, "", false},
        {Ready, 5200, 700, 0, "700 М", false},
        {Ready, 5200, 2300, 0, "2.3 КМ", false},
        {Ready, 40, 700, 0, "700 М", false},
        {Ready, 280, 2300, 0, "2.3 КМ", true}, // robots may still board it and fly by hand
        {LandedWild, 5200, 700, 0, "700 М", false},
        {LandedWild, 5200, 900, 0, "900 М", true, 2},
        {Crashed, 0, 2300, 0, "2.3 КМ", false},
        {Flying, 5200, 2300, 400, "", false},
        {Manual, 5200, 2300, 400, "", false},
    };
    SimSnapshot s = colony();
    const usize pad = index_of(BuildingKind::LandingPad);
    s.buildings[pad].pos = DVec3{0, 0, 1};
    for (const Case& c : cases) {
        s.hoppers = {{.state = c.state,
                      .pos = point_beside({0, 0, 1}, 0, c.metres),
                      .altitude_m = c.altitude_m,
                      .fuel_kg = c.fuel_kg}};
        const InfoPanel panel = *info_panel_text(s, *objects::built_in_specs(), {.building = pad});
        const auto value_of = [&](std::string_view label) {
            const auto& rows = panel.sections.back().rows;
            const auto row = std::ranges::find(rows, label, &InfoRow::label);
            return row == rows.end() ? "" : row->value;
        };
        EXPECT_EQ(value_of("ДО ХОППЕРА"), c.way) << &c - cases;
        EXPECT_EQ(value_of("НАПРАВЛЕНИЕ"), c.way.empty() ? "" : "СЕВЕР") << &c - cases;
        EXPECT_EQ(value_of("ЕМУ НУЖЕН ПАД"), c.needs_pad ? "В 800 М" : "") << &c - cases;
        EXPECT_EQ(panel.buttons.size(), c.buttons) << &c - cases;
        if (const std::string range = value_of("ДАЛЬНОСТЬ"); !range.empty()) {
            const f64 over_km = simulation::hopper_range_m(c.fuel_kg, 0) / 1000 - std::stod(range);
            EXPECT_TRUE(over_km >= 0 && over_km < 1) << &c - cases << range;
        }
    }
}

TEST(SelectionRecord, NamesWhatADepositAndItsMineGive) {
    SimSnapshot s = colony();
    s.buildings[index_of(BuildingKind::Extractor)].pos = DVec3{0, 0, 1};
    for (const auto& [kind, good, mine] : {std::tuple{DepositKind::Regolith, "РЕГОЛИТ", "Экстрактор реголита"},
                                           std::tuple{DepositKind::Ore, "РЕГОЛИТ", "Экстрактор реголита"},
                                           std::tuple{DepositKind::Ice, "ВОДА", "Экстрактор льда"}}) {
        s.deposits = {{DVec3{0, 0, 1}, 22, kind, 419, 300, {}}};
        const InfoPanel deposit = *info_panel_text(s, *objects::built_in_specs(), {.deposit = 0});
        EXPECT_EQ(deposit.gauges.at(0).label, good);
        EXPECT_EQ(deposit.sections.at(0).rows.at(0).value, good);
        const InfoPanel card =
            *info_panel_text(s, *objects::built_in_specs(), {.building = index_of(BuildingKind::Extractor)});
        EXPECT_EQ(card.title, mine);
        EXPECT_EQ(card.gauges.at(0).label, good);
        EXPECT_EQ(std::ranges::count(card.sections.at(2).rows, good, &InfoRow::label), 1);
    }
}

TEST(SelectionRecord, LetsSettlersOutFarFromAnyPad) {
    SimSnapshot s = colony();
    const usize pad = index_of(BuildingKind::LandingPad);
    s.buildings[pad].pos = DVec3{0, 0, 1};
    s.hoppers[0].state = HopperState::LandedWild;
    s.hoppers[0].pos = point_beside({0, 0, 1}, 0, 5000);
    const InfoPanel panel = *info_panel_text(s, *objects::built_in_specs(), {.building = pad});
    EXPECT_EQ(std::ranges::count(panel.buttons, UiButton::PadUnload, &InfoButton::button), 1);
}

TEST(SelectionRecord, OffersButtonsOnlyToWhoeverCanUseThem) {
    const usize pad = index_of(BuildingKind::LandingPad);
    const auto asks_for_robots = [](const InfoPanel& panel) {
        return std::ranges::count(panel.sections.back().rows, "К ПОГРУЗКЕ", &InfoRow::label) != 0;
    };
    EXPECT_EQ(panel_of({.building = pad}).buttons.size(), 4u);
    EXPECT_TRUE(asks_for_robots(panel_of({.building = pad})));
    for (const Selected& selected :
         {Selected{.building = pad, .viewer = 1}, Selected{.building = pad, .commands = false},
          Selected{.building = pad, .in_match = true}, Selected{.building = SITE}}) {
        EXPECT_TRUE(panel_of(selected).buttons.empty());
        EXPECT_FALSE(asks_for_robots(panel_of(selected)));
    }
    EXPECT_EQ(panel_of({.building = ENEMY_FACTORY}).steppers.at(0).dec_button, UiButton::None);
    EXPECT_EQ(panel_of({.building = ENEMY_FACTORY, .viewer = 1}).steppers.at(0).dec_button, UiButton::OrderVantrelSub);
    EXPECT_FALSE(info_panel_text({}, *objects::built_in_specs(), {.building = 3, .deposit = 0}));
}

} // namespace
} // namespace vantrel::menu
