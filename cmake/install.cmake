# `cmake --install` installs the library, the program vohost, and the CMake package VoAudioPlugins. Other
# hosts link to the target VoAudioPlugins::host of this package.
include(CMakePackageConfigHelpers)

install(TARGETS VoAudioPlugins LIBRARY DESTINATION lib)
install(TARGETS vohost RUNTIME DESTINATION bin)

set_target_properties(vo_host PROPERTIES EXPORT_NAME host)
install(TARGETS vo_platform vo_core vo_data vo_audio vo_graphics vo_gui vo_resource_pack vo_plugins vo_panels vo_library
        vo_host
    EXPORT VoAudioPlugins ARCHIVE DESTINATION lib/VoAudioPlugins)
install(EXPORT VoAudioPlugins NAMESPACE VoAudioPlugins:: FILE targets.cmake DESTINATION lib/cmake/VoAudioPlugins)
install(DIRECTORY src/ host DESTINATION include/VoAudioPlugins FILES_MATCHING PATTERN [^.]*.h)

configure_package_config_file(cmake/package.cmake.in ${PROJECT_BINARY_DIR}/VoAudioPluginsConfig.cmake
    INSTALL_DESTINATION lib/cmake/VoAudioPlugins)
write_basic_package_version_file(${PROJECT_BINARY_DIR}/VoAudioPluginsConfigVersion.cmake
    COMPATIBILITY SameMajorVersion)
install(FILES ${PROJECT_BINARY_DIR}/VoAudioPluginsConfig.cmake ${PROJECT_BINARY_DIR}/VoAudioPluginsConfigVersion.cmake
    cmake/dependencies.cmake DESTINATION lib/cmake/VoAudioPlugins)
