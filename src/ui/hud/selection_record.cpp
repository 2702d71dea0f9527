#include "ui/hud/selection_record.h"

#include "simulation/logistics/fuel_chain.h"
#include "simulation/logistics/stores.h"
#include "simulation/sites/deposits.h"
#include "simulation/snapshot/snapshot.h"
#include "simulation/world/captions.h"
#include "simulation/world/hopper_stance.h"
#include "ui/hud/icons.h"
#include "ui/hud/style.h"

#include <algorithm>
#include <fmt/core.h>

namespace vantrel::menu {
namespace {

using namespace palette;
using enum BuildingKind;

constexpr Rgba CREW{0.6f, 1, 0.8f, 1}, TROUBLE{1, 0.45f, 0.38f, 1}, STOP{1, 0.6f, 0.4f, 1};
constexpr Rgba HYDROGEN{0.6f, 0.9f, 1, 1}, OXYGEN{0.7f, 1, 0.85f, 1}, CO2{0.75f, 0.78f, 0.85f, 1};
constexpr Rgba METHANE{1, 0.6f, 0.8f, 1}, FUEL{1, 0.62f, 0.3f, 1}, COCKPIT{0.8f, 0.6f, 1, 1};

u32 whole(f32 amount) { return saturate_cast<u32>(amount + 0.5f); }
std::string number(f32 amount) { return std::to_string(whole(amount)); }
// A slow one in tenths, or it would read as 1 or as none.
std::string rate(f32 amount) {
    return fmt::format("{} ЕД/С", amount > 0 && amount < 1 ? fmt::format("{:.1f}", amount) : number(amount));
}

InfoRow health_row(f32 health, f32 full) {
    return {"ПРОЧНОСТЬ", fmt::format("{}/{}", whole(health), whole(full)), health < full / 2 ? TROUBLE : WORKING};
}

struct Yield {
    std::string_view good;
    Rgba colour;
    Pictogram icon;
};

// Ore too comes out of the ground as regolith.
Yield yield_of(const Deposit& deposit) {
    if (simulation::load_kind_of(deposit) == LoadKind::Water) return {"ВОДА", WATER, Pictogram::Fluid};
    return {"РЕГОЛИТ", REGOLITH, Pictogram::Regolith};
}

// The one that an Extractor mines, which stays in the list wherever the camera is.
Deposit deposit_under(const SimSnapshot& snapshot, const BuildingView& building) {
    const DepositIndex deposit = simulation::nearest_deposit_under(snapshot.deposits, building.pos, false);
    return deposit ? snapshot.deposits[deposit] : Deposit{};
}

// A building's card while it is being written.
struct Card {
    void section(std::string_view title) { panel.sections.push_back({title, {}}); }
    void row(InfoRow added) { panel.sections.back().rows.push_back(std::move(added)); }
    void gauge(std::string_view label, const Rgba& colour, usize store, f32 total) {
        panel.gauges.push_back({label, colour, f32(whole(building.stores[store])), total});
    }
    void progress(std::string_view title, std::string_view label, f32 share) {
        panel.gauges_title = title;
        panel.gauges.push_back({label, panel.accent, 100 * share, 100});
    }
    void stepper(std::string_view label, u32 value, UiButton less, UiButton more) {
        const bool own = building.side == selected.viewer && selected.commands;
        const bool only_more = own && selected.in_match && more == UiButton::OrderVantrel;
        if (!own || selected.in_match) less = UiButton::None;
        panel.steppers.push_back({label, std::to_string(value), panel.accent, less, more, only_more});
    }
    // None of these buttons acts in a match.
    bool has_buttons() const { return building.side == selected.viewer && selected.commands && !selected.in_match; }
    void button(std::string_view label, UiButton id, const Rgba& colour) {
        if (has_buttons()) panel.buttons.push_back({label, id, colour});
    }

