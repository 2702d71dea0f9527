#include "gpu/device.h"

#include "base/log.h"
#include "gpu/gl.h"

#include <utility>

namespace vantrel::gpu {

Driver gl;

namespace {

#ifdef NDEBUG
constexpr bool STOP_ON_DRIVER_ERRORS = false;
#else
constexpr bool STOP_ON_DRIVER_ERRORS = true;
#endif

u32 driver_number(GLenum name) {
    GLint value = 0;
    gl.GetIntegerv(name, &value);
    return static_cast<u32>(value);
}

const char* as_text(const GLubyte* text) { return text ? reinterpret_cast<const char*>(text) : ""; }

bool offers(std::string_view extension) {
    for (u32 i = 0, count = driver_number(GL_NUM_EXTENSIONS); i < count; ++i)
        if (std::string_view(as_text(gl.GetStringi(GL_EXTENSIONS, i))).ends_with(extension)) return true;
    return false;
}

// The software driver offers it, but then takes minutes for a frame.
bool offers_anisotropy() {
    return !std::string_view(as_text(gl.GetString(GL_RENDERER))).starts_with("llvmpipe") &&
           offers("_texture_filter_anisotropic");
}

void GLAPIENTRY on_driver_message(GLenum source, GLenum type, GLuint, GLenum, GLsizei, const GLchar* text,
                                  const void*) {
    if (type == GL_DEBUG_TYPE_ERROR && source == GL_DEBUG_SOURCE_API) fatal(text);
    log::debug("qorv::gpu", "{}", text);
}

bool find_functions(void* (*find_function)(const char*)) {
    bool all_found = true;
#define X(name) all_found &= (gl.name = reinterpret_cast<decltype(gl.name)>(find_function("gl" #name))) != nullptr;
    VANTREL_GL_FUNCTIONS(X)
#undef X
    return all_found;
}

} // namespace

Status open_device(void* (*find_function)(const char*)) {
    if (!find_functions(find_function) || driver_number(GL_MAJOR_VERSION) * 10 + driver_number(GL_MINOR_VERSION) < 45)
        return Error{"the graphics driver does not offer OpenGL 4.5"};
    log::info("qorv::gpu", "Adapter: {}, {}", as_text(gl.GetString(GL_RENDERER)), as_text(gl.GetString(GL_VERSION)));
    gl.anisotropy = offers_anisotropy();
    gl.tells_when_linked = offers("_parallel_shader_compile");

    gl.Enable(GL_DEPTH_TEST);
    gl.Enable(GL_POLYGON_OFFSET_FILL);
    gl.PixelStorei(GL_UNPACK_ALIGNMENT, 1);
    gl.PixelStorei(GL_PACK_ALIGNMENT, 1);
    if (STOP_ON_DRIVER_ERRORS) {
        gl.Enable(GL_DEBUG_OUTPUT);
        gl.Enable(GL_DEBUG_OUTPUT_SYNCHRONOUS);
        gl.DebugMessageCallback(on_driver_message, nullptr);
    }
    return Ok{};
}

Status check_device() {
    constexpr int MOST_ERRORS = 16; // a lost context may never stop reporting
    bool out_of_memory = false;
    GLenum error = GL_NO_ERROR;
    for (int i = 0; i < MOST_ERRORS && (error = gl.GetError()) != GL_NO_ERROR; ++i)
        out_of_memory |= error == GL_OUT_OF_MEMORY;
    const GLenum status = std::exchange(gl.unusable_target, 0);
    if (out_of_memory) return Error{"the graphics card has run out of memory"};
    if (status != 0) return Error{fmt::format("the graphics card refuses a render target (status {:#x})", status)};
    return Ok{};
}

bool has_anisotropy() { return gl.anisotropy; }
u32 max_samples() { return driver_number(GL_MAX_DEPTH_TEXTURE_SAMPLES); }
u32 max_texture_side() { return driver_number(GL_MAX_TEXTURE_SIZE); }

void discard_draws() {
    const auto nothing = [](auto...) {};
    gl.DrawArraysInstancedBaseInstance = nothing;
    gl.DrawElementsInstancedBaseInstance = nothing;
    gl.ClearBufferfv = nothing;
    gl.BlitFramebuffer = nothing;
}

} // namespace vantrel::gpu
