# The library that hosts load. It contains all modules and exports only the functions listed in exports.map.
add_library(VoAudioPlugins MODULE ${PROJECT_SOURCE_DIR}/cmake/exports.map)
set_target_properties(VoAudioPlugins PROPERTIES
    PREFIX ""
    LINKER_LANGUAGE CXX
    LINK_DEPENDS ${PROJECT_SOURCE_DIR}/cmake/exports.map
    # Otherwise the linker would leave out the entry functions, because nothing in the library calls them.
    LINK_LIBRARY_OVERRIDE "WHOLE_ARCHIVE,vo_plugins,vo_library")
target_link_libraries(VoAudioPlugins PRIVATE vo_library)
target_link_options(VoAudioPlugins PRIVATE LINKER:--version-script=${PROJECT_SOURCE_DIR}/cmake/exports.map)
if(NOT VO_SANITIZE)
    target_link_options(VoAudioPlugins PRIVATE LINKER:--no-undefined)
endif()
