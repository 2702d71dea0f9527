#include "ui/menus/save_screens.h"

#include "savegame/slots.h"
#include "ui/characters.h"
#include "ui/menus/sheet.h"

#include <cmath>
#include <fmt/core.h>

namespace vantrel::menu {
namespace {

using enum UiButton::Code;

constexpr Rgba FIELD{0.05f, 0.12f, 0.18f, 0.92f}, TYPED{0.88f, 0.97f, 1, 1};
constexpr const char* BROWSER_HINT = "ВЫБЕРИ ФАЙЛ .SAV — ОН ЛЯЖЕТ В СВОБОДНЫЙ СЛОТ, А БЕЗ НЕГО В ДЕСЯТЫЙ";

// A page with a grid of cards above two lines of text and a row of buttons.
struct Listing {
    Listing(Canvas& target, const Text& title, f32 time_s)
        : canvas(target), page(begin_page(canvas, title, time_s)), room(sheet_of(canvas, page)),
          gap(0.017f * min(room.w, room.h)), px(min(body_px(canvas), max(room.h / 280, 1.0f))),
          buttons(take_bottom(room, 0.095f * room.h, gap)), status(take_bottom(room, 17 * px, gap)) {}

    Rect card(usize index, usize count) const {
        const usize columns = is_upright(canvas) ? 1 : 2, rows = count / columns;
        return cell_of(room, index / rows, columns, index % rows, rows, gap);
    }

    // On two lines, with smaller letters if need be, since the reason of a failure stands at its end.
    void write_status(const Text& text, const Rgba& colour) {
        const f32 size = canvas.fitting_px(text, px, 1.6f * status.w);
        const std::vector<Label> lines = wrap_lines(canvas, text, size, status.w);
        f32 y = lines.size() > 1 ? status.y : status.centre_y() - 3.5f * size;
        for (usize i = 0; i < lines.size(); ++i) {
            if (i > 0 && i + 1 < lines.size()) continue;
            draw_label_centered(canvas, clip_text(canvas, lines[i], size, status.w, Keep::End), status.centre_x(), y,
                                size, colour, palette::SHADOW);
            y += 10 * size;
        }
    }

    void write_status(const StatusLine& line) {
        write_status(line.text, line.failed ? palette::DANGER : palette::GOOD);
    }

    // A line in a box at the top, of which the end is kept.
    void write_field(const Text& text, const Rgba& colour) {
        const Rect field = take_top(room, 17 * px, gap);
        canvas.fill(field, FIELD);
        canvas.fill({field.x, field.bottom() - px, field.w, px}, palette::FRAME);
        const f32 width = field.w - 12 * px, size = max(canvas.fitting_px(text, px, width - 1), 0.75f * px);
        draw_text(canvas, clip_text(canvas, text, size, width, Keep::End), field.x + 6 * px,
                  field.centre_y() - 3.5f * size, size, colour);
    }

