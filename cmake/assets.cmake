# The asset container: made by `gen`, linked into every program that asks for an asset.
set(VANTREL_HOST_BUILD "" CACHE PATH "A finished build for this machine, whose gen and assets a cross build takes")

# gen cannot link the library that holds its output, so it compiles the few files it shares with it.
file(GLOB gen_sources CONFIGURE_DEPENDS tools/gen/*.cpp tools/gen/*.h)
list(APPEND gen_sources src/planet/asset_container.cpp src/planet/image.cpp src/planet/relief_ramp.cpp
    src/scene/globe/tile_noise.cpp)
# What writes map packs stands apart: the container does not depend on it, and tests use the writer too.
add_library(pack_writer STATIC tools/gen/pack/pack_writer.cpp)
target_include_directories(pack_writer INTERFACE tools/gen/pack)
target_link_libraries(pack_writer PRIVATE vantrel_base ZLIB::ZLIB zstd::libzstd_static)
add_executable(gen ${gen_sources} tools/gen/pack/own_pack.cpp src/planet/terrain.cpp)
target_link_libraries(gen PRIVATE pack_writer vantrel_base PNG::PNG JPEG::JPEG)
if(MSVC)
    set_source_files_properties(src/planet/image.cpp PROPERTIES COMPILE_OPTIONS /wd4611) # setjmp in C++
else()
    target_compile_options(gen PRIVATE -O3 -fno-sanitize=all) # seconds in every build type
endif()

if(VANTREL_HOST_BUILD)
    set(host_gen ${VANTREL_HOST_BUILD}/gen)
    set(container ${VANTREL_HOST_BUILD}/assets.bin)
else()
    set(host_gen gen)
    set(container ${PROJECT_BINARY_DIR}/assets.bin)
    file(GLOB asset_sources CONFIGURE_DEPENDS assets/sources/*.png)
    # Depends on what decides the bytes, not on the program: that is linked anew with every change to base.
    add_custom_command(
        OUTPUT ${container}
        COMMAND gen ${PROJECT_SOURCE_DIR}/assets/sources ${container}
        DEPENDS ${gen_sources} ${asset_sources} src/base/exact_math.cpp src/planet/elevation_code.h
        COMMENT "Generating the assets"
        VERBATIM)
endif()

# A static library, so that a program without assets does not carry them.
add_library(vantrel_assets STATIC assets/embedded.cpp)
target_link_libraries(vantrel_assets PRIVATE vantrel_base)
if(WIN32)
    enable_language(RC)
    file(CONFIGURE OUTPUT assets.rc CONTENT "ASSETS RCDATA \"${container}\"\n")
    set(embedding ${PROJECT_BINARY_DIR}/assets.rc)
    # The linker takes no resource out of a library.
    add_library(vantrel_resources OBJECT ${embedding})
    target_link_libraries(vantrel_assets INTERFACE vantrel_resources $<TARGET_OBJECTS:vantrel_resources>)
else()
    set(embedding assets/embedded.cpp)
    target_compile_definitions(vantrel_assets PRIVATE ASSET_CONTAINER="${container}")
    set_target_properties(vantrel_assets PROPERTIES CXX_COMPILER_LAUNCHER "") # ccache does not see the container
endif()
set_source_files_properties(${embedding} PROPERTIES OBJECT_DEPENDS ${container})
target_link_libraries(vantrel_core INTERFACE vantrel_assets)
