# vo_room(FOLDER LINK libraries...): the static library vo_NAME from every source below src/FOLDER, whose last
# part is its name. A room inside another one stands above it.
function(vo_room folder)
    cmake_parse_arguments(ROOM "" "" "LINK" ${ARGN})
    get_filename_component(name ${folder} NAME)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/${folder}/*.cpp)
    if(name STREQUAL "plugins")
        list(FILTER sources EXCLUDE REGEX "/plugins/editors/")
    endif()
    add_library(vo_${name} STATIC ${sources})
    target_include_directories(vo_${name} PUBLIC
        $<BUILD_INTERFACE:${PROJECT_SOURCE_DIR}/src> $<INSTALL_INTERFACE:include/VoAudioPlugins>)
    target_compile_features(vo_${name} PUBLIC cxx_std_20)
    target_link_libraries(vo_${name} PUBLIC ${ROOM_LINK})
    vo_precompile(vo_${name})
endfunction()

# Reads the standard library once for all rooms, and once for the host with its own compiler options.
function(vo_precompile target)
    if(NOT VO_QUICK)
        return()
    elseif(target MATCHES "platform|host")
        target_precompile_headers(${target} PRIVATE <algorithm> <array> <atomic> <chrono> <cmath> <condition_variable>
            <filesystem> <functional> <map> <memory> <mutex> <numbers> <optional> <span> <string> <thread> <variant>
            <vector>)
    else()
        target_precompile_headers(${target} REUSE_FROM vo_platform)
    endif()
endfunction()
