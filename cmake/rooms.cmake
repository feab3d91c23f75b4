# vo_room(FOLDER LINK libraries...): the static library vo_NAME from every source below src/FOLDER, whose last
# part is its name. A room inside another one stands above it.
function(vo_room folder)
    cmake_parse_arguments(ROOM "" "" "LINK" ${ARGN})
    get_filename_component(name ${folder} NAME)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/${folder}/*.cpp)
    if(name STREQUAL "plugins")
        list(FILTER sources EXCLUDE REGEX "/plugins/panels/")
    endif()
    add_library(vo_${name} STATIC ${sources})
    target_include_directories(vo_${name} PUBLIC
        $<BUILD_INTERFACE:${PROJECT_SOURCE_DIR}/src> $<INSTALL_INTERFACE:include/VoAudioPlugins>)
    target_compile_features(vo_${name} PUBLIC cxx_std_20)
    target_link_libraries(vo_${name} PUBLIC ${ROOM_LINK})
    vo_precompile(vo_${name} LIKE vo_platform)
    vo_unite(vo_${name})
endfunction()

# Compiles several sources at once where a build is made from nothing; after a change that takes longer. Files of a room
# can't use the same name for things of their own then. Plug-ins may: each has its own list of parameters.
function(vo_unite target)
    if((VO_QUICK OR VO_SANITIZE) AND NOT target STREQUAL "vo_plugins")
        set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_BATCH_SIZE 12)
        # g++ takes the types of these files for those of a header.
        target_compile_options(${target} PRIVATE $<$<CXX_COMPILER_ID:GNU>:-Wno-subobject-linkage>)
    endif()
endfunction()

# Reads the standard library, and HEADERS, once for all targets that have the same compiler options: the others name the
# first of them behind LIKE. The release that ./check builds does without, so that a forgotten include is found; besides,
# g++ 12 then warns of texts in headers.
function(vo_precompile target)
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
