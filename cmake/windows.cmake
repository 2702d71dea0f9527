# What makes vantrel.exe a program for a desktop: no console of its own, an icon, a version and a manifest.
set(icon ${PROJECT_BINARY_DIR}/unpacked/vantrel.ico)
add_custom_command(
    OUTPUT ${icon}
    COMMAND ${host_gen} --unpack ${container} ${PROJECT_BINARY_DIR}/unpacked
    DEPENDS ${container}
    VERBATIM)
configure_file(assets/windows/vantrel.rc.in vantrel.rc @ONLY)
set_source_files_properties(${PROJECT_BINARY_DIR}/vantrel.rc PROPERTIES
    OBJECT_DEPENDS "${icon};${PROJECT_SOURCE_DIR}/assets/windows/vantrel.manifest")
target_sources(vantrel PRIVATE ${PROJECT_BINARY_DIR}/vantrel.rc)
set_target_properties(vantrel PROPERTIES WIN32_EXECUTABLE ON)

target_link_libraries(vantrel_base PRIVATE winmm)
