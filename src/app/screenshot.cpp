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
RgbaImage picture_at_full_size(App& app) {
    gpu::GpuContext& context = app.display->gpu;
    const f32 scale = context.render_scale;
    if (context.world.target.width != context.width) {
        gpu::set_render_scale(context, 1);
        draw_picture(app);
    }
    RgbaImage picture = read_picture(context.frame.colour);
    gpu::set_render_scale(context, scale);
    return picture;
}

Status write_files(RgbaImage picture, const std::filesystem::path& path, std::string_view view) {
    Status written = files::make_folder(path.parent_path());
    if (written) written = write_picture(std::move(picture), path);
    if (written && !view.empty()) (void)files::write_text(std::filesystem::path(path) += ".json", view);
    return written;
}

void tell_outcome(App& app, const std::filesystem::path& path, bool announced, bool in_game, const Status& written) {
    if (!written) {
        app.lost_picture = files::to_utf8(path);
        if (announced) app.notice.show("СКРИНШОТ НЕ СОХРАНЁН");
        return log::error("qorv", "скриншот {}не сохранён: {}", in_game ? "" : "меню ", to_string(written.error()));
    }
    log::info("qorv", "📷 СКРИНШОТ {}сохранён: {}", in_game ? "" : "МЕНЮ ", files::to_utf8(path));
    if (announced) app.notice.confirm("СКРИНШОТ: " + files::to_utf8(path));
}

} // namespace

void serve_screenshot(App& app) {
    std::optional<PictureInPassing>& passing = app.display->picture_in_passing;
    if (passing && passing->written.wait_for(std::chrono::seconds(0)) == std::future_status::ready) {
        tell_outcome(app, passing->path, passing->announced, passing->in_game, passing->written.get());
        passing.reset();
    }
    if (!app.screenshot || (app.screenshot->in_passing && passing)) return;

    const i64 time_ms = unix_ms();
    const ScreenshotRequest request = *std::exchange(app.screenshot, std::nullopt);
    const std::filesystem::path path = path_of(request, time_ms);
    const bool in_game = is_game_running(app);
    const std::string view = in_game ? describe_view(app, time_ms) : "";
    RgbaImage picture = picture_at_full_size(app);
    if (request.in_passing)
        passing = {path, request.announced, in_game,
                   std::async(std::launch::async, write_files, std::move(picture), path, view)};
    else
        tell_outcome(app, path, request.announced, in_game, write_files(std::move(picture), path, view));
}

} // namespace vantrel
