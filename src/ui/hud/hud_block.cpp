#include "ui/hud/hud_block.h"

#include "simulation/snapshot/snapshot.h"
#include "ui/hud/game_overlay.h"
#include "ui/hud/style.h"

#include <fmt/core.h>

namespace vantrel::menu {
namespace {

constexpr f32 LINE_PITCH = 10, LONGEST_LINE = 6 * 64; // in text pixels

std::string selected_robot_line(const SimSnapshot& snapshot) {
    constexpr std::string_view STATES[] = {"СТОИТ", "ИДЕТ", "БОЙ", "МЕРТВ"};
    if (!snapshot.selected) return {};
    const SelectedSummary& robot = *snapshot.selected;
    const std::string line =
        fmt::format("ЮНИТ {} {} ПРИКАЗ {}", robot.index.value, STATES[usize(robot.state)], robot.group);
    return robot.goal_distance_m ? line + fmt::format(" ЦЕЛЬ {:.1f}М", *robot.goal_distance_m) : line;
}

} // namespace

void draw_debug_stats(Canvas& canvas, const SimSnapshot& s) {
    const TickTiming& time = s.tick_timing;
    const TickCounters& work = s.tick_counters;
    const std::string lines[] = {
        fmt::format("ТИК {}  СИМ {:.0f} ТИК/С  ШАГ {:.1f} МАКС {:.1f} СНИМ {:.1f} МС", s.tick, time.ticks_per_second,
                    time.tick_ms, time.tick_ms_peak, time.snapshot_ms),
        fmt::format("РОЛИ {:.1f} ЯКОРЬ {:.1f} ДВИЖ {:.1f} РАЗД {:.1f} ИИ {:.1f} ПРОЧ {:.1f} МС", time.phase_ms[0],
                    time.phase_ms[1], time.phase_ms[2], time.phase_ms[3], time.ai_ms, time.rest_ms),
        fmt::format("МАРШ {} ЛОС {}/{}К АВОЙД {}К КЛАМП {}К СОСЕД {}К СВОП {} НАЗАД {}", work.moving_units,
                    work.route_checks, work.route_obstacle_tests / 1000, work.steer_obstacle_tests / 1000,
                    work.pushout_obstacle_tests / 1000, work.separation_neighbours / 1000, work.swap_count,
                    work.queue_wait_ticks),
        fmt::format("ЮНИТОВ {}:{}  ВЫДЕЛЕНО {}", s.alive[0], s.alive[1], s.selected_count),
        fmt::format("ДОБЫЧА {}  ЦЕХ {}  ОЧЕРЕДЬ {}:{}", s.gathering_count, s.workshop_staff_count, s.spawn_queue[0],
                    s.spawn_queue[1]),
        selected_robot_line(s)};

    const Rect block = hud_block_rect(canvas), inner = block.inset(0.08f * block.h);
    const f32 pitch = inner.h / std::size(lines), px = crisp(min(pitch / LINE_PITCH, inner.w / LONGEST_LINE));
    draw_plate(canvas, block, faded(palette::ACCENT, 0.3f), faded(palette::ACCENT, 0.7f));
    for (usize i = 0; i < std::size(lines); ++i)
        draw_text(canvas, clip_text(canvas, lines[i], px, inner.w), inner.x,
                  inner.y + (f32(i) + 0.5f) * pitch - 3.5f * px, px, i < 3 ? palette::HINT : palette::TEXT);
}

void draw(Canvas& canvas, const HudOverlay& digits) {
    const f64 altitude = digits.altitude_m;
    const std::pair<std::string_view, std::string> rows[] = {
        {"ФПС", fmt::format("{:.0f} / {:.0f}", digits.rate_now, digits.rate_average)},
        {"ВЫСОТА", altitude < 10'000 ? fmt::format("{:.0f} М", altitude) : fmt::format("{:.0f} КМ", altitude / 1000)},
        {"ДОЛГОТА", fmt::format("{:.4f}°", digits.longitude_deg)},
        {"ШИРОТА", fmt::format("{:.4f}°", digits.latitude_deg)}};

    const Rect block = hud_block_rect(canvas);
    const f32 room = block.w - 2 * top_bar_height(canvas) - edge_margin(canvas); // beside the "+1000" key
    const f32 px = crisp(min(block.h / 70, room / 136)), padding = 6 * px;
    const Rect plate = snapped({block.x, block.bottom() + edge_margin(canvas), 124 * px + 2 * padding,
                                (std::size(rows) * LINE_PITCH - 3) * px + 2 * padding});
    draw_plate(canvas, plate, faded(palette::ACCENT, 0.3f), faded(palette::ACCENT, 0.7f));
    for (f32 y = plate.y + padding; const auto& [caption, value] : rows) {
        draw_text(canvas, caption, plate.x + padding, y, px, palette::HINT);
        draw_text(canvas, value, plate.right() - padding - canvas.text_width(value, px), y, px, palette::TEXT);
        y += LINE_PITCH * px;
    }
}

} // namespace vantrel::menu
