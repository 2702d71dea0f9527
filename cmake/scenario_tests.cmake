# scenario_test(NAME STATUS "what it prints" [WINDOW] [LONG] [AFTER:OtherName] SWITCH=value... [--option value]...)
# Runs playtest, or with WINDOW the game itself, in an empty folder of its own. The switches are given without QORV_.
# A LONG test is left out under the sanitizers. AFTER begins in a copy of the other test's folder, with its saves.
# A test is labelled with its switches and the tag of its result line, by which tools/scenarios finds it.
function(scenario_test name status output)
    set(program playtest)
    set(folder ${PROJECT_BINARY_DIR}/scenario_runs/${name})
    set(switches QORV_SEED=1 QORV_FULLSCREEN=0 QORV_EXIT_AFTER=900)
    set(options "")
    set(before "")
    string(REGEX MATCHALL "[A-Z][A-Z0-9_]*_RESULT" labels "${output}")
    list(TRANSFORM labels REPLACE _RESULT "")
    foreach(word IN LISTS ARGN)
        if(word STREQUAL WINDOW)
            set(program vantrel)
        elseif(word STREQUAL LONG)
            list(APPEND labels long)
        elseif(word MATCHES "^AFTER:(.+)")
            set(before ${CMAKE_MATCH_1})
        elseif(word MATCHES "^([^=]+)=")
            list(APPEND labels ${CMAKE_MATCH_1})
            list(APPEND switches QORV_${word})
        else()
            list(APPEND options ${word})
        endif()
    endforeach()
    add_test(NAME scenario.${name}
        COMMAND ${CMAKE_COMMAND} "-DCOMMAND=${CMAKE_COMMAND};-E;env;${switches};${CMAKE_CROSSCOMPILING_EMULATOR};$<TARGET_FILE:${program}>;${options}"
                -DDATA_DIR=${folder} -DAFTER=${before} -DSTATUS=${status} "-DOUTPUT=${output}"
                -P ${PROJECT_SOURCE_DIR}/tests/expect_run.cmake)
    set_tests_properties(scenario.${name} PROPERTIES LABELS "${labels}" FIXTURES_SETUP ${name} FIXTURES_REQUIRED "${before}")
endfunction()

# The harness itself
scenario_test(PrintsHashes 0 "tick=30 hash=[0-9a-f]+\n.*tick=60 hash=[0-9a-f]+\n" AIVSAI=1 --ticks 60 --hash-every 30)
scenario_test(OwesItsVerdict 1 "UIPATH_RESULT FAIL" UIPATH=MenuPlay --ticks 30)
scenario_test(NeedsADisplay 2 "SHADOWSTRESS_RESULT NODATA" SHADOWSTRESS=10)
scenario_test(WrongOption 1 "--speed.*at least" --speed 0)

# Menus and interface
foreach(word play exit files_yes files_no grant inertia)
    scenario_test(MenuButton.${word} 0 "MENUTEST_RESULT [A-Za-z]+ => OK" MENUTEST=${word} --ticks 30)
endforeach()
scenario_test(MenuButton.gfx 0 "90 %, rscale рендера 0.90.*SettingsRenderScaleAuto => OK" WINDOW MENUTEST=gfx)
scenario_test(MenuButton.privacy 0 "SettingsPrivacy => OK" WINDOW MENUTEST=privacy)
# Both use the clipboard.
set_tests_properties(scenario.MenuButton.privacy PROPERTIES DEPENDS Menus.ShortTextsAreCopiedAndPastedIntoEachField)
foreach(mode ru en switch auto)
    scenario_test(GameInLanguage.${mode} 0 "I18NTEST_RESULT OK" LONG I18NTEST=${mode} --ticks 9000)
