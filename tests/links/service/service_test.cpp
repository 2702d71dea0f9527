// These run beside the stand-in service: `stand_in service_tests`.
#include "app/app.h"
#include "app/commanders/commanders.h"
#include "app/commands/drain.h"
#include "app/event_handling.h"
#include "app/frame/frame.h"
#include "app/input/clicks.h"
#include "app/menus/menu_state.h"
#include "app/world/life_cycle.h"
#include "base/env.h"
#include "base/files.h"
#include "savegame/slots.h"
#include "support/paths.h"

#include <gtest/gtest.h>

namespace vantrel::links {
namespace {

using namespace std::chrono_literals;

std::string service(std::string_view path = "/v1") {
    const std::string url = env::get("QORV_LLMURL").value();
    return url.substr(0, url.rfind('/')).append(path);
}

std::string key() { return std::string(text::trim(*files::read_text("works/secrets/openrouter.key"))); }

std::string body_or_error(const http::Request& request) {
    const auto reply = http::fetch(request);
    return reply ? reply->body : reply.error().message;
}

bool contains(std::string_view text, std::string_view piece) { return text.find(piece) != text.npos; }

bool has_logged(const std::filesystem::path& path, std::string_view piece) {
    const auto log = files::read_text(path);
    return log && contains(*log, piece);
}

TEST(Http, TrustsOnlyAKnownCertificate) {
    http::Request request{.url = *env::get("STAND_IN_TLS_URL") + "/models"};
#ifndef _WIN32 // Wine's own store lets every certificate pass
    EXPECT_FALSE(http::fetch(request));
#endif
    request.trusted_certificates = "stranger.pem";
    EXPECT_FALSE(http::fetch(request));
    request.trusted_certificates = *env::get("STAND_IN_CERTIFICATE");
    EXPECT_PRED2(contains, body_or_error(request), "Nemotron");
    request.url.replace(request.url.find("localhost"), 9, "127.0.0.1"); // not the name in it
    EXPECT_FALSE(http::fetch(request));
}

TEST(Http, ARedirectKeepsTheRulesAndLeavesTheKeyAtHome) {
    std::string other_host = service("/has-key");
    other_host.replace(other_host.find("127.0.0.1"), 9, "localhost");
    const auto via = [](const std::string& to) {
        return body_or_error({.url = service("/redirect?to=") + to, .bearer = "k"});
    };
    EXPECT_EQ(via("/has-key"), "yes");
    EXPECT_EQ(via(other_host), "no");
    EXPECT_PRED2(contains, via("http://127.0.0.2/"), "заблокирован");
    EXPECT_PRED2(contains, via("file:///etc/passwd"), "заблокирован");
    EXPECT_PRED2(contains, via("/circle"), "перенаправлений");
}

TEST(Http, TakesABodyUpToTheLimit) {
    EXPECT_FALSE(http::fetch({.url = service("/has-key"), .max_bytes = 2})->too_large);
    EXPECT_TRUE(http::fetch({.url = service("/has-key"), .max_bytes = 1})->too_large);
}

TEST(SaveByLink, ABadLinkSaysWhyAndFillsNoSlot) {
    App app;
    app.options.english = true;
    f64 now_s = 0;
    const auto press = [&](UiButton button) {
        run_frame(app, now_s += TICK_DT);
        ASSERT_TRUE(ui_press(app, button)) << to_text(button);
    };
    const auto ask_for = [&](std::string_view fault) {
        press(UiButton::SaveImportUrl);
        handle_event(app, event::Text{service(fault) + "/models"});
        press(UiButton::UrlConfirm);
    };
    const auto screen = [&] {
        for (int i = 0; i < 2; ++i) run_frame(app, now_s += TICK_DT);
        std::string all;
        for (const PlacedText& text : app.menu.texts) all.append(text.label.text) += ' ';
        return all;
    };
    press(UiButton::LoadMenuOpen);
    const std::pair<std::string_view, std::string_view> cases[] = {{"/flood", "THE FILE IS TOO LARGE"},
                                                                   {"/html", "THE FILE IS DAMAGED"},
                                                                   {"/500", "HTTP 500"},
                                                                   {"/close", "NETWORK: "}};
    for (const auto& [fault, words] : cases) {
        ask_for(fault);
        app.menu_state->download.value().body.wait();
        EXPECT_PRED2(contains, screen(), words);
    }
    // One that never ends holds up neither the frames nor the way back.
    ask_for("/drip");
    EXPECT_PRED2(contains, screen(), "DOWNLOADING");
    press(UiButton::SaveLoadBack);
    EXPECT_FALSE(app.menu_state->download);
    for (u64 slot = 0; slot < savegame::SLOT_COUNT; ++slot) EXPECT_FALSE(savegame::find_slot_file(slot));
}

TEST(Catalogue, IsSortedAndSkipsWhatIsNoModel) {
    const ModelCatalog catalogue({" " + service() + "// ", key()});
    catalogue.wait();
    const std::vector<ModelInfo>& models = **catalogue.outcome();
    EXPECT_TRUE(models[0].vision && !models[0].free && models[0].context_length == 131072);
    EXPECT_TRUE(models[1].id == "a:free" && models[1].free && !models[1].vision);
    EXPECT_EQ(models[2].id, "b");
    EXPECT_EQ(models[3].id, "faulty/400");
    EXPECT_EQ(filter_model_catalogue(models, "nemo", false), std::vector{&models[0]});
    EXPECT_EQ(filter_model_catalogue(models, "", true), std::vector{&models[1]});
}

TEST(Catalogue, SaysWhyItFailed) {
    const std::pair<Provider, std::string> cases[] = {
        {{service(), "wrong"}, "HTTP 401 - ПРОВЕРЬ КЛЮЧ"},
        {{service(), "a\r\nX-Injected: 1"}, "СЕТЬ: в ключе есть управляющий символ"},
        {{service("/429"), key()}, "HTTP 429 - ЛИМИТ ЗАПРОСОВ, ПОВТОРИ"},
        {{service("/500"), key()}, "HTTP 500"},
        {{service("/html"), key()}, "ОТВЕТ НЕ JSON: "},
        {{service("/unended"), key()}, "ОТВЕТ НЕ JSON: "},
        {{service("/deep"), key()}, "ОТВЕТ НЕ JSON: "},
        {{service("/close"), key()}, "СЕТЬ: "},
        {{service("/flood"), key()}, "СЕТЬ: ответ больше 16 МиБ"},
        {{service("/null"), key()}, "каталог пуст"},
        {{"http://127.0.0.2", key()}, "адрес модели должен быть HTTPS"},
    };
    for (const auto& [provider, words] : cases) {
        const ModelCatalog catalogue(provider, 0ms);
        catalogue.wait();
        const std::string& said = catalogue.outcome()->error().message;
        EXPECT_TRUE(said.starts_with(words) && !contains(said, key())) << provider.base_url << ": " << said;
    }
}

struct Played {
    usize commands = 0;
    std::string log;
};

Played play_one_turn(const std::string& url, const std::string& model, std::chrono::milliseconds timeout = 90s) {
    const test::TempDir folder;
    LlmLink link(1, {{url, key()}, {model}}, {timeout}, folder.path / "new");
    link.mailbox.offer({});
    link.mailbox.wait_for_answer();
    return {link.mailbox.take_commands().size(), *files::read_text(folder.path / "new/llm_side1.log")};
}

TEST(LlmLink, LogsWhatTheServiceDidWithoutTheKey) {
    const std::pair<std::string, std::string> cases[] = {
        {"b", "  SAY: WAIT\n"},
        {"faulty/400", "  HTTP-400-BODY: {\"error\":{\"message\":\"bad key ***\"}}\n  HTTP-ERR: status 400\n"},
        {"faulty/500", "x***\"}}\n  HTTP-ERR: status 500\n"},
        {"faulty/html", "  HTTP-ERR: parse error"},
        {"faulty/deep", "  HTTP-ERR: nesting"},
        {"faulty/flood", "  HTTP-ERR: ответ больше 16 МиБ"},
        {"faulty/close", "  HTTP-ERR: "},
        {"faulty/nonsense", "  SAY: your key is ***\n  TOOL:  null\n"},
    };
    for (const auto& [model, words] : cases) {
        const Played played = play_one_turn(service(), model);
        EXPECT_TRUE(played.log.starts_with("=== START model=" + model + " ===\ntick 0: OBS {"));
        EXPECT_PRED2(contains, played.log, words);
        EXPECT_FALSE(contains(played.log, key()));
        EXPECT_EQ(played.commands, model == "faulty/nonsense" ? 3 : 0);
    }
    for (const char* model : {"faulty/hang", "faulty/drip"})
        EXPECT_PRED2(contains, play_one_turn(service(), model, 100ms).log, "timed out");
    EXPECT_EQ(play_one_turn("http://127.0.0.2", "b").log,
              "=== START model=b ===\nERROR: адрес модели заблокирован: нужен HTTPS или локальный HTTP\n");
}

TEST(LlmLink, PlaysOnWhenALongConversationFails) {
    for (const char* fault : {"error", "close", "429", "500"}) {
        const test::TempDir folder;
        LlmLink link(0, {{service(), key()}, {std::string("long/") + fault}}, {.first_pause = 0ms}, folder.path);
        usize answers = 0;
        for (int turn = 0; turn < 8; ++turn) {
            link.mailbox.offer({});
            link.mailbox.wait_for_answer();
        }
        const std::string log = *files::read_text(folder.path / "llm_side0.log");
        for (usize at = log.find("SAY: WAIT"); at != log.npos; at = log.find("SAY: WAIT", at + 1)) ++answers;
        EXPECT_EQ(answers, 6u) << log;
    }
}

TEST(LlmLink, LeavesTheServiceAloneForAsLongAsItAsks) {
    const test::TempDir folder;
    LlmLink link(0, {{service(), key()}, {"faulty/wait-3600"}}, {.first_pause = 0ms}, folder.path);
    link.mailbox.offer({});
    link.mailbox.wait_for_answer();
    link.mailbox.offer({{.tick = 15}});
    std::this_thread::sleep_for(100ms); // most likely it would have asked again by then
    EXPECT_FALSE(has_logged(folder.path / "llm_side0.log", "tick 15"));
}

TEST(LlmLink, TellsThePlayerWhyNobodyPlays) {
    const auto complaint = [](const std::string& key, const std::string& model, int turns) {
        const test::TempDir folder;
        LlmLink link(0, {{service(), key}, {model}}, {.first_pause = 0ms}, folder.path);
        for (int turn = 0; turn < turns; ++turn) {
            link.mailbox.offer({});
            link.mailbox.wait_for_answer();
        }
        return link.mailbox.take_complaint();
    };
    EXPECT_EQ(complaint("wrong", "b", 1), "HTTP 401 - ПРОВЕРЬ КЛЮЧ");
    EXPECT_EQ(complaint(key(), "faulty/500", 2), std::nullopt); // it may pass by itself
    EXPECT_EQ(complaint(key(), "faulty/500", 3), "HTTP 500");
    EXPECT_EQ(complaint(key(), "faulty/error", 3), "HTTP 400: no credit on ***");
    EXPECT_EQ(complaint(key(), "faulty/error402", 1), "HTTP 402 - НА СЧЁТЕ НЕТ СРЕДСТВ: no credit");
    for (const char* seconds : {"3600", "9000000000000000000"})
        EXPECT_EQ(complaint(key(), std::string("faulty/wait-") + seconds, 1),
                  "ПАУЗА 600 С: HTTP 429 - ЛИМИТ ЗАПРОСОВ, ПОВТОРИ");
    for (const char* seconds : {"-5", "soon"})
        EXPECT_EQ(complaint(key(), std::string("faulty/wait-") + seconds, 2), std::nullopt);
}

TEST(LlmLink, EndsWithoutWaitingForItsRequest) {
    const test::TempDir folder;
    LlmLink link(0, {{service(), key()}, {"faulty/hang"}}, {24h}, folder.path);
    link.mailbox.offer({});
    while (!has_logged(folder.path / "llm_side0.log", "OBS")) std::this_thread::sleep_for(5ms);
    std::this_thread::sleep_for(50ms); // most likely the request is out by then
}

TEST(LlmLink, SendsThePictureScaledDown) {
    const test::TempDir folder;
    LlmLink link(0, {{service(), key()}, {.id = "b", .vision = true}}, {}, folder.path);
    link.mailbox.offer({{}, std::make_shared<RgbaImage>(1280, 800)});
    link.mailbox.wait_for_answer();
    const RgbImage sent = *image::decode_rgb(*files::read(folder.path / "llm_view.png"));
    EXPECT_EQ(std::pair(sent.width, sent.height), (std::pair<usize, usize>(800, 500)));
}

class SetupScreen : public testing::Test {
protected:
    SetupScreen() {
        app.stepped = app.commanders->patient = true;
        app.clock.now_s = 0;
        setup.url = service();
    }

