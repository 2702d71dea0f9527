// QORV_LLMTEST=2, 3 or 4 starts that game with language models through the menus, and lets it go on. The key is read
// from works/secrets/openrouter.key, and the model is the first that a search for QORV_LLMMODEL finds.
//
// QORV_LLMHOPTEST, together with QORV_LLMTEST=2, gives the model a full colony and waits until it has boarded and
// launched the hopper by its own tool calls.

#include "app/app.h"
#include "app/commanders/commanders.h"
#include "base/env.h"
#include "base/files.h"
#include "scenarios/colonies/test_colony.h"
#include "scenarios/harness/context.h"
#include "scenarios/harness/steps.h"

namespace vantrel::scenario {
namespace {

constexpr f64 STEP_S = 1.2;
constexpr u64 MODEL_TICKS = 9000;
constexpr f64 BASE_ALTITUDE_M = 300, FLIGHT_ALTITUDE_M = 10'000;
constexpr const char *BOARDED_PICTURE = "01_model_boarded.png", *FLIGHT_PICTURE = "02_model_in_flight.png";

Script step(Context& s, Command command) {
    co_await seconds(STEP_S);
    s.push(std::move(command));
}

Script press(Context& s, UiButton button) { return step(s, cmd::UiPress{button}); }

Script type(Context& s, LlmField field, std::string text) { return step(s, cmd::LlmInput{u8(field), std::move(text)}); }

Task<bool> choose_model(Context& s) {
    const Result<std::string> key_file = files::read_text("works/secrets/openrouter.key");
    const std::string key = key_file ? *key_file : "", model = env::get("QORV_LLMMODEL").value_or("nemotron-3-super");
    co_await type(s, LlmField::Key, key);
    co_await seconds(STEP_S);
    const auto is_listed = [&] { return view_of(s.app.commanders->setup).catalogue == LlmSetupView::Ready; };
    const bool listed = co_await comes_true(is_listed, 40 - STEP_S);
    if (!listed) co_return false;
    co_await type(s, LlmField::Search, model);
    co_await press(s, UiButton::LlmRow0);
    co_await press(s, UiButton::LlmStart);
    co_await seconds(STEP_S);
    co_return true;
}

HopperReading hopper_or_fail(Context& s, std::string_view reason) {
    const std::optional<HopperReading> hopper = s.state().first_hopper();
    if (!hopper) s.fail("{}", reason);
    return *hopper;
}

bool is_loaded(const HopperReading& hopper) { return hopper.state == HopperReading::ON_PAD && hopper.passengers > 0; }

bool is_under_way(const HopperReading& hopper) {
    return hopper.state == HopperReading::FLYING && hopper.passengers > 0 && hopper.eta_s > 1;
}

void show_base(Context& s, const PadColony& colony) {
    s.push(cmd::SelectBuilding{BuildingIndex(colony.pad_idx)});
    s.look_at(colony.centre, BASE_ALTITUDE_M);
}

void clear_folder(Context& s) {
    const std::filesystem::path folder = files::path_from_utf8(s.folder);
    std::error_code error;
    std::filesystem::create_directories(folder, error);
    if (error) s.fail("не создана папка кадров: {}", error.message());
    for (const char* name : {BOARDED_PICTURE, FLIGHT_PICTURE, s.result_file.c_str()})
        std::filesystem::remove(folder / name, error);
}

struct ToolsUsed {
    bool board = false, launch = false;
};

std::shared_ptr<const ToolsUsed> note_model_commands(Context& s) {
    const auto used = std::make_shared<ToolsUsed>();
    s.app.commanders->on_model_command = [used, &s](Side side, const Command& command) {
        const bool boards = std::holds_alternative<cmd::HopperBoard>(command);
        if (side != 0 || !(boards || std::holds_alternative<cmd::HopperLaunch>(command))) return;
        (boards ? used->board : used->launch) = true;
        s.say("LLMHOPTEST MODEL_TOOL: {} принят из ответа модели", boards ? "hopper_board" : "hopper_launch");
    };
    return used;
}

} // namespace

Script llm_modes(Context& s) {
    constexpr UiButton::Code MODES[] = {UiButton::ModeLlmVsAi, UiButton::ModePlayerVsLlm, UiButton::ModeLlmVsLlm};
    const u32 mode = text::parse<u32>(s.value).value_or(0);
    s.owes_verdict = mode >= 2 && mode <= 4;
    if (!s.owes_verdict) co_return;

    const OutsideCommanders& commanders = *s.app.commanders;
    co_await press(s, UiButton::MenuModes);
    co_await press(s, MODES[mode - 2]);
    for (int models = mode == 4 ? 2 : 1; models > 0; --models) {
        const bool chosen = co_await choose_model(s);
        if (!chosen) co_return s.report(Verdict::Fail, "LLMTEST_RESULT FAIL: каталог не загрузился за 40 с");
    }
    const auto model_plays = [&] { return s.is_playing() && (commanders.models[0] || commanders.models[1]); };
    const bool started = co_await comes_true(model_plays, 90);
    if (!started) co_return s.report(Verdict::Fail, "LLMTEST_RESULT FAIL: игра не стартовала");
    const auto model = [&](Side side) { return commanders.models[side] ? commanders.models[side]->model.id : ""; };
    s.report(Verdict::Ok,
             fmt::format("LLMTEST_RESULT OK: режим {} стартовал (llm={}, llm2={})", mode, model(0), model(1)));
}

Script llm_hopper(Context& s) {
    s.fail_suffix = " MODEL_TOOLS=0 BUS_ONLY=1";
    s.result_file = "llmhop_result.txt";
    const auto used = note_model_commands(s);
    co_await game_playing(s);
    const PadColony colony = co_await pad_colony_ready(s, "инфраструктурный гейт: ", ticks(MODEL_TICKS),
                                                       "Query::State не видит колонию модели");
    clear_folder(s);
    show_base(s, colony);
    s.say("LLMHOPTEST 1: BUS подтвердил полную колонию — {} вантрел, 9 зданий, энергия {:+.0f}, вода {:.1f}; ждём tool "
          "модели",
          colony.alive, colony.power_balance, colony.water);

    HopperReading hopper;
    const auto read = [&](std::string_view reason) { return hopper = hopper_or_fail(s, reason); };
    co_await until([&] { return is_loaded(read("Query::State потерял хоппер до погрузки")) && used->board; },
                   ticks(MODEL_TICKS), "модель не выполнила успешный hopper_board за 300 с");
    show_base(s, colony);
    s.say("LLMHOPTEST 2: модель реально погрузила {} вантрел; камера базы 300 м — BUS", hopper.passengers);
    co_await world_ticks(30);
    co_await until([&] {
        if (!is_loaded(read("хоппер исчез перед кадром погрузки")))
            s.fail("модель запустила корабль до доказательного кадра погрузки");
        return is_camera_at(s, BASE_ALTITUDE_M, 20);
    });
    s.shot(BOARDED_PICTURE);
    co_await picture_written();
    read("хоппер исчез после кадра погрузки");
    s.say("LLMHOPTEST 3: кадр погрузки сохранён; ждём hopper_launch модели");

    co_await until([&] { return is_under_way(read("Query::State потерял хоппер перед стартом")) && used->launch; },
                   ticks(MODEL_TICKS), "модель не выполнила успешный hopper_launch за 300 с");
    s.look_at(hopper.normal, FLIGHT_ALTITUDE_M);
    s.say("LLMHOPTEST 4: модель реально запустила хоппер — борт {}, ETA {:.1f} с", hopper.passengers, hopper.eta_s);
    co_await world_ticks(120);
    s.push(cmd::CameraFocus{read("хоппер исчез при наведении на полёт").normal});
    co_await world_ticks(30);
    co_await until([&] {
        if (!is_under_way(read("хоппер исчез перед кадром полёта"))) s.fail("полёт закончился до доказательного кадра");
        return is_camera_at(s, FLIGHT_ALTITUDE_M, 750);
    });
    s.shot(FLIGHT_PICTURE);
    co_await picture_written();
    read("хоппер исчез после кадра полёта");
    s.pass("FULL_COLONY=1 MODEL_TOOLS=2 BOARD=1 LAUNCH=1 PASSENGERS={} FUEL={:.1f} ETA={:.1f} CAMERA_QUERY=1 "
           "SCREENSHOTS=2 BUS_ONLY=1",
           hopper.passengers, hopper.fuel_kg, hopper.eta_s);
}

} // namespace vantrel::scenario
