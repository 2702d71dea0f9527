#pragma once

#include "savegame/save_header.h"
#include "ui/menus/save_screens.h"
#include "ui/menus/settings_screen.h"

#include <future>
#include <thread>

namespace vantrel {

struct PendingSave {
    std::optional<u64> slot; // as in the request
    std::future<SaveOutcome> outcome;
};

struct ImportBrowser {
    std::filesystem::path folder{}; // empty at the start places
    std::vector<savegame::BrowseEntry> entries{};
    usize page = 0;
};

// Ends the transfer when it is dropped.
struct Download {
    std::future<Result<std::string>> body;
    std::jthread thread;
};

// What the menus hold besides which of them are open. The disk is read when a screen opens and after a change, never
// for a frame.
struct MenuState {
    menu::SettingsTab settings_tab = menu::SettingsTab::General;
    std::vector<std::string> pack_folders;
    std::string pack_status = "ВЫБЕРИ ПАПКУ ПАКА ИЗ СПИСКА";

    std::vector<menu::SlotCard> slots;
    std::string folder_line;
    bool folder_warning = false;
    std::string typed_name;
    std::vector<PendingSave> pending_saves; // they outlast their world

    menu::StatusLine transfer_status;
    ImportBrowser browser;
    std::string typed_address;
    std::optional<Download> download;

    f64 loading_shown_s = 0;
};

} // namespace vantrel
