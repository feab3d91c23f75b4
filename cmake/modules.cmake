# vo_module(FOLDER LINK LIBRARY...) creates the static library vo_NAME from all sources in src/FOLDER and its
# subfolders. NAME is the last part of FOLDER. The module plugins/panels is not part of the module plugins.
function(vo_module folder)
    cmake_parse_arguments(MODULE "" "" "LINK" ${ARGN})
    get_filename_component(name ${folder} NAME)
    # Ignores names that begin with a dot, because Emacs creates a broken link with such a name for each file
    # with unsaved changes.
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/${folder}/[^.]*.cpp)
    if(name STREQUAL "plugins")
        list(FILTER sources EXCLUDE REGEX "/plugins/panels/")
    endif()
    add_library(vo_${name} STATIC ${sources})
    target_include_directories(vo_${name} PUBLIC
        $<BUILD_INTERFACE:${PROJECT_SOURCE_DIR}/src> $<INSTALL_INTERFACE:include/VoAudioPlugins>)
    target_compile_features(vo_${name} PUBLIC cxx_std_20)
    target_link_libraries(vo_${name} PUBLIC ${MODULE_LINK})
    vo_precompile_headers(vo_${name} LIKE vo_platform)
    vo_use_unity_build(vo_${name})
endfunction()

# Compiles several source files together, which makes a complete build faster, but a build after a small
# change slower. Source files that are compiled together can't use the same name in their unnamed namespaces.
# Plug-ins are compiled separately, because each of them has its own `kParameters`.
function(vo_use_unity_build target)
    if((VO_QUICK OR VO_SANITIZE) AND NOT target STREQUAL "vo_plugins")
        set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_BATCH_SIZE 12)
        # A generated file includes the source files. So g++ mistakes them for headers, and warns about types
        # in unnamed namespaces.
        target_compile_options(${target} PRIVATE $<$<CXX_COMPILER_ID:GNU>:-Wno-subobject-linkage>)
    endif()
endfunction()

# vo_precompile_headers(TARGET [LIKE OTHER] [HEADERS HEADER...]) precompiles HEADERS and the headers of the
# standard library. With LIKE, TARGET reuses the precompiled headers of OTHER, which must have the same
# compiler options.
#
# The release build of ./check has no precompiled headers, so that missing includes cause errors. Also, g++ 12
# would show false warnings for strings in precompiled headers.
function(vo_precompile_headers target)
    cmake_parse_arguments(PRECOMPILE "" "LIKE" "HEADERS" ${ARGN})
    if(NOT VO_QUICK AND NOT VO_SANITIZE)
        return()
    elseif(PRECOMPILE_LIKE AND NOT PRECOMPILE_LIKE STREQUAL target)
        target_precompile_headers(${target} REUSE_FROM ${PRECOMPILE_LIKE})
    else()
        target_precompile_headers(${target} PRIVATE <algorithm> <array> <atomic> <chrono> <cmath> <condition_variable>
            <filesystem> <functional> <map> <memory> <mutex> <numbers> <optional> <span> <string> <thread> <variant>
            <vector> ${PRECOMPILE_HEADERS})
    endif()
endfunction()