    const SimSnapshot& snapshot;
    const SpecTable& specs;
    const Selected& selected;
    const BuildingView& building;
    const BuildingSpec& spec;
    InfoPanel panel;
};

void describe_site(Card& card) {
    const BuildingView& site = card.building;
    const auto earlier = std::count_if(card.snapshot.buildings.data(), &site, [&](const BuildingView& other) {
        return other.side == site.side && other.state == BuildingState::UnderConstruction;
    });
    const std::vector<u8>& manned = card.snapshot.site_active[site.side];
    const bool active = usize(earlier) < manned.size() && manned[usize(earlier)];
    card.row({"СОСТОЯНИЕ", "СТРОИТСЯ", ENERGY});
    card.row({"СТРОИТЕЛЬ", active ? "НА МЕСТЕ" : "ОЖИДАЕТСЯ", active ? WORKING : ENERGY, Pictogram::Robot});
    card.progress("СТРОЙКА", "ГОТОВНОСТЬ, %", site.progress);
}

void describe_power(Card& card) {
    const f32 balance = card.snapshot.power_balance[card.building.side];
    const bool powered = card.building.powered;
    card.section("ЭНЕРГЕТИКА");
    if (card.spec.power_produce > 0) {
        card.row({"ВЫРАБОТКА", rate(card.spec.power_produce), ENERGY, Pictogram::Energy});
        card.row({"БАЛАНС СЕТИ", fmt::format("{:+.0f}", balance), balance < 0 ? TROUBLE : WORKING});
    }
    if (card.spec.power_consume > 0) {
        card.row({"ПОТРЕБЛЕНИЕ", rate(card.spec.power_consume), ENERGY, Pictogram::Energy});
        card.row({"ПИТАНИЕ", powered ? "ЗАПИТАНО" : "НЕТ ЭНЕРГИИ", powered ? WORKING : TROUBLE});
    }
}

void describe_store(Card& card) {
    using simulation::Good;
    const auto capacity = [&](Good good) { return simulation::store_capacity(card.building.kind, good); };
    card.panel.gauges_title = "ХРАНИЛИЩЕ";
    card.gauge("МЕТАЛЛ", METAL, STORED_METAL, capacity(Good::Metal));
    card.gauge("РЕГОЛИТ", REGOLITH, STORED_REGOLITH, capacity(Good::Regolith));
    card.gauge("ВОДА", WATER, STORED_WATER, capacity(Good::Water));
}

void describe_extractor(Card& card) {
    const Deposit deposit = deposit_under(card.snapshot, card.building);
    const Yield yield = yield_of(deposit);
    const f32 mined_per_s = card.building.mined_per_s;
    card.section("ДОБЫЧА");
    card.row({yield.good, rate(mined_per_s), mined_per_s > 0 ? yield.colour : TROUBLE, yield.icon});
    if (deposit.max > 0)
        card.row(deposit.amount > 0 || mined_per_s > 0
                     ? InfoRow{"ЗАЛЕЖЬ", number(deposit.amount), yield.colour, Pictogram::Deposit}
                     : InfoRow{"ЗАЛЕЖЬ", "ИСЧЕРПАНА", TROUBLE, Pictogram::Deposit});
    card.panel.gauges_title = "К ВЫВОЗУ";
    card.gauge(yield.good, yield.colour, MAIN_OUTPUT, card.spec.capacity);
    card.stepper("ВАНТРЕЛ НА ДОБЫЧЕ", card.building.carriers, UiButton::ExtractorWorkerSub,
                 UiButton::ExtractorWorkerAdd);
}

void describe_workshop(Card& card) {
    const BuildingView& workshop = card.building;
    const bool on = workshop.enabled;
    card.section("ЦЕХ");
    card.row({"СОСТОЯНИЕ", on ? "ВКЛ" : "ВЫКЛ", on ? WORKING : TROUBLE});
    card.row({"СЫРЬЁ", number(workshop.stores[FIRST_INPUT]), REGOLITH, Pictogram::Regolith});
    card.row({"К ВЫВОЗУ", number(workshop.stores[SECOND_INPUT]), METAL, Pictogram::Metal});
    card.progress("ПЕРЕПЛАВКА", "ГОТОВНОСТЬ, %", workshop.fill);
    card.stepper("НОСИЛЬЩИКИ ЦЕХА", workshop.carriers, UiButton::WorkshopWorkerSub, UiButton::WorkshopWorkerAdd);
    card.button(on ? "ВЫКЛЮЧИТЬ ЦЕХ" : "ВКЛЮЧИТЬ ЦЕХ", UiButton::WorkshopToggle, on ? STOP : WORKING);
}

// Only the hands of workshops bring a factory its metal.
bool has_porters(const SimSnapshot& snapshot, Side side) {
    return std::ranges::any_of(snapshot.buildings, [&](const BuildingView& workshop) {
        return workshop.kind == Fabricator && workshop.side == side && workshop.state == BuildingState::Operational &&
               workshop.powered && workshop.enabled && workshop.carriers > 0;
    });
}

InfoRow factory_state(const SimSnapshot& snapshot, const BuildingView& factory, bool starved) {
    if (factory.queue == 0) return {"СОСТОЯНИЕ", "НЕТ ЗАКАЗА", ENERGY};
    if (!factory.powered) return {"СОСТОЯНИЕ", "НЕТ ЭНЕРГИИ", TROUBLE};
    if (!starved) return {"СОСТОЯНИЕ", "СБОРКА", WORKING};
    return {"СОСТОЯНИЕ", has_porters(snapshot, factory.side) ? "ЖДЁТ МЕТАЛЛ" : "НЕТ НОСИЛЬЩИКОВ", TROUBLE};
}

void describe_factory(Card& card) {
    const BuildingView& factory = card.building;
    const f32 metal = card.snapshot.factory_metal[factory.side];
    const bool starved = factory.queue > 0 && metal < METAL_PER_ROBOT;
    card.section("ПРОИЗВОДИТ");
    card.row({"ВАНТРЕЛА", fmt::format("1 / {}С", saturate_cast<u32>(card.spec.vantrel_period)), card.panel.accent,
              Pictogram::Robot});
    card.row({"ЦЕНА", number(METAL_PER_ROBOT) + " МЕТАЛЛА", METAL, Pictogram::Metal});
    card.section("СНАБЖЕНИЕ");
    card.row({"ДОСТАВЛЕНО", number(std::floor(metal)) + " МЕТАЛЛА", starved ? TROUBLE : METAL, Pictogram::Metal});
    card.row(factory_state(card.snapshot, factory, starved));
    card.progress("СБОРКА", "ГОТОВНОСТЬ, %", factory.fill);
    card.stepper("ПРОИЗВОДСТВО ВАНТРЕЛ", factory.queue, UiButton::OrderVantrelSub, UiButton::OrderVantrel);
    card.button("ТОЧКА СПАВНА", UiButton::FactoryRallySet, {0.8f, 0.5f, 1, 1});
    card.button("УБРАТЬ ТОЧКУ", UiButton::FactoryRallyClear, {1, 0.6f, 0.5f, 1});
}

InfoRow whereabouts(const HopperView& hopper, bool at_this_pad) {
    switch (hopper.state) {
    case HopperState::Ready: break;
    case HopperState::Flying: return {"СОСТОЯНИЕ", "В ПОЛЁТЕ", ENERGY};
    case HopperState::Manual: return {"СОСТОЯНИЕ", "ПИЛОТИРУЕТСЯ", ENERGY};
    case HopperState::LandedWild: return {"СОСТОЯНИЕ", "ДИКАЯ ПОСАДКА", ENERGY};
    case HopperState::Crashed: return {"СОСТОЯНИЕ", "РАЗБИТ", TROUBLE};
    }
    return {"СОСТОЯНИЕ", at_this_pad ? "НА ПАДЕ" : "НЕ ЗДЕСЬ", at_this_pad ? WORKING : ENERGY};
}

// Robots push a hopper that cannot take off by order to a pad, but only over a short way.
bool needs_a_pad(const SimSnapshot& snapshot, const HopperView& hopper) {
    const bool lacks_fuel = simulation::hopper_range_m(hopper.fuel_kg, 0) < simulation::SHORTEST_HOP_M;
    return (hopper.state == HopperState::LandedWild || (hopper.state == HopperState::Ready && lacks_fuel)) &&
           std::ranges::none_of(snapshot.buildings, [&](const BuildingView& pad) {
               return pad.kind == LandingPad && pad.side == hopper.side && pad.state == BuildingState::Operational &&
                      is_within(pad.pos, hopper.pos, simulation::TOW_REACH_M);
           });
}

void describe_way_to(Card& card, const HopperView& hopper) {
    constexpr std::string_view DIRECTIONS[] = {"СЕВЕР", "СЕВЕРО-ВОСТОК", "ВОСТОК", "ЮГО-ВОСТОК",
                                               "ЮГ",    "ЮГО-ЗАПАД",     "ЗАПАД",  "СЕВЕРО-ЗАПАД"};
    const Bearing way = bearing_and_distance(card.building.pos, hopper.pos, card.building.heading);
    const usize direction = usize(std::lround(way.degrees / 45 + 8)) % std::size(DIRECTIONS);
    card.row({"ДО ХОППЕРА",
              way.distance_m < 1000 ? fmt::format("{:.0f} М", way.distance_m)
                                    : fmt::format("{:.1f} КМ", way.distance_m / 1000),
              ENERGY});
    card.row({"НАПРАВЛЕНИЕ", std::string(DIRECTIONS[direction]), ENERGY});
}

void describe_pad(Card& card) {
    card.section("ХОППЕР");
    const auto hopper = std::ranges::find(card.snapshot.hoppers, card.building.side, &HopperView::side);
    const bool needs_pad = hopper != card.snapshot.hoppers.end() && needs_a_pad(card.snapshot, *hopper);
    const bool is_lost = needs_pad && hopper->state == HopperState::LandedWild;
    if (!is_lost) {
        card.panel.gauges_title = "МЕТАНОЛОКС, КГ";
        card.gauge("БАКИ ПАДА", FUEL, MAIN_OUTPUT, simulation::PAD_TANK_KG);
    }
    if (hopper == card.snapshot.hoppers.end()) return card.row({"СОСТОЯНИЕ", "НЕ ЗДЕСЬ", ENERGY});
    const bool at_this_pad = is_within(hopper->pos, card.building.pos, simulation::PAD_REACH_M);
    card.row(whereabouts(*hopper, at_this_pad));
    if (!at_this_pad && !simulation::is_in_the_air(*hopper)) describe_way_to(card, *hopper);
    if (needs_pad) card.row({"ЕМУ НУЖЕН ПАД", fmt::format("В {:.0f} М", simulation::TOW_REACH_M), TROUBLE});
    card.row({"БОРТ", fmt::format("{}/{}", hopper->passengers, HOPPER_SEATS), CREW, Pictogram::Robot});
    if (is_lost) {
        // Settlers get out where they were flown to, however far that is from any pad.
        card.button("ВЫСАДИТЬ", UiButton::PadUnload, ENERGY);
        return card.button("КАБИНА", UiButton::PadCockpit, COCKPIT);
    }

    const f64 range_km = simulation::hopper_range_m(hopper->fuel_kg, hopper->passengers) / 1000;
    card.row({"ДАЛЬНОСТЬ", fmt::format("{:.0f} КМ", std::floor(range_km)), FUEL, Pictogram::Fluid});
    card.panel.gauges.push_back({"БАКИ ХОППЕРА", FUEL, hopper->fuel_kg, HOPPER_TANK_KG});
    if (!card.has_buttons()) return;
    if (card.selected.choosing_hopper_target)
        card.row({"ЦЕЛЬ", "КЛИК ПО ЗЕМЛЕ", WORKING});
    else if (const u32 robots = card.snapshot.selected_count; robots > 0)
        card.row({"К ПОГРУЗКЕ", std::to_string(robots), CREW});
    else
        card.row({"К ПОГРУЗКЕ", "ОБВЕДИ РАМКОЙ", HINT});
    card.button("ПОГРУЗИТЬ", UiButton::PadBoard, WORKING);
    card.button("ВЫСАДИТЬ", UiButton::PadUnload, ENERGY);
    card.button("ЛЕТЕТЬ - УКАЗАТЬ ЦЕЛЬ", UiButton::PadFly, ACCENT);
    card.button("КАБИНА", UiButton::PadCockpit, COCKPIT);
}

// The buildings of the fuel chain show what they were brought, then what they made.
void describe_chain(Card& card) {
    const BuildingView& building = card.building;
    const BuildingKind kind = building.kind;
    const f32 capacity = simulation::substance_capacity(card.specs, kind);
    std::string_view state = building.powered ? "РАБОТАЕТ" : "НЕТ ЭНЕРГИИ";
    const auto input = [&](std::string_view label, const Rgba& colour, usize store, std::string_view wanting) {
        card.gauge(label, colour, store, capacity);
        if (building.powered && whole(building.stores[store]) == 0) state = wanting;
    };
    const auto output = [&](std::string_view label, const Rgba& colour, usize store, f32 total) {
        card.gauge(label, colour, store, total);
        if (building.powered && store == MAIN_OUTPUT && building.stores[store] > total - 1) state = "ХРАНИЛИЩЕ ПОЛНО";
    };
    const f32 most = card.spec.capacity;
    card.panel.gauges_title = "ЗАПАСЫ, КГ";
    if (kind == Compressor) {
        output("УГЛЕКИСЛЫЙ ГАЗ", CO2, MAIN_OUTPUT, most);
    } else if (kind == Electrolyzer) {
        input("ВОДА (ПРИВЕЗЛИ)", WATER, FIRST_INPUT, "ЖДЁТ ВОДУ");
        output("ВОДОРОД", HYDROGEN, MAIN_OUTPUT, most);
        output("КИСЛОРОД", OXYGEN, SECOND_OUTPUT, most);
    } else if (kind == Sabatier) {
        input("УГЛЕКИСЛЫЙ ГАЗ", CO2, FIRST_INPUT, "ЖДЁТ CO2");
        input("ВОДОРОД", HYDROGEN, SECOND_INPUT, "ЖДЁТ ВОДОРОД");
        output("МЕТАН", METHANE, MAIN_OUTPUT, most);
    } else {
        if (building.works_from_methane) {
            input("МЕТАН", METHANE, FIRST_INPUT, "ЖДЁТ МЕТАН");
            input("КИСЛОРОД", OXYGEN, SECOND_INPUT, "ЖДЁТ КИСЛОРОД");
        } else {
            input("ВОДА (ПРИВЕЗЛИ)", WATER, FIRST_INPUT, "ЖДЁТ ВОДУ");
        }
        output("БАКИ", FUEL, MAIN_OUTPUT, simulation::FUEL_PLANT_TANK_KG);
    }
    const bool works = state == "РАБОТАЕТ";
    card.section("СНАБЖЕНИЕ");
    card.row({"СОСТОЯНИЕ", std::string(state), works ? WORKING : TROUBLE});
}

void describe_work(Card& card) {
    describe_power(card);
    switch (card.building.kind) {
    case Reactor: return;
    case MainBase:
    case Warehouse: return describe_store(card);
    case Extractor: return describe_extractor(card);
    case Fabricator: return describe_workshop(card);
    case RoboFactory: return describe_factory(card);
    case LandingPad: return describe_pad(card);
    case FuelPlant:
    case Compressor:
    case Electrolyzer:
    case Sabatier: return describe_chain(card);
    }
}

InfoPanel building_panel(const SimSnapshot& snapshot, const SpecTable& specs, const Selected& selected) {
    const BuildingView& building = snapshot.buildings[selected.building];
    const BuildingSpec& spec = objects::spec(specs, building.kind);
    const bool own = building.side == selected.viewer;
    Card card{snapshot, specs, selected,
              building, spec,  {spec.title, spec.description, own ? colour_of(building.kind) : ENEMY}};
    if (building.kind == Extractor && deposit_under(snapshot, building).kind == DepositKind::Ice) {
        card.panel.title = "Экстрактор льда";
        card.panel.description = "Добывает воду из ледяной залежи под собой. Ставится только на залежь.";
    }
    card.section("ХАРАКТЕРИСТИКИ");
    if (!own) card.row({"СТОРОНА", "ПРОТИВНИК", ENEMY});
    card.row(health_row(building.health, spec.health));
    if (building.state == BuildingState::Operational)
        describe_work(card);
    else
        describe_site(card);
    return std::move(card.panel);
}

InfoPanel deposit_panel(const Deposit& deposit) {
    struct Words {
        std::string_view title, description;
    };
    constexpr Words KINDS[] = {
        {"Залежь реголита", "Рассыпчатый марсианский грунт — базовый ресурс колонии."},
        {"Рудная жила", "Плотный грунт: реголита в нём обычно больше, чем в песке. Металл из него делает цех."},
        {"Ледяная залежь", "Подповерхностный водяной лёд — источник воды для колонии."}};
    const Words& words = KINDS[usize(deposit.kind)];
    const Yield yield = yield_of(deposit);
    InfoPanel panel{words.title, words.description, yield.colour, Pictogram::Deposit};
    panel.sections = {{"ЗАЛЕЖЬ",
                       {{"ДАЁТ", std::string(yield.good), yield.colour, yield.icon},
                        {"РАДИУС", fmt::format("{:.0f} М", deposit.radius_m), TEXT},
                        {"ОСТАТОК", number(100 * deposit.amount / max(deposit.max, 1.0f)) + "%",
                         deposit.amount > 0 ? WORKING : TROUBLE}}}};
    panel.gauges_title = "ЗАПАС";
    panel.gauges = {{yield.good, yield.colour, deposit.amount, deposit.max}};
    return panel;
}

InfoRow load_row(LoadClass load) {
    switch (load) {
    case LoadClass::None: break;
    case LoadClass::Regolith: return {"ГРУЗ", "РЕГОЛИТ", REGOLITH, Pictogram::Regolith};
    case LoadClass::Metal: return {"ГРУЗ", "МЕТАЛЛ", METAL, Pictogram::Metal};
    case LoadClass::Fluid: return {"ГРУЗ", "БАК", WATER, Pictogram::Fluid};
    }
    return {"ГРУЗ", "ПУСТО", HINT};
}

// Of several robots the card counts all and describes the first.
InfoPanel robot_panel(const SimSnapshot& snapshot, RobotIndex robot, Side viewer) {
    const std::string_view activity = caption_of(snapshot.unit_activity[robot]).russian;
    InfoPanel panel{"Вантрела", "Мобильный робот-универсал колонии: строит здания, добывает ресурсы и воюет.",
                    snapshot.unit_side[robot] == viewer ? CREW : ENEMY, Pictogram::Robot};
    panel.sections = {{"ХАРАКТЕРИСТИКИ",
                       {{"ВЫДЕЛЕНО", std::to_string(snapshot.selected_count), CREW, Pictogram::Robot},
                        health_row(snapshot.unit_health[robot], UNIT_FULL_HEALTH),
                        {"СКОРОСТЬ", fmt::format("{:.0f} М/С", UNIT_SPEED_M_S), TEXT}}},
                      {"РАБОТА",
                       {{"", std::string(activity.empty() ? "СТОИТ" : activity), WORKING},
                        load_row(snapshot.unit_load_class[robot])}}};
    return panel;
}

} // namespace

std::optional<InfoPanel> info_panel_text(const SimSnapshot& snapshot, const SpecTable& specs,
                                         const Selected& selected) {
    if (selected.building.in(snapshot.buildings)) return building_panel(snapshot, specs, selected);
    if (selected.deposit.in(snapshot.deposits)) return deposit_panel(snapshot.deposits[selected.deposit]);
    if (snapshot.selected) return robot_panel(snapshot, snapshot.selected->index, selected.viewer);
    return {};
}

} // namespace vantrel::menu