endforeach()
string(JOIN , all_menus
    MenuSettings SettingsTabFrame SettingsTabEffects SettingsTabAudio SettingsTabControls SettingsTabLanguage
    SettingsTabInfo SettingsPrivacy PrivacyClose SettingsTabGeneral SettingsBack MenuModes ModesBack LoadMenuOpen
    SaveImportUrl BrowseCancel SaveImportBrowse "BrowseItem(0)" BrowseUp BrowseCancel SaveLoadBack MenuPlay MenuOpen
    SaveMenuOpen "SaveLoadSlot(0)" GameQuit GameQuitNo GameResume MenuOpen GameQuit GameQuitYes LoadMenuOpen
    "SaveLoadSlot(0)")
scenario_test(UiPathThroughAllMenus 0 "UIPATH_RESULT: OK[^\n]*фаза ИГРА" "UIPATH=${all_menus}" UIPATH_EVERY=1 NOINTRO=1 --ticks 700)
scenario_test(BadSlotLeadsToTheMenu 0 "слот 3 не прочитан.*UIPATH_RESULT: OK[^\n]*фаза МЕНЮ" LOADSLOT=3 UIPATH=MenuModes UIPATH_EVERY=1 --ticks 90)
scenario_test(UiPathMissesAnElement 1 "ШАГ 1: ОРГАНА «menuplay» НЕТ.*UIPATH_RESULT: НЕ ПРОЙДЕН — menuplay\n.*ШАГ 4" UIPATH=menuplay UIPATH_EVERY=0.5 --ticks 130)

# A whole game, controls and camera
scenario_test(FirstPerson 0 "FPTEST_RESULT OK" FPTEST=1 --ticks 900)
scenario_test(WholeGameByTheBus 0 "BUSTEST_RESULT OK" BUSTEST=1 --ticks 9000)
scenario_test(WholeGameInTheWindow 0 "BUSTEST_RESULT OK" WINDOW LONG BUSTEST=1 NOINTRO=1 RSCALE=0.3 SHADOWS=0)
scenario_test(FactoryRegulator 0 "FACTORYUI_RESULT OK" FACTORYUI=1 --ticks 4000)
scenario_test(BarsAreSwitchedOff 0 "BARSTEST_RESULT OK" WINDOW LONG BARSTEST=1 CEXDEMO=1 RSCALE=0.3 SHADOWS=0)
# A run in a window has no --ticks, so the screenshot key's switches ride on runs that end by themselves.
scenario_test(ScreenshotKeyIsPressed 0 "СКРИНШОТ МЕНЮ сохранён: [^\n]*vantrel_[0-9]+.png" WINDOW F12TEST=1 F12AT=0 MENUTEST=gfx)
scenario_test(HeadquartersAreTimed 0 "vantrel_[0-9]+.png.*HQPERF_RESULT label=rest [^\n]*frames=[1-9].*HQPERF_EXIT OK" WINDOW LONG HQPERF=rest F12_EVERY=40 NOINTRO=1 RSCALE=0.3 SHADOWS=0)
scenario_test(PanIsSmooth 0 "PANTEST_RESULT worst_step" PANTEST=1 --ticks 1200)
scenario_test(EnglishProblemPictures 0 "I18NPROBLEMTEST_RESULT OK" I18NPROBLEMTEST=1 --ticks 4000)

# Colony and economy
scenario_test(PadIsBuilt 0 "энергия \\+250.*энергобаланс \\+200.*BUILDPAD_RESULT OK" BUILDPADTEST=1 --ticks 9000)
scenario_test(FuelReachesThePad 0 "FUELTEST_RESULT OK" FUELTEST=1 --ticks 31000)
scenario_test(AirAndWaterBecomeFuel 0 "энергобаланс 830.*ISRUTEST_RESULT OK" ISRUTEST=1 --ticks 46000)
scenario_test(FuelChainIsWatched 0 "ISRUTEST: тик 5400 [^\n]*рейс true" ISRUTEST=1 ISRUWATCH=1 --ticks 5410)
scenario_test(FuelChainRunsHalfAnHour 0 "ISRUTEST_RESULT OK.*SOAK: кадр получаса, тик 54000" LONG ISRUTEST=1 ISRUSOAK=1 --ticks 54010)
# Carriers stop in the doorway, so only the driven robot can tell whether the halls are level.
scenario_test(WorkshopIsVisited 0 "ВНУТРИ ЗАЛА: проб [1-9][^\n]*пол ровный.*WORKSHOPTEST_RESULT OK" WORKSHOPTEST=1 LATPROBE=1 --ticks 15000)
scenario_test(WarehouseOnASlope 0 "ПЕРЕСЕЧЕНИЕ со склоном: [0-9].*GATESTAND fp 5.*GATESTAND_RESULT OK" GATESTAND=1 --ticks 9000)
scenario_test(DoorsOpenForCarriers 0 "GATEWATCH_RESULT OK" GATESTAND=1 GATEWATCH=1 --ticks 60000)
foreach(kind hq plant workshop warehouse sabatier compressor electrolyzer)
    scenario_test(PortWatch.${kind} 0 "PORTWATCH_RESULT OK" LONG PORTWATCH=${kind} PORTWATCHN=300 --ticks 61000)
