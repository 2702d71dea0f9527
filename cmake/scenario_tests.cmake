# scenario_test(NAME STATUS "what it prints" [WINDOW] SWITCH=value... [--option value]...)
# Runs playtest, or with WINDOW the game itself, in an empty folder of its own. The switches are given without QORV_.
function(scenario_test name status output)
    set(program playtest)
    set(folder ${PROJECT_BINARY_DIR}/scenario_runs/${name})
    set(switches QORV_SEED=1 QORV_FULLSCREEN=0 QORV_EXIT_AFTER=900)
    set(options "")
    foreach(word IN LISTS ARGN)
        if(word STREQUAL WINDOW)
            set(program vantrel)
        elseif(word MATCHES "=")
            list(APPEND switches QORV_${word})
        else()
            list(APPEND options ${word})
        endif()
    endforeach()
    add_test(NAME scenario.${name}
        COMMAND ${CMAKE_COMMAND} "-DCOMMAND=${CMAKE_COMMAND};-E;env;${switches};${CMAKE_CROSSCOMPILING_EMULATOR};$<TARGET_FILE:${program}>;${options}"
                -DDATA_DIR=${folder} -DSTATUS=${status} "-DOUTPUT=${output}" -P ${PROJECT_SOURCE_DIR}/tests/expect_run.cmake)
endfunction()

# The harness itself
scenario_test(PrintsHashes 0 "tick=30 hash=[0-9a-f]+\n.*tick=60 hash=[0-9a-f]+\n" AIVSAI=1 --ticks 60 --hash-every 30)
scenario_test(OwesItsVerdict 1 "UIPATH_RESULT FAIL" UIPATH=MenuPlay --ticks 30)
scenario_test(NeedsADisplay 2 "SHADOWSTRESS_RESULT NODATA" SHADOWSTRESS=10)
scenario_test(WrongOption 1 "--speed.*at least" --speed 0)

# Menus and interface
scenario_test(UiPathMissesAnElement 1 "ШАГ 1: ОРГАНА «menuplay» НЕТ.*UIPATH_RESULT: НЕ ПРОЙДЕН — menuplay\n.*ШАГ 4" UIPATH=menuplay UIPATH_EVERY=0.5 --ticks 130)

# A whole game, controls and camera

# Colony and economy

# Hoppers

# Saves

# Network and language models

# Matches and demonstrations

# Pictures and speed

# Stand and probes
