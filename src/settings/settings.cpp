#include "settings/settings.h"

#include "base/data_folder.h"
#include "base/files.h"
#include "base/log.h"
#include "base/scalar.h"
#include "base/text.h"

#include <algorithm>
#include <chrono>
#include <fmt/format.h>
#include <nlohmann/json.hpp>

namespace vantrel::settings {
namespace {

using Json = nlohmann::json;

constexpr std::string_view LOG_TARGET = "qorv::settings";
constexpr const char* FILE_NAME = "settings.json";
constexpr u32 VERSION = 1;
constexpr const char* LANGUAGE_CODES[] = {"auto", "ru", "en"};

struct Level {
    const char* key;
    u8 Settings::*field;
    u8 most;
};

constexpr Level LEVELS[] = {
    {"bump_detail", &Settings::bump_detail, 2}, {"fx_vol", &Settings::fx_vol, 100},
    {"music_vol", &Settings::music_vol, 100},   {"pan_inertia_near", &Settings::pan_inertia_near, 100},
    {"shadows", &Settings::shadows, 3},         {"steps_vol", &Settings::steps_vol, 100},
    {"wind_vol", &Settings::wind_vol, 100},
};

template <class T>
std::optional<T> value_of(const Json& file, const char* key) {
    const auto entry = file.find(key);
    if (entry == file.end() || entry->type() != Json(T{}).type()) return std::nullopt;
    return entry->get<T>();
}

std::string fresh_nickname() {
    const std::chrono::nanoseconds now = std::chrono::system_clock::now().time_since_epoch();
    return fmt::format("Player-{:06}", max<i64>(now.count(), 0) % 1'000'000);
}

bool is_nickname(std::string_view name) {
    const auto allowed = [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_' || c == '-';
    };
    return !name.empty() && name.size() <= 32 && std::ranges::all_of(text::ascii_lower(name), allowed);
}

Language language_named(std::string_view written) {
    const std::string name = text::ascii_lower(text::trim(written));
    if (name == "ru" || name == "russian") return Language::Russian;
    return name == "en" || name == "english" ? Language::English : Language::Auto;
}

Settings from_json(const Json& file) {
    Settings s;
    s.nickname = value_of<std::string>(file, "nickname").value_or("");
    if (!is_nickname(s.nickname)) s.nickname = fresh_nickname();
    s.pack_path = value_of<std::string>(file, "pack_path");
    s.longpress_ms = u32(clamp<u64>(value_of<u64>(file, "longpress_ms").value_or(s.longpress_ms), 150, 1000));
    s.quality = value_of<std::string>(file, "quality") == "pack";
    s.vsync = value_of<bool>(file, "vsync").value_or(s.vsync);
    s.language = language_named(value_of<std::string>(file, "language").value_or(""));
    s.files_access = value_of<bool>(file, "files_access");
    if (const u8 scale = u8(value_of<u64>(file, "render_scale").value_or(0)))
        s.render_scale = clamp<u8>(scale, 40, 100);
    for (const Level& level : LEVELS)
        if (const auto number = value_of<u64>(file, level.key)) s.*level.field = u8(min<u64>(*number, level.most));
    return s;
}

Json to_json(const Settings& s) {
    Json file{
        {"files_access", s.files_access ? Json(*s.files_access) : Json()},
        {"language", LANGUAGE_CODES[usize(s.language)]},
        {"longpress_ms", s.longpress_ms},
        {"nickname", s.nickname},
        {"pack_path", s.pack_path ? Json(*s.pack_path) : Json()},
        {"quality", s.quality ? "pack" : "legacy"},
        {"render_scale", s.render_scale},
        {"settings_version", VERSION},
        {"vsync", s.vsync},
    };
    for (const Level& level : LEVELS) file[level.key] = s.*level.field;
    return file;
}

Status write(const std::filesystem::path& path, Settings& s) {
    std::error_code missing;
    if (s.file_unread && std::filesystem::exists(path, missing)) {
        const auto aside = files::set_aside(path);
        if (!aside) return aside.error();
        log::warn(LOG_TARGET, "нечитаемый файл настроек отложен: {}", files::to_utf8(*aside));
    }
    s.file_unread = false;
    return files::write_text(path, to_json(s).dump(2, ' ', false, Json::error_handler_t::replace));
}

void migrate(Settings& s) {
    std::vector<std::string> changes;
    if (std::exchange(s.vsync, false)) changes.push_back("вертикальная синхронизация выключена");
    if (const u8 old = std::exchange(s.shadows, u8{2}); old != 2)
        changes.push_back(fmt::format("тени {} → полные ({})", old, s.shadows));
    if (const u8 old = std::exchange(s.render_scale, u8{0}))
        changes.push_back(fmt::format("разрешение сцены {} % → АВТО", old));
    if (s.quality) {
        s.quality = s.pack_path.has_value();
        changes.push_back(s.quality ? "качество оставлено НАУЧНЫМ (пак выбран игроком)"
                                    : "качество карт → лёгкое процедурное");
    }
    if (changes.empty())
        log::info(LOG_TARGET, "настройки: миграция до версии {} — менять нечего", VERSION);
    else
        log::info(LOG_TARGET, "НАСТРОЙКИ МИГРИРОВАНЫ до версии {}: {}", VERSION, fmt::join(changes, "; "));
    save(s);
}

} // namespace

Settings load() {
    const auto folder = data_folder::path();
    std::error_code missing;
    if (!folder || !std::filesystem::exists(*folder / FILE_NAME, missing)) return from_json({});
    const auto content = files::read_text(*folder / FILE_NAME);
    const Json file = content ? Json::parse(*content, nullptr, false) : Json(Json::value_t::discarded);
    Settings settings = from_json(file);
    settings.file_unread = !file.is_object();
    if (settings.file_unread)
        log::warn(LOG_TARGET, "settings.json битый — настройки по умолчанию");
    else if (u32(value_of<u64>(file, "settings_version").value_or(0)) == 0)
        migrate(settings);
    return settings;
}

bool save(Settings& settings) {
    const auto folder = data_folder::path();
    if (!folder) return false;
    const std::filesystem::path path = *folder / FILE_NAME;
    const Status written = write(path, settings);
    if (written)
        log::info(LOG_TARGET, "настройки сохранены: {}", files::to_utf8(path));
    else
        log::warn(LOG_TARGET, "настройки не сохранились в {}: {}", files::to_utf8(path), to_string(written.error()));
    return bool(written);
}

} // namespace vantrel::settings
