#include "gpu/texture.h"

#include "base/scalar.h"
#include "gpu/gl.h"

#include <bit>

namespace vantrel::gpu {
namespace {

struct Layout {
    GLenum storage, channels, type;
    usize texel_bytes;
};

constexpr Layout LAYOUTS[] = {
    {GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1},
    {GL_RG8, GL_RG, GL_UNSIGNED_BYTE, 2},
    {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4},
    {GL_SRGB8_ALPHA8, GL_RGBA, GL_UNSIGNED_BYTE, 4},
    {GL_DEPTH_COMPONENT32F, GL_DEPTH_COMPONENT, GL_FLOAT, 4},
};

constexpr GLenum TARGETS[] = {GL_TEXTURE_2D, GL_TEXTURE_2D_ARRAY, GL_TEXTURE_3D};
constexpr u32 SPARE_SLOT = 15; // no shader reads it

const Layout& layout_of(const TextureDesc& desc) { return LAYOUTS[usize(desc.format)]; }

GLsizei level_count(const TextureDesc& desc) {
    return desc.mipmapped ? GLsizei(std::bit_width(max(desc.width, desc.height))) : 1;
}

} // namespace

GLenum bind_texture(const Texture& texture, u32 slot) {
    const TextureDesc& desc = texture.desc;
    const GLenum target = desc.samples > 1 ? GL_TEXTURE_2D_MULTISAMPLE : TARGETS[usize(desc.shape)];
    gl.ActiveTexture(GL_TEXTURE0 + slot);
    gl.BindTexture(target, texture.handle.id());
    return target;
}

Texture make_texture(const TextureDesc& desc) {
    GLuint id = 0;
    gl.GenTextures(1, &id);
    Texture texture{Handle(id, [](u32 old) { gl.DeleteTextures(1, &old); }), desc};
    const GLenum target = bind_texture(texture, SPARE_SLOT), storage = layout_of(desc).storage;
    gl.ObjectLabel(GL_TEXTURE, id, GLsizei(desc.label.size()), desc.label.data());
    if (desc.samples > 1)
        gl.TexStorage2DMultisample(target, desc.samples, storage, desc.width, desc.height, GL_TRUE);
    else if (desc.shape == Shape::Flat)
        gl.TexStorage2D(target, level_count(desc), storage, desc.width, desc.height);
    else
        gl.TexStorage3D(target, level_count(desc), storage, desc.width, desc.height, desc.depth);
    return texture;
}

void write_level(Texture& texture, u32 level, std::span<const u8> texels) {
    const TextureDesc& desc = texture.desc;
    const Layout& layout = layout_of(desc);
    const u32 width = max(desc.width >> level, 1u), height = max(desc.height >> level, 1u);
    const u32 depth = desc.shape == Shape::Volume ? max(desc.depth >> level, 1u) : desc.depth;
    if (texels.size() != layout.texel_bytes * width * height * depth) fatal("texels do not fill the texture's level");
    const GLenum target = bind_texture(texture, SPARE_SLOT);
    if (desc.shape == Shape::Flat)
        gl.TexSubImage2D(target, level, 0, 0, width, height, layout.channels, layout.type, texels.data());
    else
        gl.TexSubImage3D(target, level, 0, 0, 0, width, height, depth, layout.channels, layout.type, texels.data());
}

void generate_mipmaps(Texture& texture) { gl.GenerateMipmap(bind_texture(texture, SPARE_SLOT)); }

Texture make_mipmapped(TextureDesc desc, std::span<const u8> texels) {
    desc.mipmapped = true;
    Texture texture = make_texture(desc);
    write_level(texture, 0, texels);
    generate_mipmaps(texture);
    return texture;
}

std::vector<u8> read_back(const Texture& texture, u32 layer) {
    const TextureDesc& desc = texture.desc;
    const Layout& layout = layout_of(desc);
    const usize layer_bytes = layout.texel_bytes * desc.width * desc.height;
    std::vector<u8> texels(layer_bytes * desc.depth);
    gl.GetTexImage(bind_texture(texture, SPARE_SLOT), 0, layout.channels, layout.type, texels.data());
    texels.erase(texels.begin(), texels.begin() + i64(layer_bytes * layer));
    texels.resize(layer_bytes);
    return texels;
}

Sampler make_sampler(const SamplerDesc& desc) {
    GLuint id = 0;
    gl.GenSamplers(1, &id);
    gl.SamplerParameteri(id, GL_TEXTURE_WRAP_S, desc.repeat_u ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    gl.SamplerParameteri(id, GL_TEXTURE_WRAP_T, desc.repeat_v ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    gl.SamplerParameteri(id, GL_TEXTURE_WRAP_R, desc.repeat_v ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    gl.SamplerParameteri(id, GL_TEXTURE_MAG_FILTER, desc.smooth ? GL_LINEAR : GL_NEAREST);
    gl.SamplerParameteri(id, GL_TEXTURE_MIN_FILTER, desc.smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST);
    gl.SamplerParameteri(id, GL_TEXTURE_COMPARE_MODE, desc.compare_depth ? GL_COMPARE_REF_TO_TEXTURE : GL_NONE);
    if (gl.anisotropy) gl.SamplerParameterf(id, GL_TEXTURE_MAX_ANISOTROPY_EXT, desc.anisotropy);
    return {Handle(id, [](u32 old) { gl.DeleteSamplers(1, &old); })};
}

} // namespace vantrel::gpu
