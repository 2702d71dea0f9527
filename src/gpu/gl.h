#pragma once

// For this folder alone: everyone else draws through its other headers.
//
// Every object is bound and then filled, the way of OpenGL 4.3. The later calls that take an object's name do nothing,
// or the wrong thing, in several drivers for Windows.

#define GL_GLEXT_PROTOTYPES
#include "base/types.h"

#include <SDL_opengl.h>

// clang-format off
#define VANTREL_GL_FUNCTIONS(X) \
    X(ActiveTexture) X(AttachShader) X(BindBuffer) X(BindBufferBase) X(BindFramebuffer) X(BindSampler) X(BindTexture) \
    X(BindVertexArray) X(BindVertexBuffer) X(BlendFuncSeparate) X(BlitFramebuffer) X(BufferData) X(BufferSubData) \
    X(CheckFramebufferStatus) X(ClearBufferfv) X(ClipControl) X(CompileShader) X(CreateProgram) X(CreateShader) \
    X(DebugMessageCallback) X(DeleteBuffers) X(DeleteFramebuffers) X(DeleteProgram) X(DeleteSamplers) X(DeleteShader) \
    X(DeleteTextures) X(DeleteVertexArrays) X(DepthFunc) X(DepthMask) X(Disable) X(DrawArraysInstancedBaseInstance) \
    X(DrawBuffer) X(DrawElementsInstancedBaseInstance) X(Enable) X(EnableVertexAttribArray) X(FramebufferTexture) \
    X(FramebufferTextureLayer) X(GenBuffers) X(GenerateMipmap) X(GenFramebuffers) X(GenSamplers) X(GenTextures) \
    X(GenVertexArrays) X(GetAttachedShaders) X(GetError) X(GetIntegerv) X(GetProgramInfoLog) X(GetProgramiv) \
    X(GetShaderInfoLog) X(GetString) X(GetStringi) X(GetTexImage) X(LinkProgram) X(ObjectLabel) X(PixelStorei) \
    X(PolygonOffset) X(ReadBuffer) X(SamplerParameterf) X(SamplerParameteri) X(ShaderSource) X(TexStorage2D) \
    X(TexStorage2DMultisample) X(TexStorage3D) X(TexSubImage2D) X(TexSubImage3D) X(UseProgram) X(VertexAttribBinding) \
    X(VertexAttribFormat) X(VertexBindingDivisor) X(Viewport)
// clang-format on

namespace vantrel::gpu {

struct Driver {
#define X(name) decltype(&::gl##name) name = nullptr;
    VANTREL_GL_FUNCTIONS(X)
#undef X
    bool anisotropy = false;
    bool tells_when_linked = false;
    GLenum unusable_target = 0; // the status of one, until check_device reports it
};

extern Driver gl;

struct Program;
// Builds it first, if that has not been done.
GLuint id_of(Program& program);

struct Texture;
// Gives the target that the calls for this kind of texture name.
GLenum bind_texture(const Texture& texture, u32 slot);

} // namespace vantrel::gpu
