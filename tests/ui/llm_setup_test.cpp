#include "screen_walk.h"
#include "ui/llm_setup_screen.h"

namespace vantrel {
namespace {

LlmSetupView full_page() {
    return {.mode = GameMode::LlmVsLlm,
            .second_side = true,
            .key_display = "sk-or-v1...9f3c",
            .base_url = "https://models.example/a/very/long/way/down/to/the/service/api/v1",
            .search = "model",
            .focus = LlmField::Search,
            .free_only = true,
            .catalogue = LlmSetupView::Ready,
            .rows = {{"maker/large-model", 1'000'000},
                     {"maker/a-model-with-a-name-that-is-far-too-long-for-its-row:free", 131'072, true, true},
                     {"other/model_2.5", 32'768},
                     {"other/back", 8192},
                     {"other/модель", 4096},
                     {"tiny:free", 999, true}},
            .model_count = 13,
            .status = "ТЕПЕРЬ ПРОВАЙДЕР И МОДЕЛЬ СТОРОНЫ 2"};
}

void add_failure(const char* name, std::string_view error, std::string_view status) {
    const LlmSetupView view{.mode = GameMode::PlayerVsLlm,
                            .key_display = "************",
                            .catalogue = LlmSetupView::Failed,
                            .error = error,
                            .status = status};
    test::add_screen({std::string("llm-failed-") + name, [view](menu::Canvas& c) { draw(c, view); }});
}

const test::Screens LLM_SETUP{{"llm-loading", [](menu::Canvas& c) { draw(c, LlmSetupView{}); }},
                              {"llm-ready", [](menu::Canvas& c) { draw(c, full_page()); }}};

const bool FAILURES = [] {
    add_failure("key", "HTTP 401 - ПРОВЕРЬ КЛЮЧ", "В КЛЮЧЕ ЕСТЬ УПРАВЛЯЮЩИЙ СИМВОЛ");
    add_failure("limit", "HTTP 429 - ЛИМИТ ЗАПРОСОВ, ПОВТОРИ", "МИР УЖЕ ЗАГРУЖЕН - ПЕРЕЗАПУСТИ ИГРУ");
    add_failure("net", "СЕТЬ: Failed to connect to models.example port 443 after 12 ms: Couldn't connect",
                "URL ВСТАВЛЕН");
    add_failure("size", "СЕТЬ: ответ больше 16 МиБ", "КЛЮЧ ВСТАВЛЕН");
    add_failure("redirect", "СЕТЬ: адрес заблокирован: нужен HTTPS или локальный HTTP", "");
    add_failure("circle", "СЕТЬ: слишком много перенаправлений", "");
    add_failure("json", "ОТВЕТ НЕ JSON: parse error at line 1, column 1", "БУФЕР ПУСТ ИЛИ НЕДОСТУПЕН");
    add_failure("empty", "каталог пуст", "ВЫБЕРИ МОДЕЛЬ ИЗ СПИСКА");
    add_failure("address", "адрес модели должен быть HTTPS; HTTP разрешён только для localhost",
                "ВВЕДИ URL ПРОВАЙДЕРА");
    return true;
}();

} // namespace
} // namespace vantrel
