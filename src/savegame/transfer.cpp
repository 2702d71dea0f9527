#include "savegame/transfer.h"

#include "base/data_folder.h"
#include "base/files.h"
#include "base/log.h"
#include "base/text.h"
#include "savegame/format.h"
#include "savegame/slots.h"

#include <algorithm>

namespace vantrel::savegame {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view LOG_TARGET = "qorv::savegame";

Result<fs::path> export_slot(u64 slot) {
    const auto data = data_folder::path();
    if (!data) return Error{"нет каталога для экспорта"};
    const auto save = load_slot(slot);
    if (!save) return save.error();
    if (const Status made = files::make_folder(*data / "export"); !made) return made.error();
    const std::string name = fmt::format("vantrel_slot{}_{}мин.sav", slot + 1, save->tick / TICKS_PER_MINUTE);
    return files::write_beside(*data / "export" / files::path_from_utf8(name), encode_save(*save));
}

bool is_folder(const fs::path& path) {
    std::error_code missing;
    return fs::is_directory(path, missing);
}

// Not a pipe or a device, whose reading might never end.
bool is_plain_file(const fs::path& path) {
    std::error_code missing;
    return fs::is_regular_file(path, missing);
}

// Latin and Cyrillic letters only, which is enough for sorting.
std::string lower_case(std::string_view name) {
    std::string lower = text::ascii_lower(name);
    for (usize at = 0; at + 1 < lower.size(); ++at) {
        if (lower[at] != '\xd0') continue; // the first byte of every Cyrillic capital
        char32_t letter = 0x400 + (lower[at + 1] & 0x3f);
        if (letter < U'а') letter += letter < U'А' ? U'ё' - U'Ё' : U'а' - U'А';
        lower[at] = char(0xc0 | letter >> 6);
        lower[at + 1] = char(0x80 | (letter & 0x3f));
    }
    return lower;
}

} // namespace

Result<Exported> export_all() {
    Exported exported;
    for (u64 slot = 0; slot < SLOT_COUNT; ++slot) {
        if (!find_slot_file(slot)) continue;
        if (const auto path = export_slot(slot)) {
            log::info(LOG_TARGET, "ЭКСПОРТ слота {}: {}", slot + 1, files::to_utf8(*path));
            ++exported.count;
            exported.folder = path->parent_path();
        } else {
            log::warn(LOG_TARGET, "экспорт слота {}: {}", slot + 1, to_string(path.error()));
            if (exported.missing++ == 0) exported.why_missing = path.error();
        }
    }
    if (exported.count > 0) return exported;
    return exported.missing > 0 ? exported.why_missing : Error{"нет сохранений для экспорта"};
}

SaveOutcome import_bytes(u64 slot, std::span<const u8> bytes) {
    if (bytes.size() > MAX_IMPORT_BYTES) return Error{TOO_LARGE_TO_IMPORT};
    const auto save = decode_save(bytes);
    if (!save) return Error{"файл повреждён или от другой версии игры"};
    SaveOutcome written = write_slot(slot, *save);
    if (written) log::info(LOG_TARGET, "ИМПОРТ в слот {}: «{}» ({} КБ)", slot + 1, save->name, bytes.size() / 1024);
    return written;
}

SaveOutcome import_file(u64 slot, const fs::path& path) {
    const auto bytes = files::read(path, MAX_IMPORT_BYTES + 1);
    if (!bytes) return bytes.error();
    return import_bytes(slot, *bytes);
}

std::vector<BrowseEntry> list_dir(const fs::path& folder) {
    std::vector<BrowseEntry> entries;
    std::error_code failure;
    for (fs::directory_iterator next(folder, failure), end; !failure && next != end; next.increment(failure)) {
        const fs::path& path = next->path();
        std::string name = files::to_utf8(path.filename());
        if (name.starts_with('.')) continue;
        const bool is_dir = is_folder(path);
        if (is_dir || (text::ascii_lower(name).ends_with(".sav") && is_plain_file(path)))
            entries.push_back({std::move(name), path, is_dir});
    }
    std::ranges::stable_sort(entries, {},
                             [](const BrowseEntry& entry) { return std::pair(!entry.is_dir, lower_case(entry.name)); });
    return entries;
}

std::vector<BrowseEntry> browse_roots(const std::optional<std::string>& home_folder) {
    std::vector<BrowseEntry> roots;
    const auto offer = [&](const char* name, const fs::path& path) {
        std::error_code ignored;
        if (is_folder(path)) roots.push_back({name, fs::absolute(path, ignored), true});
    };
    if (const auto data = data_folder::path()) offer("ПАПКА ИГРЫ", *data);
    if (!home_folder) return roots;
    const fs::path home = files::path_from_utf8(*home_folder);
    offer("ДОМАШНЯЯ ПАПКА", home);
    offer("ЗАГРУЗКИ", home / "Downloads");
    return roots;
}

} // namespace vantrel::savegame
