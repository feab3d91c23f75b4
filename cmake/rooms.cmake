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
    target_include_directories(vo_${name} PUBLIC ${PROJECT_SOURCE_DIR}/src)
    target_link_libraries(vo_${name} PUBLIC ${ROOM_LINK})
endfunction()
