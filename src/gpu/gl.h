#pragma once

// For this folder alone: everyone else draws through its other headers.

#define GL_GLEXT_PROTOTYPES
#include <SDL_opengl.h>

// clang-format off
#define VANTREL_GL_FUNCTIONS(X) \
    X(AttachShader) X(BindBufferBase) X(BindFramebuffer) X(BindSampler) X(BindTextureUnit) X(BindVertexArray) \
    X(BlendFuncSeparate) X(BlitNamedFramebuffer) X(CheckNamedFramebufferStatus) X(ClearNamedFramebufferfv) \
    X(ClipControl) X(CompileShader) X(GetError) \
    X(CreateBuffers) X(CreateFramebuffers) X(CreateProgram) X(CreateSamplers) X(CreateShader) X(CreateTextures) \
    X(CreateVertexArrays) X(DebugMessageCallback) X(DeleteBuffers) X(DeleteFramebuffers) X(DeleteProgram) \
    X(DeleteSamplers) X(DeleteShader) X(DeleteTextures) X(DeleteVertexArrays) X(DepthFunc) X(DepthMask) X(Disable) \
    X(DrawArraysInstancedBaseInstance) X(DrawElementsInstancedBaseInstance) X(Enable) X(EnableVertexArrayAttrib) \
    X(GenerateTextureMipmap) X(GetIntegerv) X(GetProgramInfoLog) X(GetProgramiv) X(GetShaderInfoLog) \
    X(GetShaderiv) X(GetString) X(GetStringi) X(GetTextureSubImage) X(LinkProgram) X(NamedBufferData) \
    X(NamedBufferSubData) X(NamedFramebufferDrawBuffer) X(NamedFramebufferTexture) X(NamedFramebufferTextureLayer) \
    X(ObjectLabel) X(PixelStorei) X(PolygonOffset) X(SamplerParameterf) X(SamplerParameteri) X(ShaderSource) \
    X(TextureStorage2D) X(TextureStorage2DMultisample) X(TextureStorage3D) X(TextureSubImage2D) X(TextureSubImage3D) \
    X(UseProgram) X(VertexArrayAttribBinding) X(VertexArrayAttribFormat) X(VertexArrayBindingDivisor) \
    X(VertexArrayElementBuffer) X(VertexArrayVertexBuffer) X(Viewport)
// clang-format on

namespace vantrel::gpu {

struct Driver {
#define X(name) decltype(&::gl##name) name = nullptr;
    VANTREL_GL_FUNCTIONS(X)
#undef X
    bool anisotropy = false;
    GLenum unusable_target = 0; // the status of one, until check_device reports it
};

extern Driver gl;

} // namespace vantrel::gpu
