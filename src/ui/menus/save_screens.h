#pragma once

#include "savegame/transfer.h"
#include "ui/canvas.h"
#include "ui/ui_state.h"

#include <span>

namespace vantrel::menu {

struct SlotCard {
    enum Content : u8 { Empty, Unreadable, Save };

    Content content = Empty;
    std::string name{}, details{}; // as they are to be shown; a name may stand alone
};

// What came of the last export or import.
struct StatusLine {
    std::string text{};
    bool failed = false;
};

struct SlotsView {
    SaveLoadMode mode = SaveLoadMode::Load;
    std::span<const SlotCard> slots{};
    std::string_view typed_name{};
    std::string_view folder_line{};
    bool folder_warning = false;
    StatusLine status{};
    f32 time_s = 0;
};
void draw(Canvas& canvas, const SlotsView& view);

// A long folder is shown page by page. The two items after the entries of a page turn it.
inline constexpr u8 BROWSER_PAGE = 12, PREVIOUS_PAGE_ITEM = BROWSER_PAGE, NEXT_PAGE_ITEM = BROWSER_PAGE + 1;
constexpr usize browser_pages(usize entries) { return (entries + BROWSER_PAGE - 1) / BROWSER_PAGE; }

struct BrowserView {
    std::string_view folder{}; // empty at the start places
    std::span<const savegame::BrowseEntry> entries{};
    usize page = 0;
    StatusLine status{};
    f32 time_s = 0;
};
void draw(Canvas& canvas, const BrowserView& view);

struct UrlImportView {
    std::string_view address{}, status{};
    f32 time_s = 0;
};
void draw(Canvas& canvas, const UrlImportView& view);

struct StoragePromptView {
    f32 time_s = 0;
};
void draw(Canvas& canvas, const StoragePromptView& view);

} // namespace vantrel::menu
