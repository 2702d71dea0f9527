#include "scene/sky/sky_renderer.h"

#include "base/random.h"
#include "base/sphere.h"
#include "scene/globe/tile_noise.h"

namespace vantrel::sky {
namespace {

// As in sky.glsl.
struct SkyBlock {
    Vec4 sun, dip_radii;
};

constexpr DVec3 GALACTIC_POLE{0.62, 0.53, -0.58};
constexpr usize STARS = 12000, CLOUDS = 600;
constexpr f32 FAINTEST = 0.02f, BRIGHTEST = 3;

// How thick they lie, from 0 to 1, at an angle along the Milky Way and a height above its plane: in clouds, with dark
// lanes between them.
f32 crowding(f32 turn, f32 height) {
    const Vec2 place{turn, 0.5f + height / 2};
    const f32 clouds = globe::rough_noise(place, 11, 4, 0.6f, 1);
    const f32 lane = std::exp(-square((height + 0.06f * globe::rough_noise(place, 7, 4, 0.6f, 2)) / 0.035f));
    const f32 inward = 0.5f + 0.5f * std::cos(TAU_F * turn); // toward the middle of the galaxy
    return std::exp(-mix(50.0f, 18.0f, inward) * square(height)) * mix(0.45f, 1.0f, inward) *
           smoothstep(-0.6f, 0.8f, clouds - 0.9f * lane);
}

std::vector<Star> make_stars() {
    const DVec3 pole = normalize(GALACTIC_POLE);
    const auto [first, second] = tangent_basis(pole);
    Pcg rng = world_rng(1);
    std::vector<Star> stars;
    stars.reserve(STARS + CLOUDS);
    while (stars.size() < STARS + CLOUDS) {
        const bool cloud = stars.size() < CLOUDS; // of stars too faint to be told apart
        const f32 height = (2 * next_fraction(rng) - 1) * (cloud ? 0.4f : 1), turn = next_fraction(rng);
        const f32 chance = next_fraction(rng), warmth = next_fraction(rng), rank = next_fraction(rng);
        if (chance > mix(cloud ? 0.0f : 0.15f, 1.0f, crowding(turn, height))) continue;
        const f64 ring = std::sqrt(1 - square(f64{height}));
        const DVec3 direction =
            pole * f64{height} + (first * std::cos(TAU * turn) + second * std::sin(TAU * turn)) * ring;
        const f32 brightness = cloud ? 0.0022f : min(FAINTEST * std::pow(max(rank, 1e-6f), -0.8f), BRIGHTEST);
        const Vec3 colour = mix(Vec3{1, 0.82f, 0.66f}, Vec3{0.72f, 0.84f, 1}, cloud ? 0.8f : warmth);
        stars.push_back(
            {with_w(to_f32(direction), 0), with_w(colour * brightness, cloud ? mix(0.025f, 0.09f, rank) : 0)});
    }
    return stars;
}

} // namespace

SkyRenderer::SkyRenderer() {
    stars.items = make_stars();
    stars.upload();
}

void SkyRenderer::update(const SkyParams& params, const OrbitCamera& camera, f64 mean_radius_m) {
    gpu::write_block(block,
                     SkyBlock{with_w(params.sun.direction, params.sun.angular_radius),
                              {params.horizon_dip, f32(PLANET_RADIUS_M + camera.ground_m), f32(mean_radius_m), 0}});
    starry = params.atmosphere < 1 || dot(params.sun.direction, params.vertical) < 0;
    moons.items.clear();
    for (const SkyBody& moon : {params.deimos, params.phobos}) // the nearer one last
        if (moon.angular_radius > 0) moons.items.push_back({with_w(moon.direction, moon.angular_radius)});
    moons.upload();
}

void SkyRenderer::draw(gpu::Pass& pass) const {
    gpu::bind(pass, 3, block);
    gpu::draw(pass, backdrop, {.elements = gpu::Range{0, 6}});
    if (starry) stars.draw(pass);
    moons.draw(pass);
}

} // namespace vantrel::sky
