#include "savegame/slots.h"

#include "base/data_folder.h"
#include "base/files.h"
#include "base/log.h"
#include "savegame/earlier_autosaves.h"
#include "savegame/format.h"

#include <chrono>

namespace vantrel::savegame {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view LOG_TARGET = "qorv::savegame";
constexpr const char* NO_FOLDER = "нет каталога сохранений";

// Of the games that a slot has held it keeps the last one before, and of those in the autosave's many. A file that
// cannot be read may come from a newer version, or be worth repairing, so each of those stays. Tells whether the file
// was another game's autosave.
Result<bool> keep_old_file(u64 slot, const fs::path& path, const std::optional<SaveHeader>& own_autosave) {
    std::error_code missing;
    if (!fs::is_regular_file(path, missing)) return false;
    const auto bytes = files::read(path);
    if (const auto old = bytes ? decode_save(*bytes) : std::nullopt) {
        const bool is_autosave = slot == AUTOSAVE_SLOT;
        if (is_autosave && own_autosave == *old) return false;
        const Status kept = is_autosave ? keep_earlier_autosave(path.parent_path(), *old, *bytes)
                                        : files::write(fs::path(path).replace_extension("previous.sav"), *bytes);
        if (!kept) return kept.error();
        return is_autosave;
    }
    const auto aside = files::set_aside(path);
    if (!aside) return aside.error();
    log::warn(LOG_TARGET, "нечитаемый файл слота отложен: {}", files::to_utf8(*aside));
    return false;
}

// What can be read back, once there is a folder for it.
Result<std::vector<u8>> bytes_to_write(const SaveGame& save, const fs::path& folder) {
    std::vector<u8> bytes = encode_save(save);
    if (!decode_save(bytes)) return Error{"сохранение не читается обратно, прежний файл оставлен"};
    if (const Status made = files::make_folder(folder); !made) return made.error();
    return bytes;
}

} // namespace

std::optional<fs::path> saves_dir() {
    const auto data = data_folder::path();
    if (!data) return std::nullopt;
    std::error_code reported_by_the_write;
    fs::create_directories(*data / "saves", reported_by_the_write);
    return *data / "saves";
}

std::string saves_dir_label() { return files::to_utf8(saves_dir().value_or("saves")); }

fs::path slot_path(const fs::path& folder, u64 slot) { return folder / fmt::format("slot_{}.sav", slot); }

std::optional<fs::path> find_slot_file(u64 slot) {
    const auto folder = saves_dir();
    std::error_code missing;
    if (!folder || !fs::exists(slot_path(*folder, slot), missing)) return std::nullopt;
    return slot_path(*folder, slot);
}

SaveOutcome write_slot(u64 slot, const SaveGame& save, const std::optional<SaveHeader>& own_autosave) {
    const auto folder = saves_dir();
    if (!folder) return Error{NO_FOLDER};
    const fs::path path = slot_path(*folder, slot);
    const auto bytes = bytes_to_write(save, *folder);
    if (!bytes) return bytes.error();
    const auto kept_another = keep_old_file(slot, path, own_autosave);
    if (!kept_another) return kept_another.error();
    if (const Status written = files::write(path, *bytes); !written) return written.error();
    log::info(LOG_TARGET, "СОХРАНЕНО: {}", files::to_utf8(path));
    log::info(LOG_TARGET, "СОХРАНЕНИЕ: слот {} «{}» ({} КБ, тик {})", slot, save.name, bytes->size() / 1024, save.tick);
    return WrittenSave{save, *kept_another};
}

SaveOutcome write_beside_slots(const SaveGame& save) {
    const auto folder = saves_dir();
    if (!folder) return Error{NO_FOLDER};
    const auto bytes = bytes_to_write(save, *folder);
    if (!bytes) return bytes.error();
    const Status kept = keep_earlier_autosave(*folder, save, *bytes);
    return kept ? SaveOutcome(WrittenSave{save}) : kept.error();
}

Result<SaveGame> load_slot(u64 slot) {
    const auto path = find_slot_file(slot);
    return path ? load_file(*path) : Error{NO_FOLDER};
}

Result<SaveGame> load_file(const fs::path& path) {
    const auto bytes = files::read(path);
    if (!bytes) return bytes.error();
    auto save = decode_save(*bytes);
    if (!save) return Error{"файл повреждён или чужой версии"};
    return std::move(*save);
}

std::optional<SaveHeader> read_slot_header(u64 slot) {
    const auto path = find_slot_file(slot);
    if (!path) return std::nullopt;
    const auto bytes = files::read(*path, MAX_HEADER_BYTES);
    return bytes ? read_header(*bytes) : std::nullopt;
}

std::array<std::optional<SaveHeader>, SLOT_COUNT> list_slots() {
    std::array<std::optional<SaveHeader>, SLOT_COUNT> headers;
    for (u64 slot = 0; slot < SLOT_COUNT; ++slot) headers[slot] = read_slot_header(slot);
    return headers;
}

u64 slot_for_import() {
    std::optional<u64> unreadable;
    for (u64 slot = 0; slot < AUTOSAVE_SLOT; ++slot) {
        if (!find_slot_file(slot)) return slot;
        if (!unreadable && !load_slot(slot)) unreadable = slot;
    }
    return unreadable.value_or(AUTOSAVE_SLOT);
}

u64 seconds_since_1970() {
    using namespace std::chrono;
    return u64(max<i64>(duration_cast<seconds>(system_clock::now().time_since_epoch()).count(), 0));
}

std::string slot_label(u64 tick, u64 saved_at) {
    using namespace std::chrono;
    const year_month_day date{floor<days>(sys_seconds{seconds{saved_at}})};
    return fmt::format("{:02}.{:02}.{} {:02}:{:02} - {} МИН", unsigned{date.day()}, unsigned{date.month()},
                       int{date.year()}, saved_at / 3600 % 24, saved_at / 60 % 60, tick / TICKS_PER_MINUTE);
}

} // namespace vantrel::savegame
