#include "app/screenshot.h"

#include "app/app.h"
#include "app/commands/queries.h"
#include "app/display.h"
#include "app/frame/picture.h"
#include "app/picture_file.h"
#include "app/world/world.h"
#include "base/data_folder.h"
#include "base/files.h"
#include "base/log.h"

#include <chrono>

namespace vantrel {
namespace {

i64 unix_ms() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

std::filesystem::path path_of(const ScreenshotRequest& request, i64 time_ms) {
    if (!request.path.empty()) return files::path_from_utf8(request.path);
    return data_folder::path().value_or("") / "screenshots" / fmt::format("vantrel_{}.png", time_ms);
}

std::string describe_view(const App& app, i64 time_ms) {
    const reply::Camera camera = answer_query(app, query::CameraPose{});
    return fmt::format(
        R"({{"unix_ms":{},"lon":{:.5f},"lat":{:.5f},"altitude_m":{:.1f},"tick":{},"width":{},"height":{}}})", time_ms,
        camera.lon, camera.lat, camera.altitude_m, app.world ? app.world->snapshot->tick : 0, app.display->gpu.width,
        app.display->gpu.height);
}

// A picture to keep is worth every pixel, whatever the render scale.
Status write_at_full_size(App& app, const std::filesystem::path& path) {
    gpu::GpuContext& context = app.display->gpu;
    const f32 scale = context.render_scale;
    if (context.world.target.width != context.width) {
        gpu::set_render_scale(context, 1);
        draw_picture(app);
    }
    const Status written = read_texture_rgba(context.frame.colour, path);
    gpu::set_render_scale(context, scale);
    return written;
}

void write_in_passing(Display& display, const std::filesystem::path& path) {
    display.picture_in_passing =
        std::async(std::launch::async, [picture = read_picture(display.gpu.frame.colour), path]() mutable {
            if (const Status written = write_picture(std::move(picture), path); !written)
                log::error("qorv", "скриншот не сохранён: {}", to_string(written.error()));
        });
}

} // namespace

void serve_screenshot(App& app) {
    if (!app.screenshot) return;
    const i64 time_ms = unix_ms();
    const ScreenshotRequest request = *std::exchange(app.screenshot, std::nullopt);
    const std::filesystem::path path = path_of(request, time_ms);
    Status saved = files::make_folder(path.parent_path());
    if (saved && request.in_passing)
        write_in_passing(*app.display, path);
    else if (saved)
        saved = write_at_full_size(app, path);
    if (!saved) {
        app.lost_picture = files::to_utf8(path);
        if (request.announced) app.notice.show("СКРИНШОТ НЕ СОХРАНЁН");
        return log::error("qorv", "скриншот {}не сохранён: {}", is_game_running(app) ? "" : "меню ",
                          to_string(saved.error()));
    }

    if (is_game_running(app))
        (void)files::write_text(std::filesystem::path(path) += ".json", describe_view(app, time_ms));
    if (request.in_passing) return;
    log::info("qorv", "📷 СКРИНШОТ {}сохранён: {}", is_game_running(app) ? "" : "МЕНЮ ", files::to_utf8(path));
    if (request.announced) app.notice.confirm("СКРИНШОТ: " + files::to_utf8(path));
}

} // namespace vantrel