    void press(UiButton button) {
        app.bus.push(cmd::UiPress{button}, {});
        drain_bus(app);
    }
    void type(std::string text) { handle_event(app, event::Text{std::move(text)}); }
    void strike(KeyCode code) {
        handle_event(app, event::Key{code});
        drain_bus(app);
    }

    App app;
    LlmSetup& setup = app.commanders->setup;
};

TEST_F(SetupScreen, AHalfTypedAddressIsNotAsked) {
    press(UiButton::ModeLlmVsAi);
    press(UiButton::LlmFocusUrl);
    press(UiButton::LlmRow1);
    strike(KeyCode::Backspace);
    type("2 é");
    EXPECT_EQ(view_of(setup).base_url, service("/v2"));
    EXPECT_EQ(setup.catalogue_url, service());
    EXPECT_TRUE(view_of(setup).rows.at(1).selected);
    strike(KeyCode::Enter);
    EXPECT_EQ(setup.catalogue_url, service("/v2"));
    EXPECT_FALSE(setup.row);

    type("3");
    press(UiButton::LlmFocusSearch);
    EXPECT_EQ(setup.catalogue_url, service("/v23"));
    type("NEMO");
    EXPECT_EQ(view_of(setup).model_count, 1);
}

TEST_F(SetupScreen, TwoModelsNeedAKeyAndARowEach) {
    press(UiButton::ModeLlmVsLlm);
    for (const UiButton row : {UiButton::LlmRow1, UiButton::LlmRow2}) {
        app.bus.push(cmd::LlmInput{0, "a\nb"}, {});
        press(UiButton::LlmStart);
        EXPECT_EQ(setup.status, "ВСТАВЬ API-КЛЮЧ");
        type(key());
        press(row);
        press(UiButton::LlmStart);
    }
    ASSERT_TRUE(app.world);
    EXPECT_TRUE(app.world->observer);
    EXPECT_EQ(app.commanders->models[0]->model.id, "a:free");
    EXPECT_EQ(app.commanders->models[1]->model.id, "b");
}

TEST_F(SetupScreen, TheGameTellsWhyAModelDoesNotPlay) {
    press(UiButton::ModePlayerVsLlm);
    app.options.english = true;
    app.bus.push(cmd::LlmInput{0, key()}, {});
    app.bus.push(cmd::LlmInput{2, "error402"}, {});
    press(UiButton::LlmRow0);
    press(UiButton::LlmStart);
    for (int frame = 1; frame < 60; ++frame) run_frame(app, frame / 30.0);
    std::string screen;
    for (const PlacedText& text : app.menu.texts) screen.append(text.label.text) += '\n';
    EXPECT_PRED2(contains, screen, "ERROR402: HTTP 402 - NO CREDIT LEFT: NO CREDIT\n");
}

TEST_F(SetupScreen, TheGameGoesOnWhileTheServiceHangs) {
    press(UiButton::ModePlayerVsLlm);
    app.bus.push(cmd::LlmInput{0, key()}, {});
    app.bus.push(cmd::LlmInput{2, "hang"}, {});
    press(UiButton::LlmStart);
    EXPECT_EQ(setup.status, "ВЫБЕРИ МОДЕЛЬ ИЗ СПИСКА");
    press(UiButton::LlmRow0);
    press(UiButton::LlmStart);
    app.commanders->patient = false;
    const auto asked = [] { return has_logged("works/bench/llm_side1.log", "faulty/hang ===\ntick"); };
    for (int frame = 1; frame < 100 || !asked(); ++frame) run_frame(app, frame / 30.0);
    EXPECT_FALSE(app.world->observer);
    unload_world(app);
    EXPECT_FALSE(app.commanders->models[1]);
}

} // namespace
} // namespace vantrel::links
