# A static library of the given folders below src. It builds only while they keep the rules of src/README.md.
function(add_layer_library name)
    set(files "")
    foreach(layer IN LISTS ARGN)
        file(GLOB_RECURSE found CONFIGURE_DEPENDS src/${layer}/*.cpp src/${layer}/*.h)
        list(APPEND files ${found})
    endforeach()

    set(rules ${PROJECT_SOURCE_DIR}/cmake/layer_rules.cmake)
    add_custom_command(
        OUTPUT ${name}.layers
        COMMAND ${CMAKE_COMMAND} -DSRC=${PROJECT_SOURCE_DIR}/src "-DLAYERS=${ARGN}" -P ${rules}
        COMMAND ${CMAKE_COMMAND} -E touch ${name}.layers
        DEPENDS ${files} ${rules}
        COMMENT "Checking the layers of ${name}"
        VERBATIM)

    add_library(${name} STATIC ${files} ${name}.layers)
    set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX)
    target_include_directories(${name} PUBLIC src)
endfunction()

function(embed_shaders target)
    file(GLOB_RECURSE shaders CONFIGURE_DEPENDS src/*.glsl)
    set(script ${PROJECT_SOURCE_DIR}/cmake/shaders.cmake)
    add_custom_command(
        OUTPUT shader_files.cpp
        COMMAND ${CMAKE_COMMAND} -DSRC=${PROJECT_SOURCE_DIR}/src -DOUTPUT=shader_files.cpp -P ${script}
        DEPENDS ${shaders} ${script}
        VERBATIM)
    target_sources(${target} PRIVATE shader_files.cpp)
endfunction()

# Players find out by it whether they have the same rules.
function(embed_rules_checksum target)
    set(script ${PROJECT_SOURCE_DIR}/cmake/rules_checksum.cmake)
    set(files src/bus/order_reader.cpp assets/sources/elevation.png)
    foreach(layer IN LISTS ARGN)
        file(GLOB_RECURSE found CONFIGURE_DEPENDS src/${layer}/*.cpp src/${layer}/*.h)
        list(APPEND files ${found})
    endforeach()
    add_custom_command(
        OUTPUT rules_checksum.cpp
        COMMAND ${CMAKE_COMMAND} -DSOURCE=${PROJECT_SOURCE_DIR} "-DLAYERS=${ARGN}" -DOUTPUT=rules_checksum.cpp -P ${script}
        DEPENDS ${files} ${script}
        VERBATIM)
    target_sources(${target} PRIVATE rules_checksum.cpp)
endfunction()
