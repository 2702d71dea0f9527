#include "gpu/pass.h"

#include "gpu/gl.h"

namespace vantrel::gpu {
namespace {

void set_blend(Blend blend) {
    if (blend == Blend::Replace) return gl.Disable(GL_BLEND);
    gl.Enable(GL_BLEND);
    gl.BlendFuncSeparate(blend == Blend::Premultiplied ? GL_ONE : GL_SRC_ALPHA,
                         blend == Blend::Add ? GL_ONE : GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

void set_state(const Pipeline& pipeline) {
    gl.UseProgram(id_of(*pipeline.program));
    gl.BindVertexArray(pipeline.attributes.id());
    set_blend(pipeline.desc.blend);
    gl.DepthFunc(pipeline.desc.depth == Depth::Ignore ? GL_ALWAYS : GL_LEQUAL);
    gl.DepthMask(pipeline.desc.depth == Depth::Write);
    gl.PolygonOffset(pipeline.desc.bias_slope, pipeline.desc.bias_constant);
}

Range whole(const Buffer* buffer) { return {0, buffer ? buffer->count : 1}; }

} // namespace

Target make_target(const Texture* colour, const Texture* depth, u32 layer) {
    GLuint id = 0;
    gl.GenFramebuffers(1, &id);
    gl.BindFramebuffer(GL_FRAMEBUFFER, id);
    if (colour) {
        gl.FramebufferTexture(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, colour->handle.id(), 0);
    } else {
        gl.DrawBuffer(GL_NONE);
        gl.ReadBuffer(GL_NONE);
    }
    if (depth && depth->desc.shape == Shape::Array)
        gl.FramebufferTextureLayer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, depth->handle.id(), 0, layer);
    else if (depth)
        gl.FramebufferTexture(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, depth->handle.id(), 0);
    if (const GLenum status = gl.CheckFramebufferStatus(GL_FRAMEBUFFER); status != GL_FRAMEBUFFER_COMPLETE)
        gl.unusable_target = status == 0 ? GL_FRAMEBUFFER_UNDEFINED : status;
    const TextureDesc& desc = (colour ? colour : depth)->desc;
    return {Handle(id, [](u32 old) { gl.DeleteFramebuffers(1, &old); }), desc.width, desc.height};
}

Pass begin_pass(const Target& target, std::optional<Vec4> clear_colour) {
    constexpr f32 FARTHEST = 1;
    gl.BindFramebuffer(GL_FRAMEBUFFER, target.handle.id());
    gl.Viewport(0, 0, target.width, target.height);
    // Depth from 0 to 1, and row 0 of every picture at its top.
    gl.ClipControl(GL_UPPER_LEFT, GL_ZERO_TO_ONE);
    gl.Enable(GL_FRAMEBUFFER_SRGB);
    gl.DepthMask(GL_TRUE);
    gl.ClearBufferfv(GL_DEPTH, 0, &FARTHEST);
    if (clear_colour) gl.ClearBufferfv(GL_COLOR, 0, &clear_colour->x);
    return {};
}

void bind(Pass&, u32 slot, const Buffer& uniform_block) {
    gl.BindBufferBase(GL_UNIFORM_BUFFER, slot, uniform_block.handle.id());
}

void bind(Pass&, u32 slot, const Texture& texture, const Sampler& sampler) {
    bind_texture(texture, slot);
    gl.BindSampler(slot, sampler.handle.id());
}

void draw(Pass&, const Pipeline& pipeline, const Draw& what) {
    const Range elements = what.elements.value_or(whole(what.indices ? what.indices : what.vertices));
    const Range instances = what.instance_range.value_or(whole(what.instances));
    if (elements.count == 0 || instances.count == 0) return;

    set_state(pipeline);
    if (what.vertices) gl.BindVertexBuffer(0, what.vertices->handle.id(), 0, pipeline.vertex_stride);
    if (what.instances) gl.BindVertexBuffer(1, what.instances->handle.id(), 0, pipeline.instance_stride);
    if (!what.indices)
        return gl.DrawArraysInstancedBaseInstance(GL_TRIANGLES, elements.first, elements.count, instances.count,
                                                  instances.first);
    gl.BindBuffer(GL_ELEMENT_ARRAY_BUFFER, what.indices->handle.id());
    const auto offset = reinterpret_cast<const void*>(elements.first * sizeof(u32));
    gl.DrawElementsInstancedBaseInstance(GL_TRIANGLES, elements.count, GL_UNSIGNED_INT, offset, instances.count,
                                         instances.first);
}

void copy(const Target& from, const Target& to) {
    const bool same_size = from.width == to.width && from.height == to.height;
    gl.BindFramebuffer(GL_READ_FRAMEBUFFER, from.handle.id());
    gl.BindFramebuffer(GL_DRAW_FRAMEBUFFER, to.handle.id());
    gl.BlitFramebuffer(0, 0, from.width, from.height, 0, 0, to.width, to.height, GL_COLOR_BUFFER_BIT,
                       same_size ? GL_NEAREST : GL_LINEAR);
}

void copy_to_window(const Target& from, u32 width, u32 height) {
    gl.ClipControl(GL_LOWER_LEFT, GL_NEGATIVE_ONE_TO_ONE);
    gl.Disable(GL_FRAMEBUFFER_SRGB); // the bytes are sRGB already
    gl.BindFramebuffer(GL_FRAMEBUFFER, 0);
    gl.BindFramebuffer(GL_READ_FRAMEBUFFER, from.handle.id());
    gl.BlitFramebuffer(0, 0, from.width, from.height, 0, height, width, 0, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    gl.BindFramebuffer(GL_READ_FRAMEBUFFER, 0);
}

} // namespace vantrel::gpu
