#include "ui/hud/game_overlay.h"

#include "base/scalar.h"
#include "ui/banners.h"
#include "ui/hud/icons.h"
#include "ui/hud/style.h"

#include <fmt/core.h>

namespace vantrel::menu {
namespace {

using namespace palette;

constexpr Rgba BUILD{1, 0.72f, 0.25f, 1}, CAPTION{0.3f, 0.43f, 0.56f, 1}, OUTLINE{0, 0.008f, 0.016f, 0.75f};

// The tables' English names are too long for a card or a flag.
std::string_view short_name(const Canvas& canvas, const BuildingSpec& spec) {
    constexpr auto ENGLISH = row_per_kind<std::string_view>(
        {"HQ", "REACTOR", "MINING", "WORKSHOP", "FACTORY", "WAREHOUSE", "PAD", "FUEL", "CO2", "H2O→H2", "CH4"});
    return canvas.english ? ENGLISH[index_of(spec.kind)] : spec.tag;
}

// Marks on the ground

// Four arcs of small squares, which a dark rim sets off from the sand.
void draw_ring(Canvas& canvas, const SelectionRing& ring) {
    constexpr f32 ARC = 1.15f; // radians
    const f32 dot = max(std::round(canvas.shorter_side / 300), 2.0f), radius = min(ring.radius, canvas.width);
    const f32 steps = min(std::ceil(ARC * radius / dot * 1.4f), 160.0f);
    for (const bool rim : {true, false}) {
        const f32 side = rim ? dot + 2 : dot;
        for (f32 step = 0; step <= steps; ++step) {
            const f32 angle = radians(45.0f) + ARC * (step / steps - 0.5f);
            const f32 dx = std::round(radius * std::cos(angle)), dy = std::round(radius * std::sin(angle));
            for (const Vec2 to : {Vec2{dx, dy}, Vec2{-dx, dy}, Vec2{dx, -dy}, Vec2{-dx, -dy}})
                canvas.fill(snapped({ring.centre.x + to.x - side / 2, ring.centre.y + to.y - side / 2, side, side}),
                            rim ? faded(OUTLINE, 0.5f) : deep(ring.colour));
        }
    }
}

void draw_power_warning(Canvas& canvas, Vec2 place, f32 time_s) {
    const f32 side = max(24.0f, 0.05f * canvas.height), px = crisp(side / 13);
    const Rect badge = snapped({place.x - side / 2, place.y - side / 2, side, side});
    canvas.fill(badge, {0.09f, 0.005f, 0.005f, 0.85f});
    draw_border(canvas, badge, 2, faded(SHORT, 0.65f + 0.35f * std::sin(5 * time_s)));
    draw_pictogram(canvas, place.x - 4.5f * px, place.y - 4.5f * px, 9 * px, Pictogram::Energy);
}

// A little flag whose tip touches what stands so high at the place.
void draw_flag(Canvas& canvas, Vec2 place, f32 above, const Text& text, const Rgba& colour, bool hostile = false) {
    const f32 px = crisp(top_bar_height(canvas) / 30), tip = std::round(4 * px);
    const Label label = canvas.label(text);
    const f32 width = label.width(px) + 8 * px, height = 13 * px;
    const Rect flag = snapped({place.x - width / 2, place.y - above - 2 * tip - height, width, height});
    canvas.batch.layout.flags.push_back({{flag.x, flag.y, flag.right(), flag.bottom() + tip, {}}, place, hostile});
    canvas.fill(flag, PLATE);
    draw_border(canvas, flag, 1, deep(colour));
    for (f32 line = 0; line < tip; ++line)
        canvas.fill({std::round(place.x) - tip + line, flag.bottom() + line, 2 * (tip - line), 1}, deep(colour));
    draw_text(canvas, label, flag.x + 4 * px, flag.y + 3 * px, px, colour);
}

std::string clock_text(u32 seconds) {
    if (seconds < 3600) return fmt::format("{}:{:02}", seconds / 60, seconds % 60);
    return fmt::format("{}:{:02}:{:02}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

void draw_marks(Canvas& canvas, const GroundMarks& marks, f32 time_s) {
    if (marks.ring) draw_ring(canvas, *marks.ring);
    for (const Vec2 place : marks.unpowered) draw_power_warning(canvas, place, time_s);
    for (const HqMarker& hq : marks.headquarters)
        draw_flag(canvas, hq.place, hq.height,
                  hq.is_robot ? "ВАНТРЕЛА" : short_name(canvas, objects::BUILDING_SPECS[0]), hq.own ? OWN : ENEMY,
                  !hq.own);
    for (const RouteLabel& route : marks.routes) draw_flag(canvas, route.place, 0, clock_text(route.seconds), WORKING);
}

// Buttons

enum class Look : u8 { Dimmed, Plain, Lit };

Look look_of(bool usable, bool lit = false) { return !usable ? Look::Dimmed : lit ? Look::Lit : Look::Plain; }

// Gives the colour for what stands on the key.
Rgba draw_key(Canvas& canvas, const Rect& rect, Look look, const Rgba& colour) {
    if (look == Look::Dimmed) {
        draw_plate(canvas, rect, faded(FRAME, 0.2f), faded(FRAME, 0.2f));
        return faded(HINT, 0.22f);
    }
    const bool lit = look == Look::Lit;
    draw_plate(canvas, rect, faded(colour, lit ? 1 : 0.3f), faded(colour, lit ? 1 : 0.7f));
    if (lit) canvas.fill(rect, faded(deep(colour), 0.09f));
    return lit ? Rgba{1, 1, 1, 1} : colour;
}

void draw_icon_key(Canvas& canvas, const Rect& rect, Icon icon, UiButton button, Look look) {
    draw_icon(canvas, rect.inset(0.2f * rect.h), icon, draw_key(canvas, rect, look, ACCENT));
    canvas.add_button(rect, button);
}

void draw_centred(Canvas& canvas, const Text& text, const Rect& box, f32 top, f32 px, const Rgba& colour) {
    const Label label = canvas.label(text);
    const f32 size = canvas.fitting_px(label, px, 0.9f * box.w);
    draw_text(canvas, label, box.centre_x() - label.width(size) / 2, top + 3.5f * (px - size), size, colour);
}

// The top bar

struct Reading {
    Text caption;
    Pictogram icon;
    Rgba colour;
    f32 share; // of the plate's width
    std::string value;
    std::string trend = {};
};

void draw_summary(Canvas& canvas, const Rect& plate, const SideSummary& side, const Rgba& colour) {
    const bool deficit = side.power_balance <= -1;
    const bool is_surplus = std::abs(side.energy - side.power_balance) < 1; // then one figure says it all
    const Reading readings[] = {
        {side.name, Pictogram::Robot, colour, 0.25f, short_amount(f32(side.robots))},
        {"МЕТАЛЛ", Pictogram::Metal, METAL, 0.165f, short_amount(side.metal)},
        {"РЕГОЛИТ", Pictogram::Regolith, REGOLITH, 0.165f, short_amount(side.regolith)},
        {"ВОДА", Pictogram::Fluid, WATER, 0.16f, short_amount(side.water)},
        {"ЭНЕРГИЯ", Pictogram::Energy, ENERGY, 0.26f, short_amount(side.energy),
         is_surplus ? "" : (deficit ? "-" : "+") + short_amount(std::abs(side.power_balance))},
    };
    draw_plate(canvas, plate, faded(colour, 0.35f), colour);

    // The caption stands over the pictogram and the figure; the narrowest cell settles their sizes.
    const f32 px = crisp(min(plate.h / 21.5f, 0.16f * plate.w / 37)),
              small = crisp(min(0.75f * px, 0.165f * plate.w / 55));
    const f32 top = plate.centre_y() - (7 * small + 11 * px) / 2, line = top + 7 * small + 2 * px;
    const f32 padding = min(5 * px, 0.015f * plate.w);
    for (f32 left = plate.x; const Reading& reading : readings) {
        const bool first = &reading == readings;
        const f32 width = reading.share * plate.w, x = left + padding + (first ? px : 0);
        if (!first) canvas.fill(snapped({left, top, 1, plate.bottom() - top - (top - plate.y)}), faded(colour, 0.16f));
        const f32 room = left + width - x - 2, caption_px = crisp(canvas.fitting_px(reading.caption, small, room));
        draw_text(canvas, clip_text(canvas, reading.caption, caption_px, room), x, top, caption_px,
                  first ? colour : CAPTION);
        draw_pictogram(canvas, x, line, 9 * px, reading.icon);
        const Label value = canvas.label(reading.value);
        draw_text(canvas, value, x + 11 * px, line + 2 * px, px, first ? TEXT : reading.colour);
        if (!reading.trend.empty())
            draw_text(canvas, reading.trend, x + 14 * px + value.width(px), line + 9 * px - 7 * small, small,
                      deficit ? SHORT : WORKING);
        left += width;
    }
}

// Small news hang under the bar, from its right end leftwards.
void draw_chip(Canvas& canvas, f32& right, const std::string& text, const Rgba& colour) {
    const f32 bar = top_bar_height(canvas), px = crisp(bar / 30), height = 0.42f * bar;
    const f32 width = canvas.text_width(text, px) + 10 * px;
    const Rect chip = snapped({right - width, edge_margin(canvas) + 1.05f * bar, width, height});
    canvas.fill(chip, PLATE);
    draw_text(canvas, text, chip.x + 5 * px, chip.centre_y() - 3.5f * px, px, colour);
    right = chip.x - 2 * px;
}

void draw_top_bar(Canvas& canvas, const GameOverlayView& view) {
    const f32 edge = edge_margin(canvas), height = top_bar_height(canvas), gap = 0.7f * edge;
    const Rect menu{canvas.width - edge - height, edge, height, height};
    const f32 width = min((menu.x - edge - 2 * gap) / 2, 12.5f * height);
    draw_summary(canvas, snapped({edge, edge, width, height}), view.own, OWN);
    draw_summary(canvas, snapped({menu.x - gap - width, edge, width, height}), view.other, ENEMY);
    draw_icon_key(canvas, snapped(menu), Icon::Menu, UiButton::MenuOpen, Look::Plain);

    f32 right = menu.right();
    if (view.ping_ms) draw_chip(canvas, right, fmt::format("ПИНГ {} МС", *view.ping_ms), HINT);
    if (view.wave_in_s) draw_chip(canvas, right, fmt::format("ВОЛНА ЧЕРЕЗ {:.0f}С", *view.wave_in_s), ENEMY);
}

// The toggles

constexpr usize TOGGLE_COUNT = 6;

Rect first_toggle(const Canvas& canvas) {
    const f32 edge = edge_margin(canvas), top = 2 * edge + top_bar_height(canvas);
    const f32 pitch = (build_panel_size(canvas).top - 2 * edge - top) / TOGGLE_COUNT;
    const f32 height = max(min(0.68f * finger_size(canvas), pitch - 0.6f * edge), 12.0f);
    return {edge, top, max(0.74f * finger_size(canvas), 48.0f), height};
}

void draw_toggles(Canvas& canvas, const GameOverlayView& view) {
    struct Toggle {
        UiButton button;
        Icon icon;
        std::string_view caption;
        Look look;
    };
    const bool following = view.follow == Follow::On;
    const Toggle toggles[TOGGLE_COUNT] = {
        {UiButton::HudToggle, Icon::Chart, "ДАННЫЕ", look_of(true, view.hud_open)},
        {UiButton::StatusBubblesToggle, Icon::Bubble, "СТАТУСЫ", look_of(true, view.bubbles)},
        {UiButton::BuildingBarsToggle, Icon::Bars, "ШКАЛЫ", look_of(true, view.bars)},
        {UiButton::FollowToggle, Icon::Target, "СЛЕДИТЬ",
         look_of(following || (view.follow == Follow::Off && view.robot_selected), following)},
        {UiButton::FirstPersonToggle, Icon::Eye, "ВЕСТИ", look_of(view.can_drive)},
        {UiButton::ClearSelect, Icon::Cross, "СНЯТЬ", look_of(view.anything_selected)},
    };
    const f32 edge = edge_margin(canvas);
    for (Rect place = first_toggle(canvas); const Toggle& toggle : toggles) {
        if (toggle.button == UiButton::FirstPersonToggle && view.in_match) continue;
        if (toggle.button == UiButton::FollowToggle) place.y += edge; // from here on they concern the selection
        const Rect key = snapped(place);
        const Rgba colour = draw_key(canvas, key, toggle.look, ACCENT);
        const f32 px = crisp(key.w / 47), caption_y = key.bottom() - 0.13f * key.h - 7 * px;
        const Rect above{key.x, key.y, key.w, caption_y - key.y};
        draw_icon(canvas, above.inset(0.13f * key.h), toggle.icon, colour);
        draw_centred(canvas, toggle.caption, key, caption_y, px, colour);
        canvas.add_button(key, toggle.button);
        place.y += place.h + 0.6f * edge;
    }
}

// The build panel

Rect card_rect(const Canvas& canvas, usize place) {
    const BuildPanelSize size = build_panel_size(canvas);
    return snapped({edge_margin(canvas) + f32(place / 2) * (size.card_width + size.gap),
                    size.top + f32(place % 2) * (size.card_height + size.gap), size.card_width, size.card_height});
}

// Gives the room for the picture.
Rect draw_card_name(Canvas& canvas, const Rect& card, std::string_view name, const Rgba& colour) {
    const f32 px = crisp(card.w / 46), top = card.y + 0.09f * card.h;
    draw_centred(canvas, name, card, top, px, colour);
    return {card.x, top + 7 * px + 0.04f * card.h, card.w, 0.43f * card.h};
}

void draw_price(Canvas& canvas, const Rect& card, const BuildingSpec& price, const SideSummary& stock) {
    struct Part {
        Pictogram icon;
        f32 needed, held;
    };
    const Part parts[] = {{Pictogram::Metal, price.metal, stock.metal},
                          {Pictogram::Regolith, price.regolith, stock.regolith}};
    const f32 px = crisp(card.w / 60), y = card.bottom() - 0.09f * card.h - 7 * px, icon = card.w > 60 ? 9 * px : 6;
    const auto width_of = [&](const Part& part) {
        return part.needed > 0 ? icon + 4 * px + canvas.text_width(short_amount(part.needed), px) : 0;
    };
    f32 x = card.centre_x() - (width_of(parts[0]) + width_of(parts[1]) - 3 * px) / 2;
    for (const Part& part : parts) {
        if (part.needed <= 0) continue;
        const bool lacking = part.needed > part.held;
        if (lacking) canvas.fill(snapped({x - px, y - 2 * px, width_of(part) - px, 11 * px}), {0.4f, 0.012f, 0.01f, 1});
        draw_pictogram(canvas, x, y + 7 * px - icon, icon, part.icon);
        draw_text(canvas, short_amount(part.needed), x + icon + px, y, px, lacking ? Rgba{1, 0.75f, 0.7f, 1} : TEXT);
        x += width_of(part);
    }
}

void draw_cards(Canvas& canvas, const GameOverlayView& view) {
    for (const BuildingSpec& spec : view.specs) {
        if (view.in_match && !can_be_ordered(spec.kind)) continue;
        const usize place = index_of(spec.kind);
        const Rect card = card_rect(canvas, place);
        const bool affordable = spec.metal <= view.own.metal && spec.regolith <= view.own.regolith;
        const bool chosen = view.placing == spec.kind;
        draw_key(canvas, card, look_of(affordable || chosen, chosen), chosen ? BUILD : ACCENT);
        const Rect picture =
            draw_card_name(canvas, card, short_name(canvas, spec), affordable ? TEXT : faded(HINT, 0.45f));
        draw_building_icon(canvas, picture, spec.kind, affordable ? 1 : 0.2f);
        draw_price(canvas, card, spec, view.own);
        canvas.add_button(card, UiButton::Code(UiButton::BuildMainBase + place));
    }
    if (view.in_match) return;
    const Rect card = card_rect(canvas, BUILDING_KIND_COUNT);
    const Rgba colour = draw_key(canvas, card, look_of(view.can_demolish), DANGER);
    Rect picture = draw_card_name(canvas, card, "СНЕСТИ", colour);
    picture.y += 0.1f * card.h;
    draw_icon(canvas, picture, Icon::Cross, colour);
    canvas.add_button(card, UiButton::Demolish);
}

// In the middle of the lower edge, or as near to it as the cards allow: it does not move when they open.
Rect build_toggle_rect(const Canvas& canvas) {
    const Rect last = card_rect(canvas, BUILDING_KIND_COUNT);
    const f32 edge = edge_margin(canvas), left = last.right() + edge, height = 0.68f * finger_size(canvas);
    const f32 width = max(min(3.1f * height, canvas.width - edge - left), 1.0f);
    return snapped({max((canvas.width - width) / 2, left), last.bottom() - height, width, height});
}

void draw_build_toggle(Canvas& canvas, const Rect& key, const GameOverlayView& view) {
    const Rgba colour = draw_key(canvas, key, look_of(view.commands, view.build_panel_open), BUILD);
    const Label label = canvas.label("СТРОИТЬ");
    const f32 px = crisp(min(key.h / 19, key.w / 62)), left = key.centre_x() - (label.width(px) + 13 * px) / 2;
    draw_icon(canvas, {left, key.y, 9 * px, key.h}, Icon::Hammer, colour);
    draw_text(canvas, label, left + 13 * px, key.centre_y() - 3.5f * px, px, colour);
    canvas.add_button(key, UiButton::BuildPanelToggle);
}

void draw_spawn_key(Canvas& canvas, const GameOverlayView& view) {
    const Rect block = hud_block_rect(canvas);
    const f32 height = top_bar_height(canvas), px = crisp(height / 23);
    const Rect key = snapped({block.right() - 2 * height, block.bottom() + edge_margin(canvas), 2 * height, height});
    draw_centred(canvas, "+1000", key, key.centre_y() - 3.5f * px, px,
                 draw_key(canvas, key, look_of(view.commands), WORKING));
    canvas.add_button(key, UiButton::DebugSpawn);
}

} // namespace

std::string short_amount(f32 amount) {
    const u32 whole = min(saturate_cast<u32>(amount), 999'999'999u);
    if (whole < 10'000) return std::to_string(whole);
    return whole < 1'000'000 ? std::to_string(whole / 1000) + "K" : std::to_string(whole / 1'000'000) + "M";
}

Rect hud_block_rect(const Canvas& canvas) {
    const Rect toggle = first_toggle(canvas);
    const f32 edge = edge_margin(canvas), left = toggle.right() + edge, bar = top_bar_height(canvas);
    return snapped({left, toggle.y, min(info_panel_room(canvas).x - edge - left, 17.5f * bar), 3 * bar});
}

void draw_game_overlay(Canvas& canvas, const GameOverlayView& view) {
    draw_marks(canvas, view.marks, view.time_s);
    draw_top_bar(canvas, view);
    draw_toggles(canvas, view);
    if (view.hud_open && !view.in_match) draw_spawn_key(canvas, view);

    const Rect build_toggle = build_toggle_rect(canvas);
    draw_build_toggle(canvas, build_toggle, view);
    if (view.build_panel_open) draw_cards(canvas, view);

    if (!view.panel) return;
    const f32 edge = edge_margin(canvas), card_left = info_panel_room(canvas).x;
    std::optional<f32> floor_y;
    if (build_toggle.right() > card_left) floor_y = build_toggle.y - edge;
    if (view.build_panel_open && card_rect(canvas, BUILDING_KIND_COUNT).right() > card_left)
        floor_y = build_panel_size(canvas).top - edge;
    draw_info_panel(canvas, *view.panel, floor_y);
}

} // namespace vantrel::menu
