# What hosts load: all rooms behind a version script, without the "lib" prefix.
add_library(VoAudioPlugins MODULE ${PROJECT_SOURCE_DIR}/cmake/exports.map)
set_target_properties(VoAudioPlugins PROPERTIES
    PREFIX ""
    LINKER_LANGUAGE CXX
    LINK_DEPENDS ${PROJECT_SOURCE_DIR}/cmake/exports.map
    # Nobody calls the entry functions from inside.
    LINK_LIBRARY_OVERRIDE "WHOLE_ARCHIVE,vo_plugins,vo_library")
target_link_libraries(VoAudioPlugins PRIVATE vo_library)
target_link_options(VoAudioPlugins PRIVATE LINKER:--version-script=${PROJECT_SOURCE_DIR}/cmake/exports.map)
if(NOT VO_SANITIZE)
    target_link_options(VoAudioPlugins PRIVATE LINKER:--no-undefined)
endif()