endforeach()
# Nobody comes to it any more once the stores are full.
scenario_test(PortWatch.factory 0 "PORTWATCH_RESULT OK" LONG PORTWATCH=factory PORTWATCHN=200 --ticks 61000)
# The pad has no hall to go into.
scenario_test(PortWatch.pad 0 "PORTWATCH_RESULT NODATA: LandingPad кадров 12" PORTWATCH=Pad --ticks 61000)
scenario_test(PortWatch.build 0 "PORTWATCH_RESULT OK: снято 12" PORTWATCH=build --ticks 3000)
scenario_test(RobotLeavesTheFactory 0 "FACTORYWATCH_RESULT OK" AFTER:SaveInFlight LOADSLOT=9 FACTORYWATCH=1 --ticks 9000)
scenario_test(ZoneIsFilmed 0 "высот .50.0, 70.5.*ZONEWATCH_RESULT кадров 2" AFTER:SaveInFlight LOADSLOT=9 ZONEWATCH=1 ZONEWATCH_ALTS=50,x,70.5 --ticks 9000)
scenario_test(ColoniesAreCounted 0 "COLONYWATCH f=0 c=00 жителей 1[0-9][0-9] .*зданий 9.0стр .*реактор×2.*цикл 2" AFTER:SaveInFlight LOADSLOT=9 COLONYWATCH=1 COLONYWATCH_PERIOD=5 --ticks 3600)

# Hoppers
scenario_test(CockpitFlight 0 "HOPFP_RESULT OK" HOPFP=1 --ticks 12000)
scenario_test(CockpitSliderAndHorizon 0 "HOPFP_F4_RESULT OK" HOPFP=F4 --ticks 12000)
scenario_test(OutAndBack 0 "HOPDEMO_RESULT ok" LONG HOPDEMO=fly --ticks 62000)
scenario_test(CockpitOnTheGround 0 "ROCKGROUND_RESULT OK" HOPFP=rocks --ticks 3000)

# Saves
scenario_test(SaveInFlight 0 "энергия \\+200.*SAVETEST_RESULT OK" SAVETEST=1 --ticks 9000)
# Six more each, before the save and after the load.
scenario_test(CrewsAreRaised 0 "экстрактор 4 → 10, цех 8 → 14.*экстрактор 10, цех 14.*CARRIERTEST_RESULT OK" LONG AFTER:SaveInFlight LOADSLOT=9 CARRIERTEST=1 --ticks 20000)
scenario_test(CrewsAreLoaded 0 "экстрактор 10 рабочих, цех 14 .*CARRIERTEST_RESULT OK" LONG AFTER:CrewsAreRaised LOADSLOT=11 CARRIERTEST=check)
scenario_test(CrewsAreSavedAtOnce 0 "экстрактор 4 рабочих, цех 8 .*CARRIERTEST_RESULT OK" AFTER:SaveInFlight LOADSLOT=9 CARRIERTEST=fast --ticks 9000)
scenario_test(CrewsSavedAtOnceAreLoaded 0 "экстрактор 10 рабочих, цех 14 .*CARRIERTEST_RESULT OK" AFTER:CrewsAreSavedAtOnce LOADSLOT=11 CARRIERTEST=check)

