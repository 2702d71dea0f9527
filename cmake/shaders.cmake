# Writes OUTPUT, a source file that holds every .glsl file below SRC.
file(GLOB_RECURSE shaders RELATIVE ${SRC} ${SRC}/*.glsl)
set(texts "")
set(rows "")
foreach(shader IN LISTS shaders)
    string(MAKE_C_IDENTIFIER ${shader} name)
    file(READ ${SRC}/${shader} bytes HEX)
    string(REGEX REPLACE "(..)" "'\\\\x\\1'," bytes "${bytes}")
    string(APPEND texts "constexpr char ${name}[] = {${bytes}0};\n")
    string(APPEND rows "{\"${shader}\", ${name}},\n")
endforeach()
file(WRITE ${OUTPUT} "#include \"gpu/pipeline.h\"\nnamespace vantrel::gpu {\n${texts}"
    "constexpr ShaderFile FILES[] = {\n${rows}};\nstd::span<const ShaderFile> shader_files() { return FILES; }\n}\n")
