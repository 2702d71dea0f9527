# What makes a program look at home on a desktop: an icon, a version and a manifest. vantrel.exe has no console of its own.
set(icon ${PROJECT_BINARY_DIR}/unpacked/vantrel.ico)
add_custom_command(
    OUTPUT ${icon}
    COMMAND ${host_gen} --unpack ${container} ${PROJECT_BINARY_DIR}/unpacked
    DEPENDS ${container}
    VERBATIM)
function(add_resources program description)
    configure_file(assets/windows/program.rc.in ${program}.rc @ONLY)
    set_source_files_properties(${PROJECT_BINARY_DIR}/${program}.rc PROPERTIES
        OBJECT_DEPENDS "${icon};${PROJECT_SOURCE_DIR}/assets/windows/program.manifest")
    target_sources(${program} PRIVATE ${PROJECT_BINARY_DIR}/${program}.rc)
endfunction()
add_resources(vantrel "Vantrel")
add_resources(match_server "Vantrel match server")
set_target_properties(vantrel PROPERTIES WIN32_EXECUTABLE ON)

target_link_libraries(vantrel_base PRIVATE winmm)