# Network and language models
add_test(NAME net.TwentyMinutesOnABadLine COMMAND net_tests --gtest_also_run_disabled_tests --gtest_filter=*.DISABLED_*)
set_tests_properties(net.TwentyMinutesOnABadLine PROPERTIES LABELS long)
if(NOT WIN32)
    add_test(NAME scenario.TwoPlayersCannotFly COMMAND ${PROJECT_SOURCE_DIR}/tests/net/two_players ${PROJECT_BINARY_DIR})
    set_tests_properties(scenario.TwoPlayersCannotFly PROPERTIES ENVIRONMENT QORV_HOPNETTEST=1 LABELS "long;HOPNETTEST")
elseif(CMAKE_CROSSCOMPILING)
    add_test(NAME windows.PlaysAgainstLinux COMMAND ${PROJECT_SOURCE_DIR}/tests/net/two_players ${VANTREL_HOST_BUILD} --ticks 600)
    set_tests_properties(windows.PlaysAgainstLinux PROPERTIES ENVIRONMENT WINDOWS_BUILD=${PROJECT_BINARY_DIR})
    add_test(NAME windows.PlaysFromTheArchive COMMAND ${PROJECT_SOURCE_DIR}/tests/play_archive ${PROJECT_BINARY_DIR}/vantrel-windows.zip)
endif()

# Matches and demonstrations
scenario_test(ViewerStandsOnTheRamp 0 "RAMPFP: доля 0.50 [^\n]*на настиле да" HOPDEMO=rampfp RAMPFPT=0.5 --ticks 2)
scenario_test(SmallColonyIsBuilt 0 "CEXDEMO: тестовая.*зданий 6.0стр" CEXDEMO=1 COLONYWATCH=1 COLONYWATCH_PERIOD=60 UIPATH=MenuPlay --ticks 2100)
scenario_test(BuildingsStandInARow 0 "зданий 6.2стр" BCAM=1 POWERCUT=1 BUILDDEMO=1 COLONYWATCH=1 COLONYWATCH_PERIOD=1 UIPATH=MenuPlay --ticks 300)
# A reactor needs a headquarters near it, which the row of buildings has.
scenario_test(SitesAreCounted 0 "SITEDEMO_RESULT pts=[0-9]+ ok=[1-9][0-9]* bad=[1-9]" WINDOW LONG SITEDEMO=1 BCAM=1 SHOTW=320 SHOTH=200 --shot sites.png)
scenario_test(LasersAreFired 0 "скриптовый.*LASERDEMO: [^\n]*лучей=[1-9]" WINDOW LONG LASERDEMO=1 SHOTW=320 SHOTH=200 --shot lasers.png)
scenario_test(MarchInTheOpen 0 "3001 вантрел.*MARCHTEST_RESULT OK: 18" LONG MARCHTEST=1 --ticks 3000)
scenario_test(MarchThroughTheBase 0 "3001 вантрел.*MARCHTEST_RESULT OK: 26" LONG MARCHTEST=base --ticks 3000)
scenario_test(MarchNeedsABase 1 "MARCHTEST_RESULT FAIL: вражеской базы нет" MARCHTEST=base NOENEMY=1 --ticks 300)
scenario_test(CommandersReport 0 "AIVSAI тик 1800.*AISMOKE_STAT tick=1800" AIVSAI=1 --ticks 1810)
scenario_test(SmokeRunReports 0 "AISMOKE_STAT tick=1800" AISMOKE=1 --ticks 1810)
scenario_test(MatchEndsInATie 0 "MATCH_STALL.*MATCH_RESULT winner=faction2 [^\n]*timeout.*авто-выход" MATCH=1 MATCH_LIMIT=+5500 UIPATH=MenuPlay --ticks 6000)
scenario_test(OlympusIsReached 0 "OLYMPUS_MISSION.*экипаж 10.*OLYMPUS_RESULT" LONG AIVSAI=1 FOCUS=-135.2,18.0 OLYMPUS_AT=1 OLYMPUS_UNITS=20 --ticks 140000)

