set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR})

find_program(CCACHE ccache)
if(CCACHE)
    # With paths relative to the checkout, a new one is built from what another has left in the cache. The compiler's own
    # list of headers says what a file depends on, which spares a machine with an empty cache one preprocessing of each.
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 ${CCACHE})
endif()

if(MSVC)
    add_compile_options(/W4 /WX /utf-8 /permissive- /fp:precise)
    return()
endif()

# A fused multiply-add rounds once instead of twice, so a machine that has it would compute another world.
add_compile_options(-march=x86-64-v2 -ffp-contract=off -fno-math-errno)
add_compile_options(-Wall -Wextra -Wpedantic -Werror -Wno-missing-field-initializers)
# g++ 12 reports overlapping copies in plain std::string concatenation.
add_compile_options($<$<CXX_COMPILER_ID:GNU>:-Wno-restrict>)
if(MINGW)
    # The library's own semaphores lose wake-ups there, and then a thread that was told to stop never ends.
    add_compile_definitions(_GLIBCXX_USE_POSIX_SEMAPHORE=1)
endif()
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -DNDEBUG")
set(CMAKE_CXX_FLAGS_DEBUG "-O1 -g1 -D_GLIBCXX_ASSERTIONS")

if(VANTREL_SANITIZERS)
    add_compile_options(-fsanitize=${VANTREL_SANITIZERS} -fno-sanitize-recover=all -fno-omit-frame-pointer)
    # The instrumented code draws false reports from these.
    add_compile_options(-Wno-maybe-uninitialized -Wno-array-bounds -Wno-stringop-overflow)
    # Asio has fences, which the thread sanitizer cannot follow; its locks order the same accesses.
    add_compile_options($<$<CXX_COMPILER_ID:GNU>:-Wno-tsan>)
    add_link_options(-fsanitize=${VANTREL_SANITIZERS})
endif()
