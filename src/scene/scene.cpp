#include "scene/scene.h"

#include "scene/renderers.h"
#include "scene/timed.h"

#include <algorithm>

namespace vantrel {
namespace {

struct UpdateStep {
    std::string_view label; // in the frame profile; empty when it is not timed
    void (*update)(Renderers&, const Frame&);
    std::span<const ProfileSample> (*details)(const Renderers&) = nullptr;
};

constexpr UpdateStep UPDATES[] = {
    {"", [](Renderers& r, const Frame& f) { r.globe.update(f); }},
    {"", [](Renderers& r, const Frame& f) { r.sky.update(f.sky, f.camera, PLANET_RADIUS_M - f.terrain.datum_m); }},

    {"units", [](Renderers& r, const Frame& f) { r.units.update(f); }},
    {"buildings", [](Renderers& r, const Frame& f) { r.obstacles.update(f); }},
    {"scatter", [](Renderers& r, const Frame& f) { r.rocks.update(f); }},
    {"lasers", [](Renderers& r, const Frame& f) { r.lasers.update(f, r.units.scale()); }},
    {"bubbles", [](Renderers& r, const Frame& f) { r.bubbles.update(f, r.units.scale()); }},
    {"bars", [](Renderers& r, const Frame& f) { r.bars.update(f); }},
    {"hoppers", [](Renderers& r, const Frame& f) { r.hoppers.update(f); }},
    {"", [](Renderers& r, const Frame& f) { r.dust.update(f); }},
    {"", [](Renderers& r, const Frame& f) { r.site_map.update(f); }},
    {"", update_shadows},
    {"lights", [](Renderers& r, const Frame& f) { r.lamps.update(f); }},
    {"tracks", [](Renderers& r, const Frame& f) { r.tracks.update(f); }},
    {"markers", [](Renderers& r, const Frame& f) { r.markers.update(f); },
     [](const Renderers& r) { return r.markers.profile(); }},
    {"structures", [](Renderers& r, const Frame& f) { r.structures.update(f); }},
    {"", [](Renderers& r, const Frame& f) { r.shapes.update(f); }},
    {"deposits", [](Renderers& r, const Frame& f) { r.deposits.update(f); }},
};

constexpr u8 WORLD = 1; // drawn in the picture of the planet
constexpr u8 STAND = 2; // drawn when a thing is shown by itself
constexpr u8 LIT = 4;   // its shaders read the lamps and the shadow map
constexpr u8 LABEL = 8; // drawn after all the rest

constexpr Vec4 SPACE_COLOUR{0, 0, 0, 1}, STAND_COLOUR{0.055f, 0.07f, 0.095f, 1};

struct DrawStep {
    u8 flags;
    void (*draw)(const Renderers&, gpu::Pass&);
};

constexpr DrawStep DRAWS[] = {
    {WORLD | LIT, [](const Renderers& r, gpu::Pass& p) { r.globe.draw(p); }},
    {WORLD | LIT, [](const Renderers& r, gpu::Pass& p) { r.deposits.draw(p, r.globe); }},
    {WORLD | STAND | LIT, [](const Renderers& r, gpu::Pass& p) { r.rocks.stones.draw(p, r.globe); }},
    {WORLD | LIT, [](const Renderers& r, gpu::Pass& p) { r.obstacles.stones.draw(p, r.globe); }},
    {WORLD, [](const Renderers& r, gpu::Pass& p) { r.sky.draw(p); }},
    {WORLD, [](const Renderers& r, gpu::Pass& p) { r.tracks.draw(p); }},
    {WORLD | STAND | LIT, [](const Renderers& r, gpu::Pass& p) { r.lasers.draw_ground(p); }},
    {WORLD | STAND, [](const Renderers& r, gpu::Pass& p) { r.shadows.blobs.draw(p); }},
    {WORLD | STAND | LIT, [](const Renderers& r, gpu::Pass& p) { r.structures.draw_ground(p); }},
    {WORLD | STAND | LIT, [](const Renderers& r, gpu::Pass& p) { r.hoppers.draw_ground(p); }},
    {WORLD, [](const Renderers& r, gpu::Pass& p) { r.site_map.draw(p); }},
    {WORLD, [](const Renderers& r, gpu::Pass& p) { r.markers.draw(p); }},
    {WORLD | STAND | LIT, [](const Renderers& r, gpu::Pass& p) { r.structures.draw(p); }},
    {WORLD | STAND | LIT, [](const Renderers& r, gpu::Pass& p) { r.hoppers.draw(p); }},
    {WORLD | STAND | LIT, [](const Renderers& r, gpu::Pass& p) { r.units.draw(p); }},
    {WORLD | STAND | LIT, [](const Renderers& r, gpu::Pass& p) { r.structures.draw_transparent(p); }},
    {WORLD | STAND | LIT, [](const Renderers& r, gpu::Pass& p) { r.hoppers.draw_flames(p); }},
    {WORLD | STAND, [](const Renderers& r, gpu::Pass& p) { r.shapes.draw(p); }},
    {WORLD | STAND, [](const Renderers& r, gpu::Pass& p) { r.dust.draw(p); }},
    {WORLD | STAND | LIT, [](const Renderers& r, gpu::Pass& p) { r.lasers.draw(p); }},
    {WORLD | LABEL, [](const Renderers& r, gpu::Pass& p) { r.bars.draw(p); }},
    {WORLD | STAND | LABEL, [](const Renderers& r, gpu::Pass& p) { r.bubbles.draw(p); }},
};

// Carries out the steps of one place, WORLD or STAND, that are labels or that are not.
void draw_steps(const Renderers& renderers, gpu::Pass& pass, u8 wanted) {
    for (const DrawStep& step : DRAWS) {
        if ((step.flags & (wanted | LABEL)) != wanted) continue;
        if (step.flags & LIT) {
            renderers.lamps.bind(pass);
            renderers.shadow_maps.bind(pass);
        }
        step.draw(renderers, pass);
    }
}

SceneBlock scene_block(const View& view, const sky::SkyParams& sky, const OrbitCamera& camera, f32 time_s,
                       Side own_side = 0) {
    return {view_proj(view),
            with_w(sky.sun.direction, time_s),
            with_w(sky.vertical, f32(camera.altitude_m)),
            with_w(to_f32(view.right), f32(view.tan_half_x)),
            with_w(to_f32(view.up), f32(view.tan_half_y)),
            with_w(to_f32(view.forward), sky.atmosphere),
            with_w(to_f32(view.eye), own_side)};
}

// Last before drawing, since a picture to keep is drawn once more at another render scale.
void write_block(gpu::Buffer& buffer, SceneBlock& block, const gpu::GpuContext& context) {
    const f32 height = f32(context.height);
    block.viewport = {f32(context.width), height, height / f32(context.world.target.height), 0};
    gpu::write_block(buffer, block);
}

// Far out in space with the planet behind it, it looks straight up and circles once in five minutes.
OrbitCamera menu_camera(f32 menu_s) {
    constexpr f64 RADIANS_PER_S = 0.02, ALTITUDE_M = 20'000'000;
    constexpr f64 FIRST_ANGLE = 1.5; // with the sun and the Milky Way in the picture
    const f64 angle = FIRST_ANGLE + RADIANS_PER_S * menu_s;
    OrbitCamera camera{.focus = normalize(DVec3{0.45 * std::cos(angle), 0.28, 0.45 * std::sin(angle)}),
                       .altitude_m = ALTITUDE_M};
    camera.pose = ViewPose{camera.eye(), 2 * camera.eye(), {0, 1, 0}, camera.fov_y};
    return camera;
}

} // namespace

Scene::Scene(const SceneSwitches& switches) : switches_(switches), block_buffer_(gpu::make_buffer("scene-u")) {}
Scene::~Scene() = default;

void Scene::build_renderers() {
    if (!renderers_) renderers_ = std::make_unique<Renderers>(switches_);
}

void Scene::prepare(const SceneOptions& options, const Terrain* next_ground) {
    if (!renderers_) return build_renderers();
    renderers_->globe.prepare(options.bump_detail, next_ground);
    gpu::build_next_program();
}

void Scene::begin_world(u64 seed) {
    build_renderers();
    renderers_->globe.reseed_noise(seed);
    renderers_->globe.pack_maps = {};
    renderers_->rocks.reset(seed);
    renderers_->markers.reset(seed);
    renderers_->hoppers.reset();
    renderers_->lasers.reset();
    renderers_->dust.reset();
    renderers_->tracks.reset();
    renderers_->bubbles.reset();
}

globe::PackMaps& Scene::pack_maps() { return renderers_->globe.pack_maps; }

void Scene::set_shapes(const ShapesSwitches& solids, const StandLayers& stand) {
    build_renderers();
    renderers_->shapes.set_shapes(solids, stand);
}

void Scene::update(const FrameInput& input, RobotPoses& robots, const gpu::GpuContext& context) {
    build_renderers();
    const Vec2 viewport{f32(context.width), f32(context.height)};
    const View view = input.camera.view(viewport.x / viewport.y);
    from_ground_ = input.camera.pose.has_value();
    on_stand_ = input.mode == ViewMode::Stand;
    profile_.clear();
    place_robots(robots, input.snapshot, view);

    const Frame frame{
        input,
        *input.snapshot.terrain,
        view,
        viewport,
        sky::sky_params(input.camera, input.mars_time_s, input.start_longitude, renderers_->switches.moon_scale),
        robots,
        robots.hoppers};
    block_ = scene_block(view, frame.sky, input.camera, input.time_s, input.overlay_side.value_or(0));
    for (const UpdateStep& step : UPDATES) {
        timed(profile_, step.label, [&] { step.update(*renderers_, frame); });
        if (step.details) std::ranges::copy(step.details(*renderers_), std::back_inserter(profile_));
    }
}

gpu::Pass Scene::draw(const gpu::GpuContext& context) {
    write_block(block_buffer_, block_, context);
    gpu::Pass pass;
    gpu::bind(pass, 0, block_buffer_);
    renderers_->noise.bind(pass);
    draw_shadow_maps(*renderers_);
    const u8 place = on_stand_ ? STAND : WORLD;
    pass = gpu::begin_world_pass(context, on_stand_ ? STAND_COLOUR : SPACE_COLOUR);
    draw_steps(*renderers_, pass, place);

    // Seen from above, labels belong to the interface and stay sharp at any render scale. From the ground, walls and
    // hills must hide them.
    if (from_ground_) draw_steps(*renderers_, pass, place | LABEL);
    pass = gpu::begin_ui_pass(context);
    if (!from_ground_) draw_steps(*renderers_, pass, place | LABEL);
    return pass;
}

gpu::Pass Scene::draw_menu_sky(const gpu::GpuContext& context, f32 menu_s) {
    const Vec2 viewport{f32(context.width), f32(context.height)};
    const OrbitCamera camera = menu_camera(menu_s);
    const sky::SkyParams sky{.sun = {normalize(Vec3{0.4f, 0.5f, 0.77f}), radians(0.175f)},
                             .vertical = to_f32(camera.focus)};
    block_ = scene_block(camera.view(viewport.x / viewport.y), sky, camera, menu_s);
    write_block(block_buffer_, block_, context);
    if (!menu_sky_) menu_sky_ = std::make_unique<sky::SkyRenderer>();
    menu_sky_->update(sky, camera);

    gpu::Pass pass = gpu::begin_world_pass(context, SPACE_COLOUR);
    gpu::bind(pass, 0, block_buffer_);
    menu_sky_->draw(pass);
    return gpu::begin_ui_pass(context);
}

bool Scene::is_settled() const { return renderers_->globe.cap().is_settled(); }

} // namespace vantrel
