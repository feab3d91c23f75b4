# The libraries that the framework and the host need. Other hosts that use the installed package need them,
# too. If some are missing, one error message lists all of them with their Debian packages.
find_package(Threads REQUIRED)
find_package(PkgConfig QUIET)
find_package(ZLIB QUIET)
find_package(BZip2 QUIET)
find_package(PNG QUIET)
find_package(Freetype QUIET)
find_package(Fontconfig QUIET)
pkg_check_modules(MPG123 QUIET IMPORTED_TARGET libmpg123)
pkg_check_modules(SDL QUIET IMPORTED_TARGET sdl2)
# The prefix isn't X11, because other hosts may already use that prefix for fewer libraries.
pkg_check_modules(XEXT QUIET IMPORTED_TARGET x11 xext xi xrandr)
pkg_check_modules(SNDFILE QUIET IMPORTED_TARGET sndfile)
pkg_check_modules(FLAC QUIET IMPORTED_TARGET flac)

block()
    foreach(need "PkgConfig: pkg-config" "ZLIB: zlib (zlib1g-dev)" "BZip2: bzip2 (libbz2-dev)"
            "PNG: libpng (libpng-dev)" "Freetype: FreeType (libfreetype-dev)"
            "Fontconfig: fontconfig (libfontconfig-dev)" "MPG123: mpg123 (libmpg123-dev)"
            "SDL: SDL 2 (libsdl2-dev)" "XEXT: Xlib, Xext, Xi and Xrandr (libx11-dev, libxext-dev, libxi-dev, libxrandr-dev)"
            "SNDFILE: libsndfile (libsndfile1-dev)" "FLAC: FLAC (libflac-dev)")
        string(REGEX MATCH "^([^:]+): (.+)" need "${need}")
        if(NOT ${CMAKE_MATCH_1}_FOUND)
            string(APPEND missing "\n  ${CMAKE_MATCH_2}")
        endif()
    endforeach()
    if(missing)
        message(FATAL_ERROR "These libraries are missing (in brackets, Debian's packages):${missing}")
    endif()
endblock()
