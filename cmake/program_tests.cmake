# The programs as a user meets them: what they print and how they exit.
function(add_run_test name status output program)
    add_test(NAME ${program}.${name}
        COMMAND ${CMAKE_COMMAND} "-DCOMMAND=${CMAKE_CROSSCOMPILING_EMULATOR};$<TARGET_FILE:${program}>;${ARGN}" -DSTATUS=${status} "-DOUTPUT=${output}"
                -DDATA_DIR=${PROJECT_BINARY_DIR}/test_data/${program}.${name} -P ${PROJECT_SOURCE_DIR}/tests/expect_run.cmake)
endfunction()

set(broken ${PROJECT_BINARY_DIR}/broken_input)
file(WRITE ${broken}/elevation.png "VNLASST1 and no image either")

add_run_test(WrongArgument 1 "usage: gen" gen --frobnicate)
add_run_test(MissingImage 1 "cannot read .*elevation.png" gen ${broken}/nowhere ${broken}/out)
add_run_test(BrokenImage 1 "elevation.png.*not a readable PNG image" gen ${broken} ${broken}/out)
add_run_test(DamagedContainer 1 "the asset container is damaged" gen --unpack ${broken}/elevation.png ${broken})

add_run_test(DescribesTheStart 0 "^elevation_m=-[0-9.]+ height_m=153.5[0-9]+ rocks=14 deposits=3\n$" simulate --at 19.9729729 15.0073167)
add_run_test(PlaceCutShort 1 "takes a longitude and a latitude" simulate --at 20)
add_run_test(PlaceBeyondThePole 1 "the latitude must be .* not '91'" simulate --at 20 91)
add_run_test(PrintsTheProbes 0 "MOLASCAN высочайшая: lon=-13[23][.0-9]+ lat=1[67].*MOLASCAN глубочайшая: lon=-5[78]" simulate --at 0 0)
set_tests_properties(simulate.PrintsTheProbes PROPERTIES ENVIRONMENT QORV_MOLASCAN=1)
add_run_test(DescribesAPack 0 "Рельеф: MarsPack «vantrel».*elevation_m=2[01][0-9][0-9][0-9]\\." simulate --at -133 17.5)
set_tests_properties(simulate.DescribesAPack PROPERTIES ENVIRONMENT "QORV_TERRAIN_BACKEND=pack;QORV_PACK_PATH=${test_pack}")

file(WRITE ${broken}/commands.txt "0 ClearSelection\n5 Move { target: (0, 0, 0) }\n")
add_run_test(PlaysAGame 0 "^tick=2 hash=[0-9a-f]+\nticks=3 hash=[0-9a-f]+ robots=5,5 buildings=0,0 metal=250.0,250.0 .* verdict=none\n"
    simulate --per-side 5 --ticks 3 --hash-every 2)
set_tests_properties(simulate.PlaysAGame PROPERTIES ENVIRONMENT QORV_LOG=warn)
add_run_test(UnknownOption 1 "--speed.*unknown option" simulate --speed 9)
add_run_test(BadCommand 1 "commands.txt.*line 2.*target" simulate --commands ${broken}/commands.txt)

add_run_test(NoPort 1 "usage: match_server" match_server --listen localhost)

add_run_test(NoDisplay 1 "init failed: there is no display[^\n]*\n$" vantrel)
set_tests_properties(vantrel.NoDisplay PROPERTIES ENVIRONMENT SDL_VIDEODRIVER=none)
add_run_test(LastShotCounts 0 "Saved screenshot to .*second.png" vantrel --shot first.txt --shot ${broken}/second.png)
add_run_test(ShotCannotBeWritten 1 "capture failed: cannot write [^\n]*nowhere" vantrel --shot ${broken}/nowhere/shot.png)
set_tests_properties(vantrel.LastShotCounts vantrel.ShotCannotBeWritten PROPERTIES ENVIRONMENT "QORV_SHOTW=64;QORV_SHOTH=64")

add_run_test(Saves 0 "ticks=40 " simulate --mode aivsai --ticks 40 --save ${broken}/match.sav)
add_run_test(GoesOnFromTheSave 0 "режим наблюдателя.*ticks=50 |ticks=50 .*режим наблюдателя" simulate --load ${broken}/match.sav --ticks 10)
set_tests_properties(simulate.Saves PROPERTIES FIXTURES_SETUP saved_match)
set_tests_properties(simulate.GoesOnFromTheSave PROPERTIES FIXTURES_REQUIRED saved_match)
add_run_test(SaveIntoAMissingFolder 1 "cannot write" simulate --ticks 1 --save ${broken}/nowhere/match.sav)
add_run_test(DamagedSave 1 "файл повреждён" simulate --load ${broken}/elevation.png)

# Whatever a player does, his colonies go on.
foreach(seed 13 65 240)
    add_run_test(PlayerByChance.${seed} 0 "standstills=0 idle_colonies=0 unfinished=0 given_up=0\n"
        simulate --seed ${seed} --player chance --ticks 216000 --watch 10)
    set_tests_properties(simulate.PlayerByChance.${seed} PROPERTIES LABELS long ENVIRONMENT QORV_LOG=warn)
endforeach()

# The layer rules turn away each way round them.
function(add_layer_test name layer line output)
    set(tree ${PROJECT_BINARY_DIR}/broken_layers/${name})
    file(CONFIGURE OUTPUT ${tree}/${layer}/file.cpp CONTENT "${line}\n")
    add_test(NAME layers.${name}
        COMMAND ${CMAKE_COMMAND} -DSRC=${tree} -DLAYERS=${layer} -P ${PROJECT_SOURCE_DIR}/cmake/layer_rules.cmake)
    set_tests_properties(layers.${name} PROPERTIES PASS_REGULAR_EXPRESSION "CMake Error.*${output}")
endfunction()
add_layer_test(Upward simulation "#include <app/app.h>" "include[ \n]+app")
add_layer_test(Relative simulation "#include \"../app/app.h\"" "from[ \n]+src")
add_layer_test(BareSine simulation "return sin(x)" "exact_math")
add_layer_test(SineInBase base "return std::sin(x)" "exact_math")
add_layer_test(Unordered planet "std::unordered_map<int, int> cells" "unordered")
