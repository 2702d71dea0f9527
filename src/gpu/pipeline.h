#pragma once

#include "gpu/device.h"

#include <memory>
#include <span>
#include <vector>

namespace vantrel::gpu {

// Every .glsl file below src, by its path from there; the build embeds them.
struct ShaderFile {
    std::string_view path, text;
};
std::span<const ShaderFile> shader_files();

enum class Blend : u8 { Replace, Alpha, Premultiplied, Add };
enum class Depth : u8 { Write, Test, Ignore };

struct PipelineDesc {
    // One file for both stages, compiled with VERTEX and with FRAGMENT defined; VARYING is "out" in the first and
    // "in" in the second. It may #include others.
    std::string_view shader;
    std::string defines; // lines put in front of it
    // Floats per attribute of a tightly packed record. Locations count from 0 through both lists.
    std::vector<u8> vertex, instance;
    Blend blend = Blend::Replace;
    Depth depth = Depth::Write;
    f32 bias_constant = 0, bias_slope = 0;
};

struct Program;

// Draws triangle lists, never culled.
struct Pipeline {
    std::shared_ptr<Program> program; // the same for all that differ only in their records or their state
    Handle attributes;
    u32 vertex_stride = 0, instance_stride = 0;
    PipelineDesc desc;
};

// Costs nothing yet: the shader is built when something is drawn with it, or before that by build_next_program.
Pipeline make_pipeline(PipelineDesc desc);

// Called once a frame, it spares later ones the wait. False when all are built. One that does not compile is fatal.
bool build_next_program();

} // namespace vantrel::gpu
