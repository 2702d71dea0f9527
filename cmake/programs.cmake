# A program from every source file of a folder.
function(add_program name folder)
    file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE ${ARGN})
endfunction()

function(list_folders result parent)
    file(GLOB sources CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR}/${parent} ${parent}/*/*.cpp)
    list(TRANSFORM sources REPLACE "/.*" "")
    list(REMOVE_DUPLICATES sources)
    set(${result} ${sources} PARENT_SCOPE)
endfunction()

add_program(playtest tools/playtest vantrel_game)
add_program(render_sound tools/render_sound vantrel_audio)

list_folders(tools tools)
foreach(tool IN LISTS tools)
    if(NOT TARGET ${tool})
        add_program(${tool} tools/${tool} vantrel_core)
    endif()
endforeach()

file(GLOB support CONFIGURE_DEPENDS tests/support/*.cpp)
add_library(test_support STATIC ${support})
target_include_directories(test_support PUBLIC tests)
target_link_libraries(test_support PUBLIC vantrel_core)
set_source_files_properties(tests/support/paths.cpp PROPERTIES COMPILE_DEFINITIONS SOURCE_DIR="${PROJECT_SOURCE_DIR}")

add_library(test_main STATIC tests/main.cpp)
target_link_libraries(test_main PUBLIC test_support GTest::gtest)

enable_testing()
include(GoogleTest)
list_folders(suites tests)
list(REMOVE_ITEM suites support)
foreach(suite IN LISTS suites)
    add_program(${suite}_tests tests/${suite} test_main)
    gtest_discover_tests(${suite}_tests DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 120)
endforeach()

foreach(suite IN ITEMS controls links net ui scene app scenarios)
    if(suite IN_LIST suites)
        target_link_libraries(${suite}_tests PRIVATE vantrel_game)
    endif()
endforeach()

target_link_libraries(audio_tests PRIVATE ${vorbisenc_library} vantrel_audio)
target_link_libraries(scene_tests PRIVATE SDL2::SDL2) # for the declarations of OpenGL

# The map pack that tests play on.
set(test_pack ${PROJECT_BINARY_DIR}/test_pack)
add_custom_command(
    OUTPUT ${test_pack}/vantrel.manifest.json
    COMMAND ${host_gen} --pack ${test_pack}
    DEPENDS ${container} tools/gen/pack/own_pack.cpp tools/gen/pack/pack_writer.cpp
    COMMENT "Generating the map pack for tests"
    VERBATIM)
add_custom_target(make_test_pack ALL DEPENDS ${test_pack}/vantrel.manifest.json)
add_dependencies(make_test_pack vantrel_assets)
target_link_libraries(pack_tests PRIVATE pack_writer vantrel_game)
target_compile_definitions(pack_tests PRIVATE TEST_PACK="${test_pack}")
add_dependencies(pack_tests make_test_pack)

# The same functions must give the same bits when the compiler may use fused multiply-add.
if(NOT MSVC)
    add_executable(exact_math_fma_tests src/base/exact_math.cpp tests/base/exact_math_test.cpp)
    target_include_directories(exact_math_fma_tests PRIVATE src)
    target_compile_options(exact_math_fma_tests PRIVATE -mfma -O3)
    target_link_libraries(exact_math_fma_tests PRIVATE GTest::gtest_main)
    gtest_discover_tests(exact_math_fma_tests TEST_PREFIX fma. DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 120)
endif()

# A type of one name in two headers that no file includes together would pass unnoticed, and the linker would take the
# functions of either for both. One file with all headers does not compile then. The .cpp files keep theirs to themselves.
if(CMAKE_BUILD_TYPE STREQUAL Release AND NOT CMAKE_CROSSCOMPILING)
    file(GLOB_RECURSE headers CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR}/src src/*.h)
    list(TRANSFORM headers REPLACE "(.+)" "#include \"\\1\"\n")
    list(JOIN headers "" includes)
    file(CONFIGURE OUTPUT all_headers.cpp CONTENT "${includes}" @ONLY)
    add_library(all_headers OBJECT ${PROJECT_BINARY_DIR}/all_headers.cpp)
    target_compile_options(all_headers PRIVATE -O0)
    target_link_libraries(all_headers PRIVATE vantrel_game SDL2::SDL2)
endif()

if(NOT CMAKE_CROSSCOMPILING)
    find_package(benchmark REQUIRED)
    add_program(bench bench test_support vantrel_game benchmark::benchmark_main)
    set_source_files_properties(bench/pack_bench.cpp PROPERTIES COMPILE_DEFINITIONS TEST_PACK="${test_pack}")
    add_dependencies(bench make_test_pack)
endif()