# Pictures and speed
set(small_window WINDOW LONG RSCALE=0.3)
scenario_test(MarchIsTimed 0 "5001 вантрел.*марш=[45][0-9][0-9][0-9] .*PERFTEST_RESULT tps_min" LONG PERFTEST=1 --ticks 2000)
scenario_test(TimedMarchNeedsABase 1 "PERFTEST_RESULT FAIL: вражеской базы нет" PERFTEST=1 NOENEMY=1 --ticks 300)
scenario_test(BattleIsTimed 0 "AUTOPLAY_RESULT min=[^\n]*frames=[1-9]" ${small_window} AUTOPLAY=1 BENCH=1 SHADOWS=0)
scenario_test(StillFrameIsTimed 0 "PERFSTAND_RESULT тик=[0-9]+ высота=175м кадров=4 " ${small_window} AFTER:SaveInFlight LOADSLOT=9 PERFSTAND=1 PERFALT=x PERFWARM=2 PERFN=4)
scenario_test(CrowdCastsShadows 0 "в радиусе [1-9].*SHADOWSTRESS_RESULT OK" ${small_window} AFTER:SaveInFlight LOADSLOT=9 SHADOWSTRESS=200)
# It judges the graphics card, which a machine for tests lacks.
scenario_test(PlacesAreTimed "0|1" "MAPTEST_RESULT\nfps_avg=[1-9].*MAPTEST gates: " LONG ${small_window} MAPTEST=1 PERSIDE=10 SHADOWS=0)
scenario_test(ZoomIsFilmed 0 "SHADOWZOOM_RESULT кадров 11 · самый быстрый шаг камеры [1-9]" SHADOWZOOM=1 --ticks 600)
scenario_test(ScaleSceneIsSet 0 "SCALECMP: всего юнитов=2000, юнит0 в 4.0 м" SCALECMP=1 UIPATH=MenuPlay UIPATH_EVERY=1 --ticks 90)
scenario_test(GateViewMissesItsSave 0 "GATEFP: сейв слот 0 не прочитан" GATEFP=x3 --ticks 2)
scenario_test(GateIsSeenFromWithin 0 "пол под героем.*GATEFP: Warehouse найден" WINDOW LONG AFTER:SaveInFlight DATA_DIR=scenarios GATEFP=+9 GATEINSIDE=3 SHOTW=320 SHOTH=200 --shot gate.png)
scenario_test(LanesAreProbed 0 "LATPROBE: 60 с, seed 1, роботов на дорожках [1-9].*пол ровный.*ПОДХОД к Warehouse.*на рампе. порт 0" AFTER:SaveInFlight LOADSLOT=9 LATPROBE=1 --ticks 3600)
scenario_test(DeckQueriesAreCounted 0 "DECKPERF: 120 с, запросов [1-9]" DECKPERF=1 GATESTAND=1 --ticks 9000)

# Stand and probes
scenario_test(StandOpensFromTheModes 0 "ОСМОТР: warehouse,.*UIPATH_RESULT: OK[^\n]*экран РЕЖИМЫ" UIPATH=MenuModes,ModeViewer,ViewerNext,ViewerExit UIPATH_EVERY=1 --ticks 400)
scenario_test(StandKnowsItsShapes 0 "VIEWERQ_RESULT OK" WINDOW VIEWER=hopper VIEWERQ=1 SHOTW=320 SHOTH=200 --shot stand.png)
scenario_test(StandPanelAnswers 0 "VIEWERUI_RESULT: OK" WINDOW VIEWER=hq VIEWERUI=1 SHOTW=320 SHOTH=200 --shot stand.png)
scenario_test(StandIsNotOpen 1 "VIEWERQ_RESULT FAIL: осмотр не открыт" WINDOW VIEWERQ=1 SHOTW=320 SHOTH=200 --shot stand.png)
