# The language version, warnings and compiler options of all targets.
include(CheckCXXCompilerFlag)

option(VO_TESTS "Build the tests" ON)
option(VO_BENCH "Build the benchmarks" OFF)
option(VO_FUZZ "Build the fuzz targets (clang only)" OFF)
option(VO_QUICK "Build in half the time without compiler warnings, for users instead of developers" OFF)
option(VO_NARROW "Build without AVX2, to measure the speed on old processors" OFF)
set(VO_SANITIZE "" CACHE STRING "Sanitizers for every target, as in -fsanitize=")

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
if(NOT CMAKE_BUILD_TYPE)
    set(CMAKE_BUILD_TYPE Release)
endif()
set(CMAKE_CXX_FLAGS_RELEASE "-O3 -DNDEBUG")

# With sanitizers, g++ shows false warnings.
if(VO_QUICK OR (VO_SANITIZE AND CMAKE_CXX_COMPILER_ID STREQUAL GNU))
    add_compile_options(-w)
else()
    add_compile_options(-Wall -Wextra -Wpedantic -Wshadow -Wnon-virtual-dtor -Woverloaded-virtual)
endif()
# g++ 12 warns by mistake that text + std::string copies overlapping memory.
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU AND CMAKE_CXX_COMPILER_VERSION VERSION_LESS 13)
    add_compile_options(-Wno-restrict)
endif()
# Samples and pixels must be identical on all processors, so the compiler must not use fused multiply-add.
add_compile_options(-ffp-contract=off)

if(VO_NARROW)
    add_compile_definitions(VO_NARROW)
endif()

# By default, g++ creates unique symbols. The system never unloads a library that has such symbols.
check_cxx_compiler_flag(-fno-gnu-unique VO_HAS_NO_GNU_UNIQUE)
if(VO_HAS_NO_GNU_UNIQUE)
    add_compile_options(-fno-gnu-unique)
endif()

if(VO_SANITIZE)
    add_compile_options(-fsanitize=${VO_SANITIZE} -fno-sanitize-recover=all -fno-omit-frame-pointer)
    add_link_options(-fsanitize=${VO_SANITIZE})
    # The sanitizers of g++ 12 sometimes misread thread-local variables of libraries that are loaded at run
    # time. With the default TLS model, about one in several thousand tests crashes at its end.
    add_compile_options(-ftls-model=initial-exec)
    add_compile_definitions(VO_SANITIZED)
endif()
if(VO_FUZZ)
    add_compile_options(-fsanitize=fuzzer-no-link)
    add_link_options(-fsanitize=fuzzer-no-link)
endif()
