#include "settings/pack_folders.h"

#include "base/files.h"
#include "planet/pack/mars_pack.h"
#include "platform/platform.h"

#include <algorithm>

namespace vantrel::settings {

std::vector<std::string> pack_candidates(const std::optional<std::string>& pack_path,
                                         const std::optional<std::string>& switch_path) {
    constexpr usize MOST = 5;
    std::vector<std::string> found;
    const auto consider = [&](const std::string& folder) {
        if (found.size() < MOST && std::ranges::count(found, folder) == 0 &&
            MarsPack::manifest_in(files::path_from_utf8(folder)))
            found.push_back(folder);
    };
    if (pack_path) consider(*pack_path);
    if (switch_path) consider(*switch_path);
    consider(files::to_utf8(platform::program_path().parent_path() / "marspack"));
    for (const char letter : platform::drive_letters())
        for (const char* folder : {":/vantrel/assets/release", ":/marspack", ":/Vantrel/Mars"})
            if (letter >= 'C') consider(letter + std::string(folder));
    return found;
}

} // namespace vantrel::settings
