// HOPFP: a pilot boards the hopper of a full colony, flies it by hand and leaves it to land by itself. The value "f4"
// does so on a low tank, with the slider and the automatic horizon; "rocks" only turns on the ground and looks around.
#include "app/app.h"
#include "app/sound.h"
#include "base/files.h"
#include "base/sphere.h"
#include "base/text.h"
#include "scenarios/colonies/test_colony.h"
#include "scenarios/harness/context.h"
#include "simulation/snapshot/snapshot.h"
#include "vocabulary/hopper.h"

namespace vantrel::scenario {
namespace {

constexpr f32 LOW_FUEL_KG = 0.15f * HOPPER_TANK_KG;

struct Flight {
    // Reads the hopper anew, and keeps the records of the flight.
    const HopperReading& read(const char* if_lost) {
        const std::optional<HopperReading> now = s.state().first_hopper();
        if (!now) s.fail("{}", if_lost);
        hopper = *now;
        highest_m = max(highest_m, hopper.alt_m);
        farthest_m = max(farthest_m, distance_m(hopper.normal, pad));
        return hopper;
    }
    bool is(HopperState state) const { return hopper.state == u8(state); }
    bool is_piloted() const { return is(HopperState::Manual); }
    bool is_down() const { return is(HopperState::Ready) || is(HopperState::LandedWild); }
    f64 camera_m() const { return s.ask(query::CameraPose{}).altitude_m; }
    bool camera_is_in_cabin() const { return camera_m() >= 3 && camera_m() <= 15; }
    void steer(f32 turn, f32 pitch, f32 throttle) const { s.push(cmd::HopperCtl{0, turn, pitch, 0, throttle, 0}); }
    void slide(f32 throttle) const { s.push(cmd::UiValue{UiButton::HopperThrottle, throttle}); }

