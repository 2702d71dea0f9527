#include "scenarios/session.h"

#include "app/apply_settings.h"
#include "app/commanders/commanders.h"
#include "app/menus/saves_menu.h"
#include "app/sound.h"
#include "app/watchdog.h"
#include "app/world/life_cycle.h"
#include "app/world/planet_pack.h"
#include "app/world/relief_store.h"
#include "app/world/start_save.h"
#include "app/world/world.h"
#include "base/data_folder.h"
#include "base/env.h"
#include "base/log.h"
#include "platform/platform.h"
#include "runner/worker/sim_thread.h"
#include "settings/settings.h"

#include <algorithm>
#include <cstdio>

namespace vantrel {
namespace {

constexpr PixelSize SIZE_WITHOUT_DISPLAY{1280, 800};
constexpr int STATUS_NOTHING_SEEN = 2;

bool switches_skip_the_menu() {
    constexpr const char* NAMES[] = {"QORV_AISMOKE", "QORV_AIVSAI", "QORV_SAVESHOT", "QORV_VIEWER"};
    return std::ranges::any_of(NAMES, env::is_set);
}

void keep_awake() {
    if (platform::keep_awake())
        log::info("qorv", "Сон/гашение экрана ПК запрещены на время игры");
    else
        log::warn("qorv", "SetThreadExecutionState не применился — система может уснуть");
}

} // namespace

Session::Session() : app(switches_from_env()) {
    if (const auto seconds = env::number<u64>("QORV_EXIT_AFTER")) spawn_exit_watchdog(*seconds);
}

Session::~Session() {
    app.world.reset();
    sim_thread::finish_all();
    menus::tell_of_lost_saves(app);
    std::fflush(nullptr);
}

std::optional<int> Session::start(Form form) {
    if (form == WithoutDisplay) {
        app.stepped = true;
        app.clock.now_s = 0;
        resize(app, SIZE_WITHOUT_DISPLAY);
    }
    const std::vector<scenario::Chosen> chosen = scenario::chosen_by_env();
    // They write over saves and settings. A single picture writes neither, and may show a player's save.
    if (!chosen.empty() && form != OnePicture) data_folder::enter("scenarios");
    scenarios_.emplace(app, chosen);
    if (const auto tag = scenarios_->tag_with(scenario::NEEDS_DISPLAY); tag && form == WithoutDisplay) {
        log::print("{}_RESULT NODATA: сценарию нужен дисплей", *tag);
        return STATUS_NOTHING_SEEN;
    }
    const Status started = bring_up(form);
    return started ? std::nullopt : std::optional(print_failure("init", started.error()));
}

Status Session::bring_up(Form form) {
    if (form != WithoutDisplay) {
        const WindowMode shown = app.switches.full_screen ? WindowMode::FullScreen : WindowMode::Windowed;
        const Status opened = open_display(app, form == OnePicture ? WindowMode::Hidden : shown);
        if (!opened) return opened;
        keep_awake();
    }
    log::info("qorv", "Шина команд: протокол BUS/23");
    data_folder::remove_leftovers();
    apply_settings(app, settings::load());
    if (app.settings.file_unread)
        add_news(app.news, {"SETTINGS.JSON НЕ ЧИТАЕТСЯ: НАСТРОЙКИ ОБЫЧНЫЕ, А ФАЙЛ БУДЕТ ОТЛОЖЕН", 10});
    open_chosen_pack(app);
    prepare_commanders(*app.commanders);
    app.sound = std::make_unique<Sound>(app.switches.audio, app.settings, form == InWindow);

    const bool at_once = form == OnePicture || switches_skip_the_menu() || scenarios_->tag_with(scenario::AT_ONCE);
    if (form == OnePicture && env::is_set("QORV_MENU")) return Ok{};
    WorldSetup setup = next_world_setup(app, form == OnePicture);
    if (const auto bad_slot = resume_from_switches(setup)) menus::tell_of_bad_slot(app, *bad_slot);
    if (form == InWindow && !(setup.params.pack && app.pack)) app.relief->prepare(setup.params);
    // No new world stands in for a save that could not be read: its autosave might replace that very game.
    if (!at_once && !setup.save) return Ok{};
    if (form == OnePicture && !env::is_set("QORV_INTRO")) setup.intro = false; // its robots would still be in orbit
    if (app.switches.stand.subject) setup.intro = false;
    return start_world(app, setup);
}

void Session::call_time() { scenarios_->call_time(); }

int Session::exit_status() const {
    const int by_verdicts = scenarios_->status();
    return by_verdicts != EXIT_SUCCESS ? by_verdicts : app.exit_status.value_or(EXIT_SUCCESS);
}

int print_failure(std::string_view what, const Error& error) {
    log::print("{} failed: {}", what, to_string(error));
    platform::show_if_unseen(to_string(error));
    return EXIT_FAILURE;
}

} // namespace vantrel
