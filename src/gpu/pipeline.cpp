#include "gpu/pipeline.h"

#include "base/text.h"
#include "gpu/gl.h"

#include <algorithm>
#include <fmt/core.h>

namespace vantrel::gpu {
namespace {

struct Source {
    std::string text;
    std::vector<std::string_view> files; // the driver names them by their place in this list
};

std::string_view shader_text(std::string_view path) {
    const auto files = shader_files();
    const auto found = std::ranges::find(files, path, &ShaderFile::path);
    if (found == files.end()) fatal(fmt::format("no shader {}", path));
    return found->text;
}

// Each file is taken once, however often it is included.
void append_file(Source& source, std::string_view path) {
    if (std::ranges::find(source.files, path) != source.files.end()) return;
    const usize file = source.files.size();
    source.files.push_back(path);
    source.text += fmt::format("#line 1 {}\n", file);
    usize number = 1;
    for (const std::string_view line : text::split(shader_text(path), '\n')) {
        ++number;
        if (line.starts_with("#include \"")) {
            append_file(source, text::split(line, '"')[1]);
            source.text += fmt::format("#line {} {}\n", number, file);
        } else {
            source.text.append(line).append("\n");
        }
    }
}

[[noreturn]] void fail(const Source& source, GLuint id, decltype(gl.GetShaderInfoLog) get_log) {
    char log[4096] = {};
    get_log(id, sizeof log, nullptr, log);
    std::string message;
    for (usize i = 0; i < source.files.size(); ++i) message += fmt::format("{} = {}\n", i, source.files[i]);
    fatal(message + log);
}

void attach_stage(GLuint program, GLenum stage, std::string_view stage_name, const Source& source) {
    const std::string text = fmt::format("#version 450 core\n#define {}\n#define VARYING {}\n{}", stage_name,
                                         stage == GL_VERTEX_SHADER ? "out" : "in", source.text);
    const Handle shader(gl.CreateShader(stage), [](u32 old) { gl.DeleteShader(old); });
    const char* const start = text.c_str();
    gl.ShaderSource(shader.id(), 1, &start, nullptr);
    gl.CompileShader(shader.id());
    GLint compiled = 0;
    gl.GetShaderiv(shader.id(), GL_COMPILE_STATUS, &compiled);
    if (!compiled) fail(source, shader.id(), gl.GetShaderInfoLog);
    gl.AttachShader(program, shader.id());
}

Handle make_program(const PipelineDesc& desc) {
    Source source{desc.defines + '\n'};
    append_file(source, desc.shader);
    Handle program(gl.CreateProgram(), [](u32 old) { gl.DeleteProgram(old); });
    gl.ObjectLabel(GL_PROGRAM, program.id(), GLsizei(desc.shader.size()), desc.shader.data());
    attach_stage(program.id(), GL_VERTEX_SHADER, "VERTEX", source);
    attach_stage(program.id(), GL_FRAGMENT_SHADER, "FRAGMENT", source);
    gl.LinkProgram(program.id());
    GLint linked = 0;
    gl.GetProgramiv(program.id(), GL_LINK_STATUS, &linked);
    if (!linked) fail(source, program.id(), gl.GetProgramInfoLog);
    return program;
}

// Gives the size of the record.
u32 describe_record(GLuint slot, GLuint location, std::span<const u8> widths) {
    u32 offset = 0;
    for (const u8 floats : widths) {
        gl.EnableVertexAttribArray(location);
        gl.VertexAttribFormat(location, floats, GL_FLOAT, GL_FALSE, offset);
        gl.VertexAttribBinding(location++, slot);
        offset += floats * u32{sizeof(f32)};
    }
    return offset;
}

} // namespace

Pipeline make_pipeline(PipelineDesc desc) {
    GLuint id = 0;
    gl.GenVertexArrays(1, &id);
    gl.BindVertexArray(id);
    gl.VertexBindingDivisor(1, 1);
    return {make_program(desc), Handle(id, [](u32 old) { gl.DeleteVertexArrays(1, &old); }),
            describe_record(0, 0, desc.vertex), describe_record(1, GLuint(desc.vertex.size()), desc.instance),
            std::move(desc)};
}

} // namespace vantrel::gpu
