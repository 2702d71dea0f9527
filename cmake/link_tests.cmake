# Tests of the outside commanders that need a second program: the stand-in for a language-model service, or Python.
add_program(service_tests tests/links/service test_main vantrel_game)

# The stand-in runs on Linux. A Windows build is tested beside that of a Linux build, named in VANTREL_STAND_IN.
if(CMAKE_SYSTEM_NAME STREQUAL Linux)
    find_package(PkgConfig REQUIRED)
    pkg_check_modules(httplib REQUIRED IMPORTED_TARGET cpp-httplib)
    add_program(stand_in tests/links/stand_in PkgConfig::httplib nlohmann_json::nlohmann_json Threads::Threads)
    # Its library is not instrumented, and it is not what is being tested.
    target_compile_options(stand_in PRIVATE -fno-sanitize=all -O0)
    target_link_options(stand_in PRIVATE -fno-sanitize=all)
    set(VANTREL_STAND_IN $<TARGET_FILE:stand_in>)
elseif(NOT VANTREL_STAND_IN)
    return()
endif()

# link_test(NAME "what it prints" LAUNCHER PROGRAM SWITCH=value... [--option value]...)
function(link_test name output launcher program)
    set(switches ${ARGN} SEED=1 EXIT_AFTER=900)
    list(FILTER switches INCLUDE REGEX "=")
    set(labels ${ARGN})
    list(FILTER labels INCLUDE REGEX "=")
    list(TRANSFORM labels REPLACE "=.*" "")
    list(TRANSFORM switches PREPEND QORV_)
    set(options ${ARGN})
    list(FILTER options EXCLUDE REGEX "=")
    set(command ${CMAKE_COMMAND} -E env ${switches} ${launcher} ${CMAKE_CROSSCOMPILING_EMULATOR} $<TARGET_FILE:${program}> ${options})
    add_test(NAME links.${name}
        COMMAND ${CMAKE_COMMAND} "-DCOMMAND=${command}" -DDATA_DIR=${PROJECT_BINARY_DIR}/scenario_runs/links.${name}
                -DSTATUS=0 "-DOUTPUT=${output}" -P ${PROJECT_SOURCE_DIR}/tests/expect_run.cmake)
    set_tests_properties(links.${name} PROPERTIES LABELS "${labels}")
endfunction()

set(model "stand-in/Nemotron-3-Super")
link_test(Service "PASSED" ${VANTREL_STAND_IN} service_tests)
link_test(ModelFliesTheHopper "режим 2 стартовал .llm=${model}, llm2=\\).*LLMHOPTEST_RESULT OK: .* PASSENGERS=3 "
    ${VANTREL_STAND_IN} playtest LLMTEST=2 LLMHOPTEST=1 LOG=trace --ticks 2000)
link_test(TwoModelsMeetAtWar "ВОЙНА.*режим 4 стартовал .llm=${model}, llm2=${model}\\).*requests=80 "
    ${VANTREL_STAND_IN} playtest LLMTEST=4 --ticks 600)
# This one refuses a temperature, and sends back all that a reasoning model does.
link_test(ModelBuildsAColony "режим 3 стартовал .llm=, llm2=stand-in/Reasoner\\).*player 0 has a working colony.* refused=1 "
    ${VANTREL_STAND_IN} playtest LLMTEST=3 LLMMODEL=stand-in/Reasoner --ticks 40000)
link_test(GameOutlivesAFaultyService "LLMTEST_RESULT OK.*status 500.*неизвестный инструмент.*requests=40 "
    ${VANTREL_STAND_IN} playtest LLMTEST=2 LLMMODEL=faulty/all LOG=trace --ticks 600)

find_package(Python3 REQUIRED COMPONENTS Interpreter)
set(play_example ${Python3_EXECUTABLE} ${PROJECT_SOURCE_DIR}/tests/links/play_example.py ${PROJECT_SOURCE_DIR}/examples/commander.py)
link_test(ExampleBuildsASecondRobot "robots: 2" "${play_example}" playtest CONNECT=0 --ticks 60000)
foreach(name ModelBuildsAColony ExampleBuildsASecondRobot)
    set_property(TEST links.${name} APPEND PROPERTY LABELS long)
endforeach()
