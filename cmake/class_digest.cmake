# The host and the library exchange objects, so both must be compiled with the same class declarations. To
# check this at run time, both contain a digest of the headers that they share. Comments don't count.
if(CMAKE_SCRIPT_MODE_FILE) # called as: cmake -D HEADERS=... -D OUTPUT=... -P class_digest.cmake
    foreach(header ${HEADERS})
        file(READ ${header} text)
        string(REGEX REPLACE "//[^\n]*|[ \n]" "" text "${text}")
        string(APPEND all "${text}")
    endforeach()
    string(MD5 digest "${all}")
    file(CONFIGURE OUTPUT ${OUTPUT} CONTENT "#define VO_CLASS_DIGEST \"${digest}\"\n")
    return()
endif()

set(digest ${PROJECT_BINARY_DIR}/generated/class_digest.h)
set(shared platform core data audio graphics gui)
list(TRANSFORM shared REPLACE "(.+)" "${PROJECT_SOURCE_DIR}/src/\\1/[^.]*.h")
file(GLOB_RECURSE headers CONFIGURE_DEPENDS ${shared})
add_custom_command(OUTPUT ${digest}
    COMMAND ${CMAKE_COMMAND} -D "HEADERS=${headers}" -D OUTPUT=${digest} -P ${CMAKE_CURRENT_LIST_FILE}
    DEPENDS ${headers} ${CMAKE_CURRENT_LIST_FILE} VERBATIM)
target_sources(vo_core PRIVATE ${digest})
target_include_directories(vo_core PRIVATE ${PROJECT_BINARY_DIR}/generated)
