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

const Layout& layout_of(const TextureDesc& desc) { return LAYOUTS[usize(desc.format)]; }

GLsizei level_count(const TextureDesc& desc) {
    return desc.mipmapped ? GLsizei(std::bit_width(max(desc.width, desc.height))) : 1;
}

} // namespace

Texture make_texture(const TextureDesc& desc) {
    GLuint id = 0;
    gl.CreateTextures(desc.samples > 1 ? GL_TEXTURE_2D_MULTISAMPLE : TARGETS[usize(desc.shape)], 1, &id);
    gl.ObjectLabel(GL_TEXTURE, id, GLsizei(desc.label.size()), desc.label.data());
    const GLenum storage = layout_of(desc).storage;
    if (desc.samples > 1)
        gl.TextureStorage2DMultisample(id, desc.samples, storage, desc.width, desc.height, GL_TRUE);
    else if (desc.shape == Shape::Flat)
        gl.TextureStorage2D(id, level_count(desc), storage, desc.width, desc.height);
    else
        gl.TextureStorage3D(id, level_count(desc), storage, desc.width, desc.height, desc.depth);
    return {Handle(id, [](u32 old) { gl.DeleteTextures(1, &old); }), desc};
}

void write_level(Texture& texture, u32 level, std::span<const u8> texels) {
    const TextureDesc& desc = texture.desc;
    const Layout& layout = layout_of(desc);
    const u32 width = max(desc.width >> level, 1u), height = max(desc.height >> level, 1u);
    const u32 depth = desc.shape == Shape::Volume ? max(desc.depth >> level, 1u) : desc.depth;
    if (texels.size() != layout.texel_bytes * width * height * depth) fatal("texels do not fill the texture's level");
    const u32 id = texture.handle.id();
    if (desc.shape == Shape::Flat)
        gl.TextureSubImage2D(id, level, 0, 0, width, height, layout.channels, layout.type, texels.data());
    else
        gl.TextureSubImage3D(id, level, 0, 0, 0, width, height, depth, layout.channels, layout.type, texels.data());
}

void generate_mipmaps(Texture& texture) { gl.GenerateTextureMipmap(texture.handle.id()); }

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
    std::vector<u8> texels(layout.texel_bytes * desc.width * desc.height);
    gl.GetTextureSubImage(texture.handle.id(), 0, 0, 0, layer, desc.width, desc.height, 1, layout.channels, layout.type,
                          GLsizei(texels.size()), texels.data());
    return texels;
}

Sampler make_sampler(const SamplerDesc& desc) {
    GLuint id = 0;
    gl.CreateSamplers(1, &id);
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