    Canvas& canvas;
    const Page page;
    Rect room;
    const f32 gap, px;
    const Rect buttons, status;
};

// Gives the room beside the square at the card's left end.
Rect draw_card(Listing& list, const Rect& card, const Rgba& colour) {
    list.canvas.fill(card, {0.004f, 0.014f, 0.028f, 0.8f});
    draw_panel(list.canvas, card, colour, list.page.glow);
    return {card.x + 1.05f * card.h, card.y, card.w - 1.25f * card.h, card.h};
}

// A reserved slot takes no press: whatever was saved there would soon be written over.
void draw_slot(Listing& list, const Rect& card, u8 index, const SlotCard& slot, bool reserved) {
    struct Look {
        Rgba frame, number, name;
    };
    constexpr Rgba FAINT = faded(palette::FRAME, 0.45f);
    constexpr Look SAVE{palette::ACCENT, palette::ACCENT, palette::TEXT}, RESERVED{FAINT, palette::HINT, palette::HINT},
        EMPTY{FAINT, palette::HINT, faded(palette::HINT, 0.6f)},
        UNREADABLE{palette::LEAVE, palette::HINT, palette::CAUTION};
    const Look& look = reserved                               ? RESERVED
                       : slot.content == SlotCard::Save       ? SAVE
                       : slot.content == SlotCard::Unreadable ? UNREADABLE
                                                              : EMPTY;
    const std::string_view name = slot.content == SlotCard::Save         ? std::string_view(slot.name)
                                  : slot.content == SlotCard::Unreadable ? "ФАЙЛ НЕ ЧИТАЕТСЯ"
                                                                         : "ПУСТОЙ СЛОТ";
    const std::string_view details = reserved ? "АВТОСОХРАНЕНИЕ" : std::string_view(slot.details);

    Canvas& canvas = list.canvas;
    const Rect room = draw_card(list, card, look.frame);
    const f32 number_px = max(std::round(card.h / 20), 1.0f), middle = card.centre_y();
    draw_label_centered(canvas, std::to_string(index + 1), card.x + 0.55f * card.h, middle - 3.5f * number_px,
                        number_px, look.number, palette::SHADOW);
    // The longest name that can be typed fits.
    const f32 px = max(min(list.px, room.w / (6 * 29)), 1.0f);
    const f32 name_px = max(canvas.fitting_px(name, px, room.w), 0.8f * px);
    const f32 name_top = middle - (details.empty() ? 3.5f : 9.0f) * px;
    draw_text(canvas, clip_text(canvas, name, name_px, room.w + 1), room.x, name_top, name_px, look.name);
    draw_text_fit(canvas, details, room.x, middle + 2 * px, room.w, px, palette::HINT);
    if (!reserved) canvas.add_button(card, {SaveLoadSlot, index});
}

void draw_entry(Listing& list, const Rect& card, u8 index, const savegame::BrowseEntry& entry, bool is_start_place) {
    Canvas& canvas = list.canvas;
    const Rect room = draw_card(list, card, entry.is_dir ? palette::FRAME : palette::GOOD);
    const Rect icon = Rect{card.x + 0.05f * card.h, card.y, card.h, card.h}.inset(0.28f * card.h);
    if (entry.is_dir) {
        canvas.fill({icon.x, icon.y + 0.05f * icon.h, 0.45f * icon.w, 0.2f * icon.h}, palette::CAUTION);
        canvas.fill({icon.x, icon.y + 0.25f * icon.h, icon.w, 0.7f * icon.h}, palette::CAUTION);
    } else {
        draw_border(canvas, icon, max(std::round(0.12f * icon.w), 1.0f), palette::GOOD);
        canvas.fill({icon.x + 0.28f * icon.w, icon.y, 0.44f * icon.w, 0.42f * icon.h}, palette::GOOD);
    }
    draw_text(canvas, clip_text(canvas, is_start_place ? entry.name : verbatim(entry.name), list.px, room.w), room.x,
              room.centre_y() - 3.5f * list.px, list.px, palette::TEXT);
    canvas.add_button(card, {BrowseItem, index});
}

f32 glow_at(f32 time_s) { return 0.85f + 0.15f * std::sin(2.2f * time_s); }

} // namespace

void draw(Canvas& canvas, const SlotsView& view) {
    constexpr Choice BUTTONS[] = {{"ЭКСПОРТ", SaveExportAll},
                                  {"ИМПОРТ ФАЙЛ", SaveImportBrowse},
                                  {"ПО ССЫЛКЕ", SaveImportUrl},
                                  {"НАЗАД", SaveLoadBack, LEAVING}};
    const bool saving = view.mode == SaveLoadMode::Save;
    Listing list(canvas, saving ? "СОХРАНИТЬ ИГРУ" : "ЗАГРУЗИТЬ ИГРУ", view.time_s);
    if (saving && view.typed_name.empty())
        list.write_field("ИМЯ: <АВТО — ДАТА И ВРЕМЯ>  (ПК: НАБЕРИ С КЛАВИАТУРЫ)", palette::TEXT);
    else if (saving)
        list.write_field("ИМЯ: " + verbatim(std::string(view.typed_name) + "_"), TYPED);
    for (u8 i = 0; i < view.slots.size(); ++i)
        draw_slot(list, list.card(i, view.slots.size()), i, view.slots[i], saving && i == savegame::AUTOSAVE_SLOT);
    if (view.status.text.empty())
        list.write_status(view.folder_line, view.folder_warning ? palette::CAUTION : palette::HINT);
    else
        list.write_status(view.status);
    draw_choices(canvas, list.buttons, BUTTONS, list.gap, list.page.glow);
}

void draw(Canvas& canvas, const BrowserView& view) {
    Listing list(canvas, "ИМПОРТ СОХРАНЕНИЯ", view.time_s);
    const usize pages = browser_pages(view.entries.size()), first = view.page * BROWSER_PAGE;
    constexpr Choice PREVIOUS{"<", {BrowseItem, PREVIOUS_PAGE_ITEM}, PRIMARY},
        NEXT{">", {BrowseItem, NEXT_PAGE_ITEM}, PRIMARY};
    // UP keeps its place from folder to folder, since it may be pressed again and again.
    const Choice buttons[] = {{"ВВЕРХ", BrowseUp},
                              pages > 1 ? PREVIOUS : NO_CHOICE,
                              pages > 1 ? NEXT : NO_CHOICE,
                              {"ОТМЕНА", BrowseCancel, LEAVING}};
    const std::string page_count = pages > 1 ? fmt::format("  ({}/{})", view.page + 1, pages) : "";
    list.write_field(view.folder.empty() ? "ГДЕ ИСКАТЬ?" : verbatim(std::string(view.folder) + page_count), TYPED);
    for (u8 i = 0; i < BROWSER_PAGE && first + i < view.entries.size(); ++i)
        draw_entry(list, list.card(i, BROWSER_PAGE), i, view.entries[first + i], view.folder.empty());
    if (view.entries.empty())
        draw_label_centered(canvas, "ЗДЕСЬ НЕТ НИ ПАПОК, НИ СОХРАНЕНИЙ", list.room.centre_x(), list.room.centre_y(),
                            list.px, palette::CAUTION, palette::SHADOW);
    if (view.status.text.empty())
        list.write_status(BROWSER_HINT, palette::HINT);
    else
        list.write_status(view.status);
    draw_choices(canvas, list.buttons, buttons, list.gap, list.page.glow);
}

void draw(Canvas& canvas, const UrlImportView& view) {
    constexpr Rgba LABEL{0.92f, 0.98f, 1, 1};
    constexpr Choice BUTTONS[] = {{"ЗАГРУЗИТЬ", UrlConfirm, {{0.45f, 1, 0.62f, 1}, LABEL}},
                                  {"ВСТАВИТЬ", UrlPaste, {{0.72f, 0.55f, 1, 1}, LABEL}},
                                  {"НАЗАД", BrowseCancel, {palette::ACCENT, LABEL}}};
    constexpr u32 FEWEST_SHOWN = 8;
    const f32 w = canvas.width, h = canvas.height, m = canvas.shorter_side, margin = 0.045f * h;
    const f32 widest = w - 2 * margin - 0.04f * m;
    const auto write = [&](const Text& text, f32 y, f32 px, const Rgba& colour) {
        draw_label_centered(canvas, text, w / 2, y, canvas.fitting_px(text, px, widest), colour, palette::SHADOW);
    };
    canvas.clear();
    draw_frame(canvas, Rect{0, 0, w, h}.inset(margin), 0.06f * m, max(0.004f * m, 2.0f), palette::ACCENT);
    write("СОХРАНЕНИЕ ПО ССЫЛКЕ", margin + 0.02f * m, max(0.055f * m / 7, 2.0f) * canvas.capped_scale, palette::ACCENT);

    const f32 field_width = min(1.2f * m, widest);
    const Rect field{(w - field_width) / 2, 0.34f * h, field_width, 0.075f * m};
    canvas.fill(field, FIELD);
    draw_border(canvas, field, max(0.05f * field.h, 2.0f), palette::ACCENT);
    const f32 px = max(0.34f * field.h / 7, 1.2f);
    const std::string typed = std::string(view.address.empty() ? "HTTPS://…/SAVE.SAV" : view.address) + "_";
    std::string_view shown = typed;
    for (u32 n = count_characters(shown); n > FEWEST_SHOWN && Label{{}, n}.width(px) > field.w - 0.8f * field.h; --n)
        take_character(shown);
    draw_text(canvas, verbatim(shown), field.x + 0.4f * field.h, field.centre_y() - 3.5f * px, px,
              view.address.empty() ? palette::HINT : TYPED);

    const f32 hint_px = max(0.022f * m / 7, 1.15f), hint_y = field.bottom() + 0.02f * m;
    write("НА ТЕЛЕФОНЕ: СКАЧАЙ ФАЙЛ БРАУЗЕРОМ И ОТКРОЙ ЧЕРЕЗ ИМПОРТ ФАЙЛ", hint_y, hint_px, {0.7f, 0.85f, 0.95f, 1});
    write(view.status, hint_y + 10 * hint_px, hint_px, {0.8f, 0.95f, 0.9f, 1});

    const f32 row_width = min(1.1f * m, widest);
    const Rect row{(w - row_width) / 2, h - margin - 0.058f * m, row_width, 0.05f * m};
    draw_choices(canvas, row, BUTTONS, 0.012f * m, glow_at(view.time_s));
}

void draw(Canvas& canvas, const StoragePromptView& view) {
    struct Line {
        std::string_view text;
        Rgba colour{0.86f, 0.94f, 1, 1};
    };
    constexpr Line LINES[] = {{"ИГРА МОЖЕТ СОХРАНЯТЬ ПАРТИИ В ОБЫЧНУЮ ПАПКУ"},
                              {"ТЕЛЕФОНА VANTREL. ТОГДА ВЫ ВИДИТЕ СВОИ ПАРТИИ"},
                              {"В ФАЙЛАХ: ИХ МОЖНО СКОПИРОВАТЬ НА ДРУГОЙ"},
                              {"ТЕЛЕФОН И НЕ ПОТЕРЯТЬ ПРИ ПЕРЕУСТАНОВКЕ ИГРЫ."},
                              {"ДЛЯ ЭТОГО ТЕЛЕФОН СПРОСИТ ДОСТУП К ФАЙЛАМ.", {1, 0.88f, 0.62f, 1}},
                              {"ОТКАЖЕТЕ - ИГРА БУДЕТ ХРАНИТЬ ПАРТИИ ВНУТРИ СЕБЯ.", {0.72f, 0.8f, 0.9f, 1}}};
    constexpr Rgba LABEL{0.95f, 1, 1, 1};
    constexpr Choice ANSWERS[] = {{"РАЗРЕШИТЬ", FilesAllowYes, {{0.35f, 0.95f, 0.62f, 1}, LABEL}},
                                  {"НЕ НАДО", FilesAllowNo, {palette::FRAME, LABEL}}};
    const f32 w = canvas.width, h = canvas.height, m = canvas.shorter_side, scale = canvas.capped_scale;
    const f32 margin = 0.045f * h, glow = glow_at(view.time_s);
    canvas.clear();
    draw_frame(canvas, Rect{0, 0, w, h}.inset(margin), 0.07f * h, max(0.006f * h, 2.0f), palette::FRAME);

    const f32 block = min(min(0.66f * w, 1.15f * m), w - 2 * margin - 0.12f * m);
    const f32 px = min(scale, 1.05f) * max(block / (6 * f32(count_characters(LINES[5].text)) - 1), 1.5f);
    const Label title = canvas.label("ГДЕ ХРАНИТЬ СОХРАНЕНИЯ?");
    const f32 title_px = max(min(2 * px, scale * m / 110), 2.5f), title_y = 0.13f * h;
    const f32 backing = title.width(title_px) + 5 * title_px;
    canvas.fill({(w - backing) / 2, title_y - title_px, backing, 9 * title_px}, {0.01f, 0.05f, 0.09f, 0.55f});
    draw_label_centered(canvas, title, w / 2, title_y, title_px, palette::ACCENT, palette::SHADOW);
    const f32 widest = w - 2 * margin - 0.06f * m,
              underlined = min(1.06f * canvas.text_width(LINES[3].text, px), widest);
    const Rect underline{(w - underlined) / 2, title_y + 9 * title_px, underlined, max(0.004f * h, 2.0f)};
    canvas.fill(underline, faded(palette::ACCENT, glow));

    const f32 gap = 0.04f * m, height = max(0.13f * m * scale, 38.0f);
    const f32 width = min(max(underlined, 6 * height + gap), widest);
    const Rect answers{(w - width) / 2, h - margin - 0.05f * m - height, width, height};
    f32 y = underline.bottom() + 0.35f * max(0.0f, answers.y - 0.05f * m - underline.bottom() - 60 * px);
    for (const Line& line : LINES) {
        draw_label_centered(canvas, line.text, w / 2, y, px, line.colour, palette::SHADOW);
        y += 10 * px;
    }
    draw_choices(canvas, answers, ANSWERS, gap, glow);
}

} // namespace vantrel::menu
