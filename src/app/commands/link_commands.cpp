#include "app/commands/link_commands.h"

#include "app/app.h"
#include "app/world/world.h"
#include "base/log.h"
#include "base/text.h"

#define SDL_MAIN_HANDLED
#include <SDL.h>

namespace vantrel {
namespace {

constexpr usize LONGEST_COPY_BYTES = 512;

} // namespace

bool open_url_allowed(std::string_view url) {
    return (url.starts_with("https://") || url.starts_with("mailto:")) && text::is_utf8(url) &&
           !text::has_blank_or_control(url) && url.find('"') == url.npos;
}

void execute(App& app, const cmd::OpenUrl& command) {
    if (!open_url_allowed(command.url)) {
        app.link_status = "АДРЕС ОТКЛОНЁН";
        return log::warn("qorv", "OpenUrl отклонён (разрешены только https:// и mailto:): {}", command.url);
    }
    const bool opened = SDL_OpenURL(command.url.c_str()) == 0; // one argument to the system's opener, and no shell
    app.link_status = opened ? "" : "БРАУЗЕР НЕ ОТКРЫЛСЯ - АДРЕС ВЫШЕ МОЖНО ПЕРЕПИСАТЬ";
    log::info("qorv", "OpenUrl {}: {}", command.url, opened ? "открыт" : "не открылся");
}

void execute(App& app, const cmd::CopyText& command) {
    if (command.text.size() > LONGEST_COPY_BYTES)
        return log::warn("qorv", "CopyText отклонён: {} символов, потолок {}", command.text.size(), LONGEST_COPY_BYTES);
    const bool copied = SDL_SetClipboardText(command.text.c_str()) == 0;
    app.link_status = copied ? "АДРЕС СКОПИРОВАН" : "БУФЕР ОБМЕНА НЕДОСТУПЕН";
    log::info("qorv", "CopyText: {}", copied ? "скопировано" : "отказ");
}

std::optional<std::string> read_clipboard_text() {
    const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    if (!text || *text == '\0') return std::nullopt;
    return text.get();
}

} // namespace vantrel