    Context& s;
    bool f4 = false, rocks = false;
    DVec3 pad;
    HopperReading hopper;
    f64 highest_m = 0, farthest_m = 0;
    f32 loudest_engine = 0;
};

void clear_folder(Context& s) {
    const std::filesystem::path folder = files::path_from_utf8(s.folder);
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    if (error) s.fail("не создана папка кадров: {}", error.message());
    for (const std::string name :
         {"01_cockpit_grounded", "02_cockpit_flight", "03_cockpit_exit", "01_rocks_course_036", "02_rocks_course_186"})
        for (const char* ending : {".png", ".png.json"}) std::filesystem::remove(folder / (name + ending), error);
    for (const char* name : {"hopfp_result.txt", "hopfp_f4_result.txt", "rockground_result.txt"})
        std::filesystem::remove(folder / name, error);
}

Script board(Flight& f) {
    Context& s = f.s;
    const PadColony colony =
        co_await pad_colony_ready(s, "инфраструктурный гейт: ", ticks(9000), "Query::State не видит колонию кабины");
    const f32 fuel_kg = colony.hopper.fuel_kg;
    if (colony.hopper.state != HopperReading::ON_PAD) s.fail("хоппер должен стоять на паде перед входом в кабину");
    if (f.f4 && (fuel_kg <= 1 || fuel_kg >= LOW_FUEL_KG)) s.fail("гейт Ф4 должен начинаться с честного бака ниже 15%");
    if (!f.f4 && fuel_kg < HOPPER_TANK_KG - 10) s.fail("обычный гейт кабины требует полный бак");
    clear_folder(s);
    f.pad = colony.pad;
    s.push(cmd::SelectBuilding{BuildingIndex(colony.pad_idx)});
    s.look_at(colony.hopper.normal, 300);
    s.push(cmd::UiPress{UiButton::PadCockpit});
    s.say(
        "HOPFP 1: полная колония подтверждена — {} вантрел, энергия {:+.0f}, вода {:.1f}, бак {:.1f}%; вход через UiPress(PadCockpit)",
        colony.alive, colony.power_balance, colony.water, 100 * fuel_kg / HOPPER_TANK_KG);
    co_await until([&] { return f.read("Query::State потерял хоппер при входе").alt_m < 5 && f.is_piloted(); },
                   ticks(900), "кабина не вошла в ручной state=3 за 30 с");

    if (f.rocks) f.steer(radians(-36.0f), 0, 0);
    if (f.f4) {
        if (s.ui_list().empty()) s.fail("Query::UiList не вернул органы кабины Ф4");
        for (const UiButton button : {UiButton::HopperThrottle, UiButton::HopperAutoTrim, UiButton::FpExit})
            if (!s.is_on_screen(button)) s.fail("Query::UiList не видит обязательный ID {}", to_text(button));
        if (f.hopper.fuel_kg >= LOW_FUEL_KG) s.fail("бак успел выйти из зоны предупреждения до кадра Ф4");
    }
    co_await world_ticks(60);
    co_await seconds(1.2); // on a slow machine the camera's way in outlasts those ticks
    if (f.read("хоппер исчез перед кадром кабины").alt_m >= 5 || !f.is_piloted())
        s.fail("первый кадр обязан показывать кабину на паде");
    if (!f.camera_is_in_cabin()) s.fail("Query::CameraPose лжёт о кабине на паде: {:.1f} м", f.camera_m());
    s.shot(f.rocks ? "01_rocks_course_036.png" : "01_cockpit_grounded.png");
    co_await picture_written();
    f.read("хоппер исчез после первого кадра");
}

Script look_at_rocks(Flight& f) {
    Context& s = f.s;
    if (f.hopper.alt_m >= 1 || !f.is_piloted()) s.fail("между боковыми кадрами хоппер должен стоять на земле");
    f.steer(radians(-150.0f), 0, 0);
    s.say("ROCKGROUND 2: поворот 36° -> 186° через HopperCtl, тяга 0%");
    co_await world_ticks(120);
    if (f.read("хоппер исчез перед вторым боковым кадром").alt_m >= 1 || !f.is_piloted())
        s.fail("второй кадр обязан быть с земли и без тяги");
    if (!f.camera_is_in_cabin()) s.fail("Query::CameraPose не подтвердил второй боковой вид: {:.1f} м", f.camera_m());
    s.shot("02_rocks_course_186.png");
    co_await picture_written();
    f.read("хоппер исчез после второго бокового кадра");
    s.push(cmd::UiPress{UiButton::FpExit});
    s.pass(
        "FULL_COLONY=1 COCKPIT_SIDE_VIEW=1 LANDED_ALT={:.1f} ZERO_THRUST_COMMAND=1 CAMERA_QUERY=1 SCREENSHOTS=2 BUS_ONLY=1",
        f.hopper.alt_m);
}

Script climb_by_hand(Flight& f) {
    f.steer(0, 0.65f, 1);
    f.s.say("HOPFP 2: ручная тяга 100% и тангаж +0.65 через HopperCtl");
    co_await until(
        [&] {
            return f.read("Query::State потерял хоппер в наборе").alt_m >= 350 && f.is_piloted() &&
                   f.hopper.fuel_kg < 7500;
        },
        ticks(2700), "ручной полёт не набрал 350 м за 90 с");
    f.steer(0.2f, -0.52f, 0.42f);
    co_await world_ticks(60);
}

Script climb_with_slider_and_trim(Flight& f) {
    Context& s = f.s;
    f.slide(0.82f);
    s.say("HOPFP Ф4-2: тяга 82% через UiValue(HopperThrottle)");
    co_await until(
        [&] { return std::abs(f.read("Query::State потерял хоппер после слайдера").throttle - 0.82f) <= 0.02f; },
        ticks(300), "UiValue(HopperThrottle) не дошёл до SIM за 10 с");
    f.steer(-0.18f, 0.72f, 0.82f);
    s.say("HOPFP Ф4-3: Query::State подтвердил слайдер; набор с тангажом +0.72");
    co_await until(
        [&] {
            return f.read("Query::State потерял хоппер в наборе").alt_m >= 90 && f.is_piloted() &&
                   f.hopper.pitch >= 0.55f;
        },
        ticks(1500), "ручной полёт Ф4 не набрал 90 м за 50 с");

    f.slide(0.36f);
    s.push(cmd::UiPress{UiButton::HopperAutoTrim});
    s.say("HOPFP Ф4-4: автогоризонт включён через UiPress при pitch={:.2f}, тяга снижена слайдером до 36%",
          f.hopper.pitch);
    co_await until(
        [&] { return std::abs(f.read("Query::State потерял хоппер при автотриме").pitch) <= 0.035f && f.is_piloted(); },
        ticks(600), [&] { return fmt::format("автотрим не вернул горизонт за 20 с: pitch={:.3f}", f.hopper.pitch); });
    if (f.loudest_engine <= 0.04f) s.fail("тяга не включила смешиваемый канал двигателя");
    s.say("HOPFP Ф4-5: автотрим вернул pitch={:.3f}; двигатель gain={:.2f}", f.hopper.pitch, f.loudest_engine);
    co_await world_ticks(45);
}

Script leave_in_flight(Flight& f) {
    Context& s = f.s;
    if (f.read("хоппер исчез перед кадром полёта").alt_m < (f.f4 ? 20 : 250) || !f.is_piloted())
        s.fail("полёт закончился до доказательного кадра кабины");
    if (f.f4 && f.hopper.fuel_kg >= LOW_FUEL_KG) s.fail("полетный кадр Ф4 потерял предупреждение малого топлива");
    if (f.f4 && f.farthest_m < 15) s.fail("хоппер не отошёл от пада — навигационная дистанция не проверена");
    // The camera stands where the last frame drew the hopper, so the two are compared as of that frame.
    const f64 shown_m = s.snapshot().hoppers.front().altitude_m;
    if (std::abs(f.camera_m() - shown_m - 7) > 15)
        s.fail("Query::CameraPose не совпал с летящей кабиной: камера {:.1f} м, корабль {:.1f} м", f.camera_m(),
               shown_m);
    s.shot("02_cockpit_flight.png");
    co_await picture_written();
    f.read("хоппер исчез после кадра полёта");

    s.push(cmd::UiPress{UiButton::FpExit});
    s.say("HOPFP 3: выход через UiPress(FpExit), общий путь Esc — автопосадка");
    co_await until([&] { return f.read("Query::State потерял хоппер при выходе"), !f.is_piloted(); }, ticks(6000),
                   "автопосадка после FpExit не завершилась за 200 с");
    if (f.is(HopperState::Crashed)) s.fail("хоппер разбился при автопосадке");
    co_await world_ticks(45);
    f.read("хоппер исчез перед кадром выхода");
    if (!f.is_down()) s.fail("после выхода ручной режим или высота не сброшены");
    if (f.camera_m() < 50 || f.camera_m() > 650)
        s.fail("Query::CameraPose не подтвердил возврат top-down камеры: {:.1f} м", f.camera_m());
    s.shot("03_cockpit_exit.png");
    co_await picture_written();
    f.read("хоппер исчез в финале");
}

} // namespace

Script cockpit_test(Context& s) {
    const std::string variant = text::ascii_lower(s.value);
    Flight f{s, variant == "f4", variant == "rocks"};
    s.tag = f.f4 ? "HOPFP_F4" : f.rocks ? "ROCKGROUND" : "HOPFP";
    s.result_file = text::ascii_lower(s.tag) + "_result.txt";
    s.fail_suffix = "; FULL_COLONY=0 BUS_ONLY=1";
    co_await game_playing(s);
    const auto listener = s.watch([&] {
        if (s.app.sound) f.loudest_engine = max(f.loudest_engine, s.app.sound->controls().gains[audio::HOPPER_ENGINE]);
    });

    co_await board(f);
    if (f.rocks) co_await look_at_rocks(f);
    if (f.f4) {
        co_await climb_with_slider_and_trim(f);
        co_await leave_in_flight(f);
        s.pass(
            "FULL_COLONY=1 THROTTLE_UI_ID=HopperThrottle SLIDER_TO_SIM=1 AUTOTRIM_UI_ID=HopperAutoTrim AUTOTRIM_TO_HORIZON=1 "
            "PAD_COMPASS=1 PAD_DISTANCE_MAX={:.0f} LOW_FUEL_LT15=1 ENGINE_GAIN_MAX={:.2f} EXIT_UI_ID=FpExit LANDED_STATE={} SCREENSHOTS=3 BUS_ONLY=1",
            f.farthest_m, f.loudest_engine, f.hopper.state);
    }
    co_await climb_by_hand(f);
    co_await leave_in_flight(f);
    s.pass(
        "FULL_COLONY=1 MONITOR_VIEW=1 MANUAL_FLIGHT=1 MAX_ALT={:.0f} EXIT_UI_ID=FpExit ESC_BUS_ROUTE=1 CAMERA_QUERY=1 LANDED_STATE={} SCREENSHOTS=3 BUS_ONLY=1",
        f.highest_m, f.hopper.state);
}

} // namespace vantrel::scenario
