#include "scene/things/structure_renderer.h"

#include "models/interior.h"
#include "scene/frame.h"
#include "scene/shadows/shadow_maps.h"

#include <algorithm>

namespace vantrel::structures {
namespace {

constexpr std::string_view SHADER = "scene/things/structure.glsl";
constexpr f32 HALL_WITHIN_M = 130;
constexpr f32 SHADOW_HEIGHTS = 8; // how far from outside a low sun throws a shadow into the picture
constexpr f64 VISIBLE_BELOW_M = 60'000;

// As in structure_kind.glsl.
enum class Plan : u8 { None, Site, Allowed, Refused };

Instance instance_of(const Frame& frame, const BuildingView& building, const BodyFrame& pose, const BodyPhases& phases,
                     Plan plan) {
    const ModelScale scale = objects::model_scale(frame.specs, building.kind);
    const bool running = plan == Plan::None && building.powered && building.enabled;
    return {with_w(to_f32(pose.origin - frame.view.eye), phases.build),
            with_w(to_f32(pose.up), f32(scale.vertical)),
            with_w(to_f32(pose.forward), f32(scale.radial)),
            {f32(building.kind), f32(building.side), f32(running), f32(plan)},
            phases.doors};
}

Plan plan_of(const BuildingView& building) {
    return building.state == BuildingState::Operational ? Plan::None : Plan::Site;
}

Instance ghost_instance(const Frame& frame, const Ghost& ghost) {
    const BodyFrame pose =
        mesh::building_pose(frame.specs, ghost.kind, ghost.pos, ghost.heading, frame.terrain, Tilt::WithGround);
    return instance_of(frame, {.kind = ghost.kind}, pose, {}, ghost.valid ? Plan::Allowed : Plan::Refused);
}

bool may_show(const Frame& frame, const ShownBuilding& building) {
    const BuildingSpec& spec = objects::spec(frame.specs, building.kind);
    const Vec3 centre = from_eye(frame.view, building.pos, building.ground_m);
    return length(centre) < VISIBLE_BELOW_M &&
           may_see(frame.view, centre, f32(spec.radius) + SHADOW_HEIGHTS * spec.height);
}

bool eye_in_hall(BuildingKind kind, const Instance& instance) {
    const auto hall = interior::hall(kind);
    if (!hall || !has_closed_hall(kind)) return false;
    const Vec3 up = xyz(instance.up_scale), forward = xyz(instance.forward_scale), eye = -xyz(instance.origin_progress);
    const auto within = [&](Vec3 axis, f32 half) { return std::abs(dot(eye, axis)) < half; };
    return within(cross(up, forward), hall->half_width * instance.forward_scale.w) &&
           within(up, hall->ceiling * instance.up_scale.w) &&
           within(forward, hall->half_depth * instance.forward_scale.w);
}

// Drawn first, it leaves only the nearest surface of a plan to be seen.
gpu::PipelineDesc plan_depth_pipeline() {
    gpu::PipelineDesc desc =
        model_pipeline<Instance>(SHADER, gpu::Blend::Premultiplied, "#define PLAN\n#define DEPTH_ONLY");
    desc.depth = gpu::Depth::Write;
    desc.bias_constant = 4;
    return desc;
}

usize kind_of(const Instance& instance) { return usize(instance.kind_side_running_plan.x); }

} // namespace

StructureRenderer::StructureRenderer()
    : ring_("structure-ring", mesh::progress_ring()), pipeline_(gpu::make_pipeline(model_pipeline<Instance>(SHADER))),
      hall_pipeline_(gpu::make_pipeline(model_pipeline<Instance>(SHADER, gpu::Blend::Replace, "#define HALL"))),
      caster_(make_caster_pipeline(model_pipeline<Instance>(SHADER))),
      plan_depth_(gpu::make_pipeline(plan_depth_pipeline())),
      plan_pipeline_(gpu::make_pipeline(model_pipeline<Instance>(SHADER, gpu::Blend::Premultiplied, "#define PLAN"))),
      ground_pipeline_(gpu::make_pipeline(decal_pipeline<Instance>("scene/things/structure_ground.glsl"))),
      ring_pipeline_(
          gpu::make_pipeline(model_pipeline<Instance>("scene/things/structure_ring.glsl", gpu::Blend::Premultiplied))),
      halo_pipeline_(
          gpu::make_pipeline(model_pipeline<Instance>("scene/things/structure_halo.glsl", gpu::Blend::Premultiplied))) {
}

void StructureRenderer::update(const Frame& frame) {
    const auto batches = {&standing_, &outsides_, &entered_, &halls_, &plans_};
    for (Batch* batch : batches) batch->list.items.clear();
    for (const ShownBuilding& building : frame.buildings) {
        if (!may_show(frame, building)) continue;
        const Instance instance =
            instance_of(frame, building, building.pose, gate_openings(building), plan_of(building));
        standing_.list.items.push_back(instance);
        const bool entered = plan_of(building) == Plan::None && eye_in_hall(building.kind, instance);
        (entered ? entered_ : outsides_).list.items.push_back(instance);
        if (plan_of(building) == Plan::Site) plans_.list.items.push_back(instance);
        if (length(xyz(instance.origin_progress)) < HALL_WITHIN_M) halls_.list.items.push_back(instance);
    }
    if (frame.ghost) plans_.list.items.push_back(ghost_instance(frame, *frame.ghost));
    for (Batch* batch : batches) batch->upload();
}

void StructureRenderer::Batch::upload() {
    std::ranges::sort(list.items, {}, kind_of);
    of_kind = {};
    for (u32 i = 0; i < list.items.size(); ++i) {
        gpu::Range& range = of_kind[kind_of(list.items[i])];
        if (range.count++ == 0) range.first = i;
    }
    list.upload();
}

void StructureRenderer::draw_batch(gpu::Pass& pass, const gpu::Pipeline& pipeline, const Batch& batch,
                                   gpu::Range StructureModels::Kind::*part) const {
    models_.bind(pass);
    for (usize kind = 0; kind < BUILDING_KIND_COUNT; ++kind)
        models_.model->draw(pass, pipeline, batch.list.buffer, models_.kinds[kind].*part, batch.of_kind[kind]);
}

void StructureRenderer::cast(gpu::Pass& pass) const {
    draw_batch(pass, caster_, standing_, &StructureModels::Kind::outside);
}

void StructureRenderer::draw_ground(gpu::Pass& pass) const {
    models_.bind(pass);
    gpu::draw_quads(pass, ground_pipeline_, standing_.list.buffer);
    ring_.draw(pass, ring_pipeline_, plans_.list.buffer);
}

void StructureRenderer::draw(gpu::Pass& pass) const {
    draw_batch(pass, pipeline_, outsides_, &StructureModels::Kind::outside);
    draw_batch(pass, hall_pipeline_, entered_, &StructureModels::Kind::outside);
    draw_batch(pass, hall_pipeline_, halls_, &StructureModels::Kind::hall);
}

void StructureRenderer::draw_transparent(gpu::Pass& pass) const {
    draw_batch(pass, halo_pipeline_, standing_, &StructureModels::Kind::halos);
    draw_batch(pass, plan_depth_, plans_, &StructureModels::Kind::outside);
    draw_batch(pass, plan_pipeline_, plans_, &StructureModels::Kind::outside);
}

} // namespace vantrel::structures
